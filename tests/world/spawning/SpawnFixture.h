/*
 * Sets up a test world with monster and chest records, then lets a test place proxies and see
 * which monsters appear. A test makes a pool with AddPool, hands the returned name to PlaceProxy,
 * and later looks at the result through GetMonsters or Count. Counts are taken from the world at
 * each call, so they follow kills and new spawns.
 */
#pragma once

#include <algorithm>
#include <limits>
#include <string>
#include <utility>
#include <vector>

#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/world/spawning/ProxyAmbush.h"
#include "tests/world/UseFixture.h"

namespace GAME {

// Wolves, their champion and a king of whom a game has only one, and pools that hold them.
class SpawnFixture : public UseFixture {
protected:
    using Entries = std::vector<LoadTable::Entry>;
    static constexpr int kMost = std::numeric_limits<int>::max();

    explicit SpawnFixture(const TestWorld::Settings& settings = {}) : UseFixture(settings) {
        m_world.Record("mind", {{"Class", "ControllerMonster"}});
        // Only the first pair spells out its type; the braced ones after it take the same type.
        for (const auto& [name, rank] : {std::pair{"wolf", "Common"}, {"alpha", "Champion"}, {"king", "Boss"}}) {
            m_world.Record(
                name,
                {{"Class", "Monster"}, {"characterLife", 10}, {"monsterClassification", rank}, {"controller", "mind"}});
        }
        m_world.Record("chest", {{"Class", "FixedItemContainer"}, {"mesh", "wall.msh"}});
    }

    // Of some monsters, by default one wolf.
    std::string AddPool(const Entries& more = {}) {
        // The counter rises before use, so names run pool1, pool2 and on, and a second pool in one
        // test does not reuse the first one's record name.
        const std::string name = "pool" + std::to_string(++m_numPools);
        Entries record{{"spawnMin", 1}, {"spawnMax", 1}, {"name1", "wolf"}, {"weight1", 100}};
        // Extra entries go after the defaults, so a key given again, such as spawnMax, is in the
        // list twice, the caller's value last.
        record.insert(record.end(), more.begin(), more.end());
        m_world.Record(name, LoadTable(record));
        return name;
    }
    template <class T = Proxy>
    T& PlaceProxy(const std::string& pool, const Entries& more = {}) {
        Entries record{{"pool1", pool}, {"weight1", 1}, {"placementExtents", 10}};
        record.insert(record.end(), more.begin(), more.end());
        return Place<T>(std::move(record));
    }

    // What stands in the world, by their records' names.
    std::vector<Monster*> GetMonsters(const std::string& record = "") {
        std::vector<Monster*> monsters;
        // Monsters beyond 50 from the middle are not found, so tests must place proxies well
        // inside that.
        GetEntitiesInSphere(monsters, &m_world.GetRegion(), {TestWorld::kMiddle, 50});
        // Dead monsters are dropped even if still in the region; an empty name keeps all living
        // ones.
        std::erase_if(monsters, [&](const Monster* m) {
            return !m->IsAlive() || (!record.empty() && m->GetObjectName() != record);
        });
        return monsters;
    }
    int Count(const std::string& record = "") { return static_cast<int>(GetMonsters(record).size()); }
    static void Kill(Character& character) {
        // 1000 is far above the life of 10 in the monster records here.
        character.SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, false, false);
    }

private:
    int m_numPools = 0;
};

}  // namespace GAME
