/*
 * Turns calls on the game's network interface into packets or into direct calls on this machine,
 * and keeps no state of its own. A plain command hands its arguments to Send with the matching
 * packet type. Answers for one player go through SendToHost, with the host looked up from a
 * player's or owner's id. Here() leads to the inbound interface, which carries out a call locally;
 * GiveGoldToPlayer and QuestCommandGlobalEvent do that and also send. CreateItem and
 * QuestCommandCompleteQuestTask look at their arguments first, to choose between the two ways or
 * to send nothing.
 */
#pragma once

#include "engine/core/Engine.h"
#include "engine/core/Singleton.h"
#include "engine/data/TriggerToken.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/EnginePackets.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Entity.h"
#include "game/core/GameEngine.h"
#include "game/network/packets/CreationPackets.h"
#include "game/network/packets/EngagementPackets.h"
#include "game/network/packets/MarketPackets.h"
#include "game/network/packets/NotificationPackets.h"
#include "game/network/packets/PartyPackets.h"
#include "game/network/packets/PetPackets.h"
#include "game/network/packets/PlayerPackets.h"
#include "game/network/packets/QuestPackets.h"
#include "game/network/packets/SendPacket.h"
#include "game/network/packets/TradePackets.h"
#include "game/network/packets/WorldPackets.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/Quest2Task.h"

namespace GAME {

// Sends each message of the game to the machine that it is for. Operations that every machine performs on its own are
// applied locally.
class GameEngineOutboundInterface final : public GameEngineNetworkInterface {
public:
    // --- Trade and gold ----------------------------------------------------------------------------------------------

    void TradeInitiate(unsigned senderId, unsigned receiverId) override {
        Send<TradeInitiatePacket>(senderId, receiverId);
    }
    void TradeCancel(unsigned senderId, unsigned receiverId) override { Send<TradeCancelPacket>(senderId, receiverId); }
    void TradeFinalize(unsigned senderId, unsigned receiverId) override {
        Send<TradeFinalizePacket>(senderId, receiverId);
    }
    // The item goes out just as the caller describes it, id included, whereas CreateItem clears
    // the id. TradeRemoveItem later names an item by its id alone, so the id has to survive the
    // trip.
    void TradeAddItem(unsigned senderId, unsigned receiverId, const Vec2& slot, const ItemReplicaInfo& item) override {
        Send<TradeAddItemPacket>(senderId, receiverId, slot, item);
    }
    void TradeRemoveItem(unsigned senderId, unsigned receiverId, unsigned itemId) override {
        Send<TradeRemoveItemPacket>(senderId, receiverId, itemId);
    }
    void TradeSetGoldAmount(unsigned senderId, unsigned receiverId, unsigned gold) override {
        Send<TradeSetGoldPacket>(senderId, receiverId, gold);
    }
    // The amount is signed, unlike the gold of a trade offer, so a negative value passes through
    // unchanged to both the local call and the packet.
    void GiveGoldToPlayer(unsigned playerId, int gold) override {
        Here().GiveGoldToPlayer(playerId, gold);  // at once: the game may end before an answer
        // The packet carries the amount given, not the total that results from it.
        Send<GiveGoldPacket>(playerId, gold);
    }

    // --- World objects -----------------------------------------------------------------------------------------------

