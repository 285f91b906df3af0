/*
 * Reads the pools that a record offers for a difficulty, each with a weight and a time of day, and
 * tells whether such a time is now.
 */
#include "game/world/spawning/ProxySelection.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/sound/AmbianceManager.h"
#include "game/foundation/RecordWords.h"

namespace GAME {

bool IsNow(SpawnTime time) {
    // By day the comparison holds for Day, and at night for Night, since then both sides are
    // false.
    return time == SpawnTime::Always || (time == SpawnTime::Day) == gEngine->GetAmbianceManager()->GetIsDay();
}

const char* GetDifficultySuffix(unsigned difficulty) {
    static constexpr const char* kSuffixes[] = {"", "Epic", "Legendary"};
    // Difficulties above 2 count as Legendary.
    return kSuffixes[std::min(difficulty, 2u)];
}

SpawnTime ReadSpawnTime(const std::string& word, SpawnTime unknown) {
    return word.empty() ? SpawnTime::Always : ReadWord(word, {"Always", "Day", "Night"}, unknown);
}

std::vector<ProxySelection> LoadPoolSelections(const LoadTable& record, unsigned difficulty, SpawnTime unknownTime) {
    constexpr int kSelections = 6;
    std::vector<ProxySelection> selections;
    // Difficulties are never mixed, as the first one that names a pool ends the search. If only
    // "poolEpic1" is filled, Legendary finds nothing and Epic supplies the whole list.
    for (int level = static_cast<int>(std::min(difficulty, 2u)); level >= 0 && selections.empty(); --level) {
        for (int i = 1; i <= kSelections; ++i) {
            const std::string ending = GetDifficultySuffix(static_cast<unsigned>(level)) + std::to_string(i);
            const std::string name = record.GetString("pool" + ending);
            if (name.empty()) continue;
            selections.push_back({name, record.GetInt("weight" + ending),
                                  ReadSpawnTime(record.GetString("time" + ending), unknownTime)});
        }
    }
    return selections;
}

}  // namespace GAME
