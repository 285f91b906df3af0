#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/geometry/Geometry.h"
#include "engine/objects/UniqueId.h"

namespace GAME {

class Entity;
class Region;

// One entity that the world file puts into a region.
struct Placement {
    std::string record;
    Coords coords;
    UniqueId uniqueId;
    std::vector<std::byte> data;  // for Entity::Read; usually none
};

// What a region needs to fill its level: the placements of the world file and, once the level has been unloaded, what
// became of them. Owned by the region. Kept in memory only: a new game starts from the placements.
class LevelState {
public:
    void SetPlacements(std::vector<Placement> placements) { m_placements = std::move(placements); }

    // By World::LoadLevel, once the region has its Level: makes the entities and adds them to the world.
    void CreateEntities(Region& region);

    // By World::UnloadLevel, before it destroys the entities that stand in the region.
    void Save(std::span<Entity* const> entities);

    // The saved entities as bytes; damaged ones harm only the entity that they belong to.
    const std::vector<std::byte>& GetData() const { return m_data; }
    void SetData(std::vector<std::byte> data) { m_data = std::move(data); }

private:
    struct Placed {
        unsigned objectId = 0;
        bool isKept = false;  // it answered that its state is saved, so the placement isn't used again
        bool isUsed = false;
    };

    std::vector<Placement> m_placements;
    std::vector<Placed> m_placed;  // beside m_placements
    std::vector<std::byte> m_data;
};

}  // namespace GAME
