#pragma once

#include <optional>
#include <set>
#include <string>
#include <tuple>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

// What the main player has seen of the map. One per world.
class FOWManager {
public:
    FOWManager();

    void AddVisibility(const WorldVec3&);  // the player's place, every frame
    bool IsExplored(const WorldVec3&) const;
    void Clear();

    // Whose map it is, by object id; 0 after Clear.
    unsigned GetOwner() const { return m_owner; }
    void Begin(unsigned owner, const std::string& path, bool cloud);  // with what the file holds, else unexplored

    bool IsDirty() const;                             // asked every frame; true only some seconds after the last write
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
