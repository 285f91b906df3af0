/*
 * Turns calls on the network interface into packets, most of them by handing the arguments
 * straight to Send. Where a message concerns one player's machine, SendToHost is used instead,
 * with the host looked up from the player's or pet owner's object id. Some operations go through
 * Here(), which applies them on this machine by calling the inbound interface; a few of these also
 * send a packet, and then the local step comes first. The class keeps no state between calls.
 * Argument order matters throughout: many neighbouring values are unsigned, so a swapped pair
 * would still compile.
 */
#include "game/network/GameEngineOutboundInterface.h"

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
namespace {

// Gives the inbound interface of this machine, for operations that must take effect here and not
// just elsewhere. It is fetched anew on each call and dereferenced without a check, so the engine
// and its inbound interface have to exist before any method that uses it is called.
GameEngineNetworkInterface& Here() { return *gGameEngine->GetInboundNetworkInterface(); }

}  // namespace

// --- Trade and gold --------------------------------------------------------------------------------------------------

void GameEngineOutboundInterface::TradeInitiate(unsigned senderId, unsigned receiverId) {
    // Only sends: the trade calls make no change on this machine, so a caller that wants the trade
    // to show here too has to see to that itself.
    Send<TradeInitiatePacket>(senderId, receiverId);
}
void GameEngineOutboundInterface::TradeCancel(unsigned senderId, unsigned receiverId) {
    Send<TradeCancelPacket>(senderId, receiverId);
}
void GameEngineOutboundInterface::TradeFinalize(unsigned senderId, unsigned receiverId) {
    Send<TradeFinalizePacket>(senderId, receiverId);
}
void GameEngineOutboundInterface::TradeAddItem(unsigned senderId, unsigned receiverId, const Vec2& slot,
                                               const ItemReplicaInfo& item) {
    // The whole replica info goes along, since the other side needs more than an id to show an
    // item it may not have.
    Send<TradeAddItemPacket>(senderId, receiverId, slot, item);
}
void GameEngineOutboundInterface::TradeRemoveItem(unsigned senderId, unsigned receiverId, unsigned itemId) {
    // Here the id is enough, because the item was described when it was added.
    Send<TradeRemoveItemPacket>(senderId, receiverId, itemId);
}
void GameEngineOutboundInterface::TradeSetGoldAmount(unsigned senderId, unsigned receiverId, unsigned gold) {
    Send<TradeSetGoldPacket>(senderId, receiverId, gold);
}
void GameEngineOutboundInterface::GiveGoldToPlayer(unsigned playerId, int gold) {
    Here().GiveGoldToPlayer(playerId, gold);  // at once: the game may end before an answer
    // Sent after the local call, so the packet tells the other side about gold that has already
    // been handed over here.
    Send<GiveGoldPacket>(playerId, gold);
}

// --- World objects ---------------------------------------------------------------------------------------------------

void GameEngineOutboundInterface::CreateItem(unsigned characterId, const WorldCoords& coords,
                                             const ItemReplicaInfo& item, std::wstring*) {
    // The caller's item is const and stays as it is; the fields are cleared on a copy.
    ItemReplicaInfo copy = item;
    copy.itemId = 0;                                         // the receiver assigns its own id
    if (characterId == 0 && !GetConnections().IsClient()) {  // dropped here; a message would lose the looks
        // Motion and owner are cleared only for an item created on this machine. A copy that is
        // sent keeps both, and loses just its id.
        copy.motion = {};
        copy.ownerId = 0;
        // Returns here so that the item isn't also sent, which would create it a second time. The
        // name is passed as null, so the caller's string is not filled in.
        return Here().CreateItem(characterId, coords, copy, nullptr);
    }
    // Reached for an item meant for a character, or by a client. For example, characterId 0 on a
    // client is sent, characterId 0 on any other machine is created above, and characterId 7 is
    // sent from either.
    Send<CreateItemPacket>(characterId, coords, copy);
}
void GameEngineOutboundInterface::CreateEntity(const WorldCoords& coords, const std::string& record,
                                               unsigned objectId) {
    Send<CreateEntityPacket>(coords, record, objectId);
}
void GameEngineOutboundInterface::CreateFixedItemTeleport(const WorldCoords& coords, unsigned ownerId,
                                                          unsigned objectId, const std::string& sectorTag, unsigned) {
    // The packet takes four values; the unnamed last argument is dropped.
    Send<CreateItemTeleportPacket>(coords, ownerId, objectId, sectorTag);
}
void GameEngineOutboundInterface::CreateGravestone(const WorldCoords& coords, unsigned ownerId, unsigned objectId) {
    // The object id is chosen by the caller and sent along, so that DestroyGravestone can later
    // name the same object with that id alone.
    Send<CreateGravestonePacket>(coords, ownerId, objectId);
}
void GameEngineOutboundInterface::DestroyGravestone(unsigned objectId) { Send<DestroyGravestonePacket>(objectId); }
void GameEngineOutboundInterface::DestroyFixedItemTeleport(unsigned objectId) {
    Send<DestroyItemTeleportPacket>(objectId);
}

