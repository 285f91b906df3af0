/*
 * Runs a portal that opens and closes with the time of day and sends out monsters while it is
 * open. The portal is a small state machine: UpdateState compares the wanted state with the
 * present one and switches at once or after a random delay. Open and Close start and stop the
 * spawner and change the look. The spawner counts down between spawns, keeps the ids of its
 * monsters to limit their number, and uses up charges. When these run out, the portal closes for
 * good.
 */
#include "game/world/spawning/MonsterPortal.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/data/SavedFields.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/AmbianceManager.h"
#include "engine/world/World.h"
#include "game/character/Survival.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/world/spawning/WeightedPick.h"

namespace GAME {

REGISTER_CLASS(MonsterPortal, Actor)

static bool IsDay() { return gEngine->GetAmbianceManager()->GetIsDay(); }
static unsigned GetNumDayChanges() { return gEngine->GetAmbianceManager()->GetNumChanges(); }

// --- The portal -----------------------------------------------------------------------------------------------------

void MonsterPortal::Load(const LoadTable& record) {
    Actor::Load(record);
    m_openLook = {record.GetString("activeEffect"), record.GetString("activeSound"), record.GetString("openSound")};
    m_closedLook = {record.GetString("dormantEffect"), record.GetString("dormantSound"),
                    record.GetString("closeSound")};
    for (const Look* look : {&m_openLook, &m_closedLook})
        for (const std::string& name : look->GetRecords()) ObjectManager::CacheEx(name);
    m_spawnTime = ReadSpawnTime(record.GetString("spawnTime"), SpawnTime::Always);
    m_isEnabled = record.GetBool("portalEnabled");
    m_resetsOnChange = record.GetBool("resetOnChange");
    m_spawner.Load(*this, record);
}

void MonsterPortal::OnDestroy() {
    Actor::OnDestroy();
    m_wornLook.TakeOff();
}

void MonsterPortal::InitialUpdate() {
    Actor::InitialUpdate();
    // The first state is taken on without a delay, whether the portal opens or closes.
    UpdateState(true);
}

void MonsterPortal::UpdateSelf(int elapsedMs) {
    Actor::UpdateSelf(elapsedMs);
    // UpdateState stores the new count, so a day change is handled once.
    if (GetNumDayChanges() != m_numChanges) {
        if (m_resetsOnChange) m_spawner.RefillCharges();
        UpdateState(false);
    }
    if (m_state == State::Opening || m_state == State::Closing) {
        m_transitionTimer -= elapsedMs;
        if (m_transitionTimer <= 0) m_state == State::Opening ? Open() : Close();
    }
    // A closing portal already stops spawning here, although the spawner itself is stopped only in
    // Close.
    if (m_state != State::Open) return;
    m_spawner.Update(elapsedMs);
    if (!m_spawner.IsExhausted()) return;
    // This flag makes ShouldBeOpen return false, so the call below closes the portal in the same
    // frame.
    m_isExhausted = true;
    UpdateState(true);
}

bool MonsterPortal::ShouldBeOpen() const { return m_isEnabled && !m_isExhausted && IsNow(m_spawnTime); }

void MonsterPortal::UpdateState(bool immediate) {
    constexpr int kLongestTransition = 30000;
    m_numChanges = GetNumDayChanges();
    const bool opens = ShouldBeOpen();
    // A portal in transition never returns here. If it is closing and the next day change wants it
    // open, it goes to Opening with a new timer, not straight back to Open.
    if (m_state == (opens ? State::Open : State::Closed)) return;
    if (immediate) {
        opens ? Open() : Close();
        return;
    }
    m_state = opens ? State::Opening : State::Closing;
    // The random wait of up to 30 seconds spreads out portals that react to the same day change.
    m_transitionTimer = DrawUpTo(kLongestTransition);
}

void MonsterPortal::Open() {
    m_spawner.Start();
    EnterState(State::Open, m_openLook);
}

void MonsterPortal::Close() {
    m_spawner.Stop();
    EnterState(State::Closed, m_closedLook);
}

void MonsterPortal::EnterState(State state, const Look& look) {
    m_wornLook.PutOn(*this, look.effect, look.sound);
    // Coming from None, the portal takes on its look without an opening or closing sound. The
    // state is therefore set after this test.
    if (m_state != State::None) AttachSoundOnce(*this, look.transitionSound);
    m_state = state;
}

// The portal's own state isn't saved: whether it is open depends on the time of day at the next visit.
void MonsterPortal::SaveState(BinaryWriter& writer) {
    Actor::SaveState(writer);
    writer.WriteBool(m_isExhausted);
    // Saved so that RestoreState can tell whether the day has changed in the meantime.
    writer.WriteUInt32(m_numChanges);
    m_spawner.SaveState(writer);
}

void MonsterPortal::RestoreState(BinaryReader& reader, Restoration restoration) {
    Actor::RestoreState(reader, restoration);
    // The fields below are read in the order in which SaveState writes them, and only for this
    // kind of restoration.
    if (restoration != kAfterLoad) return;
    m_isExhausted = reader.ReadBool();
    const unsigned numChanges = reader.ReadUInt32();
    m_spawner.RestoreState(reader);
    if (m_resetsOnChange && numChanges != GetNumDayChanges()) m_spawner.RefillCharges();
}

// --- The spawner -----------------------------------------------------------------------------------------------------

void MonsterPortalSpawner::Load(const ISpawnOrigin& owner, const LoadTable& record) {
    m_owner = &owner;
    // In the editor and on a network client the settings stay unread; only the owner is known.
    if (gEngine->IsEditor() || gEngine->IsNetworkClient()) return;
    m_isRadial = record.GetString("spawnMode") == "Radial";
    m_minSpawnDelay = SecondsToMs(record.GetFloat("minSpawnDelay"));
    m_maxSpawnDelay = SecondsToMs(record.GetFloat("maxSpawnDelay"));
    m_maxPopulation = static_cast<unsigned>(record.GetInt("maxPopulation"));
    m_numSpawnCharges = record.GetInt("numSpawnCharges");
    // A record value of 0 stands for no limit, so it is swapped for the marker that SpawnOne
    // checks before it takes a charge.
    if (m_numSpawnCharges == 0) m_numSpawnCharges = kUnlimited;
    m_minSpawnLevel = record.GetInt("minSpawnLevel");
    m_maxSpawnLevel = record.GetInt("maxSpawnLevel");
    m_spawnRadius = record.GetFloat("spawnRadius");
    m_selections =
        LoadPoolSelections(record, static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty()), SpawnTime::Always);
    // Must follow the reading of the charge count.
    RefillCharges();
}

