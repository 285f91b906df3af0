#pragma once

#include <map>
#include <string>
#include <unordered_map>

#include "engine/data/Text.h"

namespace GAME {

class Entity;
class Region;

// Decides which of several alternative placed objects exist in this game, and tracks which heroes have already spawned.
// Owned by the game engine.
class ChosenEntities {
public:
    // One entity of each group of unique entities is selected, the same one on every machine. For an entity in no such
    // group the result is `answerWithoutGroup`.
    static bool IsUniqueSelected(const Entity&, unsigned seed, bool answerWithoutGroup);

    // Unified entities make the same choice: the first of a group stores its index for the others.
    bool GetUnificationIndex(const Entity&, unsigned& index) const;  // false, and `index` is unchanged: none yet
    void SetUnificationIndex(const Entity&, unsigned index);

    void RegisterHero(const std::string& record, const Region* home, unsigned monsterId) {
        m_heroes.try_emplace(record, Hero{home, monsterId});
    }
    bool IsHeroRegistered(const std::string& record) const { return m_heroes.contains(record); }
    void UnregisterHero(const std::string& record, unsigned monsterId);  // nothing if it is another one; 0: any

    void ForgetHeroesOf(const Region& home);  // except for those who live on elsewhere

private:
    struct Hero {
        const Region* home = nullptr;
        unsigned monsterId = 0;
    };

    std::map<int, unsigned> m_unificationIndices;  // by group
    std::unordered_map<std::string, Hero, PathHash, PathEqual> m_heroes;
};

}  // namespace GAME
