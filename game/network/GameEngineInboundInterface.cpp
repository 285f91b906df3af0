/*
 * Receives what other machines send and applies it to the local game. Most methods find an object
 * or a manager and pass the arguments on, and do nothing when an object they need is gone.
 * Requests to engage an NPC, a shrine or a container are decided here and answered through the
 * network interface, where the id 0 stands for a refusal. Small helpers look up controllers,
 * skills and markets, and two limits bound the messages that wait for the player.
 */
#include "game/network/GameEngineInboundInterface.h"

#include <numbers>

#include "engine/core/Engine.h"
#include "engine/core/Singleton.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/TriggerToken.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Entity.h"
#include "game/character/AnimationSet.h"
#include "game/character/controller/ControllerAI.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/inventory/trade/MarketClient.h"
#include "game/inventory/trade/MarketServer.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/monsters/npc/ServiceNpcs.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerManagerServer.h"
#include "game/network/ServicesModules.h"
#include "game/network/commands/FixedItemCommands.h"
#include "game/player/Player.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/Quest2Task.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/FixedDoor.h"
#include "game/world/FixedItemContainer.h"
#include "game/world/FixedItemDoor.h"
#include "game/world/FixedItemQuestObject.h"
#include "game/world/places/StaticShrine.h"
#include "game/world/scenery/Destructible.h"

