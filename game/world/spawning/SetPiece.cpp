/*
 * Decides while loading what a set piece consists of, creates those objects at once and adds them
 * to the world in later updates. The chosen pool supplies parts and weighted entries, from which
 * Pick draws; CreateObject keeps each result in m_placedObjects. UpdateSelf then has the objects
 * placed, and spawns them one update later. m_state carries the progress between these steps and
 * keeps finished or rejected set pieces from starting again. Pick draws from m_random, which
 * starts from the saved seed, so the number and order of its draws must stay the same.
 */
#include "game/world/spawning/SetPiece.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/RecordWords.h"
#include "game/world/DungeonEntrance.h"
#include "game/world/DynamicTeleporter.h"
#include "game/world/Travel.h"
#include "game/world/scenery/Decoration.h"
#include "game/world/spawning/Proxy.h"
#include "game/world/spawning/SetPiecePart.h"
#include "game/world/spawning/WeightedPick.h"

namespace GAME {

REGISTER_CLASS(SetPiece, Actor)

// --- Names used in its records ---------------------------------------------------------------------------------------

static constexpr std::pair<std::string_view, SetPiece::Tag> kTags[] = {
    {"main", SetPiece::kMain},           {"center", SetPiece::kMain},           {"secondary", SetPiece::kPerimeter},
    {"perimeter", SetPiece::kPerimeter}, {"collection", SetPiece::kCollection}, {"interior", SetPiece::kInterior}};

// --- Deciding -------------------------------------------------------------------------------------------------------

void SetPiece::Load(const LoadTable& record) {
    const bool isEditor = gEngine->IsEditor();
    isEditor ? Actor::Load(record) : LoadLite(record, true);
    // The objects of a restored set piece were saved on their own, so generating again would
    // double them. The state must therefore be restored before this runs.
    if (!gGameEngine->GetPlayerManagerServer() || m_state == State::Restored) return;
    if (!isEditor && IsLeftOut()) {
        m_state = State::LeftOut;
        return;
    }
    RandomUniformLocked& chance = gGameEngine->GetRandomGen();
    // A seed from a save is kept, so that the same picks come out again.
    if (RandomUniform::IsFrozen(m_seed)) m_seed = chance.GenerateSeed();
    m_random = RandomUniform(m_seed);
    // Drawn from the shared generator, so it doesn't shift the sequence of m_random.
    const float roll = chance.FGenerate(0, 100);
    if (isEditor || record.GetFloat("placementChance") >= roll)
        Generate(LoadPools(record));
    else
        m_state = State::LostChance;
}

// The two group types work in opposite ways: a selected set piece is left out by an "Inverse
// Unique Entities" group, and one that isn't selected by a "Unique Entities" group. A set piece in
// neither is never left out.
bool SetPiece::IsLeftOut() const {
    const bool isSelected = gGameEngine->IsUniqueEntitySelected(this, false);
    return std::ranges::any_of(GetGroupsOf(*this), [isSelected](const LinkedGroup& group) {
        return group.type == (isSelected ? "Inverse Unique Entities" : "Unique Entities");
    });
}

std::vector<SetPiece::Pool> SetPiece::LoadPools(const LoadTable& record) {
    constexpr int kPools = 5;
    std::vector<Pool> pools;
    for (int i = 1; i <= kPools; ++i) {
        const std::string number = std::to_string(i);
        const Pool pool{record.GetString("pool" + number), record.GetInt("weight" + number)};
        // Dropped pools close the gap: without pool2, pool3 gets index 1. The index of a unified
        // group refers to this shortened list.
        if (!pool.name.empty() && pool.weight > 0) pools.push_back(pool);
    }
    return pools;
}

// All set pieces of a unified group use the same index into their own lists of pools.
void SetPiece::Generate(const std::vector<Pool>& pools) {
    if (pools.empty()) return;
    unsigned index = 0;
    // The lists of a group can differ in length. If the stored index is 3 and this list has two
    // pools, a new one is drawn and stored.
    if (!gGameEngine->GetEntityUnificationIndex(this, index) || index >= pools.size()) {
        const Pool* picked = PickWeighted(pools, kAnyItem, DrawUpTo);
        if (!picked) return;
        index = static_cast<unsigned>(picked - pools.data());
    }
    gGameEngine->SetEntityUnificationIndex(this, index);

    const LoadTable& pool = ObjectManager::GetLoadTable(pools[index].name);
    m_placementRadius = pool.GetFloat("placementRadius");
    m_scheme = ReadWord<Scheme>(pool.GetString("placementScheme"), {"Standard", "Grid", "Camp", "Ring"});
    LoadParts(pool);
    LoadEntries(pool);
    // In the editor the pool is read, but nothing is picked from it here.
    if (!gEngine->IsEditor()) Pick();
}

static int ReadSetPieceCount(const LoadTable& pool, RecordKey key, int def = 0) {
    // Pick casts these counts to unsigned, where a -1 would turn into 4294967295.
    return BoundCount(std::max(pool.GetInt(key, def), 0), kActorLimit, pool.GetName());
}

void SetPiece::LoadParts(const LoadTable& pool) {
    std::vector<std::string> names;
    pool.GetStringArray("parts", names);
    m_minParts = ReadSetPieceCount(pool, "minParts");
    // Without "maxParts", as many parts may be drawn as the record lists.
    m_maxParts = ReadSetPieceCount(pool, "maxParts", static_cast<int>(names.size()));
    // The set piece owns these parts until OnDestroy.
    for (const std::string& name : names)
        if (auto* part = ObjectManager::CreateObjectFromFile<SetPiecePart>(name)) m_parts.push_back(part);
}

void SetPiece::LoadEntries(const LoadTable& pool) {
    constexpr unsigned kEntries = 10;
    m_minToPlace = ReadSetPieceCount(pool, "minToPlace");
    m_maxToPlace = ReadSetPieceCount(pool, "maxToPlace");
    for (unsigned i = 1; i <= kEntries; ++i) {
        const std::string number = std::to_string(i);
        SetPieceEntry entry;
        pool.GetStringArray("object" + number, entry.objects);
        entry.weight = pool.GetInt("weight" + number);
        // An entry without weight is dropped even if it has "force" set. Pick relies on the list
        // of objects not being empty, as it divides by its size.
        if (entry.objects.empty() || entry.weight <= 0) continue;
        // The limit stays as read, with 0 for none, while PickEntry counts down what remains.
        entry.limit = entry.remaining = static_cast<unsigned>(pool.GetInt("limit" + number));
        entry.force = pool.GetBool("force" + number);
        entry.rotation = ReadWord<SetPiece::Rotation>(pool.GetString("rotation" + number),
                                                      {"None", "Y", "XYZ", "Aligned", "FaceOut", "FaceIn"});
        entry.scaleMin = pool.GetFloat("scaleMin" + number, entry.scaleMin);
        entry.scaleMax = pool.GetFloat("scaleMax" + number, entry.scaleMax);
        entry.buffer = pool.GetFloat("buffer" + number);
        entry.blockPathing = pool.GetBool("blockPathing" + number, entry.blockPathing);
        for (const std::string& word : pool.GetStringArray("tags" + number)) {
            // Tags add up, and words that aren't in the table are ignored.
            for (const auto& [known, tag] : kTags) {
                if (word == known) entry.tags |= tag;
            }
        }
        // This is the number in the record, not the position in m_entries, which differs once an
        // entry has been skipped.
        if (entry.tags & SetPiece::kCollection) entry.collectionIndex = i;
        m_entries.push_back(std::move(entry));
    }
}

// --- Picking: the seed decides all of it ----------------------------------------------------------------------------

void SetPiece::Pick() {
    const auto drawCount = [this](int min, int max) {
        return m_random.IGenerate(static_cast<unsigned>(min), static_cast<unsigned>(max));
    };
    // Entries are drawn before parts but created after them. Swapping the draws would change what
    // a saved seed yields.
    std::vector<std::pair<const SetPieceEntry*, std::string>> objects;
    // A turn in which no entry is available is lost, so fewer objects than drawn may come.
    for (unsigned left = drawCount(m_minToPlace, m_maxToPlace); left > 0; --left) {
        const SetPieceEntry* entry = PickEntry();
        if (entry) objects.emplace_back(entry, entry->objects[m_random.Next() % entry->objects.size()]);
    }
    std::vector<const SetPiecePart*> parts;
    // Summed in 64 bits, so that large weights can't overflow.
    int64_t remainingWeight = 0;
    for (const SetPiecePart* part : m_parts) remainingWeight += part->GetWeight();
    for (unsigned left = drawCount(m_minParts, m_maxParts); left > 0; --left)
        if (const SetPiecePart* part = PickPart(remainingWeight)) parts.push_back(part);

    for (const SetPiecePart* part : parts)
        for (const std::string& name : part->GetNames()) CreateObject(name, nullptr, part);
    for (const auto& [entry, name] : objects) CreateObject(name, entry, nullptr);
}

SetPiece::SetPieceEntry* SetPiece::PickEntry() {
    // Draws through m_random, unlike the choice of the pool in Generate, so that the seed repeats
    // it.
    SetPieceEntry* entry = PickWeighted(
        m_entries, [](const SetPieceEntry& candidate) { return candidate.limit == 0 || candidate.remaining > 0; },
        [this](int weight) { return static_cast<int>(m_random.IGenerate(0, static_cast<unsigned>(weight))); });
    // Without a limit nothing is counted, as an unsigned 0 would wrap around.
    if (entry && entry->limit != 0) --entry->remaining;
    return entry;
}

// A part can be picked again, but its weight is counted only once, so few more parts come after the weights are used
// up. Saved seeds rely on this.
SetPiecePart* SetPiece::PickPart(int64_t& remainingWeight) {
    // Take weights of 10 and 20, so 30 remain. A 47 gives 47 % 31 = 16, which picks the second
    // part and leaves 10. A 25 gives 25 % 11 = 3, which picks the first and leaves 0. The next
    // number gives 0 and picks the first again, leaving -10. From then on the number is used
    // whole, and one above 30 picks nothing.
    const int64_t drawn = m_random.Next();
    // The test for a negative rest also avoids a division by zero at -1.
    const int64_t target = remainingWeight < 0 ? drawn : drawn % (remainingWeight + 1);
    int64_t sum = 0;
    for (SetPiecePart* part : m_parts) {
        sum += part->GetWeight();
        if (sum < target) continue;
        remainingWeight -= part->GetWeight();
        return part;
    }
    return nullptr;
}

void SetPiece::CreateObject(const std::string& record, const SetPieceEntry* entry, const SetPiecePart* part) {
    if (IsInPreviewOf(record)) return;
    // Created without its data, so that the settings below are in place when LoadObjectData runs.
    auto* entity = ObjectManager::CreateObjectFromFile<Entity>(record, 0, false);
    if (!entity) return;
    if (part) entity->SetShouldServerSpawn(true);
    entity->SetSaveState(true);
    // The proxy isn't in the world yet, so it gets the location of the set piece for its limits.
    if (auto* proxy = DynamicCast<Proxy>(entity)) proxy->SetLimitsLocation(GetCoords());
    ObjectManager::LoadObjectData(entity);
    // The entry points into m_entries, which must not change until the object has spawned. Pick
    // sets either the entry or the part, and Spawn relies on one of them being there.
    m_placedObjects.push_back({.objectId = entity->GetObjectId(), .entry = entry, .part = part});
}

// --- Into the world -------------------------------------------------------------------------------------------------

void SetPiece::UpdateSelf(int elapsedMs) {
    Actor::UpdateSelf(elapsedMs);
    if (gEngine->IsEditor()) {
        UpdatePreview(elapsedMs);
        return;
    }
    if (gGameEngine->GetDebugSetpieces()) DrawRadius();
    // Each update takes one step at most, so objects placed in one update spawn in a later one.
    if (m_state == State::Placed) {
        // Things go first, so that they already stand in the world when the creatures arrive.
        Spawn(SpawnGroup::Things);
        Spawn(SpawnGroup::Creatures);
        m_placedObjects.clear();
        m_state = State::Spawned;
    } else if (m_state == State::Pending && !gEngine->IsNetworkClient() &&
               NavManager::Get()->IsNavDataLoaded(GetRegion())) {
        // Waits until the navigation data of the region is loaded, and never happens on a network
        // client.
        Place();
        m_state = State::Placed;
    }
}

static SetPiece::SpawnGroup GetSpawnGroup(Entity& entity) {
    // Proxies count as creatures because they stand for the monsters they bring.
    const bool isCreature = DynamicCast<Character>(&entity) || DynamicCast<Proxy>(&entity);
    return isCreature ? SetPiece::SpawnGroup::Creatures : SetPiece::SpawnGroup::Things;
}

void SetPiece::Spawn(SpawnGroup group) {
    for (PlacedObject& placed : m_placedObjects) {
        auto* entity = ObjectManager::GetObject<Entity>(placed.objectId);
        if (!entity || GetSpawnGroup(*entity) != group) continue;
        // From here on the world owns the object or it is destroyed, so PreLoad and
        // DestroyPlacedObjects must no longer reach it through this list.
        placed.objectId = 0;
        // Coordinates without a region mean that the object has no place.
        if (placed.coords.GetRegion())
            Spawn(*entity, placed);
        else
            ObjectManager::DestroyObject(entity);
    }
}

void SetPiece::Spawn(Entity& entity, const PlacedObject& placed) {
    if (HasUniqueID()) {
        if (auto* entrance = DynamicCast<DungeonEntrance>(&entity)) entrance->SetParentsUniqueId(GetUniqueID());
        if (auto* teleporter = DynamicCast<DynamicTeleporter>(&entity)) teleporter->SetParentsUniqueId(GetUniqueID());
    }
    if (DynamicCast<Decoration>(&entity)) entity.SetShouldServerSpawn(true);
    if (!gEngine->GetWorld()->AddEntity(&entity, placed.coords, true)) {
        gEngine->Log(kLogInvalid, "Failed to add setpiece %s [%u], object %s [%u]", GetObjectName().c_str(),
                     GetObjectId(), entity.GetObjectName().c_str(), entity.GetObjectId());
        // The list has already given up its id, so nothing else here would destroy it.
        ObjectManager::DestroyObject(&entity);
        return;
    }
    const bool blocksPathing = placed.part ? placed.part->BlocksPathing() : placed.entry->blockPathing;
    // Only static objects of the level with some extent become obstacles for pathfinding.
    if (blocksPathing && entity.IsStatic() && entity.GetIsPartOfLevel() && entity.GetRadius() > 0)
        entity.SetDynamicObstacle(true);
}

bool SetPiece::PreLoad(bool wait) {
    if (!Actor::PreLoad(wait)) return false;
    for (const PlacedObject& placed : m_placedObjects)
        if (auto* entity = ObjectManager::GetObject<Entity>(placed.objectId)) entity->PreLoad(wait);
    return true;
}

void SetPiece::DestroyPlacedObjects() {
    for (const PlacedObject& placed : std::exchange(m_placedObjects, {})) ObjectManager::DestroyObject(placed.objectId);
}

void SetPiece::OnDestroy() {
    // The placed objects refer to the parts, so they go first.
    DestroyPlacedObjects();
    for (SetPiecePart* part : std::exchange(m_parts, {})) ObjectManager::DestroyObject(part);
    Actor::OnDestroy();
}

// The spawned objects save themselves; the set piece saves only whether it is done, and what it needs to repeat its
// picks.
void SetPiece::SaveState(BinaryWriter& writer) {
    // LeftOut and LostChance count as done, so a lost roll isn't repeated after loading. Placed
    // doesn't, because its objects aren't in the world yet and have to be created again.
    writer.WriteBool(m_state != State::Pending && m_state != State::Placed);
    writer.WriteUInt32(m_seed);
}

void SetPiece::RestoreState(BinaryReader& reader, Restoration restoration) {
    // Load looks at both values, so they have to be there before it runs.
    if (restoration != kBeforeLoad) return;
    if (reader.ReadBool()) m_state = State::Restored;
    // Read even when the set piece is done, in the order in which SaveState wrote the two values.
    m_seed = reader.ReadUInt32();
}

}  // namespace GAME
