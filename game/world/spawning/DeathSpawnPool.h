#pragma once

#include <string>
#include <vector>

#include "game/core/GameTypes.h"
#include "game/foundation/EquationAlgebra.h"

namespace GAME {

class Character;

// Creatures and things that wait for the death of one character, which owns the pool, and then come out of it.
class DeathSpawnPool final : public EquationAlgebraResolver {
public:
    explicit DeathSpawnPool(Character& owner);
    ~DeathSpawnPool() { DestroySpawnedObjects(); }
    DeathSpawnPool(const DeathSpawnPool&) = delete;
    DeathSpawnPool& operator=(const DeathSpawnPool&) = delete;

    void Load(const std::string& record);  // makes them
    void PlaceSpawnedObjects();
    void DestroySpawnedObjects();  // those that aren't placed

    bool ResolveEquationVariable(const char* name, float& value) const override;

private:
    struct DeathSpawnEntry;
    void SpawnEntry(DeathSpawnEntry&);

    Character& m_owner;
    PlayerInfo m_playerInfo;
    int m_level = 0;                         // the owner's
    std::vector<unsigned> m_spawnedObjects;  // made, but not placed yet
};

}  // namespace GAME