namespace GAME {
namespace {

// Limits for the texts that other machines send, and that are kept until the player here has read them.
constexpr size_t kMostWaiting = 20;
// Counted in wchar_t units and for each text by itself, so the two texts of one chat message may
// each have 1000.
constexpr size_t kMostCharacters = 1000;

// The item falls with the motion in its replica info, rotated at random.
void DropItem(Item& item, const WorldVec3& place, const ItemReplicaInfo& record) {
    // A full circle in radians times the random fraction: 0.25 gives about 1.57, a quarter turn.
    const float angle = RandomFraction() * 2 * std::numbers::pi_v<float>;
    WorldCoords coords(place);
    // Only the facing changes, as the turn is about the y axis, the one along which the item falls
    // by default.
    coords.Rotate({0, 1, 0}, angle);
    item.SetAltPickUpLocation(place);
    // When placing fails the item must not be touched again, so everything that needs it in the
    // world comes after this test.
    if (!PlaceOrDestroy(&item, coords, /*preload=*/false)) return;
    item.SetPhysicsSimulation(Entity::kThrownSimulation);
    // A record without motion would leave the item hanging with no push, so it gets a downward
    // one: (0, 0, 0) becomes (0, -2, 0), while (1, 3, 0) is kept.
    item.SetMotion(record.motion == Vec3() ? Vec3{0, -2, 0} : record.motion);
    item.SetOwner(record.ownerId);
    item.SetDropSoundToPlay();
}

// Dereferences the singleton directly, so the repository must exist before a quest command comes
// in.
Quest2Repository& GetQuests() { return *Singleton<Quest2Repository>::Get(); }

// Null when the character is gone, which lets callers test the controller alone. A result that
// isn't null also proves that the character exists, and QuestCommandWalk and ChatCommandUseSkill
// rely on that when they look the character up again.
ControllerAI* FindController(unsigned characterId) {
    const Character* character = ObjectManager::GetObject<Character>(characterId);
    return character ? character->GetControllerAs<ControllerAI>() : nullptr;
}

// Turns the name of a skill into the id it has with this character. When the character is gone the
// result is 0.
unsigned FindSkillId(unsigned characterId, const std::string& skill) {
    const Character* character = ObjectManager::GetObject<Character>(characterId);
    return character ? character->GetSkillManager().FindSkillId(skill.c_str()) : 0;
}

// May be null, and the callers then drop the message.
MarketClient* FindMarketClient(unsigned marketId) {
    return gGameEngine->GetClientServices()->GetMarketClient(marketId);
}

// A request may contain any id; a MarketServer is created only for a merchant's.
MarketServer* ReachMarketServer(unsigned marketId) {
    // For an id that belongs to no merchant only a market that already exists is found, so callers
    // have to test for null.
    GameEngineServerServicesModuleBase& services = *gGameEngine->GetServerServices();
    return ObjectManager::GetObject<NpcMerchant>(marketId) ? services.CreateMarketServer(marketId)
                                                           : services.GetMarketServer(marketId);
}

}  // namespace

// --- Trade and gold --------------------------------------------------------------------------------------------------

void GameEngineInboundInterface::TradeInitiate(unsigned senderId, unsigned) {
    // The trade methods act for the sender. The second id that comes with each of them is unnamed
    // and plays no part.
    gGameEngine->GetTradeManager()->HandleInitiateTradeInbound(senderId);
}

void GameEngineInboundInterface::TradeCancel(unsigned senderId, unsigned) {
    gGameEngine->GetTradeManager()->HandleCancelTradeInbound(senderId);
}

void GameEngineInboundInterface::TradeFinalize(unsigned senderId, unsigned) {
    gGameEngine->GetTradeManager()->HandleFinalizeTradeInbound(senderId);
}

void GameEngineInboundInterface::TradeAddItem(unsigned senderId, unsigned, const Vec2& slot,
                                              const ItemReplicaInfo& item) {
    gGameEngine->GetTradeManager()->HandleAddItemInbound(senderId, slot, item);
}

// Adding an item needs its whole replica info, but taking it back needs only its id.
void GameEngineInboundInterface::TradeRemoveItem(unsigned senderId, unsigned, unsigned itemId) {
    gGameEngine->GetTradeManager()->HandleRemoveItemInbound(senderId, itemId);
}

void GameEngineInboundInterface::TradeSetGoldAmount(unsigned senderId, unsigned, unsigned gold) {
    gGameEngine->GetTradeManager()->HandleSetGoldAmountInbound(senderId, gold);
}

// The sign selects the direction: 50 adds 50 and -50 takes 50 away. An amount of 0 goes the second
// way and subtracts nothing.
void GameEngineInboundInterface::GiveGoldToPlayer(unsigned playerId, int gold) {
    Player* player = ObjectManager::GetObject<Player>(playerId);
    if (!player) return;
    if (gold > 0) {
        player->AddMoney(static_cast<unsigned>(gold));
    } else {
        // Negating in unsigned arithmetic avoids the overflow that -gold would have for the lowest
        // int: -50 gives 50, and -2147483648 gives 2147483648, which no int could hold.
        player->SubtractMoney(0u - static_cast<unsigned>(gold));
    }
}

// --- World objects ---------------------------------------------------------------------------------------------------

void GameEngineInboundInterface::CreateItem(unsigned characterId, const WorldCoords& coords,
                                            const ItemReplicaInfo& record, std::wstring* name) {
    // The item is made before its receiver is looked up, so each way out from here on must drop
    // it, give it away or destroy it.
    Item* item = Item::CreateItem(record);
    if (!item) return;
    // Read now, because dropping or giving away the item may end its existence. Callers that don't
    // need the name pass null.
    if (name) *name = item->GetGameDescription(/*noColour=*/false, /*highlight=*/false);
    // No character means the ground. Only this case uses the coords.
    if (characterId == 0) return DropItem(*item, coords, record);
    if (Character* character = ObjectManager::GetObject<Character>(characterId)) {
        character->GiveItemToCharacter(item, false);
        return;
    }
    gEngine->Log(kLogFailure, "GameEngine: Unable to resolve character (%u) to give item (%u)", characterId,
                 record.itemId);
    // Nobody took the item, so it is destroyed and not left behind without a place or an owner. It
    // isn't dropped at the coords instead.
    ObjectManager::DestroyObject(item);
}

void GameEngineInboundInterface::CreateEntity(const WorldCoords& coords, const std::string& record, unsigned objectId) {
    gEngine->Log(kLogInfo, "GameEngineInboundInterface::CreateEntity(): Trying to create %s", record.c_str());
    // Loading is put off here, so that the entity already has its coords when LoadObjectData reads
    // its data. The object gets the id from the message and not a new one.
    auto* entity = ObjectManager::CreateObjectFromFile<Entity>(record, objectId, /*load=*/false);
    if (!entity) return;
    entity->SetCoords(coords);  // the monsters of a proxy get levels that suit its place
    ObjectManager::LoadObjectData(entity);
    gEngine->Log(kLogInfo, "GameEngineInboundInterface::CreateEntity(): Created %s", record.c_str());
    // Comes last, since the entity has to be loaded before it enters the world. The coords are the
    // same ones that were set before loading.
    PlaceOrDestroy(entity, coords);
}

void GameEngineInboundInterface::CreateFixedItemTeleport(const WorldCoords& coords, unsigned ownerId, unsigned objectId,
                                                         const std::string& sectorTag, unsigned) {
    gGameEngine->CreateFixedItemTeleportNetHook(coords, ownerId, objectId, sectorTag);
}

void GameEngineInboundInterface::CreateGravestone(const WorldCoords& coords, unsigned ownerId, unsigned objectId) {
    gGameEngine->CreateGravestoneNetHook(coords, ownerId, objectId);
}

void GameEngineInboundInterface::DestroyGravestone(unsigned objectId) { gGameEngine->RemoveGravestone(objectId); }

void GameEngineInboundInterface::DestroyFixedItemTeleport(unsigned objectId) {
    gGameEngine->DestroyFixedItemTeleportNetHook(objectId);
}

// --- Players ---------------------------------------------------------------------------------------------------------

void GameEngineInboundInterface::StoC_AllPlayersHeartbeat(const std::vector<PlayerNetHeartbeatInfo>& players) {
    gGameEngine->GetPlayerManagerClient()->HandlePlayerHeartbeatInbound(players);
}

// The server's player manager exists only on some machines; on the others the message is ignored.
// The client's manager is used without such a test.
void GameEngineInboundInterface::CtoS_SinglePlayerHeartbeat(const PlayerNetHeartbeatInfo& player) {
    if (auto* server = gGameEngine->GetPlayerManagerServer()) server->HandlePlayerHeartbeatInbound(player);
}

void GameEngineInboundInterface::StoC_AllPlayersUpdate(const std::vector<PlayerNetBasicInfo>& players) {
    gGameEngine->GetPlayerManagerClient()->HandlePlayerUpdate(players);
}

void GameEngineInboundInterface::CtoS_AddNewPlayer(const PlayerNetBasicInfo& player) {
    if (auto* server = gGameEngine->GetPlayerManagerServer()) server->HandleNewPlayer(player);
}

// Only the bonus is passed on; the id that comes with it isn't used.
void GameEngineInboundInterface::HandleBonusToClient(const Bonus& bonus, unsigned) {
    gGameEngine->GetPlayerManagerClient()->HandleBonus(bonus);
}

void GameEngineInboundInterface::HandleBonusToServer(const Bonus& bonus, const WorldVec3& position,
                                                     unsigned activePlayerId) {
    gGameEngine->HandleBonusToServerInbound(bonus, position, activePlayerId);
}

void GameEngineInboundInterface::HandleFactionToClient(unsigned playerId, unsigned killedId, FactionType faction,
                                                       const FactionKillAdjustment& adjustment,
                                                       MonsterClassification classification) {
    gGameEngine->GetPlayerManagerClient()->HandleFaction(playerId, killedId, faction, adjustment, classification);
}

void GameEngineInboundInterface::HandleExperienceNotification(unsigned playerId, unsigned type, unsigned experience) {
    gGameEngine->HandleExperienceNotification(playerId, type, experience);
}

// A leader hands over the old party before joining another; afterwards the old party could no longer be identified.
void GameEngineInboundInterface::AddPlayerToParty(unsigned playerId, int party) {
    // Works in two parts: first the old party is handed over if the local player led it, then both
    // player lists learn the new party.
    PartyManager& parties = *gGameEngine->GetPartyManager();
    // A party that carries the player's own id doesn't count as leaving. For the local player 7,
    // party 7 gives false, and party 12 or -1 gives true. The cast is needed because party is
    // signed.
    const bool isLeaving = playerId == gGameEngine->GetPlayerId() && party != static_cast<int>(playerId);
    // Has to run before the lists below change, as IsPartyLeader and the reassignment still need
    // the old membership.
    if (isLeaving && gGameEngine->GetMainPlayer() && parties.IsPartyLeader(playerId)) parties.ReassignRemainingParty();

    // The client's list is updated on each machine, and the server's as well where there is one,
    // so that the two agree.
    gGameEngine->GetPlayerManagerClient()->AddPlayerToParty(playerId, party);
    if (auto* server = gGameEngine->GetPlayerManagerServer()) server->AddPlayerToParty(playerId, party);
}

void GameEngineInboundInterface::InvitePlayerToParty(unsigned invitedId, int party) {
    gGameEngine->GetPartyManager()->HandlePartyInvite(invitedId, party);
}

void GameEngineInboundInterface::GameBalanceUpdate(int level) { gGameEngine->SetGameBalanceLevel(level); }
void GameEngineInboundInterface::DifficultyRampUpdate(int level) { gGameEngine->SetDifficultyRamp(level); }
void GameEngineInboundInterface::GameWonMsg(unsigned playerId) { gGameEngine->GameWon(playerId); }

// --- Markets ---------------------------------------------------------------------------------------------------------

void GameEngineInboundInterface::S2C_MarketUpdate(unsigned marketId, const std::string& name, unsigned level,
                                                  unsigned seed, const std::vector<unsigned>& soldItems) {
    // A market for which this machine has no client is skipped, here and in the three answers that
    // follow.
    if (MarketClient* market = FindMarketClient(marketId)) market->HandleMarketUpdate(name, level, seed, soldItems);
}

void GameEngineInboundInterface::S2C_MarketPurchaseConfirmation(unsigned marketId, unsigned itemIndex,
                                                                unsigned buyerId) {
    if (MarketClient* market = FindMarketClient(marketId)) market->HandlePurchaseConfirmation(itemIndex, buyerId);
}

void GameEngineInboundInterface::S2C_MarketPurchaseDenied(unsigned marketId, unsigned itemIndex, unsigned buyerId,
                                                          MarketItemStatus status) {
    if (MarketClient* market = FindMarketClient(marketId)) market->HandlePurchaseDenied(itemIndex, buyerId, status);
}

void GameEngineInboundInterface::S2C_MarketItemStatusUpdate(unsigned marketId, unsigned itemIndex,
                                                            MarketItemStatus status) {
    if (MarketClient* market = FindMarketClient(marketId)) market->HandleItemStatusUpdate(itemIndex, status);
}

void GameEngineInboundInterface::C2S_MarketPurchaseRequest(unsigned marketId, unsigned level, unsigned seed,
                                                           unsigned itemIndex, unsigned buyerId) {
    // The market may be created by this very request if the id is a merchant's. For other unknown
    // ids the purchase is dropped without an answer.
    if (MarketServer* market = ReachMarketServer(marketId))
        market->HandlePurchaseRequest(level, seed, itemIndex, buyerId);
}

void GameEngineInboundInterface::C2S_MarketSellBack(unsigned marketId, unsigned level, unsigned seed,
                                                    unsigned itemIndex, unsigned buyerId) {
    if (MarketServer* market = ReachMarketServer(marketId)) market->HandleSellBack(level, seed, itemIndex, buyerId);
}

void GameEngineInboundInterface::C2S_MarketUpdateRequest(unsigned marketId) {
    // A first request for a merchant's goods also brings the market into being before it is asked
    // for its state.
    if (MarketServer* market = ReachMarketServer(marketId)) market->HandleUpdateRequest();
}

// The default coords are there only to fill the parameter. They would matter for the character id
// 0, when CreateItem drops the item at that place, and no name is asked for.
void GameEngineInboundInterface::MarketCreateItem(unsigned characterId, const ItemReplicaInfo& item) {
    CreateItem(characterId, WorldCoords(), item, nullptr);
}

// --- Messages --------------------------------------------------------------------------------------------------------

void GameEngineInboundInterface::DisplayMessageRemote(unsigned receiverId, unsigned insertPlayerId, bool asBubble,
                                                      const std::string& tag) {
    // The tag travels and the text is looked up here, so it follows the language of this machine.
    const LocalizationManager& texts = LocalizationManager::Instance();
    // With a player id the tag's text gets that player's name inserted. With 0 the tag itself is
    // the argument of a general format. Either way the result passes through the limits of
    // DisplayWMessageRemote.
    DisplayWMessageRemote(receiverId, asBubble,
                          insertPlayerId ? texts.Localize(tag, gGameEngine->GetPlayerName(insertPlayerId))
                                         : texts.Localize("SimpleStringFormat", tag));
}

// Shows the text as a notification or as a dialog, depending on asBubble. Each kind has its own
// limit: with 19 waiting one more is accepted, with 20 the new message is dropped silently.
// Notifications are counted together, whatever their source, but dialogs only if they come from
// remote messages. The receiver's id isn't used.
void GameEngineInboundInterface::DisplayWMessageRemote(unsigned, bool asBubble, const std::wstring& message) {
    // Cuts longer texts to the limit; a shorter text, or an empty one, is copied whole.
    const std::wstring text = message.substr(0, kMostCharacters);
    if (asBubble && gGameEngine->GetUINotifications().size() < kMostWaiting) {
        gGameEngine->AddUINotification(UINotification::kNotice, text, false);
    } else if (!asBubble &&
               gGameEngine->GetDialogManager()->CountWaiting(InterestedParty::RemoteMessage) < kMostWaiting) {
        gGameEngine->GetDialogManager()->AddDialog(DialogType::Message, /*wantsAnswer=*/false,
                                                   InterestedParty::RemoteMessage, text, /*modal=*/true,
                                                   /*closable=*/true);
    }
}

void GameEngineInboundInterface::HandleChatMessage(const std::wstring& first, const std::wstring& second,
                                                   unsigned char type, std::vector<unsigned>, unsigned,
                                                   Entity* speaker) {
    // Each text is cut separately. The list of ids and the number after it are not used.
    gGameEngine->AddChatMessage(first.substr(0, kMostCharacters), second.substr(0, kMostCharacters), type, speaker);
}

// --- Talking to NPCs, shrines and containers -------------------------------------------------------------------------

// An NPC talks to one player at a time. The answer names no NPC when it is busy, gone or far away.
void GameEngineInboundInterface::EngageNpcRequest(unsigned playerId, unsigned npcId, bool first, bool second) {
    // A player without a character here is treated like a missing NPC, so both end in the same
    // refusal.
    Npc* npc = ObjectManager::GetObject<Character>(playerId) ? ObjectManager::GetObject<Npc>(npcId) : nullptr;
    // Setting the pointer to null merges this case with the missing NPC, and the tests below need
    // no third one.
    if (npc && !SocialTargets::IsInReach(playerId, *npc)) npc = nullptr;
    // A repeated request from the current partner gets no second answer. This has to come before
    // the next test, which would refuse the partner because the NPC is already chatting.
    if (npc && npc->IsChatting() && npc->GetSocialTarget() == playerId) return;
    if (!npc || npc->IsChatting()) {
        gGameEngine->GetNetworkInterface()->EngageNpcResponse(playerId, 0, /*first=*/false, /*second=*/false);
        return;
    }
    // Only players of other machines are added here. The NPC is taken before the answer goes out,
    // so the next request from somebody else finds it busy.
    if (playerId != gGameEngine->GetPlayerId()) npc->AddSocialTarget(playerId);
    // Both flags go back just as they came, while a refusal sends them as false.
    gGameEngine->GetNetworkInterface()->EngageNpcResponse(playerId, npcId, first, second);
}

void GameEngineInboundInterface::EngageNpcResponse(unsigned playerId, unsigned npcId, bool first, bool second) {
    gGameEngine->EngageNpcResponse(playerId, npcId, first, second);
}

void GameEngineInboundInterface::DisengageNpc(unsigned playerId, unsigned npcId) {
    // The player's character isn't looked up, so an NPC can also be let go of when that character
    // is already gone.
    if (Npc* npc = ObjectManager::GetObject<Npc>(npcId)) npc->DeleteSocialTarget(playerId);
}

// A shrine serves one player at a time, and nobody once its guardians have been called. A refusal names no shrine.
void GameEngineInboundInterface::EngageShrineRequest(unsigned playerId, unsigned shrineId) {
    // These values are sent as plain numbers, so they must mean the same on each machine. kNone
    // goes with an acceptance and with a refusal for a missing or distant party alike; only the
    // shrine id tells them apart.
    enum Error : unsigned { kNone = 0, kBusy = 1, kRestored = 2, kLocked = 3 };
    GameEngineNetworkInterface& network = *gGameEngine->GetNetworkInterface();
    // Sends 0 in place of the shrine id. It returns nothing, which lets each test below refuse and
    // leave in one statement.
    const auto refuse = [&](Error error) { network.EngageShrineResponse(playerId, 0, error); };

    auto* shrine = ObjectManager::GetObject<StaticShrine>(shrineId);
    // Must stay first, because the later tests use the shrine without checking the pointer.
    if (!shrine || !ObjectManager::GetObject<Character>(playerId)) return refuse(kNone);
    if (!SocialTargets::IsInReach(playerId, *shrine)) return refuse(kNone);
    // The order of the tests decides which reason the player gets: a shrine that is locked and
    // also busy reports 3, not 1.
    if (shrine->IsLocked()) return refuse(kLocked);
    if (shrine->IsActiveForMainPlayer() || shrine->IsCleansed()) return refuse(kRestored);
    // The partner who asks again is passed over in silence, before the next test would call the
    // shrine busy.
    if (shrine->IsChatting() && shrine->GetSocialTarget() == playerId) return;
    // A guarded shrine is refused as busy even when nobody is talking to it.
    if (shrine->IsChatting() || shrine->GetState() == StaticShrine_State::Guarded) return refuse(kBusy);

    if (playerId != gGameEngine->GetPlayerId()) shrine->AddSocialTarget(playerId);
    // Reached only after all refusals, so a refused request leaves the state as it was.
    shrine->SetState(StaticShrine_State::Engaged);
    network.EngageShrineResponse(playerId, shrineId, kNone);
}

void GameEngineInboundInterface::EngageShrineResponse(unsigned playerId, unsigned shrineId, unsigned errorCode) {
    gGameEngine->EngageShrineResponse(playerId, shrineId, errorCode);
}

void GameEngineInboundInterface::DisengageShrine(unsigned playerId, unsigned shrineId) {
    auto* shrine = ObjectManager::GetObject<StaticShrine>(shrineId);
    // Only the player who is engaged with the shrine can be taken off it, and the character must
    // still exist, unlike when an NPC is left.
    if (shrine && ObjectManager::GetObject<Character>(playerId) && shrine->IsChattingWithPlayer(playerId))
        shrine->DeleteSocialTarget(playerId);
}

void GameEngineInboundInterface::HandleCleanseShrine(unsigned playerId, unsigned shrineId) {
    gGameEngine->HandleCleanseShrineToServerInbound(playerId, shrineId);
}

void GameEngineInboundInterface::HandleStartShrineProxy(unsigned playerId, unsigned shrineId) {
    gGameEngine->HandleStartShrineProxyToServerInbound(playerId, shrineId);
}

void GameEngineInboundInterface::HandleShrineReward(unsigned playerId, unsigned shrineId, const Bonus& bonus) {
    gGameEngine->HandleShrineReward(playerId, shrineId, bonus);
}

// A container, like an NPC, talks to one player at a time.
void GameEngineInboundInterface::EngageContainerRequest(unsigned playerId, unsigned containerId) {
    // Null when either the container or the player's character is missing; the answer then carries
    // 0.
    auto* container = ObjectManager::GetObject<Character>(playerId)
                          ? ObjectManager::GetObject<FixedItemBlastContainer>(containerId)
                          : nullptr;
    // The current partner gets no new answer, as with an NPC. Without this line the partner would
    // be told 0, because the container no longer counts as free.
    if (container && container->IsChatting() && container->GetSocialTarget() == playerId) return;
    // The null test stands first, so the other two run only with a container. It must be
    // unoccupied and near enough.
    const bool isFree = container && !container->IsChatting() && SocialTargets::IsInReach(playerId, *container);
    if (isFree && playerId != gGameEngine->GetPlayerId()) container->AddSocialTarget(playerId);
    // One call gives both answers: the container's id for yes and 0 for no.
    gGameEngine->GetNetworkInterface()->EngageContainerResponse(playerId, isFree ? containerId : 0);
}

void GameEngineInboundInterface::EngageContainerResponse(unsigned playerId, unsigned containerId) {
    gGameEngine->EngageContainerResponse(playerId, containerId);
}

void GameEngineInboundInterface::DisengageContainer(unsigned playerId, unsigned containerId) {
    if (auto* container = ObjectManager::GetObject<FixedItemBlastContainer>(containerId))
        container->DeleteSocialTarget(playerId);
}

// --- Quest commands --------------------------------------------------------------------------------------------------

void GameEngineInboundInterface::QuestCommandDeclareTokens(unsigned playerId, const std::vector<TriggerToken>& tokens) {
    GetQuests().SetPlayerTokens(playerId, tokens);
}

void GameEngineInboundInterface::QuestCommandMove(const std::string& idTag, unsigned characterId, unsigned targetId,
                                                  WorldVec3 target, bool allowInterruptions) {
    // The tag goes along so that the end of the move can be matched to the quest's request. A walk
    // has no tag and so reports nothing by one.
    if (ControllerAI* controller = FindController(characterId))
        controller->QuestCommandMove(idTag, targetId, target, allowInterruptions);
}

// A character without a walk animation doesn't walk.
void GameEngineInboundInterface::QuestCommandWalk(unsigned characterId, unsigned targetId, WorldVec3 target,
                                                  bool allowInterruptions) {
    ControllerAI* controller = FindController(characterId);
    if (!controller) return;
    // The character is used without a test because a controller was found, and FindController
    // gives one only for a character that exists.
    const AnimationSet* animations = ObjectManager::GetObject<Character>(characterId)->GetAnimationSet();
    if (animations && !animations->IsEmpty(AnimationSet_Type::Walk))
        controller->QuestCommandWalk(targetId, target, allowInterruptions);
}

void GameEngineInboundInterface::QuestCommandPlayAnimation(const std::string& idTag, unsigned characterId,
                                                           int animation, bool loop, bool allowInterruptions) {
    if (ControllerAI* controller = FindController(characterId)) {
        // The animation arrives as a number and is cast back, so the order of AnimationSet_Type
        // must be the same on the machines that play together.
        controller->QuestCommandPlayAnimation(idTag, static_cast<AnimationSet_Type>(animation), loop,
                                              allowInterruptions);
    }
}

void GameEngineInboundInterface::QuestCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId,
                                                      unsigned locationId, bool allowInterruptions) {
    if (ControllerAI* controller = FindController(characterId)) {
        // The name becomes an id for this character first. The id goes on as found, without
        // looking up the skill itself as ChatCommandUseSkill does.
        controller->QuestCommandUseSkill(FindSkillId(characterId, skill), targetId, locationId, allowInterruptions);
    }
}

