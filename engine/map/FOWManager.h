#pragma once

#include <cstddef>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <vector>

#include "engine/data/BinaryStream.h"
#include "engine/data/SaveManager.h"
#include "engine/geometry/WorldPosition.h"

namespace GAME {

// The fog of war: what the main player has seen of the map. One per world.
class FOWManager {
public:
    FOWManager();

    void AddVisibility(const WorldVec3&);  // called every frame with the player's position
    bool IsExplored(const WorldVec3&) const;
    void Clear();  // first saves what is new of its owner's map

    // The object id of the player whose map this is; 0 after Clear.
    unsigned GetOwner() const { return m_owner; }
    void Begin(unsigned owner, const std::string& path, bool cloud);  // loads the file, or else starts unexplored

    bool HasNewCells() const;  // since the last write
    bool IsDirty() const;      // polled every frame; stays false during a write and for some seconds after it
    bool Write(const std::string& path, bool cloud);  // success clears the dirty state
    void WriteInBackground(const std::string& path);  // the same without waiting for the disk
    bool Read(const std::string& path, bool cloud);   // false: missing or damaged, nothing changes

private:
    using Cell = std::tuple<unsigned, int, int>;  // region id, x, z

    static Cell GetCell(const WorldVec3&);
    void Explore(const Cell&);
    void Forget();
    std::vector<std::byte> BeginWrite();  // the file's contents

    std::set<Cell> m_explored;
    BinaryWriter m_storedCells;  // the same as the file holds them: a frame has no time to go through a large map
    std::optional<Cell> m_playerCell;
    unsigned m_owner = 0;
    std::string m_path;  // the owner's file
    size_t m_numWritten = 0;
    std::optional<SaveResult> m_lastResult;  // empty: no write yet
    unsigned m_lastWrite = 0;                // machine time
};

}  // namespace GAME
