#pragma once

#include <string>
#include <vector>

#include "game/core/GameTypes.h"
#include "game/foundation/EquationAlgebra.h"

namespace GAME {

class Character;

// The creatures and objects that spawn when a character dies. That character owns the pool.
class DeathSpawnPool final : public EquationAlgebraResolver {
public:
    explicit DeathSpawnPool(Character& owner);
    ~DeathSpawnPool() { DestroySpawnedObjects(); }
    DeathSpawnPool(const DeathSpawnPool&) = delete;
    DeathSpawnPool& operator=(const DeathSpawnPool&) = delete;

    void Load(const std::string& record);  // creates the objects
    void PlaceSpawnedObjects();
    void DestroySpawnedObjects();  // destroys those not yet placed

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
