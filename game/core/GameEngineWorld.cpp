/*
 * Creates items, graves and riftgates in the world, feeds the detail map, and handles the answers
 * when a player engages an NPC, a container or a shrine. Creating something goes through the
 * network interface; for graves and riftgates, the functions ending in NetHook then change the
 * lists held in `m_game` and build this machine's object. Those lists outlive the objects: a level
 * reset rebuilds objects from them, and taking an entry off a list is what makes its object
 * invalid. Answers to an engagement are compared with what the player is doing by then, so a late
 * one can be given back instead of carried out.
 */
#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/events/EngineEvents.h"
#include "engine/graphics/Cue.h"
#include "engine/map/MinimapGameNugget.h"
#include "engine/navigation/NavManager.h"
#include "engine/network/NetworkShim.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/SectorData.h"
#include "engine/world/UniqueIdMap.h"
#include "engine/world/World.h"
#include "game/character/actions/CharacterActions.h"
#include "game/character/controller/ControllerAI.h"
#include "game/character/controller/ControllerBaseCharacter.h"
#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/items/Bonus.h"
#include "game/items/Item.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/world/FixedItemContainer.h"
#include "game/world/FixedItemGravestone.h"
#include "game/world/FixedItemTeleport.h"
#include "game/world/places/StaticShrine.h"

