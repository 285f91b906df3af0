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
#include "engine/world/LevelState.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"
#include "game/world/spawning/ProxyPool.h"

namespace GAME {

REGISTER_CLASS(ProxyAmbush, Proxy)
REGISTER_CLASS(ProxyMenu, Proxy)

static void DestroyPendingObjects(std::vector<unsigned>& ids) {
    for (const unsigned id : std::exchange(ids, {})) ObjectManager::DestroyObject(id);
}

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
    m_spawnThreshold = static_cast<unsigned>(record.GetInt("spawnThreshold", 10000));
}

void ProxyAmbush::OnDestroy() {
    DestroyPendingObjects(m_pendingObjects);
    Proxy::OnDestroy();
}

void ProxyAmbush::PoolComplete(ProxyPool& pool, const std::vector<WorldCoords>& places) {
    DestroyPendingObjects(m_pendingObjects);  // any that a saved state listed
    m_pendingObjects = std::exchange(pool.GetObjects(), {});
    m_numSiblings = static_cast<unsigned>(m_pendingObjects.size());
    m_locations = places;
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
    if (m_delayTimer > 0) {
        m_delayTimer -= elapsedMs;
        return;
    }
    m_spawnTimer = std::max(m_spawnTimer - elapsedMs, 0);
    if (m_pendingObjects.empty()) return;
    if (m_spawnTimer == 0) {
        if (m_releasedObjects.size() > m_spawnThreshold) {
            m_spawnTimer = m_spawnTime.min;
        } else {
            for (int left = m_groupSize.Draw(); left > 0 && !m_pendingObjects.empty(); --left) PlaceNextObject();
            m_spawnTimer = m_spawnTime.Draw();
        }
    }
    ForgetDead();
}

void ProxyAmbush::PlaceNextObject() {
    if (std::exchange(m_relocates, false)) {
        m_locations = SelectPoolLocations(m_pendingObjects.size());
        NavManager::Get()->ClearRequestPointData();
    }
    if (m_pendingObjects.empty() || m_locations.empty() || !IsGroundLoaded(m_locations.front())) return;
    const unsigned id = m_pendingObjects.front();
    const WorldCoords place = m_locations.front();
    m_pendingObjects.erase(m_pendingObjects.begin());
    m_locations.erase(m_locations.begin());

    auto* entity = ObjectManager::GetObject<Entity>(id);
    if (!entity) return;
    if (auto* monster = DynamicCast<Monster>(entity)) {
        monster->SetProxyParent(GetObjectId(), GetObjectName());
        monster->SetProxyNumSiblings(m_numSiblings);
        monster->EnableSpawnAnimation();
    }
    gGameEngine->FastSpawnEntity(entity, place);
    m_releasedObjects.push_back(id);
}

void ProxyAmbush::ForgetDead() {
    std::erase_if(m_releasedObjects, [](unsigned id) {
        const auto* character = ObjectManager::GetObject<Character>(id);
        return character ? !character->IsAlive() : !LevelState::IsSavedAnywhere(id);
    });
}

void ProxyAmbush::GetPlacedObjects(std::vector<unsigned>& out) const {
    out.insert(out.end(), m_releasedObjects.begin(), m_releasedObjects.end());
    if (!m_locations.empty()) out.insert(out.end(), m_pendingObjects.begin(), m_pendingObjects.end());
}

// Objects for which no position was found never spawn.
bool ProxyAmbush::HasMoreToPlace() const {
    return Proxy::HasMoreToPlace() || (!m_pendingObjects.empty() && (m_relocates || !m_locations.empty()));
}

void ProxyAmbush::SaveState(BinaryWriter& writer) {
    Proxy::SaveState(writer);
    writer.WriteUInt32(static_cast<uint32_t>(m_pendingObjects.size()));
    for (const unsigned id : m_pendingObjects) {
        const auto* entity = ObjectManager::GetObject<Entity>(id);
        const auto* monster = ObjectManager::GetObject<Monster>(id);
        writer.WriteString(entity ? entity->GetObjectName() : "InvalidProxyObjectSaved");
        writer.WriteUInt32(monster ? monster->GetCharLevel() : 0);
    }
    writer.WriteUInt32(static_cast<uint32_t>(m_releasedObjects.size()));
    for (const unsigned id : m_releasedObjects) writer.WriteUInt32(id);
}

void ProxyAmbush::RestoreState(BinaryReader& reader, Restoration restoration) {
    Proxy::RestoreState(reader, restoration);
    if (restoration != kAfterLoad) return;
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !reader.HasFailed(); --left) {
        std::string record;
        reader.ReadString(record);
        const uint32_t level = reader.ReadUInt32();
        auto* entity = ObjectManager::CreateObjectFromFile<Entity>(record, 0, false);
        if (!entity) {
            gEngine->Log(kLogFailure, "ProxyAmbush: Unable to create and restore file (%s)", record.c_str());
            continue;
        }
        if (auto* monster = DynamicCast<Monster>(entity)) monster->SetCharLevel(level);
        ObjectManager::LoadObjectData(entity);
        m_pendingObjects.push_back(entity->GetObjectId());
    }
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !reader.HasFailed(); --left)
        m_releasedObjects.push_back(reader.ReadUInt32());
    m_numSiblings = static_cast<unsigned>(m_pendingObjects.size());
    m_relocates = true;
}

// --- Menu -----------------------------------------------------------------------------------------------------------

void ProxyMenu::Load(const LoadTable& record) {
    Proxy::Load(record);
    m_minWaitTime = BoundMs(record.GetInt("minWaitTime", m_minWaitTime));
    m_maxWaitTime = BoundMs(record.GetInt("maxWaitTime", m_maxWaitTime));
    StartWait();
}

void ProxyMenu::OnDestroy() {
    DestroyPendingObjects(m_pendingObjects);
    Proxy::OnDestroy();
}

void ProxyMenu::StartWait() { m_waitTimer = RandomInRange(std::max(m_minWaitTime, 1), m_maxWaitTime); }

void ProxyMenu::PoolComplete(ProxyPool& pool, const std::vector<WorldCoords>& places) {
    m_pendingObjects = std::exchange(pool.GetObjects(), {});
    m_locations = places;
}

void ProxyMenu::UpdateSelf(int elapsedMs) {
    constexpr int kLongestStep = 100;  // a slow frame doesn't speed up the spawning
    Proxy::UpdateSelf(elapsedMs);
    if (m_waitTimer <= 0) return;
    m_waitTimer -= std::min(elapsedMs, kLongestStep);
    if (m_waitTimer <= 0 && !PlaceNextObject()) StartWait();
}

template <class T>
static T TakeFirstForLast(std::vector<T>& values) {
    std::swap(values.front(), values.back());
    const T first = values.back();
    values.pop_back();
    return first;
}

bool ProxyMenu::PlaceNextObject() {
    const size_t count = std::min(m_pendingObjects.size(), m_locations.size());
    if (count == 0) return true;
    auto* entity = ObjectManager::GetObject<Entity>(m_pendingObjects.front());
    if (entity && !IsGroundLoaded(m_locations.front())) return false;
    TakeFirstForLast(m_pendingObjects);
    const WorldCoords place = TakeFirstForLast(m_locations);
    if (auto* monster = DynamicCast<Monster>(entity)) monster->EnableSpawnAnimation();
    if (entity) gEngine->GetWorld()->AddEntity(entity, place, true);
    return count == 1;
}

}  // namespace GAME
