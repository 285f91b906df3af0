#pragma once

#include <string>
#include <vector>

namespace GAME {

class LoadTable;

enum class SpawnTime : int { Always = 0, Day = 1, Night = 2 };
bool IsNow(SpawnTime);

// One of the pools among which a spawn proxy or a monster portal chooses.
struct ProxySelection {
    std::string poolName;
    int weight = 0;
    SpawnTime time = SpawnTime::Always;

    bool IsNow() const { return GAME::IsNow(time); }
};

// Proxies and portals differ in what an unknown word means. A missing one always means Always.
SpawnTime ReadSpawnTime(const std::string& word, SpawnTime unknown);

// The selections for the difficulty, or for the next easier one if it has none.
std::vector<ProxySelection> LoadPoolSelections(const LoadTable&, unsigned difficulty, SpawnTime unknownTime);

// The suffix of record keys for a difficulty: "", "Epic", "Legendary".
const char* GetDifficultySuffix(unsigned difficulty);

}  // namespace GAME