void MonsterPortalSpawner::Start() {
    m_isActive = true;
    // With no delay left, the first spawn is tried in the next update.
    m_delayTimer = 0;
    SelectPool();
}

void MonsterPortalSpawner::SelectPool() {
    // Cleared first, so the pool stays empty if no selection fits the present time.
    m_pool.Clear();
    const auto isNow = [](const ProxySelection& selection) { return selection.IsNow(); };
    if (std::ranges::none_of(m_selections, isNow)) return;
    // Without any weight, the first pool is picked.
    const auto draw = [](int total) { return gGameEngine->GetRandomGen().IGenerate(std::min(total, 1), total); };
    // The check above ensures that there is something to pick, so the result can be dereferenced.
    // Weights adding up to 5 are drawn from 1 to 5; a sum of 0 draws 0.
    m_pool.Load(PickWeighted(m_selections, isNow, draw)->poolName);
}

void MonsterPortalSpawner::Update(int elapsedMs) {
    if (!m_isActive || IsExhausted()) return;
    m_delayTimer -= elapsedMs;
    if (m_delayTimer > 0) return;
    // Checked only when a spawn is due, so a change during a pause takes effect at its end.
    if (IsDay() != m_isDay) {
        m_isDay = IsDay();
        SelectPool();
    }

    // The shared generator supplies just the seed; directions and the next delay come from this
    // local one.
    RandomUniform random(gGameEngine->GetRandomGen().GenerateSeed());
    if (HasRoom()) SpawnOne(random);
    // The delay starts anew even if nothing was spawned, so a full or failing portal tries again
    // after a pause and not every frame.
    m_delayTimer = static_cast<int>(
        random.IGenerate(static_cast<unsigned>(m_minSpawnDelay), static_cast<unsigned>(m_maxSpawnDelay)));
}

bool MonsterPortalSpawner::HasRoom() {
    // The dead are cleared out only when the list is full. With a limit of 3 and one of three
    // monsters dead, the list shrinks to 2 and there is room again.
    if (m_spawnedMonsters.size() >= m_maxPopulation) RemoveDead();
    return m_spawnedMonsters.size() < m_maxPopulation;
}

// Gives a level direction of length 1: an angle of 0 yields (1, 0, 0).
static Vec3 DrawDirection(RandomUniform& random) {
    const float angle = random.FGenerate(0, 2 * std::numbers::pi_v<float>);
    return {std::cos(angle), 0, std::sin(angle)};
}

void MonsterPortalSpawner::SpawnOne(RandomUniform& random) {
    constexpr float kFirstWalk = 5;  // metres
    WorldCoords coords;
    m_owner->GetSpawnCoords(coords);
    auto* monster =
        ObjectManager::GetObject<Monster>(m_pool.CreateMonster(m_minSpawnLevel, m_maxSpawnLevel, coords.GetRegion()));
    if (!monster) return;
    if (m_spawnRadius > 0) coords.TranslateToFloor(DrawDirection(random));  // a metre, whatever the radius
    // Offset and facing are drawn separately, so a monster doesn't necessarily look away from the
    // portal.
    if (m_isRadial) coords.LookIn(coords, DrawDirection(random), {0, 1, 0});
    // A monster that can't be added to the world is destroyed here, before it is listed or costs a
    // charge.
    if (!gEngine->GetWorld()->AddEntity(monster, coords, true)) {
        ObjectManager::DestroyObject(monster);
        return;
    }
    // Taken from the final coordinates, so the monster walks five metres the way it faces.
    WorldVec3 target = coords;
    target.Translate(coords.GetForward() * kFirstWalk);
    monster->WalkTo(target, 0);
    m_spawnedMonsters.push_back(monster->GetObjectId());
    // The marker for unlimited charges must stay untouched, or the count would turn into an
    // ordinary one.
    if (m_chargesLeft != kUnlimited) --m_chargesLeft;
}

void MonsterPortalSpawner::RemoveDead() {
    std::erase_if(m_spawnedMonsters, [](unsigned id) { return !LivesAnywhere(id); });
}

void MonsterPortalSpawner::SaveState(BinaryWriter& writer) const {
    // RestoreState reads in this order: first the charges, then the ids. The delay and the pool
    // aren't saved, since Start sets both anew.
    writer.WriteInt32(m_chargesLeft);
    SaveField(writer, m_spawnedMonsters);
}

void MonsterPortalSpawner::RestoreState(BinaryReader& reader) {
    m_chargesLeft = reader.ReadInt32();
    LoadField(reader, m_spawnedMonsters);
}

}  // namespace GAME
