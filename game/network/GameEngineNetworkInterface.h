/*
 * Gives the game one set of pure virtual calls, so that code asking for a trade, a purchase or a
 * quest step needn't know whether it is carried out here or sent off. Arguments are mostly ids,
 * numbers, strings and records, because a pointer means nothing on another machine; the two
 * pointers, in CreateItem and HandleChatMessage, are not sent by the outbound side. No call
 * returns a value, so an answer comes back as a separate call, such as a response after a request.
 * A new operation has to be overridden in both implementations, or the class lacking it becomes
 * abstract.
 */
#pragma once

#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

// These types are only declared, which keeps their headers out of the files that include this one.
// That is enough for parameters taken by reference or pointer, but a caller that builds such an
// object or vector needs the full definition.
class Entity;
class TriggerToken;
// Fixing the underlying type makes the enum complete without its list of values, so it can be
// passed by value below. The definition elsewhere has to state the same type, int, or the two
// declarations conflict.
enum class FactionType : int;
enum class MarketItemStatus : int;
enum class MonsterClassification : int;
struct Bonus;
struct FactionKillAdjustment;
struct ItemReplicaInfo;
struct PlayerNetBasicInfo;
struct PlayerNetHeartbeatInfo;

// Every replicated message of the game is one call here. The inbound implementation applies it on this machine, the
// outbound one sends it to the other side; `GameEngine` holds the one that fits its role. Where an operation names an
// object that doesn't exist, it does nothing.
class GameEngineNetworkInterface {
public:
    // Lets an implementation be deleted correctly through a pointer to this base.
    virtual ~GameEngineNetworkInterface() = default;

