/*
 * Files each obstacle under the cells that its shape may reach into, so that a query looks only at
 * the cells it concerns. Adding, removing and searching around a shape share one walk over cells,
 * which is why an obstacle must be removed with the very shape it was added with. Blocks appear
 * when an obstacle first needs them and stay, even if empty, until Clear.
 */
#include "engine/navigation/ObstacleGrid.h"

namespace GAME {

// The mask keeps a negative block number within its 24 bits: cell -1 lies in block -1, which
// becomes 0xFFFFFF.
uint64_t ObstacleGrid::GetBlockKey(int floor, int x, int z) {
    return static_cast<uint64_t>(floor) << 48 ^ static_cast<uint64_t>(x >> kBlockShift & 0xFFFFFF) << 24 ^
           static_cast<uint64_t>(z >> kBlockShift & 0xFFFFFF);
}

const ObstacleGrid::Block* ObstacleGrid::FindBlock(int floor, int x, int z) const {
    const auto block = m_blocks.find(GetBlockKey(floor, x, z));
    return block == m_blocks.end() ? nullptr : &block->second;
}

template <class Visit>
void ObstacleGrid::ForEachCell(const ObstacleShape& shape, Visit visit) {
    constexpr double kMargin = ObstacleShape::kCornerStep;
    const auto& [centre, axisX, axisZ, half] = shape;
    if (centre.floor < 0) return;
    // Half the sides of the upright box around the turned shape. An axis of (0.6, 0.8) with halves
    // 5 and 2 gives 4.6 and 5.2, plus the margin.
    const double halfX = std::abs(axisX) * half[0] + std::abs(axisZ) * half[1] + kMargin;
    const double halfZ = std::abs(axisZ) * half[0] + std::abs(axisX) * half[1] + kMargin;
    // The widened shape contains the centre of every cell that the shape reaches into.
    ObstacleShape widened = shape;
    // Adds half a cell's extent along the shape's axes: 2 m if it lies square to the grid, about
    // 2.83 m at 45 degrees.
    for (double& side : widened.half) side += kCellSize / 2 * (std::abs(axisX) + std::abs(axisZ)) + kMargin;
    for (int x = GetCell(centre.x - halfX); x <= GetCell(centre.x + halfX); ++x) {
        for (int z = GetCell(centre.z - halfZ); z <= GetCell(centre.z + halfZ); ++z) {
            if (widened.Contains({(x + 0.5) * kCellSize, (z + 0.5) * kCellSize})) visit(centre.floor, x, z);
        }
    }
}

void ObstacleGrid::Add(int obstacle, const ObstacleShape& shape) {
    ForEachCell(shape, [&](int floor, int x, int z) {
        m_blocks[GetBlockKey(floor, x, z)][GetPlaceInBlock(x, z)].push_back(obstacle);
    });
}

void ObstacleGrid::Remove(int obstacle, const ObstacleShape& shape) {
    ForEachCell(shape, [&](int floor, int x, int z) {
        std::erase(m_blocks[GetBlockKey(floor, x, z)][GetPlaceInBlock(x, z)], obstacle);
    });
}

// The span points into the cell's own list, so use it before the grid changes.
std::span<const int> ObstacleGrid::FindAt(const PathSpot& spot) const {
    const int x = GetCell(spot.x), z = GetCell(spot.z);
    const Block* block = FindBlock(spot.floor, x, z);
    return block ? (*block)[GetPlaceInBlock(x, z)] : std::span<const int>();
}

std::vector<int> ObstacleGrid::FindAround(const ObstacleShape& shape) const {
    std::vector<int> found;
    ForEachCell(shape, [&](int floor, int x, int z) {
        // A cell's lower corner leads back to the same cell, as multiples of 4 divide exactly.
        for (const int obstacle : FindAt({x * kCellSize, z * kCellSize, floor})) found.push_back(obstacle);
    });
    // An obstacle turns up once per shared cell, and `unique` drops only neighbours, so sorting
    // must come first.
    std::ranges::sort(found);
    found.erase(std::ranges::unique(found).begin(), found.end());
    return found;
}

}  // namespace GAME