    void CreateItem(unsigned characterId, const WorldCoords& coords, const ItemReplicaInfo& item,
                    std::wstring*) override {
        // The caller's description is const and stays as it was; the changes below are made to a
        // copy, whichever way it then takes.
        ItemReplicaInfo copy = item;
        copy.itemId = 0;                                         // the receiver assigns its own id
        // With characterId 0 on a machine that isn't a client, the item is made here and no packet
        // is sent. With characterId 7 on the same machine, or with 0 on a client, the test fails
        // and the packet goes out with motion and owner untouched.
        if (characterId == 0 && !GetConnections().IsClient()) {  // dropped here; a message would lose the looks
            copy.motion = {};
            copy.ownerId = 0;
            // The caller's string pointer is used on neither path: the local call gets nullptr,
            // and the packet has no field for it.
            return Here().CreateItem(characterId, coords, copy, nullptr);
        }
        Send<CreateItemPacket>(characterId, coords, copy);
    }
    void CreateEntity(const WorldCoords& coords, const std::string& record, unsigned objectId) override {
        Send<CreateEntityPacket>(coords, record, objectId);
    }
    // The last argument has no name because it isn't sent: the receiver gets the place, the owner,
    // the object id and the sector tag.
    void CreateFixedItemTeleport(const WorldCoords& coords, unsigned ownerId, unsigned objectId,
                                 const std::string& sectorTag, unsigned) override {
        Send<CreateItemTeleportPacket>(coords, ownerId, objectId, sectorTag);
    }
    void CreateGravestone(const WorldCoords& coords, unsigned ownerId, unsigned objectId) override {
        Send<CreateGravestonePacket>(coords, ownerId, objectId);
    }
    // Only the object id travels, so it must mean the same object on the receiving machine. That
    // is why the create calls above send the id along instead of leaving its choice to the
    // receiver, as CreateItem does.
    void DestroyGravestone(unsigned objectId) override { Send<DestroyGravestonePacket>(objectId); }
    void DestroyFixedItemTeleport(unsigned objectId) override { Send<DestroyItemTeleportPacket>(objectId); }

    // --- Players -----------------------------------------------------------------------------------------------------

    void StoC_AllPlayersHeartbeat(const std::vector<PlayerNetHeartbeatInfo>& players) override {
        // The server's direction takes a list of players and the client's a single one, but both
        // use the same record. GameSession::TakeLevel reads level, health and mana from such a
        // record to bring a player's copy up to date.
        Send<AllPlayersHeartbeatPacket>(players);
    }
    void CtoS_SinglePlayerHeartbeat(const PlayerNetHeartbeatInfo& player) override {
        Send<SinglePlayerHeartbeatPacket>(player);
    }
    void StoC_AllPlayersUpdate(const std::vector<PlayerNetBasicInfo>& players) override {
        Send<AllPlayersBasicInfoPacket>(players);
    }
    // GameSession::AnnouncePlayer calls this before it declares the player's quest tokens. The
    // order matters, since tokens of a player who isn't listed yet are dropped.
    void CtoS_AddNewPlayer(const PlayerNetBasicInfo& player) override { Send<SinglePlayerBasicInfoPacket>(player); }
    // The unnamed second argument is left out of the packet, so a receiver learns the bonus but
    // not that number. HandleBonusToServer does send its player id, together with a position.
    void HandleBonusToClient(const Bonus& bonus, unsigned) override { Send<BonusToClientPacket>(bonus); }
    void HandleBonusToServer(const Bonus& bonus, const WorldVec3& position, unsigned activePlayerId) override {
        Send<BonusToServerPacket>(bonus, position, activePlayerId);
    }
    void HandleFactionToClient(unsigned playerId, unsigned killedId, FactionType faction,
                               const FactionKillAdjustment& adjustment, MonsterClassification classification) override {
        // The kill concerns one player, so only the machine that playerId belongs to is addressed.
        // The id is sent as well, because the receiver needs it to find the player.
        SendToHost<FactionToClientPacket>(GetHostOfObject(playerId), playerId, killedId, faction, adjustment,
                                          classification);
    }
    // Here playerId serves only to choose the host. The packet holds just the type and the amount,
    // so the receiver has to take them as meant for its own player.
    void HandleExperienceNotification(unsigned playerId, unsigned type, unsigned experience) override {
        SendToHost<ExperienceNotificationPacket>(GetHostOfObject(playerId), type, experience);
    }
    void HandleQuestMessagePacket(unsigned senderId, bool isConditionSet, const std::vector<unsigned>& data,
                                  unsigned receiverId) override {
        Send<QuestMessagePacket>(senderId, isConditionSet, data, receiverId);
    }
    void AddPlayerToParty(unsigned playerId, int party) override { Send<JoinPartyConfigCmdPacket>(playerId, party); }
    void InvitePlayerToParty(unsigned invitedId, int party) override {
        Send<InvitePartyConfigCmdPacket>(invitedId, party);
    }
    // This and the next call each carry one setting. A host that enters the game gets both values
    // at once in the WorldInitPacket that GameSession::HostEntered fills.
    void GameBalanceUpdate(int level) override { Send<GameBalanceUpdatePacket>(level); }
    void DifficultyRampUpdate(int level) override { Send<DifficultyRampUpdatePacket>(level); }

