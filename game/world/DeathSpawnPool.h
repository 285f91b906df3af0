#pragma once

#include <string>
#include <vector>

namespace GAME {

class Character;

// Creatures that wait for the death of one character, which owns the pool, and then come out of it.
class DeathSpawnPool {
public:
    explicit DeathSpawnPool(Character& owner) : m_owner(owner) {}
    DeathSpawnPool(const DeathSpawnPool&) = delete;
    DeathSpawnPool& operator=(const DeathSpawnPool&) = delete;

    void Load(const std::string& /*record*/) {}
    void PlaceSpawnedObjects() {}
    void DestroySpawnedObjects() {}

private:
    [[maybe_unused]] Character& m_owner;
    std::vector<unsigned> m_spawnedObjects;  // made, but not placed yet
};

}  // namespace GAME
