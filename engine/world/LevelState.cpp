/*
 * Turns a region's placements and saved records into entities when its level loads, and turns the
 * entities back into records when the level unloads. Loading is a pipeline: ListArrivals decides
 * what comes, Create makes each entity, Restore finishes those with a saved state, and only then
 * does the world receive them. Save fills the list that the next CreateEntities uses up. The
 * LevelState objects of different regions share s_whereabouts, which leads from an entity's id to
 * the level that saved it, so one region can tell that its placed entity is kept by another.
 */
#include "engine/world/LevelState.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Entity.h"
#include "engine/world/Region.h"
#include "engine/world/World.h"

namespace GAME {

namespace {

bool ComesBackFromState(const Entity& entity) {
    return entity.ShouldSaveState() && !entity.UseExistingObjectForRestore();
}

// A client doesn't create replicated entities itself; it gets them from the server.
bool ComesFromServer(const Entity& entity) {
    return gEngine->IsNetworkClient() &&
           entity.ShouldServerSpawn(gEngine->GetNetworkConnectionManager()->GetLocalHostID());
}

// Such an entity is not saved: the server sends it again, and by then its id may be in use here, for example by an item
// in a player's bags.
bool IsCopyFromServer(const Entity& entity) {
    return gEngine->IsNetworkClient() && !GetConnections().IsControlledHere(entity.GetObjectId());
}

}  // namespace

// An entity being brought into the level. It is held by id, because loading another entity may destroy it.
struct LevelState::Arrival {
    Placed* placed = nullptr;      // null: it was created during play
    bool isVisitor = false;        // placed in another region
    const Saved* saved = nullptr;  // null: no saved state
    unsigned objectId = 0;
    BinaryReader reader{nullptr, 0};  // both passes share one reader