void GameEngineInboundInterface::QuestCommandLockDoor(unsigned objectId, bool locked) {
    // The id may belong to any of three kinds of object, each with its own way to lock. The casts
    // are tried one after another, and an object that is none of them is left alone.
    Object* object = ObjectManager::GetObject(objectId);
    if (auto* gate = DynamicCast<FixedItemDoorBase>(object)) gate->SetLock(locked);
    if (auto* thing = DynamicCast<FixedItemQuestObject>(object)) thing->SetLock(locked);
    if (auto* door = DynamicCast<FixedSwitch>(object)) door->SetLocked(locked);
}

void GameEngineInboundInterface::QuestCommandOpenDoor(unsigned objectId, bool open) {
    Object* object = ObjectManager::GetObject(objectId);
    if (auto* gate = DynamicCast<FixedItemDoorBase>(object)) {
        // Opening is only requested, while closing names the final state directly.
        const FixedItem_State state = open ? FixedItem_State::DoorOpenRequest : FixedItem_State::DoorClosed;
        // A gate gets its change through its command queue, with 0 because no user caused it and
        // with sound. The command looks the gate up again when it runs.
        gate->Enqueue(new FixedItemStateChangeConfigCmd(objectId, state, 0, true));
    } else if (auto* door = DynamicCast<FixedSwitch>(object)) {
        // A switch is asked directly, without a command.
        open ? door->RequestToOpen() : door->RequestToClose();
    }
}

