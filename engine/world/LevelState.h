#pragma once

#include <cstddef>
#include <span>
#include <string>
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

// Fills the level of one region: from the placements of the world file, and from what was saved when the level was last
// unloaded. Owned by the region and kept in memory only, so a new game starts from the placements.
//
//  - What answers ShouldSaveState comes back as it was, under its old id. Its placement is never used again: a monster
//    that died stays dead.
//  - What answers UseExistingObjectForRestore is made from its placement, then takes its state.
//  - Of the rest the placements are made anew, and what came during the game is gone.
class LevelState {
public:
    void SetPlacements(std::vector<Placement> placements);

    void CreateEntities(Region& region);                // by World::LoadLevel, once the region has its Level
    void Save(std::span<Entity* const> entitiesThere);  // by World::UnloadLevel, before it destroys them
    void Forget();                                      // by World::ResetLevel: the placements come again

private:
    struct Placed {
        Placement placement;
        unsigned objectId = 0;  // of the entity last made from it
        bool isKept = false;    // that entity's state is saved
        bool isUsed = false;
    };
    // What others may have set on an entity, such as the set piece that made it. Its record doesn't bring them back.
    struct Marks {
        bool savesState = false;
        bool serverSpawns = false;
        bool isDynamicObstacle = false;
    };
    struct Saved {
        std::string record;
        unsigned objectId = 0;
        UniqueId uniqueId;
        Coords coords;
        bool isEnabled = true;
        Marks marks;
        const Placed* placed = nullptr;  // only when the placement makes it
        std::vector<std::byte> state;
    };
    struct Arrival;

    static Marks GetMarks(const Entity&);
    static void SetMarks(Entity&, const Marks&);
    static bool Create(Arrival& arrival, Region& region);
    static void Restore(Arrival& arrival, Region& region);

    std::vector<Placed> m_placed;
    std::vector<Saved> m_saved;
};

}  // namespace GAME