    // The trade calls name both parties each time, sender first. Both ids are plain unsigned
    // numbers, so the compiler won't notice if they are swapped.
    virtual void TradeInitiate(unsigned senderId, unsigned receiverId) = 0;
    virtual void TradeCancel(unsigned senderId, unsigned receiverId) = 0;
    virtual void TradeFinalize(unsigned senderId, unsigned receiverId) = 0;
    virtual void TradeAddItem(unsigned senderId, unsigned receiverId, const Vec2& slot, const ItemReplicaInfo&) = 0;
    virtual void TradeRemoveItem(unsigned senderId, unsigned receiverId, unsigned itemId) = 0;
    virtual void TradeSetGoldAmount(unsigned senderId, unsigned receiverId, unsigned gold) = 0;
    virtual void GiveGoldToPlayer(unsigned playerId, int gold) = 0;
    // With characterId 0 and no client role, the outbound side creates the item on its own machine
    // instead of sending it. It never writes to name, so a caller can't rely on getting a name
    // back through it.
    virtual void CreateItem(unsigned characterId, const WorldCoords&, const ItemReplicaInfo&, std::wstring* name) = 0;
    virtual void CreateEntity(const WorldCoords&, const std::string& record, unsigned objectId) = 0;
    // The last number is used by neither name nor packet on the outbound side, so it matters only
    // to an implementation that is called directly.
    virtual void CreateFixedItemTeleport(const WorldCoords&, unsigned ownerId, unsigned objectId,
                                         const std::string& sectorTag, unsigned) = 0;
    virtual void CreateGravestone(const WorldCoords&, unsigned ownerId, unsigned objectId) = 0;
    virtual void DestroyGravestone(unsigned objectId) = 0;
    virtual void DestroyFixedItemTeleport(unsigned objectId) = 0;
    virtual void StoC_AllPlayersHeartbeat(const std::vector<PlayerNetHeartbeatInfo>&) = 0;
    virtual void CtoS_SinglePlayerHeartbeat(const PlayerNetHeartbeatInfo&) = 0;
    virtual void StoC_AllPlayersUpdate(const std::vector<PlayerNetBasicInfo>&) = 0;
    virtual void CtoS_AddNewPlayer(const PlayerNetBasicInfo&) = 0;
    // The outbound packet for this holds the bonus alone and leaves playerId out, whereas
    // HandleBonusToServer sends its position and active player along with the bonus.
    virtual void HandleBonusToClient(const Bonus&, unsigned playerId) = 0;
    virtual void HandleBonusToServer(const Bonus&, const WorldVec3& position, unsigned activePlayerId) = 0;
    virtual void HandleFactionToClient(unsigned playerId, unsigned killedId, FactionType, const FactionKillAdjustment&,
                                       MonsterClassification) = 0;
    virtual void HandleExperienceNotification(unsigned playerId, unsigned type, unsigned experience) = 0;
    virtual void HandleQuestMessagePacket(unsigned senderId, bool isConditionSet, const std::vector<unsigned>& data,
                                          unsigned receiverId) = 0;
    virtual void AddPlayerToParty(unsigned playerId, int party) = 0;
    virtual void InvitePlayerToParty(unsigned invitedId, int party) = 0;
    virtual void GameBalanceUpdate(int level) = 0;
    virtual void DifficultyRampUpdate(int level) = 0;
    // The level and seed given here come up again in the purchase and sell-back calls, next to the
    // item index. An index says which item is meant only together with the market it belongs to.
    virtual void S2C_MarketUpdate(unsigned marketId, const std::string& name, unsigned level, unsigned seed,
                                  const std::vector<unsigned>& soldItems) = 0;
    // A purchase request has two possible answers, this one and S2C_MarketPurchaseDenied, which
    // adds the status as the reason. Both repeat the market, item and buyer, so the answer can be
    // matched to its request.
    virtual void S2C_MarketPurchaseConfirmation(unsigned marketId, unsigned itemIndex, unsigned buyerId) = 0;
    virtual void S2C_MarketPurchaseDenied(unsigned marketId, unsigned itemIndex, unsigned buyerId,
                                          MarketItemStatus) = 0;
    virtual void S2C_MarketItemStatusUpdate(unsigned marketId, unsigned itemIndex, MarketItemStatus) = 0;
    virtual void C2S_MarketPurchaseRequest(unsigned marketId, unsigned level, unsigned seed, unsigned itemIndex,
                                           unsigned buyerId) = 0;
    virtual void C2S_MarketSellBack(unsigned marketId, unsigned level, unsigned seed, unsigned itemIndex,
                                    unsigned buyerId) = 0;
    virtual void C2S_MarketUpdateRequest(unsigned marketId) = 0;
    virtual void MarketCreateItem(unsigned characterId, const ItemReplicaInfo&) = 0;
    virtual void DisplayMessageRemote(unsigned receiverId, unsigned insertPlayerId, bool asBubble,
                                      const std::string& tag) = 0;
    virtual void DisplayWMessageRemote(unsigned receiverId, bool asBubble, const std::wstring& text) = 0;
    // The recipients are taken by value, so an implementation gets its own copy of the list and
    // may change it without touching the caller's.
    virtual void HandleChatMessage(const std::wstring& first, const std::wstring& second, unsigned char type,
                                   std::vector<unsigned> recipients, unsigned value, Entity* speaker) = 0;
    virtual void GameWonMsg(unsigned playerId) = 0;
    virtual void UnJoinLeader_Net(unsigned petId, bool revertTeam) = 0;
    // Engaging takes two steps: the request goes out first, and the response is addressed to the
    // host of the player who asked. The same pattern holds for shrines and containers, while the
    // disengage calls have no answer.
    virtual void EngageNpcRequest(unsigned playerId, unsigned npcId, bool first, bool second) = 0;
    virtual void EngageNpcResponse(unsigned playerId, unsigned npcId, bool first, bool second) = 0;
    virtual void DisengageNpc(unsigned playerId, unsigned npcId) = 0;
    virtual void EngageShrineRequest(unsigned playerId, unsigned shrineId) = 0;
    virtual void EngageShrineResponse(unsigned playerId, unsigned shrineId, unsigned errorCode) = 0;
    virtual void DisengageShrine(unsigned playerId, unsigned shrineId) = 0;
    virtual void HandleCleanseShrine(unsigned playerId, unsigned shrineId) = 0;
    virtual void HandleStartShrineProxy(unsigned playerId, unsigned shrineId) = 0;
    virtual void HandleShrineReward(unsigned playerId, unsigned shrineId, const Bonus&) = 0;
    virtual void EngageContainerRequest(unsigned playerId, unsigned containerId) = 0;
    virtual void EngageContainerResponse(unsigned playerId, unsigned containerId) = 0;
    virtual void DisengageContainer(unsigned playerId, unsigned containerId) = 0;
    virtual void QuestCommandDeclareTokens(unsigned playerId, const std::vector<TriggerToken>&) = 0;
    // The target is given both as an object id and as a position. It is passed by value, and an
    // override has to do the same: a const reference would be a different signature.
    virtual void QuestCommandMove(const std::string& idTag, unsigned characterId, unsigned targetId, WorldVec3 target,
                                  bool allowInterruptions) = 0;
    virtual void QuestCommandWalk(unsigned characterId, unsigned targetId, WorldVec3 target,
                                  bool allowInterruptions) = 0;
    virtual void QuestCommandPlayAnimation(const std::string& idTag, unsigned characterId, int animation, bool loop,
                                           bool allowInterruptions) = 0;
    virtual void QuestCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId,
                                      unsigned locationId, bool allowInterruptions) = 0;
    virtual void QuestCommandLockDoor(unsigned objectId, bool locked) = 0;
    virtual void QuestCommandOpenDoor(unsigned objectId, bool open) = 0;
    virtual void QuestCommandOpenDynGridEntrance(unsigned objectId, bool open) = 0;
    virtual void QuestCommandEnableMonsterSkills(unsigned objectId, bool on) = 0;
    // Beginning a task and completing a whole quest stay on the calling machine in the outbound
    // implementation; completing a single task is what gets sent.
    virtual void QuestCommandBeginQuestTask(const std::string& quest, unsigned taskId) = 0;
    virtual void QuestCommandCompleteQuestTask(const std::string& quest, unsigned taskId) = 0;
    virtual void QuestCommandCompleteQuest(const std::string& quest) = 0;
    virtual void QuestCommandGiveToken(unsigned playerId, const std::string& token) = 0;
    virtual void QuestCommandRemoveToken(unsigned playerId, const std::string& token) = 0;
    virtual void QuestCommandEvent(const std::string& event) = 0;
    virtual void QuestCommandGlobalEvent(const std::string& event) = 0;
    virtual void QuestCommandUiNotify(const std::string& tag) = 0;
    virtual void QuestCommandDestroyDestructible(unsigned objectId, const Vec3& direction, float strength,
                                                 bool flag) = 0;
    virtual void QuestCommandTakeItem(unsigned characterId, const std::string& item, int count, bool flag) = 0;
    virtual void MonsterUseController(unsigned monsterId, unsigned char controllerType) = 0;
    virtual void PostPetSpawn(unsigned ownerId, const WorldVec3& position, unsigned petId, unsigned skillId,
                              unsigned skillIndex) = 0;
    // RemovePetBonus takes the same five values, seed and jitter included, so whoever sets a bonus
    // has to keep them to be able to name the same one later.
    virtual void SetPetBonus(unsigned ownerId, const std::string& bonus, unsigned seed, float jitter,
                             unsigned level) = 0;
    virtual void RemovePetBonus(unsigned ownerId, const std::string& bonus, unsigned seed, float jitter,
                                unsigned level) = 0;
    // Has the same parameters as QuestCommandUseSkill but is a separate message, so the two
    // sources can be handled differently.
    virtual void ChatCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId,
                                     unsigned locationId, bool allowInterruptions) = 0;
};

}  // namespace GAME