void GameEngineInboundInterface::QuestCommandEnableMonsterSkills(unsigned objectId, bool on) {
    if (Monster* monster = ObjectManager::GetObject<Monster>(objectId)) monster->EnableSkills(on);
}

void GameEngineInboundInterface::QuestCommandBeginQuestTask(const std::string& quest, unsigned taskId) {
    GetQuests().BeginQuestTask(quest, taskId, false);
}

void GameEngineInboundInterface::QuestCommandCompleteQuestTask(const std::string& quest, unsigned taskId) {
    // An unknown quest or an unknown task gives null and ends in nothing.
    const Quest2* known = GetQuests().GetQuest(quest);
    const Quest2Task* task = known ? known->GetTaskByUid(taskId) : nullptr;
    // Completes a task only while it is in progress and hasn't just ended, so a message that comes
    // twice doesn't complete it twice. The others aren't told, because the order already came over
    // the network.
    if (task && task->InProgress(false) && !task->HasJustEnded())
        GetQuests().CompleteQuestTask(quest, taskId, /*tellOthers=*/false);
}

void GameEngineInboundInterface::QuestCommandCompleteQuest(const std::string& quest) {
    // A quest that isn't known here is passed over.
    if (Quest2* known = GetQuests().GetQuest(quest)) known->Complete(false);
}

