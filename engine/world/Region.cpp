/*
 * Answers questions about the shape of a region, such as how high its ground is and how far a
 * point lies above or below it, and looks after the entities of private regions. Positions are
 * relative to the region. A private region lists its entities by id while each of them points back
 * through m_privateRegion, so AddEntity, RemoveEntity and the destructor change both sides
 * together.
 */
#include "engine/world/Region.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Numbers.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Entity.h"
#include "engine/world/Level.h"
#include "engine/world/LevelState.h"
#include "engine/world/SectorData.h"

namespace GAME {

// A size of (40, 10, 40) gives a centre and half extents of (20, 5, 20), so the box runs from the
// region's origin to its size.
Region::Region(const RegionInfo& info)
    : m_info(info), m_box{info.size * 0.5f, info.size * 0.5f}, m_levelState(std::make_unique<LevelState>()) {
    for (const OBBox& wall : m_info.walls) m_wallBounds.push_back(GetBounds(wall));
}

Region::Region(const ABBox& box, const std::string& name) : m_box(box), m_levelState(std::make_unique<LevelState>()) {
    m_info.id = kPrivateId;
    m_info.name = name;
}

Region::~Region() {
    // The list is emptied first, because destroying an entity may lead to RemoveEntity, which
    // erases from it.
    for (const unsigned id : std::exchange(m_entities, {})) {
        Entity* entity = ObjectManager::GetObject<Entity>(id);
        if (!entity) continue;
        ObjectManager::DestroyObject(entity);
        entity->m_privateRegion = nullptr;  // the entity's memory outlives the region until the end of the frame
        entity->m_coords = {};
    }
}

Vec3 Region::GetRelativePosition(const WorldVec3& point) const {
    return point - WorldVec3(const_cast<Region*>(this), {});
}

bool Region::CoversGround(const Vec3& position) const {
    return std::fabs(position.x - m_box.centre.x) <= m_box.halfExtents.x &&
           std::fabs(position.z - m_box.centre.z) <= m_box.halfExtents.z;
}

float Region::GetGroundHeight(const Vec3& position) const {
    if (!CoversGround(position)) return std::numeric_limits<float>::infinity();
    if (m_info.heightSpacing <= 0 || m_info.heights.empty()) return m_info.ground;

    const float spacing = static_cast<float>(m_info.heightSpacing);
    // Both edges have a point: 40 metres with a spacing of 4 make 11 columns.
    const int columns = ToInt(m_info.size.x) / m_info.heightSpacing + 1;
    const int rows = std::max(1, static_cast<int>(m_info.heights.size()) / columns);
    const auto height = [&](int column, int row) {
        // On the far edge, column + 1 would be 11 of 11 columns and is held at 10, which repeats
        // the edge value. The second limit covers a grid with fewer values than one row needs.
        const size_t index = static_cast<size_t>(std::min(row, rows - 1)) * columns + std::min(column, columns - 1);
        return m_info.heights[std::min(index, m_info.heights.size() - 1)];
    };
    const float x = position.x / spacing, z = position.z / spacing;
    const int column = ToInt(x), row = ToInt(z);
    const float alongX = x - static_cast<float>(column), alongZ = z - static_cast<float>(row);
    // Blends along x in two rows, then along z. Corners 2 and 4 in one row and 6 and 8 in the
    // next, with alongX 0.5 and alongZ 0.25, give 3 and 7, then 4.
    return std::lerp(std::lerp(height(column, row), height(column + 1, row), alongX),
                     std::lerp(height(column, row + 1), height(column + 1, row + 1), alongX), alongZ);
}

// Pits and hills may reach beyond the region's box.
float Region::GetVerticalDistance(const Vec3& position) const {
    // With a size.y of 10 and ground at -3, the range is -3 to 10, so heights of 12 and -5 are
    // both 2 away. Beside the box the ground is infinite and no height counts as above it; callers
    // check CoversGround first.
    const auto [lowest, highest] = std::minmax({0.0f, m_info.size.y, GetGroundHeight(position)});
    return std::max({0.0f, lowest - position.y, position.y - highest});
}

void Region::LeaveWorld() {
    // With this id the region counts as private, so the world no longer loads a level for it or
    // accepts it as a place.
    m_info = {.id = kPrivateId};
    m_box = {};
    m_wallBounds.clear();
    m_sectorLayers.reset();
    m_levelState = std::make_unique<LevelState>();
}

void Region::SetSectorLayers(const SectorLayers& layers) { m_sectorLayers = std::make_unique<SectorLayers>(layers); }

void Region::AddEntity(Entity* entity, const Coords& coords) {
    if (!IsPrivate() || !entity || entity->IsDestroyed() || entity->IsInWorld()) return;
    // An entity already in this region is only moved. Any other first leaves its parent and its
    // former private region, so that a single region lists it.
    if (entity->m_privateRegion != this) {
        entity->RemoveFromParent();
        if (entity->m_privateRegion) entity->m_privateRegion->RemoveEntity(entity);
        entity->m_privateRegion = this;
        m_entities.push_back(entity->GetObjectId());
    }
    entity->PlaceAt({this, coords});
}

void Region::RemoveEntity(Entity* entity) {
    if (!entity || entity->m_privateRegion != this) return;
    entity->m_privateRegion = nullptr;
    std::erase(m_entities, entity->GetObjectId());
    entity->m_coords = {};  // the region may be destroyed before the entity
}

float Level::GetGroundHeight(const Vec3& regionPosition) const { return m_region.GetGroundHeight(regionPosition); }
const SectorLayers* Level::GetSectorLayers() const { return m_region.GetSectorLayers(); }

}  // namespace GAME
