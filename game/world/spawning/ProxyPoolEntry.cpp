/*
 * Reads the monster entries of a pool record, and later gives a monster made from such an entry
 * its level. LoadPoolEntries goes through a fixed set of numbered keys, compiles the level
 * formulas and settles how often each entry may come. LoadPoolMonster evaluates those formulas,
 * draws a level between the results and then loads the monster. The engine's register of heroes
 * links the two ends: RegisterHero adds to it, and loading a pool shuts out entries whose name is
 * in it.
 */
#include "game/world/spawning/ProxyPoolEntry.h"

#include <algorithm>
#include <array>

#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/core/GameTypes.h"
#include "game/foundation/Formulas.h"
#include "game/monsters/Monster.h"

namespace GAME {

// --- Levels ---------------------------------------------------------------------------------------------------------

void LevelVariance::Load(const std::string& recordName, std::string_view failure) {
    if (recordName.empty()) return;
    const LoadTable& record = ObjectManager::GetLoadTable(recordName);
    const auto compile = [failure](const std::string& text, const char* name) -> std::optional<EquationAlgebra> {
        if (text.empty()) return {};
        EquationAlgebra equation = CompileFormula(text, name, failure);
        if (equation.IsEmpty() && !failure.empty()) return {};
        return equation;
    };
    min = compile(record.GetString("minVarianceEquationNormal"), "varianceMinEquation");
    max = compile(record.GetString("maxVarianceEquationNormal"), "varianceMaxEquation");
}

int LevelVariance::Evaluate(const std::optional<EquationAlgebra>& equation, const EquationAlgebraResolver& pool,
                            int level) {
    return equation ? ToInt(equation->Evaluate(pool)) : level;
}

// --- Entries --------------------------------------------------------------------------------------------------------

namespace {

constexpr int kPoolEntries = 15;

// The keys of one entry, put together in advance: rank "Champion" and number 3 give
// "nameChampion3", "limitChampion3" and so on. The player-level keys have a number of their own
// because they don't always follow that of the entry.
struct PoolEntryKeys {
    PoolEntryKeys(const std::string& rank, int number, int levelNumber)
        : name("name" + rank + std::to_string(number)),
          weight("weight" + rank + std::to_string(number)),
          levels("levelVarianceEquation" + rank + std::to_string(number)),
          limit("limit" + rank + std::to_string(number)),
          alwaysSpawn("alwaysSpawn" + rank + std::to_string(number)),
          minPlayerLevel("minPlayerLevel" + rank + std::to_string(levelNumber)),
          maxPlayerLevel("maxPlayerLevel" + rank + std::to_string(levelNumber)) {}

    RecordKey name, weight, levels, limit, alwaysSpawn, minPlayerLevel, maxPlayerLevel;
};

// Built at the first call and shared by all later ones. The position in the array is the value of
// ProxyPoolRank, so normal entries must stay first.
const std::vector<PoolEntryKeys>& GetPoolEntryKeys(ProxyPoolRank rank) {
    static const std::array<std::vector<PoolEntryKeys>, 2> keys = [] {
        std::array<std::vector<PoolEntryKeys>, 2> made;
        for (int i = 1; i <= kPoolEntries; ++i) {
            // Records have no two-digit player-level keys for normal monsters: entry 11 uses those of entry 1.
            made[0].emplace_back("", i, i % 10);
            made[1].emplace_back("Champion", i, i);
        }
        return made;
    }();
    return keys[static_cast<int>(rank)];
}

}  // namespace

std::vector<ProxyPoolEntry> LoadPoolEntries(const LoadTable& pool, ProxyPoolRank rank, int defaultLimit,
                                            std::string_view failure) {
    std::vector<ProxyPoolEntry> entries;
    for (const PoolEntryKeys& keys : GetPoolEntryKeys(rank)) {
        ProxyPoolEntry entry;
        entry.recordName = pool.GetString(keys.name);
        // Gaps are allowed: an empty entry 2 doesn't keep entry 3 from being read.
        if (entry.recordName.empty()) continue;
        entry.levels.Load(pool.GetString(keys.levels), failure);
        entry.weight = pool.GetInt(keys.weight);
        entry.alwaysSpawn = pool.GetBool(keys.alwaysSpawn);
        entry.limit = pool.GetInt(keys.limit);
        // A 0 in the record means that no limit is given, while a negative one stays and means
        // unlimited. This must come before the check for heroes, whose 0 would otherwise be
        // replaced by the default.
        if (entry.limit == 0) entry.limit = defaultLimit;
        // Missing keys leave the range at 0 to 100.
        entry.minPlayerLevel = pool.GetInt(keys.minPlayerLevel, entry.minPlayerLevel);
        entry.maxPlayerLevel = pool.GetInt(keys.maxPlayerLevel, entry.maxPlayerLevel);
        // The entry stays in the list, but with limit 0 it is neither picked nor spawned by
        // alwaysSpawn.
        if (gGameEngine->IsProxyHeroBossRegistered(entry.recordName)) entry.limit = 0;
        entries.push_back(std::move(entry));
    }
    return entries;
}

void LoadPoolMonster(Monster& monster, const ProxyPoolEntry& entry, const EquationAlgebraResolver& pool, int level,
                     RandomUniform& chance) {
    const int max = entry.levels.GetMax(pool, level);
    // The two formulas are independent, so the minimum can come out higher. The maximum wins then:
    // 12 and 9 give a level of 9.
    const int min = std::min(entry.levels.GetMin(pool, level), max);
    const int drawn = static_cast<int>(chance.IGenerate(static_cast<unsigned>(min), static_cast<unsigned>(max)));
    // Formulas that both give 0 still make a monster of level 1.
    monster.SetCharLevel(static_cast<unsigned>(std::max(drawn, 1)));
    // Loading comes last, so that the level is already set when it happens.
    ObjectManager::LoadObjectData(&monster);
}

bool IsHero(const Monster& monster) {
    const MonsterClassification rank = monster.GetMonsterClassification();
    return rank == MonsterClassification::Hero || rank == MonsterClassification::Boss;
}

void RegisterHero(const Monster& monster, const Region* home) {
    // The name used here is the one that LoadPoolEntries and ProxyPool::RegisterHeroes look for.
    if (IsHero(monster)) gGameEngine->RegisterProxyHeroBoss(monster.GetObjectName(), home, monster.GetObjectId());
}

}  // namespace GAME