void GameEngineInboundInterface::QuestCommandGiveToken(unsigned playerId, const std::string& token) {
    GetQuests().SetPlayerToken(playerId, TriggerToken(token));
}

void GameEngineInboundInterface::QuestCommandRemoveToken(unsigned playerId, const std::string& token) {
    GetQuests().RemovePlayerToken(playerId, TriggerToken(token));
}

void GameEngineInboundInterface::QuestCommandEvent(const std::string& event) {
    gGameEngine->CallLuaQuestCommandEvent(event);
}

void GameEngineInboundInterface::QuestCommandGlobalEvent(const std::string& event) {
    gGameEngine->CallLuaQuestCommandGlobalEvent(event);
}

void GameEngineInboundInterface::QuestCommandUiNotify(const std::string& tag) {
    // As with DisplayMessageRemote, the tag is sent and each machine finds its own text.
    const std::wstring text = LocalizationManager::Instance().LocalizeWithoutParams(tag);
    gGameEngine->AddUINotification(UINotification::kNotice, text, false);
}

void GameEngineInboundInterface::QuestCommandDestroyDestructible(unsigned objectId, const Vec3& direction,
                                                                 float strength, bool dropLoot) {
    if (auto* destructible = ObjectManager::GetObject<Destructible>(objectId))
        destructible->BreakApart(direction, strength, dropLoot);
}

