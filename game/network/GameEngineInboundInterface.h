/*
 * Declares the receiving end of the game's replicated calls: a class with no data members of its
 * own that overrides the whole set in GameEngineNetworkInterface. Besides arriving messages,
 * GameEngineOutboundInterface calls it directly, through the engine's inbound interface, for
 * operations that must take effect on this machine, such as giving gold or beginning a quest task.
 * Two overrides have empty bodies, so those operations change nothing here even though the
 * outbound side sends packets for them. The signatures are shared by three classes, so a change to
 * one has to be made in all of them together.
 */
#pragma once

#include "game/network/GameEngineNetworkInterface.h"

namespace GAME {

// Applies each message of the game on this machine: the player's own in single player, everybody's on arrival.
class GameEngineInboundInterface : public GameEngineNetworkInterface {
public:
    void TradeInitiate(unsigned senderId, unsigned receiverId) override;
    void TradeCancel(unsigned senderId, unsigned receiverId) override;
    void TradeFinalize(unsigned senderId, unsigned receiverId) override;
    // An item is added with its full replica info but removed by id alone, so the machine that
    // applies TradeRemoveItem has to know the item by that same id.
    void TradeAddItem(unsigned senderId, unsigned receiverId, const Vec2& slot, const ItemReplicaInfo&) override;
    void TradeRemoveItem(unsigned senderId, unsigned receiverId, unsigned itemId) override;
    void TradeSetGoldAmount(unsigned senderId, unsigned receiverId, unsigned gold) override;
    // The outbound interface calls this directly before it sends its packet, so on the giving
    // machine the gold is applied ahead of any message. The amount is signed, unlike the unsigned
    // gold of a trade.
    void GiveGoldToPlayer(unsigned playerId, int gold) override;
    // The outbound interface calls this with characterId 0 on a machine that isn't a client, after
    // it has zeroed the item id and owner and cleared the motion. It passes null for name in that
    // case, so the body has to accept a null pointer.
    void CreateItem(unsigned characterId, const WorldCoords&, const ItemReplicaInfo&, std::wstring* name) override;
    void CreateEntity(const WorldCoords&, const std::string& record, unsigned objectId) override;
    // The last number is unnamed because the outbound side leaves it out of its packet; a value
    // given there doesn't reach the other machine.
    void CreateFixedItemTeleport(const WorldCoords&, unsigned ownerId, unsigned objectId, const std::string& sectorTag,
                                 unsigned) override;
    void CreateGravestone(const WorldCoords&, unsigned ownerId, unsigned objectId) override;
    void DestroyGravestone(unsigned objectId) override;
    void DestroyFixedItemTeleport(unsigned objectId) override;
    void StoC_AllPlayersHeartbeat(const std::vector<PlayerNetHeartbeatInfo>&) override;
    void CtoS_SinglePlayerHeartbeat(const PlayerNetHeartbeatInfo&) override;
    void StoC_AllPlayersUpdate(const std::vector<PlayerNetBasicInfo>&) override;
    void CtoS_AddNewPlayer(const PlayerNetBasicInfo&) override;
    void HandleBonusToClient(const Bonus&, unsigned playerId) override;
    void HandleBonusToServer(const Bonus&, const WorldVec3& position, unsigned activePlayerId) override;
    void HandleFactionToClient(unsigned playerId, unsigned killedId, FactionType, const FactionKillAdjustment&,
                               MonsterClassification) override;
    // The packet for this carries the type and the amount but not playerId, which the outbound
    // side uses to pick the host. Whoever applies the packet has to supply the id.
    void HandleExperienceNotification(unsigned playerId, unsigned type, unsigned experience) override;
    // Does nothing on this machine. The empty override is still needed, because the base function
    // is pure virtual and the class couldn't be instantiated without it.
    void HandleQuestMessagePacket(unsigned, bool, const std::vector<unsigned>&, unsigned) override {}
    void AddPlayerToParty(unsigned playerId, int party) override;
    void InvitePlayerToParty(unsigned invitedId, int party) override;
    void GameBalanceUpdate(int level) override;
    void DifficultyRampUpdate(int level) override;
    void S2C_MarketUpdate(unsigned marketId, const std::string& name, unsigned level, unsigned seed,
                          const std::vector<unsigned>& soldItems) override;
    void S2C_MarketPurchaseConfirmation(unsigned marketId, unsigned itemIndex, unsigned buyerId) override;
    void S2C_MarketPurchaseDenied(unsigned marketId, unsigned itemIndex, unsigned buyerId, MarketItemStatus) override;
    void S2C_MarketItemStatusUpdate(unsigned marketId, unsigned itemIndex, MarketItemStatus) override;
    void C2S_MarketPurchaseRequest(unsigned marketId, unsigned level, unsigned seed, unsigned itemIndex,
                                   unsigned buyerId) override;
    void C2S_MarketSellBack(unsigned marketId, unsigned level, unsigned seed, unsigned itemIndex,
                            unsigned buyerId) override;
    void C2S_MarketUpdateRequest(unsigned marketId) override;
    // Called directly by the outbound interface, which sends no packet of its own for it.
    void MarketCreateItem(unsigned characterId, const ItemReplicaInfo&) override;
    void DisplayMessageRemote(unsigned receiverId, unsigned insertPlayerId, bool asBubble,
                              const std::string& tag) override;
    void DisplayWMessageRemote(unsigned receiverId, bool asBubble, const std::wstring& text) override;
    // The outbound side doesn't pass speaker to its packet, since a pointer is meaningless in
    // another process. A message from elsewhere therefore brings only the texts, the type, the
    // recipients and the value.
    void HandleChatMessage(const std::wstring& first, const std::wstring& second, unsigned char type,
                           std::vector<unsigned> recipients, unsigned value, Entity* speaker) override;
    void GameWonMsg(unsigned playerId) override;
    void UnJoinLeader_Net(unsigned petId, bool revertTeam) override;
    void EngageNpcRequest(unsigned playerId, unsigned npcId, bool first, bool second) override;
    void EngageNpcResponse(unsigned playerId, unsigned npcId, bool first, bool second) override;
    void DisengageNpc(unsigned playerId, unsigned npcId) override;
    void EngageShrineRequest(unsigned playerId, unsigned shrineId) override;
    void EngageShrineResponse(unsigned playerId, unsigned shrineId, unsigned errorCode) override;
    void DisengageShrine(unsigned playerId, unsigned shrineId) override;
    void HandleCleanseShrine(unsigned playerId, unsigned shrineId) override;
    void HandleStartShrineProxy(unsigned playerId, unsigned shrineId) override;
    void HandleShrineReward(unsigned playerId, unsigned shrineId, const Bonus&) override;
    void EngageContainerRequest(unsigned playerId, unsigned containerId) override;
    void EngageContainerResponse(unsigned playerId, unsigned containerId) override;
    void DisengageContainer(unsigned playerId, unsigned containerId) override;
    void QuestCommandDeclareTokens(unsigned playerId, const std::vector<TriggerToken>&) override;
    void QuestCommandMove(const std::string& idTag, unsigned characterId, unsigned targetId, WorldVec3 target,
                          bool allowInterruptions) override;
    void QuestCommandWalk(unsigned characterId, unsigned targetId, WorldVec3 target, bool allowInterruptions) override;
    void QuestCommandPlayAnimation(const std::string& idTag, unsigned characterId, int animation, bool loop,
                                   bool allowInterruptions) override;
    void QuestCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId, unsigned locationId,
                              bool allowInterruptions) override;
    void QuestCommandLockDoor(unsigned objectId, bool locked) override;
    void QuestCommandOpenDoor(unsigned objectId, bool open) override;
    // Empty for the same reason as HandleQuestMessagePacket: the base demands an override, but
    // opening or closing such an entrance through this class has no effect.
    void QuestCommandOpenDynGridEntrance(unsigned /*objectId*/, bool /*open*/) override {}
    void QuestCommandEnableMonsterSkills(unsigned objectId, bool on) override;
    // The outbound interface runs this one and QuestCommandCompleteQuest directly and sends
    // nothing, while QuestCommandCompleteQuestTask goes out as a packet when the task allows it.
    void QuestCommandBeginQuestTask(const std::string& quest, unsigned taskId) override;
    void QuestCommandCompleteQuestTask(const std::string& quest, unsigned taskId) override;
    void QuestCommandCompleteQuest(const std::string& quest) override;
    void QuestCommandGiveToken(unsigned playerId, const std::string& token) override;
    void QuestCommandRemoveToken(unsigned playerId, const std::string& token) override;
    void QuestCommandEvent(const std::string& event) override;
    // Also run directly on the machine that raises the event, before the packet for the others is
    // sent. QuestCommandEvent has no such direct call.
    void QuestCommandGlobalEvent(const std::string& event) override;
    void QuestCommandUiNotify(const std::string& tag) override;
    // The last parameter is called flag in the interface and in the outbound class; the name
    // doesn't matter for overriding, only the types do.
    void QuestCommandDestroyDestructible(unsigned objectId, const Vec3& direction, float strength,
                                         bool dropLoot) override;
    void QuestCommandTakeItem(unsigned characterId, const std::string& item, int count, bool flag) override;
    void MonsterUseController(unsigned monsterId, unsigned char controllerType) override;
    void PostPetSpawn(unsigned ownerId, const WorldVec3& position, unsigned petId, unsigned skillId,
                      unsigned skillIndex) override;
    void SetPetBonus(unsigned ownerId, const std::string& bonus, unsigned seed, float jitter, unsigned level) override;
    void RemovePetBonus(unsigned ownerId, const std::string& bonus, unsigned seed, float jitter,
                        unsigned level) override;
    void ChatCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId, unsigned locationId,
                             bool allowInterruptions) override;
};

}  // namespace GAME
