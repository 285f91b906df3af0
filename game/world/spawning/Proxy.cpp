/*
 * Picks the monsters and the accessory of a spawn point while it loads, and puts them into the
 * world later. Load works out the player level and fills the pools; UpdateSelf or DelayedRun then
 * leads to RunProxy, which checks the conditions, finds positions and hands each pool to
 * PoolComplete or AccessoryComplete. m_state decides which of these steps may still happen. An id
 * moves from its pool to m_placedObjects, or to m_waiting if it is to enter the world later. A
 * saved proxy is restored in two passes, one before and one after Load.
 */
#include "game/world/spawning/Proxy.h"

#include <algorithm>
#include <numbers>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/data/SavedFields.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/LevelState.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Formulas.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/RecordWords.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"
#include "game/world/Travel.h"
#include "game/world/spawning/ProxyPool.h"
#include "game/world/spawning/ProxySelection.h"
#include "game/world/spawning/WeightedPick.h"

namespace GAME {

REGISTER_CLASS(Proxy, Actor)

Proxy::Proxy() = default;

Proxy::~Proxy() {
    if (gEngine->IsEditor()) EditorFilter::Get()->RemoveFilterObject(GetObjectId());
}

bool Proxy::IsMarkOnly() const { return gEngine->IsEditor() || gEngine->IsNetworkClient(); }

// --- Loading --------------------------------------------------------------------------------------------------------

void Proxy::Load(const LoadTable& record) {
    if (gEngine->IsEditor()) {
        Actor::Load(record);
        return;
    }
    LoadLite(record, true);
    if (IsMarkOnly()) return;

    m_hooks.Load(GetObjectId(), record, "proxyHooks");
    // Must come before SetDesignerLimits and InitializePools, which read the difficulty and the
    // average level from it.
    gGameEngine->GetPlayerInfo(m_playerInfo);
    m_placementExtents = record.GetFloat("placementExtents", m_placementExtents);
    m_chanceToRun = record.GetFloat("chanceToRun");
    SetDesignerLimits(record.GetString("difficultyLimitsFile"));
    m_factionRequired = FactionPack::GetFactionFromString(record.GetString("factionRequired"), record.GetName());
    m_factionGreaterThan = record.GetBool("factionGreaterThan");
    m_factionStanding = record.GetString("factionStanding");
    m_difficultyAtLeast = ReadWord<int>(record.GetString("difficultyAtLeast"), {"Normal", "Epic", "Legendary"});

    // A proxy without a pool looks for one again at each visit, since some pools are for the day or the night only. Its
    // accessory came at the first visit.
    const bool lackedPool = m_state == State::NoPool;
    // The saved state is read before the next line overwrites it. Placed objects from the save
    // mean that the accessory has had its turn, so no second one is created.
    const bool hasAccessory = !lackedPool && m_placedObjects.empty();
    // A restored proxy keeps its saved state, such as HasRun or Disabled, so that it doesn't spawn
    // again at the next visit. Only NoPool starts afresh.
    if (!WasRestored() || lackedPool) m_state = record.GetBool("delayedRun") ? State::Delayed : State::Ready;
    // A restored proxy that has already run needs no monsters.
    if (m_state == State::Ready || m_state == State::Delayed) InitializePools(record, hasAccessory);
    // A proxy that may never run leaves its heroes to the others.
    if (m_pool && MayRun()) m_pool->RegisterHeroes();
}

// Clamps the player level that formulas see. The level's own data is asked only if neither
// equation in the file gives a limit, and a limit of 0 means none. For example, an average of 30
// with limits of 35 and 50 gives 35, and an average of 60 gives 50.
void Proxy::SetDesignerLimits(const std::string& limitsFile) {
    unsigned minLevel = 0, maxLevel = 0;
    int levelOffset = 0;
    bool hasLimits = false;
    if (!limitsFile.empty()) {
        const LoadTable& limits = ObjectManager::GetLoadTable(limitsFile);
        hasLimits |= EvaluateLimit(limits, "minPlayerLevel", minLevel);
        hasLimits |= EvaluateLimit(limits, "maxPlayerLevel", maxLevel);
    }
    if (!hasLimits) {
        const WorldVec3 place = GetLimitsLocation();
        if (!place.GetRegion() ||
            !gGameEngine->GetLevelLimits(place, m_playerInfo.gameDifficulty, minLevel, maxLevel, levelOffset))
            gEngine->Log(kLogInvalid, "Proxy: No Limits equation file or level layer data available (%s)",
                         GetObjectName().c_str());
    }

    // Signed, because the offset may be negative: 3 with an offset of -5 gives -2, which becomes 0
    // instead of a huge unsigned number.
    const int level = static_cast<int>(m_playerInfo.averagePlayerLevel) + levelOffset;
    m_clampedPlayerAverage = static_cast<unsigned>(std::max(level, 0));
    if (minLevel != 0 && m_clampedPlayerAverage < minLevel)
        m_clampedPlayerAverage = minLevel;
    else if (maxLevel != 0 && m_clampedPlayerAverage > maxLevel)
        m_clampedPlayerAverage = maxLevel;
}

WorldVec3 Proxy::GetLimitsLocation() const {
    return m_limitsLocation.GetRegion() ? m_limitsLocation : WorldVec3(GetCoords());
}

// Builds the key from the limit and the difficulty, such as minPlayerLevelEquationNormal for
// difficulty 0. On failure `level` stays as it was, so that 0 still means no limit.
bool Proxy::EvaluateLimit(const LoadTable& limits, const char* limit, unsigned& level) const {
    const char* suffix = m_playerInfo.gameDifficulty == 0 ? "Normal" : GetDifficultySuffix(m_playerInfo.gameDifficulty);
    const std::string text = limits.GetString(std::string(limit) + "Equation" + suffix);
    if (text.empty()) {
        gEngine->Log(kLogInvalid, "-=- Proxy Warning: missing equation for %s (%s) ", limit, text.c_str());
        return false;
    }
    const EquationAlgebra equation =
        CompileFormula(text, limit, "-=- Proxy Limit Equation load failure : {name} ({text}) ");
    if (equation.IsEmpty()) return false;
    level = ToUnsigned(equation.Evaluate(*this));
    return true;
}

// The accessory for the difficulty, or for the next easier one that has any.
static std::string ChooseAccessory(const LoadTable& record, unsigned difficulty) {
    std::string accessory;
    for (int level = static_cast<int>(std::min(difficulty, 2u)); level >= 0 && accessory.empty(); --level) {
        const std::string suffix = GetDifficultySuffix(static_cast<unsigned>(level));
        accessory = record.GetString("accessory" + suffix + "1");
    }
    return accessory;
}

// Creates the objects but places none. Only the first group of the two types counts. A unique
// proxy that isn't the chosen one stops here, before it creates anything.
void Proxy::InitializePools(const LoadTable& record, bool hasAccessory) {
    const std::vector<LinkedGroup> groups = GetGroupsOf(*this);
    const auto group = std::ranges::find_if(groups, [](const LinkedGroup& candidate) {
        return candidate.type == "Unified Entities" || candidate.type == "Unique Entities";
    });
    const bool isUnified = group != groups.end() && group->type == "Unified Entities";
    if (group != groups.end() && !isUnified && !gGameEngine->IsUniqueEntitySelected(this, false)) {
        m_state = State::NotSelected;
        return;
    }
    const unsigned difficulty = m_playerInfo.gameDifficulty;
    const std::string accessory = hasAccessory ? ChooseAccessory(record, difficulty) : "";
    const std::vector<ProxySelection> selections = LoadPoolSelections(record, difficulty, SpawnTime::Night);
    const std::string pool = ChoosePool(selections, isUnified);
    // The record has pools but none was picked. RunProxy then ends in NoPool instead of HasRun,
    // which makes the next Load look again.
    m_awaitsPool = pool.empty() && !selections.empty();

    // The pools are run with the plain average, while formulas see the clamped level under
    // averagePlayerLevel.
    const auto playerLevel = static_cast<int>(m_playerInfo.averagePlayerLevel);
    if (!accessory.empty()) {
        m_accessoryPool = std::make_unique<ProxyAccessoryPool>();
        m_accessoryPool->SetParent(this);
        m_accessoryPool->LoadFromFile(accessory);
        m_accessoryPool->RunPool(playerLevel);
    }
    if (!pool.empty()) {
        m_pool = std::make_unique<ProxyPool>(*this);
        m_pool->LoadPoolTable(pool);
        m_pool->RunPool(playerLevel);
    }
    if (!m_pool && !m_accessoryPool) m_state = State::NoPool;
}

// All proxies of a unified group use the same index into their own lists of pools.
std::string Proxy::ChoosePool(const std::vector<ProxySelection>& selections, bool isUnified) const {
    // The first of the group to draw stores its index; the others take it without a draw and
    // without a look at the time of day. If it stores 2, a proxy with only two pools gets none.
    unsigned index = 0;
    if (isUnified && gGameEngine->GetEntityUnificationIndex(this, index))
        return index < selections.size() ? selections[index].poolName : "";
    const ProxySelection* picked = PickWeighted(
        selections, [](const ProxySelection& s) { return s.IsNow(); }, DrawUpTo);
    if (!picked) return "";
    if (isUnified) gGameEngine->SetEntityUnificationIndex(this, static_cast<unsigned>(picked - selections.data()));
    return picked->poolName;
}

bool Proxy::PreLoad(bool wait) {
    if (!Actor::PreLoad(wait)) return false;
    if (m_pool) m_pool->Preload(wait);
    if (m_accessoryPool) m_accessoryPool->PreLoad(wait);
    return true;
}

void Proxy::OnDestroy() {
    if (m_pool) m_pool->ReleaseObjects();
    if (m_accessoryPool) m_accessoryPool->RemoveObjectsNotPlaced();
    DestroyWaiting();
    Actor::OnDestroy();
}

// --- Formulas of its pools ------------------------------------------------------------------------------------------

int Proxy::RunEquation(const std::string& text, int value) const {
    // Set before the evaluation, because the formula reads it back through
    // ResolveEquationVariable. A formula of poolValue * 2 with a value of 3 gives 6.
    m_poolValue = value;
    if (text.empty()) {
        gEngine->Log(kLogInvalid, "-=- Proxy RunEquation: missing equation for poolValue ");
        return value;
    }
    const EquationAlgebra equation =
        CompileFormula(text, "poolValue", "-=- Proxy RunEquation load failure : {name} ({text}) ");
    return equation.IsEmpty() ? value : ToInt(equation.Evaluate(*this));
}

bool Proxy::ResolveEquationVariable(const char* name, float& value) const {
    static const EquationVariables<Proxy> variables{
        {"averagePlayerLevel", [](const Proxy& proxy) { return static_cast<float>(proxy.m_clampedPlayerAverage); }},
        {"poolValue", [](const Proxy& proxy) { return static_cast<float>(proxy.m_poolValue); }},
        // Formulas may name these, but nothing has a value for them.
        {"characterLevel", [](const Proxy&) { return 0.0f; }},
        {"entryDifficulty", [](const Proxy&) { return 0.0f; }},
        {"availableChampionDifficulty", [](const Proxy&) { return 0.0f; }},
    };
    // The proxy's own names win over those of the player info, so averagePlayerLevel is the
    // clamped level.
    return variables.Resolve(*this, name, value) || m_playerInfo.ResolveEquationVariable(name, value);
}

// --- Running --------------------------------------------------------------------------------------------------------

void Proxy::UpdateSelf(int elapsedMs) {
    Actor::UpdateSelf(elapsedMs);
    // Tried at each update until the state changes: the ground may load late, and a refusal by
    // MayRun leaves the proxy ready.
    if (m_state == State::Ready && !IsMarkOnly() && NavManager::Get()->IsNavDataLoaded(GetRegion())) RunProxy();
}

// Doesn't wait for the ground. If MayRun refuses, the state stays Ready and UpdateSelf tries
// again.
void Proxy::DelayedRun() {
    if (m_state != State::Delayed) return;
    m_state = State::Ready;
    RunProxy();
}

void Proxy::RunProxy() {
    if (m_state != State::Ready || IsMarkOnly()) return;
    if (!MayRun()) return;  // comes first: such a proxy sends no event and rolls no chance
    if (m_pool) m_pool->RegisterHeroes();

    GameEvent_GenericEntityInitialUpdate event;
    event.objectId = GetObjectId();
    event.objectName = GetObjectName();
    EventManager::Send(event);
    if (m_state != State::Ready) return;  // a listener disabled it
    // With a chance of 30, a roll above 30 loses. A chance of 0 rolls nothing and runs. There is
    // one roll at most, since either result ends the Ready state.
    if (m_chanceToRun > 0 && gGameEngine->GetRandomGen().FGenerate(0, 100) > m_chanceToRun)
        return GiveUp(State::LostChance);

    // Set before anything is placed, so that a script started by a placed object can't run the
    // proxy a second time.
    m_state = m_awaitsPool ? State::NoPool : State::HasRun;
    // Both pools find their positions before any object is placed.
    std::vector<WorldCoords> accessoryPlaces, places;
    if (m_accessoryPool) accessoryPlaces = SelectPoolLocations(m_accessoryPool->GetObjects().size());
    if (m_pool) places = SelectPoolLocations(m_pool->GetObjects().size());
    NavManager::Get()->ClearRequestPointData();
    if (m_accessoryPool) AccessoryComplete(*m_accessoryPool, accessoryPlaces);
    if (m_pool) PoolComplete(*m_pool, places);
}

// Another proxy can then spawn the heroes of this one.
void Proxy::GiveUp(State state) {
    m_state = state;
    if (m_pool) m_pool->ReleaseObjects();
}

bool Proxy::MayRun() const {
    return gEngine->GetGameInfo()->GetDifficulty() >= m_difficultyAtLeast && HasRequiredStanding();
}

// Without a faction the test passes; without a main player it fails. The threshold itself passes
// in both directions: at 4000, a value of 4000 is enough either way, while 3500 passes only if
// m_factionGreaterThan is false.
bool Proxy::HasRequiredStanding() const {
    if (m_factionRequired == FactionType::Unknown) return true;
    const Player* player = gGameEngine->GetMainPlayer();
    if (!player) return false;
    const int threshold = ToInt(gGameEngine->GetFactionLevelValue(m_factionStanding));
    if (threshold == -1) return true;  // there is no such faction level
    const int value = ToInt(player->GetFactionPack().GetValue(m_factionRequired));
    return m_factionGreaterThan ? value >= threshold : value <= threshold;
}

// The clearance list also tells how many points are wanted, with one entry for each object. Each
// position gets a random turn about the vertical axis.
std::vector<WorldCoords> Proxy::SelectPoolLocations(size_t count) const {
    constexpr float kClearance = 0.25f;
    std::vector<WorldVec3> points;
    NavManager::Get()->FillPointSet(points, GetCoords(), m_placementExtents, std::vector<float>(count, kClearance),
                                    /*nearFirst=*/false, /*keepReserved=*/true);
    std::vector<WorldCoords> places;
    for (const WorldVec3& point : points) {
        Coords axes = Coords::Identity();
        axes.Rotate({0, 1, 0}, gGameEngine->GetRandomGen().FGenerate(0, 2 * std::numbers::pi_v<float>));
        places.emplace_back(point, axes);
    }
    return places;
}

bool Proxy::HasMoreToPlace() const {
    const bool awaitsRun = m_state == State::Ready || m_state == State::Delayed;
    return (awaitsRun && MayRun()) || !m_waiting.empty();
}

// The group size counts only monsters that get a position: 6 monsters and 4 positions give 4. It
// is set first because TellOrigin passes it on, and the monsters are told before PlaceObjects runs
// any script on them.
void Proxy::PoolComplete(ProxyPool& pool, const std::vector<WorldCoords>& places) {
    std::vector<unsigned>& ids = pool.GetObjects();
    m_numSiblings = static_cast<unsigned>(std::min(ids.size(), places.size()));
    for (const unsigned id : ids)
        if (auto* monster = ObjectManager::GetObject<Monster>(id)) TellOrigin(*monster);
    PlaceObjects(ids, places);
}

void Proxy::TellOrigin(Monster& monster) const {
    monster.SetProxyParent(GetObjectId(), GetObjectName());
    monster.SetProxyNumSiblings(m_numSiblings);
}

// The first ids pair up with the positions and leave the pool, so that they aren't destroyed with
// it. With 5 ids and 3 positions, three wait and two stay behind.
void Proxy::KeepWaiting(ProxyPool& pool, const std::vector<WorldCoords>& places) {
    std::vector<unsigned>& ids = pool.GetObjects();
    const size_t count = std::min(ids.size(), places.size());
    for (size_t i = 0; i < count; ++i) m_waiting.push_back({ids[i], places[i]});
    ids.erase(ids.begin(), ids.begin() + static_cast<std::ptrdiff_t>(count));
    m_numSiblings = static_cast<unsigned>(count);
}

// If the proxy comes back with its level, its waiting monsters do too, so their heroes stay registered.
void Proxy::DestroyWaiting() {
    std::vector<unsigned> ids;
    for (const Waiting& waiting : std::exchange(m_waiting, {})) ids.push_back(waiting.objectId);
    if (!LevelState::IsSavedAnywhere(GetObjectId())) return ReleaseUnplaced(ids);
    for (const unsigned id : ids) ObjectManager::DestroyObject(id);
}

void Proxy::AccessoryComplete(ProxyAccessoryPool& pool, const std::vector<WorldCoords>& places) {
    PlaceObjects(pool.GetObjects(), places);
}

// The script that runs for each object may destroy the proxy, which empties the list.
void Proxy::PlaceObjects(std::vector<unsigned>& ids, const std::vector<WorldCoords>& places) {
    // Counts ids whose object is gone; they stay in the list and use up a position. With ids 7, 8,
    // 9 and 7 gone, the first position stays empty, 8 and 9 take the second and third, and 7
    // remains.
    size_t next = 0;
    for (const WorldCoords& place : places) {
        if (next >= ids.size()) return;
        const unsigned id = ids[next];
        auto* entity = ObjectManager::GetObject<Entity>(id);
        if (!entity) {
            ++next;
            continue;
        }
        // The id changes lists before the hook runs. Otherwise a script that destroys the proxy
        // would make OnDestroy release an object that is already in the world.
        ids.erase(ids.begin() + static_cast<std::ptrdiff_t>(next));
        m_placedObjects.push_back(id);
        AddUniqueIdToEntity(*entity);
        gEngine->GetWorld()->AddEntity(entity, place, true);
        m_hooks.ExecuteObjectHook(ProxyHookPack::kOnSpawn, id);
    }
}

void Proxy::AddUniqueIdToEntity(Entity& entity) const {
    const auto* monster = DynamicCast<Monster>(&entity);
    if (ControllerMonster* controller = monster ? monster->GetMonsterController() : nullptr)
        controller->SetProxyId(GetUniqueID());
}

void Proxy::Reset() {
    // Created without its data, since the unique id and the limits position must be set before
    // Load runs. If this fails, the old proxy stays.
    auto* proxy = ObjectManager::CreateObjectFromFile<Proxy>(GetObjectName(), 0, false);
    if (!proxy) return;
    const WorldCoords place = GetCoords();
    ObjectManager::DestroyObject(this);  // first, so that the new proxy can spawn a hero that still waits here
    proxy->SetUniqueID(GetUniqueID());   // by which scripts and patrolling monsters find the proxy
    // The new proxy has no position until AddEntity, but its Load already looks for level limits
    // by position.
    proxy->SetLimitsLocation(place);
    ObjectManager::LoadObjectData(proxy);
    gEngine->GetWorld()->AddEntity(proxy, place, true);
}

void Proxy::GetPrimaryObjects(std::vector<unsigned>& out) const {
    if (m_pool) out = m_pool->GetObjects();
}

void Proxy::GetAccessoryObjects(std::vector<unsigned>& out) const {
    if (m_accessoryPool) out = m_accessoryPool->GetObjects();
}

// --- Appearance and saving -------------------------------------------------------------------------------------------

void Proxy::InitialUpdate() {
    Actor::InitialUpdate();
    SetVisibility(gEngine->IsEditor());
    if (gEngine->IsEditor()) EditorFilter::Get()->AddFilterObject(GetObjectId(), EditorFilter::kProxy);
}

Visibility Proxy::GetVisibility() const {
    return gEngine->IsEditor() || gGameEngine->GetDebugProxies() ? Actor::GetVisibility() : Visibility::Invisible;
}

// The placed objects are saved with the level and keep their ids. The waiting monsters are created again, with the same
// ids and positions.
void Proxy::SaveState(BinaryWriter& writer) {
    Actor::SaveState(writer);
    writer.WriteInt32(static_cast<int>(m_state));
    writer.WriteUInt32(m_numSiblings);
    SaveField(writer, m_placedObjects);
    // Comes after the fields of the first pass, because RestoreState reads the waiting monsters
    // only after Load. A change to the order must be made in both methods.
    writer.WriteUInt32(static_cast<uint32_t>(m_waiting.size()));
    for (const Waiting& waiting : m_waiting) SaveWaiting(writer, waiting);
}

void Proxy::RestoreState(BinaryReader& reader, Restoration restoration) {
    Actor::RestoreState(reader, restoration);
    if (restoration == kAfterLoad) {
        // The failure test ends the loop if the data is cut short or a position is bad, whatever
        // the count says.
        for (uint32_t left = reader.ReadUInt32(); left > 0 && !reader.HasFailed(); --left) RestoreWaiting(reader);
        return;
    }
    m_state = static_cast<State>(reader.ReadInt32());
    m_numSiblings = reader.ReadUInt32();
    LoadField(reader, m_placedObjects);
}

// An entity that is gone still writes every field, so that the reader stays in step with the next
// entry. The forward direction is enough to restore the turn, as SelectPoolLocations turns
// positions about the vertical axis only.
void Proxy::SaveWaiting(BinaryWriter& writer, const Waiting& waiting) {
    const auto* entity = ObjectManager::GetObject<Entity>(waiting.objectId);
    const auto* monster = DynamicCast<Monster>(entity);
    writer.WriteUInt32(waiting.objectId);
    writer.WriteString(entity ? entity->GetObjectName() : "InvalidProxyObjectSaved");
    writer.WriteUInt32(monster ? monster->GetCharLevel() : 0);
    WritePlace(writer, waiting.place);
    writer.WriteVec3(waiting.place.GetForward());
}

void Proxy::RestoreWaiting(BinaryReader& reader) {
    Waiting waiting{.objectId = reader.ReadUInt32()};
    std::string record;
    reader.ReadString(record);
    const uint32_t level = reader.ReadUInt32();
    const WorldVec3 place = ReadPlace(reader);
    const Vec3 forward = reader.ReadVec3();
    // Fails the whole stream, which also stops the loop in RestoreState, whereas a record that
    // can't be created below costs only this monster.
    if (!place.GetRegion()) return reader.SetFailed();
    waiting.place.LookIn(place, forward, {0, 1, 0});

    auto* entity = ObjectManager::CreateObjectFromFile<Entity>(record, waiting.objectId, false);
    if (!entity) {
        gEngine->Log(kLogFailure, "ProxyAmbush: Unable to create and restore file (%s)", record.c_str());
        return;
    }
    // Done between creation and loading, so that the saved level is in place when the record's
    // data is loaded.
    if (auto* monster = DynamicCast<Monster>(entity)) monster->SetCharLevel(level);
    ObjectManager::LoadObjectData(entity);
    m_waiting.push_back(waiting);
}

}  // namespace GAME