void GameEngineInboundInterface::QuestCommandTakeItem(unsigned characterId, const std::string& item, int count,
                                                      bool byStack) {
    Character* character = ObjectManager::GetObject<Character>(characterId);
    // The two flags are always opposites, so the count is applied in exactly one of two ways. What
    // is taken gets destroyed, and the search isn't limited to the inventory.
    if (character)
        character->TakeItemFromCharacter(item, count, byStack, !byStack, /*destroy=*/true, /*inventoryOnly=*/false);
}

// --- Pets and monsters -----------------------------------------------------------------------------------------------

void GameEngineInboundInterface::UnJoinLeader_Net(unsigned petId, bool revertTeam) {
    gGameEngine->UnJoinLeader(petId, revertTeam);
}

void GameEngineInboundInterface::MonsterUseController(unsigned monsterId, unsigned char controllerType) {
    if (Monster* monster = ObjectManager::GetObject<Monster>(monsterId)) monster->UseController(controllerType);
}

void GameEngineInboundInterface::PostPetSpawn(unsigned ownerId, const WorldVec3& position, unsigned petId,
                                              unsigned skillId, unsigned skillIndex) {
    // Looks for a Player in particular, so an owner of another kind gets no call.
    Player* owner = ObjectManager::GetObject<Player>(ownerId);
    if (owner) owner->PostPetSpawn(position, petId, skillId, skillIndex);
}