// --- Players ---------------------------------------------------------------------------------------------------------

void GameEngineOutboundInterface::StoC_AllPlayersHeartbeat(const std::vector<PlayerNetHeartbeatInfo>& players) {
    // Sends the whole list in one packet, whereas CtoS_SinglePlayerHeartbeat sends one player's
    // record.
    Send<AllPlayersHeartbeatPacket>(players);
}
void GameEngineOutboundInterface::CtoS_SinglePlayerHeartbeat(const PlayerNetHeartbeatInfo& player) {
    Send<SinglePlayerHeartbeatPacket>(player);
}
void GameEngineOutboundInterface::StoC_AllPlayersUpdate(const std::vector<PlayerNetBasicInfo>& players) {
    Send<AllPlayersBasicInfoPacket>(players);
}
void GameEngineOutboundInterface::CtoS_AddNewPlayer(const PlayerNetBasicInfo& player) {
    Send<SinglePlayerBasicInfoPacket>(player);
}
void GameEngineOutboundInterface::HandleBonusToClient(const Bonus& bonus, unsigned) {
    // The player id is ignored, so the receiving side gets the bonus alone.
    Send<BonusToClientPacket>(bonus);
}
void GameEngineOutboundInterface::HandleBonusToServer(const Bonus& bonus, const WorldVec3& position,
                                                      unsigned activePlayerId) {
    // Unlike the call above, everything is passed on: the position and the active player can't be
    // worked out from the bonus.
    Send<BonusToServerPacket>(bonus, position, activePlayerId);
}
void GameEngineOutboundInterface::HandleFactionToClient(unsigned playerId, unsigned killedId, FactionType faction,
                                                        const FactionKillAdjustment& adjustment,
                                                        MonsterClassification classification) {
    // Goes to the machine that hosts the player. The id serves twice, to find that host and as
    // part of the message.
    SendToHost<FactionToClientPacket>(GetHostOfObject(playerId), playerId, killedId, faction, adjustment,
                                      classification);
}
void GameEngineOutboundInterface::HandleExperienceNotification(unsigned playerId, unsigned type, unsigned experience) {
    // Here the id only selects the host. The packet holds just type and experience, so the
    // receiver has to know for itself which player they are for.
    SendToHost<ExperienceNotificationPacket>(GetHostOfObject(playerId), type, experience);
}
void GameEngineOutboundInterface::HandleQuestMessagePacket(unsigned senderId, bool isConditionSet,
                                                           const std::vector<unsigned>& data, unsigned receiverId) {
    // Sent with all four values although the inbound override has an empty body, so applying it
    // through that class has no effect.
    Send<QuestMessagePacket>(senderId, isConditionSet, data, receiverId);
}
void GameEngineOutboundInterface::AddPlayerToParty(unsigned playerId, int party) {
    // Player and party are both needed, as the receiver can't tell from the sender alone whom the
    // change is about.
    Send<JoinPartyConfigCmdPacket>(playerId, party);
}
void GameEngineOutboundInterface::InvitePlayerToParty(unsigned invitedId, int party) {
    Send<InvitePartyConfigCmdPacket>(invitedId, party);
}
void GameEngineOutboundInterface::GameBalanceUpdate(int level) { Send<GameBalanceUpdatePacket>(level); }
void GameEngineOutboundInterface::DifficultyRampUpdate(int level) { Send<DifficultyRampUpdatePacket>(level); }

// --- Markets ---------------------------------------------------------------------------------------------------------