    Entity* GetEntity() const { return ObjectManager::GetObject<Entity>(objectId); }
};

void LevelState::SetPlacements(std::vector<Placement> placements) {
    // The records in m_saved may point into m_placed, so they go before that vector is emptied.
    ClearSaved();
    m_placed.clear();
    for (Placement& placement : placements) m_placed.push_back({.placement = std::move(placement)});
}

std::vector<LevelState::Arrival> LevelState::ListArrivals() {
    std::unordered_map<const Placed*, const Saved*> states;
    // Records without a placement share the null key and overwrite each other there. That does no
    // harm, as the second loop tests placed before it asks this map.
    for (const Saved& saved : m_saved) states[saved.placed] = &saved;

    std::vector<Arrival> arrivals;
    for (Placed& placed : m_placed) {
        // Taking the record out of the map matters: what is left after this loop belongs to
        // placements of other regions, and so to visitors.
        const auto state = states.extract(&placed);
        // An entity that still exists, or is saved elsewhere, has walked into another region.
        if (placed.isUsed || ObjectManager::GetObject(placed.objectId)) continue;
        // Say an entity placed here under id 70 walked into region B, and B was unloaded. B's
        // record keeps 70 in s_whereabouts, so it isn't made here but arrives as a visitor when B
        // loads.
        if (!state && s_whereabouts.contains(placed.objectId)) continue;
        arrivals.push_back({.placed = &placed, .saved = state ? state.mapped() : nullptr});
    }
    for (const Saved& saved : m_saved) {
        if (!saved.placed)
            arrivals.push_back({.saved = &saved, .objectId = saved.objectId});
        else if (states.contains(saved.placed))
            arrivals.push_back({.placed = saved.placed, .isVisitor = true, .saved = &saved});
    }
    return arrivals;
}

// Leaders and guarded shrines look each other up by id, so all entities are created before any is restored, and all are
// restored before any enters the world.
void LevelState::CreateEntities(Region& region) {
    std::vector<Arrival> arrivals = ListArrivals();
    // Create fills in the object id and the reader, on which the next two passes depend.
    std::erase_if(arrivals, [&](Arrival& arrival) { return !Create(arrival, region); });
    for (Arrival& arrival : arrivals) Restore(arrival, region);
    for (const Arrival& arrival : arrivals) {
        Entity* entity = arrival.GetEntity();
        // The entity's own coordinates count here, because reading its data or state may have
        // moved it. If the world refuses them, nothing else would hold the entity, so it is
        // destroyed.
        if (entity && !gEngine->GetWorld()->AddEntity(entity, entity->GetCoords(), true))
            ObjectManager::DestroyObject(entity);
    }
    // Must come last, since the arrivals point into m_saved until here.
    ClearSaved();
}

LevelState::Marks LevelState::GetMarks(const Entity& entity) {
    return {entity.m_savesState, entity.m_serverSpawns, entity.m_isDynamicObstacle};
}

void LevelState::SetMarks(Entity& entity, const Marks& marks) {
    entity.SetSaveState(marks.savesState);
    entity.SetShouldServerSpawn(marks.serverSpawns);
    entity.SetDynamicObstacle(marks.isDynamicObstacle);
}

// With both a placement and a saved state, the record name and unique id come from the placement,
// but the coordinates from the saved state. False means that no entity is left to restore or add.
bool LevelState::Create(Arrival& arrival, Region& region) {
    const Saved* saved = arrival.saved;
    const Placement* placement = arrival.placed ? &arrival.placed->placement : nullptr;
    auto* entity = ObjectManager::CreateObjectFromFile<Entity>(placement ? placement->record : saved->record,
                                                               arrival.objectId, false);
    if (!entity) return false;
    arrival.objectId = entity->GetObjectId();
    entity->SetUniqueID(placement ? placement->uniqueId : saved->uniqueId);
    entity->SetCoords(WorldCoords(&region, saved ? saved->coords : placement->coords));
    if (saved) {
        arrival.reader = BinaryReader(saved->state.data(), saved->state.size());
        entity->MarkRestored();
        // Reads only the first part of the state. The reader keeps its position, and Restore goes
        // on from there once every entity exists.
        entity->RestoreState(arrival.reader, Entity::kBeforeLoad);
    }
    ObjectManager::LoadObjectData(entity);
    // Loading the record may set these marks too, so the saved ones are written after it, but
    // before ComesFromServer asks whether the server spawns the entity.
    if (saved) SetMarks(*entity, saved->marks);
    if (ComesFromServer(*entity)) {
        ObjectManager::DestroyObject(entity);
        return false;
    }
    if (saved) entity->SetEnabled(saved->isEnabled);
    if (placement) {
        // This data is read even if a saved state follows; Restore runs later and has the last
        // word.
        if (!placement->data.empty()) {
            BinaryReader data(placement->data.data(), placement->data.size());
            entity->Read(data);
        }
        arrival.placed->objectId = arrival.objectId;
        // Remembered in the placement because Save needs the answer even when the entity is gone
        // by then.
        arrival.placed->isKept = ComesBackFromState(*entity);
    }
    return true;
}

void LevelState::Restore(Arrival& arrival, Region& region) {
    Entity* entity = arrival.GetEntity();
    if (!entity || !arrival.saved) return;
    entity->RestoreState(arrival.reader, Entity::kAfterLoad);
    if (const size_t rest = arrival.reader.GetBytesLeft())
        gEngine->Log(kLogFailure, "%s has not read the last %zu bytes of its saved state.",
                     arrival.saved->record.c_str(), rest);
    // Unread bytes only bring a log line, but an entity whose reader failed is replaced. One that
    // was created during play has no placement to fall back on and is lost.
    if (!arrival.reader.HasFailed()) return;

    gEngine->Log(kLogFailure, "The saved state of %s in region %u is damaged.", arrival.saved->record.c_str(),
                 region.GetId());
    ObjectManager::DestroyObject(entity);
    // Without the saved state, Create uses the placement's coordinates and doesn't read the
    // damaged bytes again.
    arrival.saved = nullptr;
    if (arrival.placed && !arrival.isVisitor) Create(arrival, region);  // a visitor is made anew at home
}

void LevelState::Save(std::span<Entity* const> entitiesThere) {
    for (Placed& placed : m_placed) {
        const auto* entity = ObjectManager::GetObject<Entity>(placed.objectId);
        // A monster with isKept set that has died is no longer found, yet isUsed becomes true and
        // the next load skips its placement. The entity is asked as well, because its answer may
        // have changed since Create. Once set, isUsed holds until Forget.
        placed.isUsed |= placed.isKept || (entity && ComesBackFromState(*entity));
    }
    ClearSaved();
    for (Entity* entity : entitiesThere) {
        if (IsCopyFromServer(*entity)) continue;
        Placed* placed = entity->UseExistingObjectForRestore() ? FindPlaced(*entity) : nullptr;
        // An entity that asks for its existing object but has no placement is still saved if
        // ShouldSaveState is true; it then comes back from its record under its old id.
        if (!placed && !entity->ShouldSaveState()) continue;
        s_whereabouts[entity->GetObjectId()] = {.level = this, .keepsId = !placed};
        BinaryWriter writer;
        entity->SaveState(writer);
        m_saved.push_back({.record = entity->GetObjectName(),
                           .objectId = entity->GetObjectId(),
                           .uniqueId = entity->GetUniqueID(),
                           .coords = entity->GetCoords().GetRegionCoords(),
                           .isEnabled = entity->IsEnabled(),
                           .marks = GetMarks(*entity),
                           .placed = placed,
                           .state = {writer.GetData().begin(), writer.GetData().end()}});
    }
}

LevelState::Placed* LevelState::FindPlaced(const Entity& entity) {
    const auto findIn = [&entity](LevelState& level) {
        const auto placed = std::ranges::find(level.m_placed, entity.GetObjectId(), &Placed::objectId);
        return placed == level.m_placed.end() ? nullptr : &*placed;
    };
    // A match in the own level spares the search through the other regions.
    if (Placed* own = findIn(*this)) return own;
    for (const auto& [id, region] : gEngine->GetWorld()->GetRegions()) {
        if (Placed* placed = findIn(region->GetLevelState())) return placed;
    }
    return nullptr;
}

void LevelState::ClearSaved() {
    // The ids are needed to find the shared entries, so these go before the list. Entries left
    // behind would lead to a level that no longer has the record, or no longer exists.
    for (const Saved& saved : m_saved) s_whereabouts.erase(saved.objectId);
    m_saved.clear();
}

void LevelState::Forget() {
    ClearSaved();
    // A placement whose entity still lives in another region is skipped even after this, because
    // ListArrivals finds the entity by its id.
    for (Placed& placed : m_placed) placed.isUsed = false;
}

bool LevelState::IsSavedAnywhere(unsigned objectId) {
    const auto found = s_whereabouts.find(objectId);
    // An entity re-created from its placement gets a new id, so its old one doesn't count as
    // saved.
    return found != s_whereabouts.end() && found->second.keepsId;
}

void LevelState::RemoveSaved(unsigned objectId) {
    if (!IsSavedAnywhere(objectId)) return;
    // The shared entry names the level that holds the record, and both are removed together.
    std::erase_if(s_whereabouts.extract(objectId).mapped().level->m_saved,
                  [objectId](const Saved& saved) { return saved.objectId == objectId; });
}

void WritePlace(BinaryWriter& writer, const WorldVec3& place) {
    // No region and a private region are both written as kPrivateId. World::AddRegion refuses that
    // id, so ReadPlace gets a null region back.
    writer.WriteUInt32(place.GetRegion() ? place.GetRegion()->GetId() : Region::kPrivateId);
    writer.WriteVec3(place.GetRegionPosition());
}

WorldVec3 ReadPlace(BinaryReader& reader) {
    Region* region = gEngine->GetWorld()->GetRegionById(reader.ReadUInt32());
    return {region, reader.ReadVec3()};
}

}  // namespace GAME