void GameEngineInboundInterface::SetPetBonus(unsigned ownerId, const std::string& bonus, unsigned seed, float jitter,
                                             unsigned level) {
    gGameEngine->SetPetBonus(ownerId, bonus, seed, jitter, level);
}

void GameEngineInboundInterface::RemovePetBonus(unsigned ownerId, const std::string& bonus, unsigned seed, float jitter,
                                                unsigned level) {
    gGameEngine->RemovePetBonus(ownerId, bonus, seed, jitter, level);
}

// Makes a character use a skill at once. It needs a character with a controller and a skill that
// can be found, and otherwise does nothing.
void GameEngineInboundInterface::ChatCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId,
                                                     unsigned locationId, bool allowInterruptions) {
    ControllerAI* controller = FindController(characterId);
    // A name that leads to no skill ends here as null, so the lookup needs no test for the id 0.
    auto* known = ObjectManager::GetObject<Skill>(FindSkillId(characterId, skill));
    if (!controller || !known) return;
    // Needs no test of its own, since the controller found above proves that the character exists.
    auto& character = *ObjectManager::GetObject<Character>(characterId);
    // Done before the update, so that the skill is updated and used with this character's manager
    // in control.
    character.GetSkillManager().SetAsControllingManager();
    known->Update(character, /*elapsedMs=*/0);  // an NPC's skill is disabled until its first update
    // Comes after the update, because a skill that is still disabled couldn't be used.
    controller->ChatCommandUseSkill(known->GetObjectId(), targetId, locationId, allowInterruptions);
}

}  // namespace GAME
