/*
 * Holds the regions and runs what happens in them: it loads and takes down levels, and adds,
 * moves, removes and updates entities. Each entity in the world knows its slot in m_entities; a
 * removed one leaves a null there, so that a pass over the list can go on, and CloseGaps packs the
 * list later. Being in the world and being in a level are separate: EnterLevel and LeaveLevel
 * change m_level as levels come and go around an entity. Many of the calls run entity code that
 * may move or remove the entity, which is why its state is tested again after them.
 */
#include "engine/world/World.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/core/Footprint.h"
#include "engine/core/Prefetch.h"
#include "engine/data/Mistakes.h"
#include "engine/events/EngineEvents.h"
#include "engine/map/FOWManager.h"
#include "engine/navigation/NavManager.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/EntityReplicator.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/world/Actor.h"
#include "engine/world/InstanceGroups.h"
#include "engine/world/Level.h"
#include "engine/world/LevelState.h"
#include "engine/world/SectorData.h"
#include "engine/world/WorldFile.h"
#include "engine/world/WorldIndex.h"

namespace GAME {

World::World() : m_index(std::make_unique<WorldIndex>()), m_fowManager(std::make_unique<FOWManager>()) {}
World::~World() = default;

// --- Contents --------------------------------------------------------------------------------------------------------

bool World::Load(const std::string& worldFile) {
    Unload();
    if (!ReadWorldFile(worldFile, *this)) return false;
    m_name = worldFile;
    return true;
}

void World::Unload() {
    // By index: destroying one entity may destroy others.
    for (size_t i = 0; i < m_entities.size(); ++i) ObjectManager::DestroyObject(m_entities[i]);
    CloseGaps();
    m_loadedRegions.clear();
    for (auto& [id, region] : m_regions) {
        // The level asks its region for ground and sectors, so it goes before LeaveWorld clears
        // them.
        region->m_level.reset();
        region->LeaveWorld();
        m_pastRegions.push_back(std::move(region));
    }
    m_regions.clear();
    NavManager::Get()->RegionsChanged();
    m_questFiles.clear();
    m_playerSpawnPoints.clear();
    m_name.clear();
    m_fowManager->Clear();
    InstanceGroupManager::Get()->Clear();
    SectorDataManager::Get()->Clear();
}

Region* World::AddRegion(const RegionInfo& info) {
    // Infinity passes the comparisons with 0, hence IsFinite. A second region with the same id is
    // refused and the first one stays.
    const bool hasSize = info.size.IsFinite() && info.size.x > 0 && info.size.y > 0 && info.size.z > 0;
    if (!hasSize || info.id == Region::kPrivateId || m_regions.contains(info.id)) return nullptr;
    NavManager::Get()->RegionsChanged();
    return (m_regions[info.id] = std::make_unique<Region>(info)).get();
}

const std::string& World::GetQuestFile(int index) const {
    static const std::string none;
    // The result is a reference, so a bad index needs a string that outlives the call.
    return index >= 0 && index < GetNumQuestFiles() ? m_questFiles[index] : none;
}

WorldCoords World::GetPlayerSpawnPoint(int index) const {
    if (m_playerSpawnPoints.empty()) {
        ReportMistake(m_name, "there is no spawn line: players have no place to begin");
        return {};
    }
    // Any index gives a point: with four of them, 5 leads to 1, and -1 becomes 4294967295 and
    // leads to 3.
    return m_playerSpawnPoints[static_cast<unsigned>(index) % m_playerSpawnPoints.size()];
}

Region* World::GetRegionById(unsigned id) const {
    const auto found = m_regions.find(id);
    return found == m_regions.end() ? nullptr : found->second.get();
}

Region* World::GetRegionContainingPoint(double x, double y, double z) const {
    constexpr float kSlack = 1;  // metres: places in data may lie a little below the ground
    // By its ground: where two storeys touch, the point is in both. A ceiling is the last choice: places on a hill may
    // be given at height 0, above a cellar.
    Region* nearest = nullptr;
    // Pairs compare their first part first, and false is less than true. So a region in which the
    // point is at the ceiling loses to one in which it isn't, however near the ground is.
    std::pair least(true, std::numeric_limits<float>::infinity());
    for (const auto& [id, region] : m_regions) {
        const IntVec3& offset = region->GetInfo().offset;
        // Subtracted as double and only then narrowed, so that points far from the world's origin
        // keep their precision.
        const Vec3 position{static_cast<float>(x - offset.x), static_cast<float>(y - offset.y),
                            static_cast<float>(z - offset.z)};
        if (!region->CoversGround(position) || region->GetVerticalDistance(position) >= kSlack) continue;
        const float ground = region->GetGroundHeight(position);
        // Take a point on a cellar's ceiling, 5 above its floor, that is also at height 0 of a
        // region whose hill rises to 6. The cellar gives (true, 5) and the hill (false, 6), so the
        // hill wins.
        const std::pair height(position.y >= std::max(region->GetInfo().size.y, ground + kSlack),
                               std::fabs(position.y - ground));
        if (height >= least) continue;
        nearest = region.get();
        least = height;
    }
    return nearest;
}

void World::GetRegionsInFrustum(std::vector<Region*>& out, const Frustum& frustum, Region* start,
                                bool onlyLoaded) const {
    if (!start) return;
    for (const auto& [id, region] : m_regions) {
        if (onlyLoaded && !region->IsLevelLoaded()) continue;
        const ABBox& box = region->GetBoundingBox();
        // The frustum is in the space of the start region, so each box is moved there. Regions
        // differ by an offset alone, so the half extents stay as they are.
        if (Intersects(ABBox{start->GetRelativePosition({region.get(), box.centre}), box.halfExtents}, frustum))
            out.push_back(region.get());
    }
}

// --- Levels ----------------------------------------------------------------------------------------------------------

bool World::LoadLevel(Region* region) {
    if (!region || region->IsPrivate()) return false;
    if (region->m_level) return true;
    region->m_level = std::make_unique<Level>(*region);
    // Keeps the loaded regions sorted by id, whatever the order in which they load.
    m_loadedRegions.insert(std::ranges::upper_bound(m_loadedRegions, region->GetId(), {}, &Region::GetId), region);
    NavManager::Get()->LevelsChanged();
    // Players and others may have stayed here without a level. The list is a copy, so entering
    // entities may add or remove others, and those that have meanwhile left or entered are
    // skipped.
    for (Entity* waiting : GetEntitiesIn(*region))
        if (waiting->IsInWorld() && waiting->GetRegion() == region && !waiting->m_level) EnterLevel(*waiting);
    region->GetLevelState().CreateEntities(*region);
    return true;
}

std::vector<Region*> World::GetRegionsAround(const Region* region) const {
    std::vector<Region*> regions;
    if (!region) return regions;
    // Regions that only touch must count as neighbours: one 40 metres wide is tested from -1 to
    // 41. The region itself is in the result too.
    const Vec3 border{1, 1, 1};
    const ABBox around{region->GetBoundingBox().centre, region->GetBoundingBox().halfExtents + border};
    for (const auto& [id, other] : m_regions) {
        const ABBox& box = other->GetBoundingBox();
        if (Intersects(around, ABBox{region->GetRelativePosition({other.get(), box.centre}), box.halfExtents}))
            regions.push_back(other.get());
    }
    return regions;
}

void World::LoadLevelsAround(Region* region) {
    if (!LoadLevel(region)) return;
    for (Region* other : GetRegionsAround(region)) LoadLevel(other);
}

void World::UnloadLevel(Region* region) {
    // ResetLevel doesn't ask this and takes the level down even if it is in view.
    if (region && !GetConnections().GetReplicator().IsInAnyView(*region)) TakeDownLevel(*region);
}

// Listeners to the announcement may ask for the same level to be taken down again.
void World::TakeDownLevel(Region& region) {
    LevelState& state = region.GetLevelState();
    if (!region.m_level || state.IsClosing()) return;
    // This also empties the list of those who stay, so LetStay counts from here on.
    state.SetClosing(true);
    EventManager::Send(GameEvent_LevelUnloading{.region = &region});
    ConnectionManager& connections = GetConnections();
    // Listed after the announcement, so that changes made by its listeners are included.
    std::vector<Entity*> leaving = GetEntitiesIn(region);
    std::erase_if(leaving, [&](const Entity* entity) {
        const unsigned id = entity->GetObjectId();
        return connections.GetHostOfPlayer(id) >= 0 ||
               std::ranges::find(state.GetStaying(), id) != state.GetStaying().end();
    });
    // Saving reads the live entities, so it comes before they are destroyed. The closing mark goes
    // after it, because clearing it also forgets who stays.
    state.Save(leaving);
    state.SetClosing(false);
    for (Entity* entity : leaving) ObjectManager::DestroyObject(entity);

    // Players with their pets, and anything that the destroyed entities left behind, stay in the region until the level
    // is loaded again.
    const std::unique_ptr<Level> level = std::move(region.m_level);
    // The region has no level from here on, so an entity that is moved while it leaves can't enter
    // the old one again. The local pointer keeps the Level alive until the last one has left.
    std::erase(m_loadedRegions, &region);
    NavManager::Get()->LevelsChanged();
    connections.LevelUnloaded();
    for (Entity* waiting : GetEntitiesIn(region))
        if (waiting->m_level == level.get()) LeaveLevel(*waiting);
}

void World::ResetLevel(Region* region) {
    if (!region) return;
    TakeDownLevel(*region);
    // Taking the level down has just saved its entities, so the records are dropped after it. A
    // level that wasn't loaded loses its older records here as well.
    region->GetLevelState().Forget();
    GetConnections().LevelReset(*region);
    EventManager::Send(GameEvent_LevelReset{.region = region});
}

std::vector<Entity*> World::GetEntitiesIn(const Region& region) const {
    std::vector<Entity*> entities;
    std::ranges::copy_if(m_entities, std::back_inserter(entities),
                         [&](const Entity* entity) { return entity && entity->GetRegion() == &region; });
    return entities;
}

// --- Adding, moving, removing ----------------------------------------------------------------------------------------

bool World::IsPlace(const WorldCoords& coords) const {
    return coords.GetRegion() && !coords.GetRegion()->IsPrivate() && coords.GetRegionCoords().IsFinite();
}

bool World::AddEntity(Entity* entity, const WorldVec3& place, bool preload) {
    return AddEntity(entity, WorldCoords(place), preload);
}

bool World::AddEntity(Entity* entity, const WorldCoords& coords, bool preload) {
    // True means that the entity was accepted, not that it is still there: OnAddToWorld may remove
    // it, and on a client EnterLevel may destroy it.
    if (!entity || entity->IsDestroyed() || !IsPlace(coords)) return false;
    if (entity->IsInWorld()) {
        SetCoords(entity, coords);
        return true;
    }
    entity->RemoveFromParent();
    if (entity->m_privateRegion) entity->m_privateRegion->RemoveEntity(entity);
    entity->m_coords = coords;
    if (preload && !entity->m_isPreLoaded) entity->PreLoad(true);

    entity->m_needsInitialUpdate = true;
    entity->m_worldSlot = static_cast<uint32_t>(m_entities.size());
    m_entities.push_back(entity);
    MoveTo(*entity, coords);
    entity->OnAddToWorld();
    // OnAddToWorld may have moved the entity, and then SetCoords has already brought it into a
    // level; entering twice would call OnAddToLevel twice.
    if (entity->IsInWorld() && !entity->m_level) EnterLevel(*entity);
    return true;
}

void World::RemoveEntity(Entity* entity) {
    if (!entity || !entity->IsInWorld()) return;
    PhysicsEngine::Get()->LeavesWorld(*entity);
    LeaveLevel(*entity);
    // Code that runs on leaving the level may have removed the entity already. Going on would use
    // a slot that is no longer valid and count the gap twice.
    if (!entity->IsInWorld()) return;
    m_index->Remove(*entity);
    // The list isn't shortened here, because the slots of later entities and a running Update
    // depend on their positions.
    m_entities[entity->m_worldSlot] = nullptr;
    ++m_numGaps;
    entity->m_worldSlot = Entity::kNoSlot;
}

void World::SetCoords(Entity* entity, const WorldCoords& coords) {
    if (!entity || !IsPlace(coords)) return;
    if (!entity->IsInWorld()) return entity->PlaceAt(coords);
    // Compares levels, not regions. A move within one level only calls OnMoveInLevel, while a move
    // into another loaded level calls OnRemoveFromLevel, OnAddToLevel and then OnMoveInLevel.
    if (coords.GetRegion()->GetLevelPtr() != entity->m_level) LeaveLevel(*entity);
    if (!entity->IsInWorld()) return;
    MoveTo(*entity, coords);
    if (!entity->m_level) EnterLevel(*entity);
    if (!entity->m_level) return;
    entity->PlaceObstacle();
    entity->OnMoveInLevel(entity->m_level);
}

void World::PrefetchNeighbours(const Entity& entity) const { m_index->PrefetchNeighbours(entity); }

void World::MoveTo(Entity& entity, const WorldCoords& coords) {
    entity.m_coords = coords;
    // Some entities set their box without telling the index.
    entity.m_isIndexed = false;
    entity.UpdateBoundingBox();
    // The flag is set again if UpdateBoundingBox led to Reindex, and the work isn't done twice.
    if (!entity.m_isIndexed) Reindex(entity);
    if (entity.m_walker >= 0) NavManager::Get()->WalkerPlaced(entity);
}

void World::EnterLevel(Entity& entity) {
    // The result may be null. The entity then stays in the world, is passed over by Update, and
    // enters when LoadLevel finds it waiting.
    entity.m_level = entity.GetRegion()->GetLevelPtr();
    if (entity.m_level) {
        entity.PlaceObstacle();
        entity.OnAddToLevel(entity.m_level);
    } else if (IsLeftToServer(entity)) {
        ObjectManager::DestroyObject(&entity);
    }
}

void World::LeaveLevel(Entity& entity) {
    entity.RemoveObstacle();
    // The pointer is cleared before the entity is told, so a nested call finds no level and
    // doesn't tell it again.
    if (Level* level = std::exchange(entity.m_level, nullptr)) entity.OnRemoveFromLevel(level);
}

bool World::IsLeftToServer(const Entity& entity) const {
    if (!gEngine->IsNetworkClient() || !entity.DeleteOnEnteringUnloadedLevel()) return false;
    // The server sends its entities again once the level is loaded; nothing would bring back one that each machine
    // creates for itself, such as a riftgate or a gravestone.
    return !GetConnections().IsControlledHere(entity.GetObjectId());
}

void World::Reindex(Entity& entity) {
    entity.m_isIndexed = true;
    // Disabled entities are kept out of the index.
    if (entity.m_isEnabled)
        m_index->Place(entity);
    else
        m_index->Remove(entity);
}

// --- Frame -----------------------------------------------------------------------------------------------------------

void World::NoteCommands(const Actor& actor) { m_commandedActors.push_back(actor.GetObjectId()); }

void World::RunCommands() {
    // The list is taken away first, so commands noted while these run wait for the next call.
    // Actors destroyed in the meantime are no longer found by id.
    for (const unsigned id : std::exchange(m_commandedActors, {}))
        if (Actor* actor = ObjectManager::GetObject<Actor>(id)) actor->RunWaitingCommands();
}

void World::Update(int elapsedMs) {
    // An entity added during the pass is first updated in the next frame; one removed during it is skipped.
    const size_t numEntities = m_entities.size();
    for (size_t i = 0; i < numEntities; ++i) {
        PrefetchTurns(i);
        Entity* entity = m_entities[i];
        if (!entity || !entity->m_level || !entity->m_isEnabled) continue;
        entity->TakeTurn(elapsedMs);
        // The cast requires that only actors have m_hasWaitingCommands set.
        if (entity->m_hasWaitingCommands) static_cast<Actor*>(entity)->RunWaitingCommands();
    }
    UpdateForced(elapsedMs);
    // Packing visits the whole list, so it waits until more than a quarter is gaps: with 100
    // slots, at the 26th. It must stay outside the loop, as it shifts the slots.
    if (m_numGaps > m_entities.size() / 4) CloseGaps();
}

// Prefetches in stages: each stage reads what the previous one fetched some entities earlier.
void World::PrefetchTurns(size_t present) const {
    const auto getEntity = [&](size_t ahead) {
        return present + ahead < m_entities.size() ? m_entities[present + ahead] : nullptr;
    };
    // The entity in slot 20 is fetched during the turn of slot 12, its footprint at 16, and what
    // the footprint prefetches at 18.
    if (const Entity* entity = getEntity(8)) Prefetch(entity, Entity::kSizeForTurn);
    if (const Entity* entity = getEntity(4); entity && entity->m_footprint)
        Prefetch(entity->m_footprint, sizeof(Footprint));
    if (const Entity* entity = getEntity(2); entity && entity->m_footprint) entity->m_footprint->Prefetch();
}

void World::UpdateForced(int elapsedMs) {
    const auto forced = gEngine->GetForcedUpdates();
    // A copy, because the updates may change the set of forced entities. The binary search below
    // needs the ids in ascending order, so they must arrive sorted.
    const std::vector<unsigned> ids(forced.begin(), forced.end());
    const auto isUpdatedByParent = [&](const Entity* entity) {
        // Goes up through all ancestors: if one of them is forced too, it updates this entity,
        // which would otherwise get two updates in a frame.
        while ((entity = entity->GetParent()))
            if (std::ranges::binary_search(ids, entity->GetObjectId())) return true;
        return false;
    };
    for (const unsigned id : ids) {
        Entity* entity = ObjectManager::GetObject<Entity>(id);
        if (!entity || !entity->m_isEnabled || !(entity->IsInWorld() || entity->GetParent())) continue;
        const Region* region = entity->GetRegion();
        // Where a level is loaded, the normal pass in Update does the work. Private regions are
        // updated by their owners.
        if (!region || region->IsPrivate() || region->IsUpdating() || isUpdatedByParent(entity)) continue;
        entity->RunInitialUpdate();
        // The initial update may have destroyed the entity.
        if (!entity->IsDestroyed()) entity->ForcedUpdate(elapsedMs);
    }
}

void World::CloseGaps() {
    std::erase(m_entities, nullptr);
    for (size_t i = 0; i < m_entities.size(); ++i) m_entities[i]->m_worldSlot = static_cast<uint32_t>(i);
    m_numGaps = 0;
}

void World::UpdatePhysics(int elapsedMs) { PhysicsEngine::Get()->Update(elapsedMs); }

}  // namespace GAME
