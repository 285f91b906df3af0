#pragma once

#include <string>
#include <vector>

#include "engine/core/Random.h"
#include "game/core/GameTypes.h"
#include "game/world/spawning/ProxyPoolEntry.h"

namespace GAME {

// Creates monsters one at a time for its owner, a monster portal. It ignores spawn limits, and may repeat a hero that
// has already spawned.
class SpawnPool final : public EquationAlgebraResolver {
public:
    void Load(const std::string& record);
    void Clear();
    // Creates a monster for the players' average level, clamped to the range. Returns its id, or 0 if no entry fits.
    // The monster isn't in the world yet.
    unsigned CreateMonster(int minLevel, int maxLevel, const Region* home);

    bool ResolveEquationVariable(const char* name, float& value) const override;

private:
    PlayerInfo m_playerInfo;  // with the level of the last monster as the average
    RandomUniform m_random;
    float m_championChance = 0;  // percent
    std::vector<ProxyPoolEntry> m_entries, m_championEntries;
};

}  // namespace GAME
