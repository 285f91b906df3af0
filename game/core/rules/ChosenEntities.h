#pragma once

#include <map>
#include <string>
#include <unordered_set>

#include "engine/data/Text.h"

namespace GAME {

class Entity;

// Which of several placed objects exist in this game, and which heroes have come already. Owned by the game engine.
class ChosenEntities {
public:
    // Of a group of unique entities one is chosen, on every machine the same. An entity in no such group gets the
    // answer that it is asked with.
    static bool IsUniqueSelected(const Entity&, unsigned seed, bool answerWithoutGroup);

    // Unified entities choose alike: the first of a group notes its choice for the others.
    bool GetUnificationIndex(const Entity&, unsigned& index) const;  // false: none yet, the index stays as it is
    void SetUnificationIndex(const Entity&, unsigned index);

    void RegisterHero(const std::string& record) { m_heroes.insert(record); }
    bool IsHeroRegistered(const std::string& record) const { return m_heroes.contains(record); }
    void UnregisterHero(const std::string& record) { m_heroes.erase(record); }

    void Clear();

private:
    std::map<int, unsigned> m_unificationIndices;  // by group
    std::unordered_set<std::string, PathHash, PathEqual> m_heroes;
};

}  // namespace GAME