    // --- Markets -----------------------------------------------------------------------------------------------------

    void S2C_MarketUpdate(unsigned marketId, const std::string& name, unsigned level, unsigned seed,
                          const std::vector<unsigned>& soldItems) override {
        // The level and seed go out with the list of sold items. Purchase and sell-back requests
        // carry the same two values beside the item index, so an index never travels without them.
        Send<MarketS2CUpdatePacket>(marketId, name, level, seed, soldItems);
    }
    // The buyer is named inside the packet and no host is picked from buyerId here, so a receiver
    // has to compare the id to know whether the purchase was its own. The same holds for a denial,
    // which adds the status as its reason.
    void S2C_MarketPurchaseConfirmation(unsigned marketId, unsigned itemIndex, unsigned buyerId) override {
        Send<MarketS2CPurchaseConfirmationPacket>(marketId, itemIndex, buyerId);
    }
    void S2C_MarketPurchaseDenied(unsigned marketId, unsigned itemIndex, unsigned buyerId,
                                  MarketItemStatus status) override {
        Send<MarketS2CPurchaseDeniedPacket>(marketId, itemIndex, buyerId, status);
    }
    // No buyer is named, because this tells of the item's state and not of the outcome of
    // somebody's request.
    void S2C_MarketItemStatusUpdate(unsigned marketId, unsigned itemIndex, MarketItemStatus status) override {
        Send<MarketS2CStatusUpdatePacket>(marketId, itemIndex, status);
    }
    void C2S_MarketPurchaseRequest(unsigned marketId, unsigned level, unsigned seed, unsigned itemIndex,
                                   unsigned buyerId) override {
        Send<MarketC2SPurchaseRequestPacket>(marketId, level, seed, itemIndex, buyerId);
    }
    void C2S_MarketSellBack(unsigned marketId, unsigned level, unsigned seed, unsigned itemIndex,
                            unsigned buyerId) override {
        Send<MarketC2SSellBackPacket>(marketId, level, seed, itemIndex, buyerId);
    }
    void C2S_MarketUpdateRequest(unsigned marketId) override { Send<MarketC2SUpdateRequestPacket>(marketId); }
    // Runs on this machine alone and sends nothing itself.
    void MarketCreateItem(unsigned characterId, const ItemReplicaInfo& item) override {
        Here().MarketCreateItem(characterId, item);  // the others hear of it through CarriedItemsReporter
    }

    // --- Messages ----------------------------------------------------------------------------------------------------

    void DisplayMessageRemote(unsigned receiverId, unsigned insertPlayerId, bool asBubble,
                              const std::string& tag) override {
        Send<RemoteMessagePacket>(receiverId, insertPlayerId, asBubble, tag);
    }
    void DisplayWMessageRemote(unsigned receiverId, bool asBubble, const std::wstring& text) override {
        Send<RemoteWMessagePacket>(receiverId, asBubble, text);
    }
    // The entity pointer isn't sent, as an address has no meaning on another machine. The
    // recipients travel inside the packet, so the list isn't used here to choose hosts.
    void HandleChatMessage(const std::wstring& first, const std::wstring& second, unsigned char type,
                           std::vector<unsigned> recipients, unsigned value, Entity*) override {
        Send<ChatPacket>(first, second, type, recipients, value);
    }
    void GameWonMsg(unsigned playerId) override { Send<GameWonPacket>(playerId); }
    void UnJoinLeader_Net(unsigned petId, bool revertTeam) override { Send<UnJoinLeaderPacket>(petId, revertTeam); }

    // --- Talking to NPCs, shrines and containers ---------------------------------------------------------------------