void GameEngineOutboundInterface::S2C_MarketUpdate(unsigned marketId, const std::string& name, unsigned level,
                                                   unsigned seed, const std::vector<unsigned>& soldItems) {
    // Sends the list of sold items together with level and seed, so one packet describes the
    // market's state in full as this call knows it.
    Send<MarketS2CUpdatePacket>(marketId, name, level, seed, soldItems);
}
void GameEngineOutboundInterface::S2C_MarketPurchaseConfirmation(unsigned marketId, unsigned itemIndex,
                                                                 unsigned buyerId) {
    Send<MarketS2CPurchaseConfirmationPacket>(marketId, itemIndex, buyerId);
}
void GameEngineOutboundInterface::S2C_MarketPurchaseDenied(unsigned marketId, unsigned itemIndex, unsigned buyerId,
                                                           MarketItemStatus status) {
    // Carries the status on top of what a confirmation has, so the buyer's side can tell why the
    // purchase failed.
    Send<MarketS2CPurchaseDeniedPacket>(marketId, itemIndex, buyerId, status);
}
void GameEngineOutboundInterface::S2C_MarketItemStatusUpdate(unsigned marketId, unsigned itemIndex,
                                                             MarketItemStatus status) {
    Send<MarketS2CStatusUpdatePacket>(marketId, itemIndex, status);
}
void GameEngineOutboundInterface::C2S_MarketPurchaseRequest(unsigned marketId, unsigned level, unsigned seed,
                                                            unsigned itemIndex, unsigned buyerId) {
    // Only asks. Nothing is bought on this machine by this call; the outcome arrives later as a
    // confirmation or a denial.
    Send<MarketC2SPurchaseRequestPacket>(marketId, level, seed, itemIndex, buyerId);
}
void GameEngineOutboundInterface::C2S_MarketSellBack(unsigned marketId, unsigned level, unsigned seed,
                                                     unsigned itemIndex, unsigned buyerId) {
    // Takes the same five values in the same order as a purchase request, so the packet type is
    // all that tells buying from selling back.
    Send<MarketC2SSellBackPacket>(marketId, level, seed, itemIndex, buyerId);
}
void GameEngineOutboundInterface::C2S_MarketUpdateRequest(unsigned marketId) {
    Send<MarketC2SUpdateRequestPacket>(marketId);
}
void GameEngineOutboundInterface::MarketCreateItem(unsigned characterId, const ItemReplicaInfo& item) {
    Here().MarketCreateItem(characterId, item);  // the others hear of it through CarriedItemsReporter
}

// --- Messages --------------------------------------------------------------------------------------------------------

void GameEngineOutboundInterface::DisplayMessageRemote(unsigned receiverId, unsigned insertPlayerId, bool asBubble,
                                                       const std::string& tag) {
    // Sends the tag and not finished text, along with the id of the player to insert, so the
    // message can be put together on arrival. DisplayWMessageRemote sends the text itself.
    Send<RemoteMessagePacket>(receiverId, insertPlayerId, asBubble, tag);
}
void GameEngineOutboundInterface::DisplayWMessageRemote(unsigned receiverId, bool asBubble, const std::wstring& text) {
    Send<RemoteWMessagePacket>(receiverId, asBubble, text);
}
void GameEngineOutboundInterface::HandleChatMessage(const std::wstring& first, const std::wstring& second,
                                                    unsigned char type, std::vector<unsigned> recipients,
                                                    unsigned value, Entity*) {
    // The speaker is left out, as a pointer from this process can't be used in another one.
    Send<ChatPacket>(first, second, type, recipients, value);
}
void GameEngineOutboundInterface::GameWonMsg(unsigned playerId) { Send<GameWonPacket>(playerId); }
void GameEngineOutboundInterface::UnJoinLeader_Net(unsigned petId, bool revertTeam) {
    Send<UnJoinLeaderPacket>(petId, revertTeam);
}

// --- Talking to NPCs, shrines and containers -------------------------------------------------------------------------

