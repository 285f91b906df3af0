#pragma once

#include <string>
#include <vector>

#include "engine/core/Random.h"
#include "game/core/GameTypes.h"
#include "game/world/spawning/ProxyPoolEntry.h"

namespace GAME {

// Makes monsters one at a time, as often as its owner asks: a monster portal. It knows no limits, and a hero that the
// game has already can come again.
class SpawnPool final : public EquationAlgebraResolver {
public:
    void Load(const std::string& record);
    void Clear();
    // For the players' average level, kept within the two. Its id, not yet in the world; 0: none fits.
    unsigned CreateMonster(int minLevel, int maxLevel);

    bool ResolveEquationVariable(const char* name, float& value) const override;

private:
    PlayerInfo m_playerInfo;  // with the level of the last monster as the average
    RandomUniform m_random;
    float m_championChance = 0;  // percent
    std::vector<ProxyPoolEntry> m_entries, m_championEntries;
};

}  // namespace GAME
