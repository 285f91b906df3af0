#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/foundation/EquationAlgebra.h"

namespace GAME {

class LoadTable;
class Monster;
class RandomUniform;
class Region;

// The levels that a monster may get, as formulas of a record. A missing formula gives the requested level.
struct LevelVariance {
    // A formula that doesn't compile is logged as `failure` (see CompileFormula) and counts as missing. With an empty
    // `failure` nothing is logged and it gives 0.
    void Load(const std::string& record, std::string_view failure);

    int GetMin(const EquationAlgebraResolver& pool, int level) const { return Evaluate(min, pool, level); }
    int GetMax(const EquationAlgebraResolver& pool, int level) const { return Evaluate(max, pool, level); }

    std::optional<EquationAlgebra> min, max;

private:
    static int Evaluate(const std::optional<EquationAlgebra>&, const EquationAlgebraResolver&, int level);
};

// One kind of monster in a pool.
struct ProxyPoolEntry {
    std::string recordName;
    int weight = 0;
    LevelVariance levels;
    int limit = 0;             // how many more may spawn; below 0: no limit
    bool alwaysSpawn = false;  // up to its limit, before the draw
    int minPlayerLevel = 0, maxPlayerLevel = 100;

    bool IsFor(int playerLevel) const { return playerLevel >= minPlayerLevel && playerLevel <= maxPlayerLevel; }
};

enum class ProxyPoolRank : int { Normal, Champion };

std::vector<ProxyPoolEntry> LoadPoolEntries(const LoadTable& pool, ProxyPoolRank, int defaultLimit,
                                            std::string_view failure);

// Finishes a monster that was created from the entry but not loaded: gives it a level from the entry, and loads it.
void LoadPoolMonster(Monster&, const ProxyPoolEntry&, const EquationAlgebraResolver& pool, int level, RandomUniform&);

// A game has each hero and each boss once.
bool IsHero(const Monster&);
void RegisterHero(const Monster&, const Region* home);  // nothing for other monsters

}  // namespace GAME
