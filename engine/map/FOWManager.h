#pragma once

#include <optional>
#include <set>
#include <string>
#include <tuple>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

// The fog of war: what the main player has seen of the map. One per world.
class FOWManager {
public:
    FOWManager();

    void AddVisibility(const WorldVec3&);  // called every frame with the player's position
    bool IsExplored(const WorldVec3&) const;
    void Clear();

    // The object id of the player whose map this is; 0 after Clear.
    unsigned GetOwner() const { return m_owner; }
    void Begin(unsigned owner, const std::string& path, bool cloud);  // loads the file, or else starts unexplored

    bool HasNewCells() const { return m_hasNewCells; }  // since the last write
    bool IsDirty() const;                             // polled every frame; stays false for some seconds after a write
    bool Write(const std::string& path, bool cloud);  // success clears the dirty state
    bool Read(const std::string& path, bool cloud);   // false: missing or damaged, nothing changes

private:
    using Cell = std::tuple<unsigned, int, int>;  // region id, x, z

    static Cell GetCell(const WorldVec3&);

    std::set<Cell> m_explored;
    std::optional<Cell> m_playerCell;
    unsigned m_owner = 0;
    bool m_hasNewCells = false;
    unsigned m_lastWrite = 0;  // machine time
};

}  // namespace GAME
