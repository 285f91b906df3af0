/*
 * Two proxies that let the monsters in m_waiting enter the world little by little. ProxyAmbush
 * waits for a player inside its alert area, then for a drawn delay, and after that places a group
 * each time its spawn timer runs out, as long as not too many of the earlier ones live. ProxyMenu
 * places one monster after another with random waits and needs no player. Both keep a monster back
 * until the ground at its position is loaded.
 */
#include "game/world/spawning/ProxyAmbush.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/Survival.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"

namespace GAME {

REGISTER_CLASS(ProxyAmbush, Proxy)
REGISTER_CLASS(ProxyMenu, Proxy)

static bool IsGroundLoaded(const WorldCoords& place) { return NavManager::Get()->IsNavDataLoaded(place.GetRegion()); }

// --- Ambush ---------------------------------------------------------------------------------------------------------

int ProxyAmbush::Range::Draw() const { return gGameEngine->GetRandomGen().IGenerate(min, max); }

ProxyAmbush::Range ProxyAmbush::ReadTimeRange(const LoadTable& record, const std::string& key) {
    return {SecondsToMs(record.GetFloat("min" + key)), SecondsToMs(record.GetFloat("max" + key))};
}

void ProxyAmbush::Load(const LoadTable& record) {
    Proxy::Load(record);
    m_alertArea = record.GetFloat("alertArea");
    m_spawnTime = ReadTimeRange(record, "SpawnTime");
    m_delayTime = ReadTimeRange(record, "DelayTime");
    m_groupSize = {record.GetInt("minGroupSize", 1), record.GetInt("maxGroupSize", 1)};
    // A negative number in the record turns into a huge threshold, in effect no limit.
    m_spawnThreshold = static_cast<unsigned>(record.GetInt("spawnThreshold", 10000));
}

bool ProxyAmbush::IsAlert() const {
    std::vector<Player*> players;
    GetEntitiesInSphere(players, GetRegion(), {GetCoords().GetRegionPosition(), m_alertArea});
    return !players.empty();
}

void ProxyAmbush::UpdateSelf(int elapsedMs) {
    Proxy::UpdateSelf(elapsedMs);
    if (!m_isAlerted) {
        m_isAlerted = IsAlert();
        if (m_isAlerted) m_delayTimer = m_delayTime.Draw();
        return;
    }
    // The update that uses up the delay still returns, so the first group comes one update later
    // at the earliest.
    if (m_delayTimer > 0) {
        m_delayTimer -= elapsedMs;
        return;
    }
    m_spawnTimer = std::max(m_spawnTimer - elapsedMs, 0);
    if (m_waiting.empty()) return;
    // Must come before the count below, so that the dead don't hold up new monsters. With a
    // threshold of 3, three living ones let a group in and four put it off.
    ForgetDead();
    if (m_spawnTimer > 0) return;
    if (m_placedObjects.size() > m_spawnThreshold) {
        m_spawnTimer = m_spawnTime.min;
    } else {
        // Counts tries, not successes: a monster whose ground isn't loaded stays first in the
        // list, and the remaining tries run out on it instead of looping forever.
        for (int left = m_groupSize.Draw(); left > 0 && !m_waiting.empty(); --left) PlaceNextObject();
        m_spawnTimer = m_spawnTime.Draw();
    }
}

void ProxyAmbush::PlaceNextObject() {
    if (m_waiting.empty() || !IsGroundLoaded(m_waiting.front().place)) return;
    const auto [id, place] = m_waiting.front();
    m_waiting.erase(m_waiting.begin());
    auto* entity = ObjectManager::GetObject<Entity>(id);
    if (!entity) return;
    if (auto* monster = DynamicCast<Monster>(entity)) {
        TellOrigin(*monster);
        monster->EnableSpawnAnimation();
    }
    gGameEngine->FastSpawnEntity(entity, place);
    m_placedObjects.push_back(id);
}

void ProxyAmbush::ForgetDead() {
    std::erase_if(m_placedObjects, [](unsigned id) { return !LivesAnywhere(id); });
}

// Appends, and includes the waiting monsters, while the base version replaces `out` with the
// placed ones.
void ProxyAmbush::GetPlacedObjects(std::vector<unsigned>& out) const {
    out.insert(out.end(), m_placedObjects.begin(), m_placedObjects.end());
    for (const Waiting& waiting : m_waiting) out.push_back(waiting.objectId);
}

void ProxyAmbush::SaveState(BinaryWriter& writer) {
    Proxy::SaveState(writer);
    writer.WriteBool(m_isAlerted);
    writer.WriteInt32(m_delayTimer);
    writer.WriteInt32(m_spawnTimer);
}

// An alert from before the proxy had monsters is forgotten: the player who caused it may be far away when they are
// created.
void ProxyAmbush::RestoreState(BinaryReader& reader, Restoration restoration) {
    Proxy::RestoreState(reader, restoration);
    if (restoration != kAfterLoad) return;
    // The bool is read first, so that it is taken from the stream even if the state makes the
    // alert void.
    m_isAlerted = reader.ReadBool() && GetState() == State::HasRun;
    m_delayTimer = reader.ReadInt32();
    m_spawnTimer = reader.ReadInt32();
}

// --- Menu -----------------------------------------------------------------------------------------------------------

void ProxyMenu::Load(const LoadTable& record) {
    Proxy::Load(record);
    m_minWaitTime = BoundMs(record.GetInt("minWaitTime", m_minWaitTime));
    m_maxWaitTime = BoundMs(record.GetInt("maxWaitTime", m_maxWaitTime));
    StartWait();
}

void ProxyMenu::StartWait() { m_waitTimer = RandomInRange(std::max(m_minWaitTime, 1), m_maxWaitTime); }

void ProxyMenu::UpdateSelf(int elapsedMs) {
    constexpr int kLongestStep = 100;  // a slow frame doesn't speed up the spawning
    Proxy::UpdateSelf(elapsedMs);
    if (m_waiting.empty()) return;
    m_waitTimer -= std::min(elapsedMs, kLongestStep);
    // A new wait starts if monsters remain, whether one was placed or its ground isn't loaded yet.
    if (m_waitTimer <= 0 && !PlaceNextObject()) StartWait();
}

bool ProxyMenu::PlaceNextObject() {
    if (m_waiting.empty()) return true;
    const auto [id, place] = m_waiting.front();
    auto* entity = ObjectManager::GetObject<Entity>(id);
    if (entity && !IsGroundLoaded(place)) return false;
    // Quick removal that changes the order: A, B, C becomes C, B once A is gone.
    std::swap(m_waiting.front(), m_waiting.back());
    m_waiting.pop_back();
    if (auto* monster = DynamicCast<Monster>(entity)) monster->EnableSpawnAnimation();
    if (entity && gEngine->GetWorld()->AddEntity(entity, place, true)) m_placedObjects.push_back(id);
    return m_waiting.empty();
}

void ProxyMenu::SaveState(BinaryWriter& writer) {
    Proxy::SaveState(writer);
    writer.WriteInt32(m_waitTimer);
}

void ProxyMenu::RestoreState(BinaryReader& reader, Restoration restoration) {
    Proxy::RestoreState(reader, restoration);
    // Replaces the wait that Load has drawn.
    if (restoration == kAfterLoad) m_waitTimer = reader.ReadInt32();
}

}  // namespace GAME