    void EngageNpcRequest(unsigned playerId, unsigned npcId, bool first, bool second) override {
        // The request leaves the choice of receiver to Send, while the response below is addressed
        // to the host of playerId. Shrines and containers follow the same pattern of open request
        // and addressed response.
        Send<EngageNpcRequestPacket>(playerId, npcId, first, second);
    }
    void EngageNpcResponse(unsigned playerId, unsigned npcId, bool first, bool second) override {
        SendToHost<EngageNpcResponsePacket>(GetHostOfObject(playerId), playerId, npcId, first, second);
    }
    void DisengageNpc(unsigned playerId, unsigned npcId) override { Send<DisengageNpcPacket>(playerId, npcId); }
    void EngageShrineRequest(unsigned playerId, unsigned shrineId) override {
        Send<EngageShrineRequestPacket>(playerId, shrineId);
    }
    // The error code travels with the response, so a refusal takes the same way back as a success
    // and the asking player gets an answer in both cases.
    void EngageShrineResponse(unsigned playerId, unsigned shrineId, unsigned errorCode) override {
        SendToHost<EngageShrineResponsePacket>(GetHostOfObject(playerId), playerId, shrineId, errorCode);
    }
    void DisengageShrine(unsigned playerId, unsigned shrineId) override {
        Send<DisengageShrinePacket>(playerId, shrineId);
    }
    void HandleCleanseShrine(unsigned playerId, unsigned shrineId) override {
        Send<CleanseShrinePacket>(playerId, shrineId);
    }
    void HandleStartShrineProxy(unsigned playerId, unsigned shrineId) override {
        Send<StartShrineProxyPacket>(playerId, shrineId);
    }
    // The reward goes to the rewarded player's own machine, like the engage response, whereas
    // cleansing and starting the proxy name no host.
    void HandleShrineReward(unsigned playerId, unsigned shrineId, const Bonus& bonus) override {
        SendToHost<ShrineRewardPacket>(GetHostOfObject(playerId), playerId, shrineId, bonus);
    }
    void EngageContainerRequest(unsigned playerId, unsigned containerId) override {
        Send<EngageContainerRequestPacket>(playerId, containerId);
    }
    void EngageContainerResponse(unsigned playerId, unsigned containerId) override {
        SendToHost<EngageContainerResponsePacket>(GetHostOfObject(playerId), playerId, containerId);
    }
    void DisengageContainer(unsigned playerId, unsigned containerId) override {
        Send<DisengageContainerPacket>(playerId, containerId);
    }

    // --- Quest commands ----------------------------------------------------------------------------------------------

    void QuestCommandDeclareTokens(unsigned playerId, const std::vector<TriggerToken>& tokens) override {
        Send<QuestCommandDeclareTokensPacket>(playerId, tokens);
    }
    // Both a target object and a target position are passed on, and nothing here prefers one of
    // them; that choice is left to the receiver. The tag goes along too, which QuestCommandWalk
    // doesn't have.
    void QuestCommandMove(const std::string& idTag, unsigned characterId, unsigned targetId, WorldVec3 target,
                          bool allowInterruptions) override {
        Send<QuestCommandMovePacket>(idTag, characterId, targetId, target, allowInterruptions);
    }
    void QuestCommandWalk(unsigned characterId, unsigned targetId, WorldVec3 target, bool allowInterruptions) override {
        Send<QuestCommandWalkPacket>(characterId, targetId, target, allowInterruptions);
    }
    void QuestCommandPlayAnimation(const std::string& idTag, unsigned characterId, int animation, bool loop,
                                   bool allowInterruptions) override {
        Send<QuestCommandPlayAnimationPacket>(idTag, characterId, animation, loop, allowInterruptions);
    }
    void QuestCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId, unsigned locationId,
                              bool allowInterruptions) override {
        Send<QuestCommandUseSkillPacket>(characterId, skill, targetId, locationId, allowInterruptions);
    }
    // Locking and opening are separate messages with a flag each, so one call never changes both.
    // The flag gives the state wanted and isn't a toggle, so a repeated message asks for the same
    // state again.
    void QuestCommandLockDoor(unsigned objectId, bool locked) override {
        Send<QuestCommandLockDoorPacket>(objectId, locked);
    }
    void QuestCommandOpenDoor(unsigned objectId, bool open) override {
        Send<QuestCommandOpenDoorPacket>(objectId, open);
    }
    void QuestCommandOpenDynGridEntrance(unsigned objectId, bool open) override {
        Send<QuestCommandOpenDynGridEntrancePacket>(objectId, open);
    }
    void QuestCommandEnableMonsterSkills(unsigned objectId, bool on) override {
        Send<QuestCommandEnableMonsterSkillsPacket>(objectId, on);
    }
    // Beginning a task is applied here and not sent. Completing one, below, is the reverse: it
    // makes no local call and only sends.
    void QuestCommandBeginQuestTask(const std::string& quest, unsigned taskId) override {
        Here().QuestCommandBeginQuestTask(quest, taskId);
    }
    void QuestCommandCompleteQuestTask(const std::string& quest, unsigned taskId) override {
        // The repository is asked first because the task itself says whether its completion may be
        // passed on. An unknown quest gives a null task without being dereferenced.
        const Quest2* knownQuest = Singleton<Quest2Repository>::Get()->GetQuest(quest);
        const Quest2Task* task = knownQuest ? knownQuest->GetTaskByUid(taskId) : nullptr;
        // Three cases send nothing: the quest is unknown, it has no task with this uid, or the
        // task is marked DontPropagate. The caller isn't told which of them applied.
        if (task && !task->DontPropagate()) Send<QuestCommandCompleteQuestTaskPacket>(quest, taskId);
    }
    // Whole quests are completed on this machine alone; no packet tells the others, in contrast to
    // single tasks.
    void QuestCommandCompleteQuest(const std::string& quest) override { Here().QuestCommandCompleteQuest(quest); }
    void QuestCommandGiveToken(unsigned playerId, const std::string& token) override {
        Send<QuestCommandGiveTokenPacket>(playerId, token);
    }
    void QuestCommandRemoveToken(unsigned playerId, const std::string& token) override {
        Send<QuestCommandRemoveTokenPacket>(playerId, token);
    }
    void QuestCommandEvent(const std::string& event) override { Send<QuestCommandEventPacket>(event); }
    // Unlike QuestCommandEvent, which only sends, a global event takes effect here first and is
    // then sent on. Dropping either line would leave one side without the event.
    void QuestCommandGlobalEvent(const std::string& event) override {
        Here().QuestCommandGlobalEvent(event);
        Send<QuestCommandGlobalEventPacket>(event);
    }
    void QuestCommandUiNotify(const std::string& tag) override { Here().QuestCommandUiNotify(tag); }
    void QuestCommandDestroyDestructible(unsigned objectId, const Vec3& direction, float strength, bool flag) override {
        Send<QuestCommandDestroyDestructiblePacket>(objectId, direction, strength, flag);
    }
    // Removal of a quest item stays on this machine, whereas tokens are given and removed by
    // packet.
    void QuestCommandTakeItem(unsigned characterId, const std::string& item, int count, bool flag) override {
        Here().QuestCommandTakeItem(characterId, item, count, flag);
    }

