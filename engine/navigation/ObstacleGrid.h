#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

#include "engine/navigation/ObstacleShape.h"

namespace GAME {

// A spatial index of obstacle numbers: square cells, allocated in blocks where needed. Owned by the path mesh. A shape
// without a floor is in no cell.
class ObstacleGrid {
public:
    void Add(int obstacle, const ObstacleShape& shape);
    void Remove(int obstacle, const ObstacleShape& shape);
    void Clear() { m_blocks.clear(); }

    // The queries are conservative: they may include obstacles that don't touch the spot, shape or line.
    std::span<const int> FindAt(const PathSpot& spot) const;
    std::vector<int> FindAround(const ObstacleShape& shape) const;  // each once, ascending
    // Visits cell by cell, so a large obstacle is reported several times. Stops at the first cell beyond `share` of the
    // line, which `visit` may lower.
    template <class Visit>
    void VisitAlong(const PathSpot& from, const PathSpot& to, const double& share, Visit visit) const;

private:
    static constexpr double kCellSize = 4;                                // metres
    static constexpr int kBlockShift = 3, kBlockSize = 1 << kBlockShift;  // cells along the side of a block

    using Block = std::array<std::vector<int>, kBlockSize * kBlockSize>;

    static int GetCell(double position) {
        const double cells = position / kCellSize;
        return static_cast<int>(cells) - (cells < static_cast<int>(cells));
    }
    static int GetPlaceInBlock(int x, int z) { return (z & (kBlockSize - 1)) * kBlockSize + (x & (kBlockSize - 1)); }
    static uint64_t GetBlockKey(int floor, int x, int z);
    const Block* FindBlock(int floor, int x, int z) const;
    template <class Visit>
    static void ForEachCell(const ObstacleShape& shape, Visit visit);

    std::unordered_map<uint64_t, Block> m_blocks;
};

template <class Visit>
void ObstacleGrid::VisitAlong(const PathSpot& from, const PathSpot& to, const double& share, Visit visit) const {
    // Per axis: the current cell, and the share of the line at which it enters the next.
    struct Walk {
        Walk(double start, double end) : cell(GetCell(start)), last(GetCell(end)), sign(end > start ? 1 : -1) {
            if (cell == last) return;
            step = kCellSize / std::abs(end - start);
            next = ((cell + (sign > 0)) * kCellSize - start) / (end - start);
        }
        bool StepIntoNewBlock() {
            cell += sign;
            next = cell == last ? 2 : next + step;
            return cell >> kBlockShift != (cell - sign) >> kBlockShift;
        }
        int cell, last, sign;
        double next = 2, step = 0;
    } x(from.x, to.x), z(from.z, to.z);

    const Block* block = FindBlock(from.floor, x.cell, z.cell);
    while (true) {
        if (block) {
            for (const int obstacle : (*block)[GetPlaceInBlock(x.cell, z.cell)]) visit(obstacle);
        }
        if (std::min(x.next, z.next) >= share) return;
        if (x.next <= z.next ? x.StepIntoNewBlock() : z.StepIntoNewBlock())
            block = FindBlock(from.floor, x.cell, z.cell);
    }
}

}  // namespace GAME
