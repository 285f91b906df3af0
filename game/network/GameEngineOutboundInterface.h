#pragma once

#include "engine/data/CheckedStream.h"
#include "game/network/GameEngineNetworkInterface.h"

namespace GAME {

// Sends each message of the game to the other side. It has no packets yet, so nothing leaves this machine; what stays
// on it anyway is done.
class GameEngineOutboundInterface final : public GameEngineNetworkInterface {
public:
    void TradeInitiate(unsigned, unsigned) override {}
    void TradeCancel(unsigned, unsigned) override {}
    void TradeFinalize(unsigned, unsigned) override {}
    void TradeAddItem(unsigned, unsigned, const Vec2&, const ItemReplicaInfo&) override {}
    void TradeRemoveItem(unsigned, unsigned, unsigned) override {}
    void TradeSetGoldAmount(unsigned, unsigned, unsigned) override {}
    void GiveGoldToPlayer(unsigned, int) override {}
    void CreateItem(unsigned, const WorldCoords&, const ItemReplicaInfo&, std::wstring*) override {}
    void CreateEntity(const WorldCoords&, const std::string&, unsigned) override {}
    void CreateFixedItemTeleport(const WorldCoords&, unsigned, unsigned, const std::string&, unsigned) override {}
    void CreateGravestone(const WorldCoords&, unsigned, unsigned) override {}
    void DestroyGravestone(unsigned) override {}
    void DestroyFixedItemTeleport(unsigned) override {}
    void StoC_AllPlayersHeartbeat(const std::vector<PlayerNetHeartbeatInfo>&) override {}
    void CtoS_SinglePlayerHeartbeat(const PlayerNetHeartbeatInfo&) override {}
    void StoC_AllPlayersUpdate(const std::vector<PlayerNetBasicInfo>&) override {}
    void CtoS_AddNewPlayer(const PlayerNetBasicInfo&) override {}
    void HandleBonusToClient(const Bonus&, unsigned) override {}
    void HandleBonusToServer(const Bonus&, const WorldVec3&, unsigned) override {}
    void HandleFactionToClient(unsigned, unsigned, FactionType, const FactionKillAdjustment&,
                               MonsterClassification) override {}
    void HandleExperienceNotification(unsigned, unsigned, unsigned) override {}
    void HandleQuestMessagePacket(unsigned, bool, const std::vector<unsigned>&, unsigned) override {}
    void AddPlayerToParty(unsigned, int) override {}
    void InvitePlayerToParty(unsigned, int) override {}
    void GameBalanceUpdate(int) override {}
    void DifficultyRampUpdate(int) override {}
    void S2C_MarketUpdate(unsigned, const std::string&, unsigned, unsigned, const std::vector<unsigned>&) override {}
    void S2C_MarketPurchaseConfirmation(unsigned, unsigned, unsigned) override {}
    void S2C_MarketPurchaseDenied(unsigned, unsigned, unsigned, MarketItemStatus) override {}
    void S2C_MarketItemStatusUpdate(unsigned, unsigned, MarketItemStatus) override {}
    void C2S_MarketPurchaseRequest(unsigned, unsigned, unsigned, unsigned, unsigned) override {}
    void C2S_MarketSellBack(unsigned, unsigned, unsigned, unsigned, unsigned) override {}
    void C2S_MarketUpdateRequest(unsigned) override {}
    void MarketCreateItem(unsigned, const ItemReplicaInfo&) override {}
    void DisplayMessageRemote(unsigned, unsigned, bool, const std::string&) override {}
    void DisplayWMessageRemote(unsigned, bool, const std::wstring&) override {}
    void HandleChatMessage(const std::wstring&, const std::wstring&, unsigned char, std::vector<unsigned>, unsigned,
                           Entity*) override {}
    void GameWonMsg(unsigned) override {}
    void UnJoinLeader_Net(unsigned, bool) override {}
    void EngageNpcRequest(unsigned, unsigned, bool, bool) override {}
    void EngageNpcResponse(unsigned, unsigned, bool, bool) override {}
    void DisengageNpc(unsigned, unsigned) override {}
    void EngageShrineRequest(unsigned, unsigned) override {}
    void EngageShrineResponse(unsigned, unsigned, unsigned) override {}
    void DisengageShrine(unsigned, unsigned) override {}
    void HandleCleanseShrine(unsigned, unsigned) override {}
    void HandleStartShrineProxy(unsigned, unsigned) override {}
    void HandleShrineReward(unsigned, unsigned, const Bonus&) override {}
    void EngageContainerRequest(unsigned, unsigned) override {}
    void EngageContainerResponse(unsigned, unsigned) override {}
    void DisengageContainer(unsigned, unsigned) override {}
    void QuestCommandDeclareTokens(unsigned, const std::vector<TriggerToken>&) override {}
    void QuestCommandMove(const std::string&, unsigned, unsigned, WorldVec3, bool) override {}
    void QuestCommandWalk(unsigned, unsigned, WorldVec3, bool) override {}
    void QuestCommandPlayAnimation(const std::string&, unsigned, int, bool, bool) override {}
    void QuestCommandUseSkill(unsigned, const std::string&, unsigned, unsigned, bool) override {}
    void QuestCommandLockDoor(unsigned, bool) override {}
    void QuestCommandOpenDoor(unsigned, bool) override {}
    void QuestCommandOpenDynGridEntrance(unsigned, bool) override {}
    void QuestCommandEnableMonsterSkills(unsigned, bool) override {}
    void QuestCommandBeginQuestTask(const std::string& quest, unsigned taskId) override;
    void QuestCommandCompleteQuestTask(const std::string&, unsigned) override {}
    void QuestCommandCompleteQuest(const std::string& quest) override;
    void QuestCommandGiveToken(unsigned, const std::string&) override {}
    void QuestCommandRemoveToken(unsigned, const std::string&) override {}
    void QuestCommandEvent(const std::string&) override {}
    void QuestCommandGlobalEvent(const std::string& event) override;
    void QuestCommandUiNotify(const std::string& tag) override;
    void QuestCommandDestroyDestructible(unsigned, const Vec3&, float, bool) override {}
    void QuestCommandTakeItem(unsigned characterId, const std::string& item, int count, bool flag) override;
    void MonsterUseController(unsigned, unsigned char) override {}
    void PostPetSpawn(unsigned, const WorldVec3&, unsigned, unsigned, unsigned) override {}
    void SetPetBonus(unsigned, const std::string&, unsigned, float, unsigned) override {}
    void RemovePetBonus(unsigned, const std::string&, unsigned, float, unsigned) override {}
    void ChatCommandUseSkill(unsigned, const std::string&, unsigned, unsigned, bool) override {}
};

}  // namespace GAME
