#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/geometry/Geometry.h"
#include "engine/objects/UniqueId.h"

namespace GAME {

class BinaryReader;
class BinaryWriter;
class Entity;
class Region;
class WorldVec3;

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
// - An entity whose ShouldSaveState is true comes back as it was, under its old id. Its placement is never used again:
//   a monster that died stays dead.
// - A placed entity whose UseExistingObjectForRestore is true is created from its placement, then restores its state.
//   If it had walked into another region, it comes back with that region's level.
// - Other placed entities are created afresh, and other entities that were created during play are gone.
class LevelState {
public:
    LevelState() = default;
    ~LevelState() { ClearSaved(); }
    LevelState(const LevelState&) = delete;
    LevelState& operator=(const LevelState&) = delete;

    void SetPlacements(std::vector<Placement> placements);

    void CreateEntities(Region& region);                // called by World::LoadLevel, once the region has its Level
    void Save(std::span<Entity* const> entitiesThere);  // called by World::UnloadLevel, before it destroys them
    void Forget();  // called by World::ResetLevel: the next load starts from the placements
    // From the announcement that the level unloads until it is saved: what begins now can't go on before the next
    // visit.
    bool IsClosing() const { return m_isClosing; }
    void SetClosing(bool isClosing) {
        m_isClosing = isClosing;
        m_staying.clear();
    }
    // Called while the level closes: the entity stays in the region, as players do.
    void LetStay(unsigned objectId) { m_staying.push_back(objectId); }
    std::span<const unsigned> GetStaying() const { return m_staying; }
    // True if that entity was in a level that is unloaded now, and comes back with it under the same id.
    static bool IsSavedAnywhere(unsigned objectId);
    static void RemoveSaved(unsigned objectId);  // that entity doesn't come back; harmless for all others

private:
    struct Placed {
        Placement placement;
        unsigned objectId = 0;  // of the entity last made from it
        bool isKept = false;    // that entity's state is saved
        bool isUsed = false;
    };
    // State that other code may have set on an entity, such as the set piece that made it, and that its record doesn't
    // restore.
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
        Placed* placed = nullptr;  // set only if the entity is re-created from its placement, perhaps of another region
        std::vector<std::byte> state;
    };
    // Where an entity is saved that has left the game with its level.
    struct Whereabouts {
        LevelState* level = nullptr;
        bool keepsId = true;  // false: it is re-created from its placement and gets a new id
    };
    struct Arrival;

    std::vector<Arrival> ListArrivals();
    static Marks GetMarks(const Entity&);
    static void SetMarks(Entity&, const Marks&);
    static bool Create(Arrival& arrival, Region& region);
    static void Restore(Arrival& arrival, Region& region);
    Placed* FindPlaced(const Entity&);  // in any region; null: it wasn't placed
    void ClearSaved();

    std::vector<Placed> m_placed;
    std::vector<Saved> m_saved;
    static inline std::unordered_map<unsigned, Whereabouts> s_whereabouts;  // of all saved entities, by object id
    bool m_isClosing = false;
    std::vector<unsigned> m_staying;
};

// For a place in what Entity::SaveState writes: the region's id and the position in it.
void WritePlace(BinaryWriter&, const WorldVec3& place);
WorldVec3 ReadPlace(BinaryReader&);

}  // namespace GAME