void GameEngineOutboundInterface::EngageNpcRequest(unsigned playerId, unsigned npcId, bool first, bool second) {
    // A request goes through plain Send, with no host worked out here; the player id inside tells
    // the receiver who is asking and where the answer belongs.
    Send<EngageNpcRequestPacket>(playerId, npcId, first, second);
}
void GameEngineOutboundInterface::EngageNpcResponse(unsigned playerId, unsigned npcId, bool first, bool second) {
    // The answer concerns one player, so it goes to the host of that player instead of through the
    // general Send. The NPC id and both flags are repeated so that the response can be understood
    // without the request.
    SendToHost<EngageNpcResponsePacket>(GetHostOfObject(playerId), playerId, npcId, first, second);
}
void GameEngineOutboundInterface::DisengageNpc(unsigned playerId, unsigned npcId) {
    Send<DisengageNpcPacket>(playerId, npcId);
}
void GameEngineOutboundInterface::EngageShrineRequest(unsigned playerId, unsigned shrineId) {
    Send<EngageShrineRequestPacket>(playerId, shrineId);
}
void GameEngineOutboundInterface::EngageShrineResponse(unsigned playerId, unsigned shrineId, unsigned errorCode) {
    // The error code travels with the response, so a refused request is answered through this same
    // call and not by silence.
    SendToHost<EngageShrineResponsePacket>(GetHostOfObject(playerId), playerId, shrineId, errorCode);
}
void GameEngineOutboundInterface::DisengageShrine(unsigned playerId, unsigned shrineId) {
    Send<DisengageShrinePacket>(playerId, shrineId);
}
void GameEngineOutboundInterface::HandleCleanseShrine(unsigned playerId, unsigned shrineId) {
    Send<CleanseShrinePacket>(playerId, shrineId);
}
void GameEngineOutboundInterface::HandleStartShrineProxy(unsigned playerId, unsigned shrineId) {
    Send<StartShrineProxyPacket>(playerId, shrineId);
}
void GameEngineOutboundInterface::HandleShrineReward(unsigned playerId, unsigned shrineId, const Bonus& bonus) {
    // Addressed to the host of the player who gets the reward. The bonus is sent in full, so the
    // receiver needn't work it out from the shrine.
    SendToHost<ShrineRewardPacket>(GetHostOfObject(playerId), playerId, shrineId, bonus);
}
void GameEngineOutboundInterface::EngageContainerRequest(unsigned playerId, unsigned containerId) {
    Send<EngageContainerRequestPacket>(playerId, containerId);
}
void GameEngineOutboundInterface::EngageContainerResponse(unsigned playerId, unsigned containerId) {
    // Has no error code or flag, unlike the shrine and NPC responses, so this packet can't express
    // a refusal.
    SendToHost<EngageContainerResponsePacket>(GetHostOfObject(playerId), playerId, containerId);
}
void GameEngineOutboundInterface::DisengageContainer(unsigned playerId, unsigned containerId) {
    Send<DisengageContainerPacket>(playerId, containerId);
}

// --- Quest commands --------------------------------------------------------------------------------------------------

void GameEngineOutboundInterface::QuestCommandDeclareTokens(unsigned playerId,
                                                            const std::vector<TriggerToken>& tokens) {
    // Sends the full list in one packet, so the tokens arrive together. QuestCommandGiveToken and
    // QuestCommandRemoveToken send a single change.
    Send<QuestCommandDeclareTokensPacket>(playerId, tokens);
}
void GameEngineOutboundInterface::QuestCommandMove(const std::string& idTag, unsigned characterId, unsigned targetId,
                                                   WorldVec3 target, bool allowInterruptions) {
    // Object id and position are both sent; this method doesn't choose between them, so the choice
    // is left to the receiver.
    Send<QuestCommandMovePacket>(idTag, characterId, targetId, target, allowInterruptions);
}
void GameEngineOutboundInterface::QuestCommandWalk(unsigned characterId, unsigned targetId, WorldVec3 target,
                                                   bool allowInterruptions) {
    Send<QuestCommandWalkPacket>(characterId, targetId, target, allowInterruptions);
}
void GameEngineOutboundInterface::QuestCommandPlayAnimation(const std::string& idTag, unsigned characterId,
                                                            int animation, bool loop, bool allowInterruptions) {
    // The idTag goes along here as it does for a move, but QuestCommandWalk and
    // QuestCommandUseSkill have none to send.
    Send<QuestCommandPlayAnimationPacket>(idTag, characterId, animation, loop, allowInterruptions);
}
void GameEngineOutboundInterface::QuestCommandUseSkill(unsigned characterId, const std::string& skill,
                                                       unsigned targetId, unsigned locationId,
                                                       bool allowInterruptions) {
    Send<QuestCommandUseSkillPacket>(characterId, skill, targetId, locationId, allowInterruptions);
}
void GameEngineOutboundInterface::QuestCommandLockDoor(unsigned objectId, bool locked) {
    Send<QuestCommandLockDoorPacket>(objectId, locked);
}
void GameEngineOutboundInterface::QuestCommandOpenDoor(unsigned objectId, bool open) {
    Send<QuestCommandOpenDoorPacket>(objectId, open);
}
void GameEngineOutboundInterface::QuestCommandOpenDynGridEntrance(unsigned objectId, bool open) {
    // The inbound override of this operation is empty, so a receiver that applies the packet
    // through it changes nothing.
    Send<QuestCommandOpenDynGridEntrancePacket>(objectId, open);
}
void GameEngineOutboundInterface::QuestCommandEnableMonsterSkills(unsigned objectId, bool on) {
    Send<QuestCommandEnableMonsterSkillsPacket>(objectId, on);
}
void GameEngineOutboundInterface::QuestCommandBeginQuestTask(const std::string& quest, unsigned taskId) {
    // Applied on this machine only; no packet is sent for the start of a task.
    Here().QuestCommandBeginQuestTask(quest, taskId);
}
void GameEngineOutboundInterface::QuestCommandCompleteQuestTask(const std::string& quest, unsigned taskId) {
    // The quest is looked up by name in this machine's own repository, because whether to send
    // depends on a setting of the task.
    const Quest2* knownQuest = Singleton<Quest2Repository>::Get()->GetQuest(quest);
    // An unknown quest gives a null task without the second lookup, which would otherwise go
    // through a null pointer.
    const Quest2Task* task = knownQuest ? knownQuest->GetTaskByUid(taskId) : nullptr;
    // Sends only for a known task that isn't marked DontPropagate. An unknown quest, an unknown
    // task id and a marked task all end here quietly. This method doesn't complete the task on
    // this machine, so a caller can't count on it for that.
    if (task && !task->DontPropagate()) Send<QuestCommandCompleteQuestTaskPacket>(quest, taskId);
}
void GameEngineOutboundInterface::QuestCommandCompleteQuest(const std::string& quest) {
    // Local only, like beginning a task: the other machines get no packet from this call.
    Here().QuestCommandCompleteQuest(quest);
}
void GameEngineOutboundInterface::QuestCommandGiveToken(unsigned playerId, const std::string& token) {
    Send<QuestCommandGiveTokenPacket>(playerId, token);
}
void GameEngineOutboundInterface::QuestCommandRemoveToken(unsigned playerId, const std::string& token) {
    Send<QuestCommandRemoveTokenPacket>(playerId, token);
}
void GameEngineOutboundInterface::QuestCommandEvent(const std::string& event) { Send<QuestCommandEventPacket>(event); }
void GameEngineOutboundInterface::QuestCommandGlobalEvent(const std::string& event) {
    // Raised here first and then sent, so the event also takes effect on the machine that caused
    // it. QuestCommandEvent only sends.
    Here().QuestCommandGlobalEvent(event);
    Send<QuestCommandGlobalEventPacket>(event);
}
// Shown on this machine only; nothing is sent.
void GameEngineOutboundInterface::QuestCommandUiNotify(const std::string& tag) { Here().QuestCommandUiNotify(tag); }
void GameEngineOutboundInterface::QuestCommandDestroyDestructible(unsigned objectId, const Vec3& direction,
                                                                  float strength, bool flag) {
    Send<QuestCommandDestroyDestructiblePacket>(objectId, direction, strength, flag);
}
void GameEngineOutboundInterface::QuestCommandTakeItem(unsigned characterId, const std::string& item, int count,
                                                       bool flag) {
    // Takes the item on this machine and sends no packet. All four arguments are passed on
    // unchanged, so any limit on the count is up to the inbound side.
    Here().QuestCommandTakeItem(characterId, item, count, flag);
}

