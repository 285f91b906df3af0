/*
 * Prepares and places what a character leaves behind at its death, in two stages. Load picks
 * entries from a record, creates their objects outside the world and keeps their ids.
 * PlaceSpawnedObjects later finds points around the owner and moves the objects into the world,
 * dropping each placed id from the list. Whatever is still listed belongs to the pool and is
 * destroyed with it. Level equations are resolved by the pool itself, from the owner's level and
 * the player info.
 */
#include "game/world/spawning/DeathSpawnPool.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/world/spawning/ProxyPoolEntry.h"
#include "game/world/spawning/WeightedPick.h"

namespace GAME {

struct DeathSpawnPool::DeathSpawnEntry {
    std::string recordName;
    int weight = 0;
    LevelVariance levels;
    int limit = 0;
    bool alwaysSpawn = false;
};

DeathSpawnPool::DeathSpawnPool(Character& owner) : m_owner(owner) { gGameEngine->GetPlayerInfo(m_playerInfo); }

void DeathSpawnPool::Load(const std::string& recordName) {
    const LoadTable& record = ObjectManager::GetLoadTable(recordName);
    // The record has five numbered slots, from name1 to name5. A slot without a limit may spawn
    // 1000 times.
    std::vector<DeathSpawnEntry> entries(5);
    for (size_t i = 0; i < entries.size(); ++i) {
        const std::string number = std::to_string(i + 1);
        DeathSpawnEntry& entry = entries[i];
        entry.recordName = record.GetString("name" + number);
        entry.limit = record.GetInt("limit" + number, 1000);
        entry.alwaysSpawn = record.GetBool("alwaysSpawn" + number);
        entry.weight = record.GetInt("weight" + number);
        entry.levels.Load(record.GetString("levelVarianceEquation" + number), /*failure=*/"");
    }
    // Must be set before anything is spawned, because the level equations read it through
    // ResolveEquationVariable.
    m_level = static_cast<int>(m_owner.GetCharLevel());

    // One budget serves both the guaranteed and the drawn spawns. With room for 10, two requests
    // for 7 get 7 and 3, and the second is logged; a negative request gets 0.
    int room = kActorLimit.most;
    const auto takeRoom = [&](int count) {
        if (count > room) LogCountBeyondLimit(kActorLimit, recordName);
        count = std::clamp(count, 0, room);
        room -= count;
        return count;
    };
    for (DeathSpawnEntry& entry : entries) {
        // The count is fixed before the loop because SpawnEntry lowers the limit. A guaranteed
        // entry uses up its whole limit and so can't be drawn below; if the room cuts it short, no
        // room is left for draws either.
        for (int left = entry.alwaysSpawn ? takeRoom(entry.limit) : 0; left > 0; --left) SpawnEntry(entry);
    }

    RandomUniformLocked& chance = gGameEngine->GetRandomGen();
    const int count = chance.IGenerate(record.GetInt("spawnMin"), record.GetInt("spawnMax"));
    const auto isLeft = [](const DeathSpawnEntry& entry) { return entry.limit > 0; };
    for (int left = takeRoom(count); left > 0; --left) {
        // When no entry can be picked, the turn passes without a spawn.
        if (DeathSpawnEntry* entry = PickWeighted(entries, kAnyItem, DrawUpTo, isLeft)) SpawnEntry(*entry);
    }
}

void DeathSpawnPool::SpawnEntry(DeathSpawnEntry& entry) {
    // Counted before the creation, so a record that yields no object still uses up its limit.
    --entry.limit;
    auto* entity = ObjectManager::CreateObjectFromFile<Entity>(entry.recordName, 0, false);
    if (!entity) return;
    if (auto* character = DynamicCast<Character>(entity)) {
        // Both ends are raised to at least 1: equations giving -2 and 3 draw a level from 1 to 3.
        const int min = std::max(entry.levels.GetMin(*this, m_level), 1);
        const int max = std::max(entry.levels.GetMax(*this, m_level), 1);
        character->SetCharLevel(static_cast<unsigned>(gGameEngine->GetRandomGen().IGenerate(min, max)));
        // Loading is a separate step in both branches, so that a character has its level before
        // its data is loaded.
        ObjectManager::LoadObjectData(character);
        if (DynamicCast<Monster>(&m_owner)) character->SetSpawnPoint(m_owner.GetSpawnPoint());
        if (auto* monster = DynamicCast<Monster>(entity)) monster->EnableSpawnAnimation();
    } else {
        ObjectManager::LoadObjectData(entity);
    }
    m_spawnedObjects.push_back(entity->GetObjectId());
}

void DeathSpawnPool::PlaceSpawnedObjects() {
    constexpr float kClearance = 1, kExtent = 6;
    // Without a server-side player manager nothing is placed, and the ids stay with the pool.
    if (!gGameEngine->GetPlayerManagerServer()) return;
    std::vector<WorldVec3> points;
    NavManager::Get()->FillPointSet(points, m_owner.GetCoords(), kExtent,
                                    std::vector<float>(m_spawnedObjects.size(), kClearance), /*nearFirst=*/true,
                                    /*keepReserved=*/false);
    // A single object falls back on the owner's own position. Several objects without any points
    // stay unplaced.
    if (points.empty() && m_spawnedObjects.size() == 1) points.push_back(m_owner.GetCoords());

    size_t next = 0;
    for (const WorldVec3& point : points) {
        if (next >= m_spawnedObjects.size()) return;
        auto* entity = ObjectManager::GetObject<Entity>(m_spawnedObjects[next]);
        // A vanished object uses up a point and its id stays listed. With ids A, B, C and B gone,
        // the first point places A, the second skips B, the third places C, and B remains.
        if (!entity) {
            ++next;
            continue;
        }
        // Placed objects leave the list, or the pool's destructor would destroy them. The erase
        // moves the next id into this position, so the index stays as it is.
        m_spawnedObjects.erase(m_spawnedObjects.begin() + static_cast<std::ptrdiff_t>(next));
        const auto* monster = DynamicCast<Monster>(entity);
        if (ControllerMonster* controller = monster ? monster->GetMonsterController() : nullptr)
            controller->SetProxyId(m_owner.GetUniqueID());
        WorldCoords place = m_owner.GetCoords();
        place.Translation(point);
        gEngine->GetWorld()->AddEntity(entity, place, true);
    }
}

void DeathSpawnPool::DestroySpawnedObjects() {
    // The list is emptied before the first object is destroyed, so a repeated call finds nothing
    // to do.
    for (const unsigned id : std::exchange(m_spawnedObjects, {})) ObjectManager::DestroyObject(id);
}

bool DeathSpawnPool::ResolveEquationVariable(const char* name, float& value) const {
    if (!IsSameEquationVariable(name, "level")) return m_playerInfo.ResolveEquationVariable(name, value);
    value = static_cast<float>(m_level);
    return true;
}

}  // namespace GAME