namespace GAME {

namespace {

constexpr const char* kRiftgateRecord = "records/level art/riftgates/riftgate_personal.dbr";
constexpr float kGraveSearchRadius = 5;  // metres

std::wstring Localize(const char* tag) { return LocalizationManager::Instance().Localize(tag); }

// Reachable ground as near to the body as possible.
WorldCoords FindPlaceForGrave(const Player& player) {
    // Starts from the player's own coordinates, which stay in use if no path mesh point lies
    // within the search radius. A hit replaces the position alone, so the grave keeps the player's
    // orientation.
    WorldCoords place = player.GetCoords();
    WorldVec3 reachable;
    if (NavManager::Get()->FindClosestPointOnPathMesh(place, reachable, kGraveSearchRadius))
        place.Translation(reachable);
    // Comes after the search, since it has to drop the final position to the floor, not the one
    // the player fell at.
    place.TranslateToFloor();
    return place;
}

// Each machine creates its own copy of the object, all with the same id.
template <class T>
void PlaceOwnCopy(const std::string& record, unsigned objectId, unsigned owner, const WorldCoords& coords) {
    if (ObjectManager::GetObject(objectId)) return;  // as after two resets of a level that nobody has loaded since
    // If the record can't be loaded, the place stays listed without an object, and the next reset
    // of its level tries again.
    T* object = ObjectManager::CreateObjectFromFile<T>(record, objectId);
    if (!object) return;
    // Owner and spawn flag are set before placing, because the object may no longer exist after
    // `PlaceOrDestroy`. The flag is off since each machine makes its own copy and the server must
    // not send another.
    object->SetOwner(owner);
    object->SetShouldServerSpawn(false);
    PlaceOrDestroy(object, coords);
}

// This overload and the next give both kinds of list entry the same call, which lets
// `OnLevelReset` handle the two lists with one lambda.
void PlaceOwnCopy(const Gravestone& grave) {
    PlaceOwnCopy<FixedItemGravestone>(gGameEngine->GetDatabase().GetString("gravestoneRecord"), grave.id, grave.owner,
                                      grave.coords);
}
void PlaceOwnCopy(const TeleportInfo& gate) {
    PlaceOwnCopy<FixedItemTeleport>(kRiftgateRecord, gate.portalId, gate.owner, gate.coords);
}

}  // namespace

// --- Spawning --------------------------------------------------------------------------------------------------------

void GameEngine::FastSpawnEntity(Entity* entity, const WorldCoords& coords) {
    // Every machine adds the entity to its own world, but only the server or a single-player game
    // goes on to hand it to the network shim.
    gEngine->GetWorld()->AddEntity(entity, coords, true);
    if (IsServerOrSingle()) gEngine->GetNetworkShim()->SpawnOnClients(entity);
}

// Character 0 stands for no particular receiver. The caller's `info` is changed: its item id is
// cleared on the way.
void GameEngine::CreateItem(const WorldCoords& coords, ItemReplicaInfo& info) {
    CreateItemForCharacter(0, coords, info, nullptr);
}

void GameEngine::CreateItemForCharacter(unsigned character, const WorldCoords& coords, ItemReplicaInfo& info,
                                        std::wstring* name) {
    // An info filled from an existing item, as in `CreateItemCopy`, still carries that item's id.
    // Cleared, it can't make the new item pass for the old one.
    info.itemId = 0;
    GetNetworkInterface()->CreateItem(character, coords, info, name);
}

// The source item stays as it is; the copy takes over its replica data except for the motion and
// the id. An id without an item does nothing.
void GameEngine::CreateItemCopy(const WorldCoords& coords, unsigned itemId, const Vec3& motion) {
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    if (!item) return;
    ItemReplicaInfo info;
    item->GetItemReplicaInfo(info);
    info.motion = motion;
    CreateItem(coords, info);
}

void GameEngine::CreateEntity(const WorldCoords& coords, const std::string& record) {
    GetNetworkInterface()->CreateEntity(coords, record, 0);
}

// --- Chosen entities -------------------------------------------------------------------------------------------------

bool GameEngine::IsUniqueEntitySelected(const Entity* entity, bool answerWithoutGroup) const {
    return ChosenEntities::IsUniqueSelected(*entity, GetGeneralPurposeRandomSeed(), answerWithoutGroup);
}

bool GameEngine::GetEntityUnificationIndex(const Entity* entity, unsigned& index) const {
    return m_game->chosen.GetUnificationIndex(*entity, index);
}

void GameEngine::SetEntityUnificationIndex(const Entity* entity, unsigned index) {
    m_game->chosen.SetUnificationIndex(*entity, index);
}

// Acts only on an entity that is in the map now. Nothing is remembered for one that appears later.
void GameEngine::DisableEntityByUniqueId(const UniqueId& id) {
    if (Entity* entity = UniqueIdMap::Get()->GetEntity(id)) entity->SetEnabled(false);
}

// The home region is stored with the hero so that `OnLevelReset` can forget the heroes of just the
// level that was reset.
void GameEngine::RegisterProxyHeroBoss(const std::string& record, const Region* home, unsigned monsterId) {
    m_game->chosen.RegisterHero(record, home, monsterId);
}
bool GameEngine::IsProxyHeroBossRegistered(const std::string& record) const {
    return m_game->chosen.IsHeroRegistered(record);
}
void GameEngine::UnregisterProxyHeroBoss(const std::string& record, unsigned monsterId) {
    m_game->chosen.UnregisterHero(record, monsterId);
}

// On false the three outputs are left untouched, so a caller must not read them without checking
// the result.
bool GameEngine::GetLevelLimits(const WorldVec3& place, unsigned difficulty, unsigned& minLevel, unsigned& maxLevel,
                                int& levelOffset) const {
    const SectorData* limits = SectorDataManager::Get()->GetSectorDataAt(place, kLevelLimitLayer);
    if (!limits) {
        gEngine->Log(kLogInvalid, "GameEngine: level data unavailable when accessing limit layer for region %s",
                     place.GetRegion() ? place.GetRegion()->GetName().c_str() : "(none)");
        return false;
    }
    // Difficulties 0 to 2 are used as the index directly, and anything larger falls back to 0:
    // difficulty 2 reads entry 2, difficulty 3 reads entry 0.
    const unsigned index = difficulty <= 2 ? difficulty : 0;
    minLevel = static_cast<unsigned>(limits->minLevel[index]);
    maxLevel = static_cast<unsigned>(limits->maxLevel[index]);
    levelOffset = limits->levelOffset[index];
    return true;
}

// --- Graves ----------------------------------------------------------------------------------------------------------

void GameEngine::CreateGravestone() {
    const Player* player = GetMainPlayer();
    if (!player) return;
    // Takes the player's old grave off this machine's list before the new one is requested. On a
    // machine that still lists it, `Put` drops it when the new grave arrives.
    RemoveGravestoneFor(player->GetObjectId());
    // The id is made once, here, and travels with the request, so that the copies on all machines
    // share it.
    CreateGravestone(FindPlaceForGrave(*player), player->GetObjectId(), ObjectManager::CreateObjectID());
}

// Only passes the request on. The list and the world change in `CreateGravestoneNetHook`.
void GameEngine::CreateGravestone(const WorldCoords& coords, unsigned owner, unsigned id) {
    GetNetworkInterface()->CreateGravestone(coords, owner, id);
}

void GameEngine::DestroyGravestone(unsigned id) { GetNetworkInterface()->DestroyGravestone(id); }

void GameEngine::CreateGravestoneNetHook(const WorldCoords& coords, unsigned owner, unsigned id) {
    const Gravestone grave{id, owner, coords};
    // The entry must be listed before the object exists, because the object checks its own
    // listing. `Put` refuses an id it already has, so a repeated announcement builds nothing. If
    // owner 7 has grave 40 and grave 41 arrives, 40 leaves the list, 41 is added and placed, and
    // the object of 40 finds itself unlisted.
    if (m_game->gravestones.Put(grave)) PlaceOwnCopy(grave);
}

// Changes the list alone; the grave's object goes once it sees that it is no longer listed.
void GameEngine::RemoveGravestone(unsigned id) { m_game->gravestones.Remove(id); }
void GameEngine::RemoveGravestoneFor(unsigned playerId) { m_game->gravestones.RemoveOf(playerId); }
bool GameEngine::ValidateGravestone(unsigned id) const { return m_game->gravestones.Find(id) != nullptr; }

// Returns 0 if the grave isn't listed.
unsigned GameEngine::GetGravestoneOwner(unsigned id) const {
    const Gravestone* grave = m_game->gravestones.Find(id);
    return grave ? grave->owner : 0;
}

// Announces the graves again under their existing ids, so a machine that already lists one ignores
// it and the others catch up.
void GameEngine::SendFixedItemGravestones() {
    for (const Gravestone& grave : m_game->gravestones.GetAll()) CreateGravestone(grave.coords, grave.owner, grave.id);
}

// --- Riftgates -------------------------------------------------------------------------------------------------------

void GameEngine::CreateFixedItemTeleport() {
    // Unlike a new grave, a new riftgate needs no removal of the old one here: `Put` replaces the
    // owner's previous entry when the hook runs.
    const Player* player = GetMainPlayer();
    if (!player) return;
    WorldCoords coords;
    player->GetNearSpawnCoords(coords);
    CreateFixedItemTeleport(coords, player->GetObjectId(), ObjectManager::CreateObjectID(), gEngine->GetAreaNameTag(),
                            0);
}

void GameEngine::CreateFixedItemTeleport(const WorldCoords& coords, unsigned owner, unsigned id,
                                         const std::string& areaTag, unsigned value) {
    // The last value goes to the network interface only. It is 0 for a new riftgate and the
    // player's id when the list is sent again; the hook doesn't receive it.
    GetNetworkInterface()->CreateFixedItemTeleport(coords, owner, id, areaTag, value);
}

void GameEngine::DestroyFixedItemTeleport(unsigned id) { GetNetworkInterface()->DestroyFixedItemTeleport(id); }

void GameEngine::CreateFixedItemTeleportNetHook(const WorldCoords& coords, unsigned owner, unsigned id,
                                                const std::string& areaTag) {
    // The area tag is kept in the entry because `SendFixedItemTeleports` has to repeat the whole
    // announcement from the list.
    const TeleportInfo gate{id, owner, coords, areaTag};
    if (m_game->riftgates.Put(gate)) PlaceOwnCopy(gate);
}

void GameEngine::DestroyFixedItemTeleportNetHook(unsigned id) { m_game->riftgates.Remove(id); }
void GameEngine::RemovePortalsFor(unsigned playerId) { m_game->riftgates.RemoveOf(playerId); }
bool GameEngine::ValidateArtifactPortal(unsigned id) const { return m_game->riftgates.Find(id) != nullptr; }
// The pointer leads into the list's own storage, so it is good only until the next riftgate is
// added or removed. Null if the id isn't listed.
const TeleportInfo* GameEngine::GetTeleportInfo(unsigned id) const { return m_game->riftgates.Find(id); }

void GameEngine::SendFixedItemTeleports(unsigned playerId) {
    for (const TeleportInfo& gate : m_game->riftgates.GetAll())
        CreateFixedItemTeleport(gate.coords, gate.owner, gate.portalId, gate.areaTag, playerId);
}

// The level's bosses may come again, and the players' graves and riftgates stay.
void GameEngine::OnLevelReset(const GameEvent_LevelReset& event) {
    m_game->chosen.ForgetHeroesOf(*event.region);
    // Goes past `Put`, which would refuse these entries as already listed. Only the objects are
    // made again, and `PlaceOwnCopy` leaves those that still exist alone.
    const auto putBack = [&event](const auto& places) {
        for (const auto& place : places.GetAll())
            if (place.coords.GetRegion() == event.region) PlaceOwnCopy(place);
    };
    putBack(m_game->gravestones);
    putBack(m_game->riftgates);
}

// --- The map ---------------------------------------------------------------------------------------------------------

void GameEngine::GetDetailMapData(std::vector<MinimapGameNugget>& out, const WorldFrustum& view) const {
    // Entities add themselves only if they are in view. The grave and the players further down
    // come from lists instead and are added wherever they are.
    std::vector<Entity*> entities;
    gEngine->GetWorld()->GetEntitiesInFrustum(entities, view);
    for (Entity* entity : entities) entity->AppendDetailMapData(out);

    const unsigned mainPlayer = GetPlayerId();
    if (const Gravestone* grave = m_game->gravestones.FindOf(mainPlayer))
        out.push_back({.kind = MinimapGameNugget::kOwnGrave,
                       .label = LocalizationManager::Instance().Localize("tagGrave01", GetPlayerName(mainPlayer)),
                       .position = grave->coords,
                       .direction = {0, 0, -1}});  // upright on the map, however the player fell

    for (const PlayerNetBasicInfo& info : GetPlayerManagerClient()->GetPlayerInfoCache()) {
        const unsigned id = info.heartbeat.playerId;
        // The main player is excluded first, so he is never marked as his own party member;
        // `localPlayer` tells him apart.
        const bool isAlly = id != mainPlayer && GetPartyManager()->AreInPartyTogether(id, mainPlayer);
        const Player* player = ObjectManager::GetObject<Player>(id);  // only nearby players exist here
        // A player without an object here is drawn at the position from his cached heartbeat and
        // with a default direction.
        out.push_back({.localPlayer = id == mainPlayer,
                       .kind = isAlly ? MinimapGameNugget::kPartyMember : MinimapGameNugget::kPlayer,
                       .label = info.name,
                       .position = player ? player->GetCoords() : info.heartbeat.position,
                       .direction = player ? player->GetCoords().GetForward() : Vec3()});
    }
}

// --- Engaging NPCs, shrines and containers ---------------------------------------------------------------------------

void GameEngine::EngageNpcRequest(unsigned playerId, unsigned npcId, bool first, bool second) {
    // While engaging is blocked, the request is dropped without a notice. Responses that arrive
    // are not held back by this flag.
    if (!m_engageBlocked) GetNetworkInterface()->EngageNpcRequest(playerId, npcId, first, second);
}

// A guest hears late that the NPC, shrine or container is free. He may have fallen or ordered something else since.
static bool HasTurnedAway(const Player& player, unsigned speakerId) {
    const auto* controller = player.GetControllerAs<ControllerAI>();
    // Moving is not enough, since he may still be on his way to the speaker: with speaker 12, a
    // current ally of 12 means he is still coming, while 30 means he has turned elsewhere. A
    // player who stands still, or has no `ControllerAI`, hasn't walked on.
    const bool hasWalkedOn = player.IsMoving() && controller && controller->GetCurrentAlly() != speakerId;
    return !player.IsAlive() || (gEngine->IsNetworkClient() && hasWalkedOn);
}

void GameEngine::EngageNpcResponse(unsigned playerId, unsigned npcId, bool first, bool second) {
    // Both ids 0 means there is nothing to tell. With only the NPC's id 0, or with no such player
    // or controller here, the busy notice appears.
    if (playerId == 0 && npcId == 0) return;
    const Player* player = ObjectManager::GetObject<Player>(playerId);
    auto* controller = player ? player->GetControllerAs<ControllerBaseCharacter>() : nullptr;
    if (!controller || npcId == 0)
        return AddUINotification(UINotification::kNotice, Localize("tagNpcConversationBusy"), true);
    // The action belongs to this function until `release` hands it to the controller. If it is
    // refused, it is deleted on return and the NPC is told to drop the player, or it would go on
    // counting him as a partner.
    auto action = std::make_unique<EngageNpcAction>(playerId, npcId, first, second);
    if (!HasTurnedAway(*player, npcId) && controller->CheckAction(action.get()) != CharacterActionPermission::Refuse)
        controller->HandleAction(action.release());
    else if (auto* npc = ObjectManager::GetObject<Npc>(npcId))
        npc->DeleteSocialTarget(playerId);  // he has fallen or begun something else, and no window will open
}

void GameEngine::EngageContainerResponse(unsigned playerId, unsigned containerId) {
    if (playerId == 0 && containerId == 0) return;
    // Containers need no action from the player's controller, so `Converse` is called directly. A
    // container or player that doesn't exist here is reported as busy.
    auto* container = ObjectManager::GetObject<FixedItemBlastContainer>(containerId);
    const Player* player = ObjectManager::GetObject<Player>(playerId);
    if (!container || !player) return AddUINotification(UINotification::kNotice, Localize("tagTroveBusy"), true);
    if (HasTurnedAway(*player, containerId))
        container->DeleteSocialTarget(playerId);
    else
        container->Converse(playerId);
}

void GameEngine::EngageShrineResponse(unsigned playerId, unsigned shrineId, unsigned code) {
    if (playerId == 0 && shrineId == 0) return;
    auto* shrine = ObjectManager::GetObject<StaticShrine>(shrineId);
    const Player* player = ObjectManager::GetObject<Player>(playerId);
    // The refusal code is looked at only if the shrine or the player is missing; with both present
    // it is ignored.
    if (shrine && player) {
        if (HasTurnedAway(*player, shrineId)) return shrine->DeleteSocialTarget(playerId);
        // Nothing is opened here: whoever listens for the event does that.
        return EventManager::Send(GameEvent_Shrine{.shrineId = shrineId, .hasProxy = shrine->HasProxy()});
    }
    if (code == 0) return;
    constexpr const char* kRefusals[] = {"tagShrineBusy", "tagShrineHostActivated", "tagShrineLocked"};
    // Codes count from 1, so 1 reads entry 0 and 3 reads the last entry, while larger ones pass an
    // empty tag. The return on 0 above is needed, since `code - 1` would wrap around.
    AddUINotification(UINotification::kNotice, Localize(code <= std::size(kRefusals) ? kRefusals[code - 1] : ""), true);
}

void GameEngine::StartShrineProxyToServer(unsigned playerId, unsigned shrineId) {
    GetNetworkInterface()->HandleStartShrineProxy(playerId, shrineId);
}

void GameEngine::CleanseShrineToServer(unsigned playerId, unsigned shrineId) {
    GetNetworkInterface()->HandleCleanseShrine(playerId, shrineId);
}

void GameEngine::HandleShrineReward(unsigned playerId, unsigned shrineId, const Bonus& bonus) {
    Player* player = GetMainPlayer();
    auto* shrine = ObjectManager::GetObject<StaticShrine>(shrineId);
    // The reward is taken only by the machine whose main player it names, and only while the
    // shrine isn't active for him yet, so a repeated message pays nothing.
    if (!player || player->GetObjectId() != playerId || !shrine || shrine->IsActiveForMainPlayer()) return;

    // The text must show what he really gained, not what the bonus offers. With 12 points before
    // and 14 after, it announces 2 in the plural form; at the cap the difference is 0 and nothing
    // is shown.
    const unsigned pointsBefore = player->GetTotalDevotionPoints();
    shrine->BindToLocalPlayer();
    GiveExperienceAndDevotion(bonus, *player);  // he may have fallen beside the shrine, which rewards only once
    player->GetPlayStats().UnlockedDevotionShrine();

    const unsigned points = player->GetTotalDevotionPoints() - pointsBefore;
    if (points == 0) return;  // at the cap
    const char* text = points == 1 ? "tagDevotionPointAwarded" : "tagDevotionPointsAwarded";
    gEngine->ShowCinematicText(Localize("tagDevotionShrine"), LocalizationManager::Instance().Localize(text, points),
                               CinematicTextType::Devotion, {1, 1, 1, 1});
}

}  // namespace GAME