    // --- Pets and monsters -------------------------------------------------------------------------------------------

    void MonsterUseController(unsigned monsterId, unsigned char controllerType) override {
        Send<MonsterUseControllerPacket>(monsterId, controllerType);
    }
    // Goes to the machine of the pet's owner, where GameSession::TakePet receives it. That method
    // finds the skill through skillIndex, because skillId is valid only on the machine that sent
    // it.
    void PostPetSpawn(unsigned ownerId, const WorldVec3& position, unsigned petId, unsigned skillId,
                      unsigned skillIndex) override {
        SendToHost<PostPetSpawnPacket>(GetHostOfObject(ownerId), ownerId, position, petId, skillId, skillIndex);
    }
    // Record, seed, jitter and level go out together with the owner. GameSession::HostEntered
    // sends the same packet type to a newly arrived host for each active bonus.
    void SetPetBonus(unsigned ownerId, const std::string& bonus, unsigned seed, float jitter, unsigned level) override {
        Send<SetPetBonusPacket>(ownerId, bonus, seed, jitter, level);
    }
    // Takes the same five values as SetPetBonus, so a removal can name exactly the bonus that was
    // set. A caller has to keep the original seed and jitter for it.
    void RemovePetBonus(unsigned ownerId, const std::string& bonus, unsigned seed, float jitter,
                        unsigned level) override {
        Send<RemovePetBonusPacket>(ownerId, bonus, seed, jitter, level);
    }
    void ChatCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId, unsigned locationId,
                             bool allowInterruptions) override {
        Send<ChatCommandUseSkillPacket>(characterId, skill, targetId, locationId, allowInterruptions);
    }

private:
    // The inbound interface is fetched anew on each call and dereferenced without a check, so the
    // engine and its inbound interface must exist before a method that works locally is called.
    static GameEngineNetworkInterface& Here() { return *gGameEngine->GetInboundNetworkInterface(); }
};

}  // namespace GAME