// --- Pets and monsters -----------------------------------------------------------------------------------------------

void GameEngineOutboundInterface::MonsterUseController(unsigned monsterId, unsigned char controllerType) {
    Send<MonsterUseControllerPacket>(monsterId, controllerType);
}
void GameEngineOutboundInterface::PostPetSpawn(unsigned ownerId, const WorldVec3& position, unsigned petId,
                                               unsigned skillId, unsigned skillIndex) {
    // Sent to the host of the owner, not of the pet: the owner id comes first in the packet as
    // well, so the receiver can link the new pet to it.
    SendToHost<PostPetSpawnPacket>(GetHostOfObject(ownerId), ownerId, position, petId, skillId, skillIndex);
}
void GameEngineOutboundInterface::SetPetBonus(unsigned ownerId, const std::string& bonus, unsigned seed, float jitter,
                                              unsigned level) {
    // Seed and jitter are sent with the bonus name, so the receiver can work from the same numbers
    // as the sender instead of rolling its own.
    Send<SetPetBonusPacket>(ownerId, bonus, seed, jitter, level);
}
void GameEngineOutboundInterface::RemovePetBonus(unsigned ownerId, const std::string& bonus, unsigned seed,
                                                 float jitter, unsigned level) {
    // Repeats the values given to SetPetBonus. A different seed or level would describe another
    // bonus than the one that was set.
    Send<RemovePetBonusPacket>(ownerId, bonus, seed, jitter, level);
}
void GameEngineOutboundInterface::ChatCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId,
                                                      unsigned locationId, bool allowInterruptions) {
    // Uses its own packet type although the values match those of QuestCommandUseSkill, so the
    // receiver can tell the two commands apart.
    Send<ChatCommandUseSkillPacket>(characterId, skill, targetId, locationId, allowInterruptions);
}

}  // namespace GAME
