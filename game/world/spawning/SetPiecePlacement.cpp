/*
 * Gives the picked objects of a set piece their positions and directions. Place hands them to the
 * method of the scheme, which asks the navigation manager for a spot for each and has it blocked,
 * and Settle turns the answer into coordinates on the floor with a rotation. Parts skip the search
 * and take their fixed offset in PlacePart. An object that gets no spot keeps coordinates without
 * a region, by which AttachPreview knows to skip it. The draws made here come from m_random, so
 * their order affects the arrangement that a seed gives.
 */
#include <algorithm>
#include <cmath>
#include <numbers>
#include <unordered_map>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/world/spawning/SetPiece.h"
#include "game/world/spawning/SetPiecePart.h"

namespace GAME {

static constexpr Vec3 kVertical{0, 1, 0};
static constexpr float kFullTurn = 2 * std::numbers::pi_v<float>;

void SetPiece::Place() {
    // The methods below use the entity of a placed object without testing for null, so objects
    // that no longer exist have to go first.
    std::erase_if(m_placedObjects,
                  [](const PlacedObject& placed) { return !ObjectManager::GetObject<Entity>(placed.objectId); });
    switch (m_scheme) {
        case Scheme::Grid:
            ApplyGridPositioning();
            break;
        case Scheme::Camp:
            ApplyCampPositioning();
            break;
        case Scheme::Ring:
            ApplyRingPositioning();
            break;
        case Scheme::Standard:
            ApplyStandardPositioning();
            break;
    }
    NavManager::Get()->ClearRequestPointData();
}

// --- The schemes ----------------------------------------------------------------------------------------------------

void SetPiece::Scatter(bool (SetPiece::*findLocation)(PlacedObject&)) {
    for (PlacedObject& placed : m_placedObjects) {
        // Scaling comes before the search, which asks the object for its radius.
        Scale(placed);
        if (placed.part)
            PlacePart(placed);
        else
            (this->*findLocation)(placed);
    }
}

// Each object gets a grid cell of its own, and a position near the cell's centre.
void SetPiece::ApplyGridPositioning() {
    constexpr float kSmallestCell = 2, kLargestRadius = 1000, kDropHeight = 5;
    float radii = 0;
    int count = 0;
    for (const PlacedObject& placed : m_placedObjects) {
        if (placed.part) continue;
        radii += ObjectManager::GetObject<Entity>(placed.objectId)->GetRadius();
        ++count;
    }
    // A cell is as wide as the average object, but at least 2 m: radii of 3 and 1 give 2 * 4 / 2 =
    // 4 m. Parts don't count, as they use no cell.
    const float cell = count > 0 ? std::max(2 * radii / static_cast<float>(count), kSmallestCell) : kSmallestCell;
    const float radius = std::min(m_placementRadius, kLargestRadius);
    // Cell centres within the circle, raised so that GetExactLocation can drop them to the floor.
    // A radius of 4 with cells of 2 gives a 5 by 5 grid, of which 13 centres remain. The cap on
    // the radius bounds the size of this list.
    std::vector<Vec3> cells;
    for (float z = -radius; z <= radius; z += cell)
        for (float x = -radius; x <= radius; x += cell)
            if (x * x + z * z <= radius * radius) cells.push_back({x, kDropHeight, z});

    for (PlacedObject& placed : m_placedObjects) {
        if (cells.empty()) return;
        if (placed.part) {
            PlacePart(placed);
            continue;
        }
        // Moving the drawn cell to the end lets it be removed cheaply, and no other object can
        // draw it again.
        std::swap(cells[m_random.Next() % cells.size()], cells.back());
        const Vec3 direction = DrawDirection();
        // At most half a cell from the centre, so the position stays in its own cell. The
        // direction is drawn in a statement of its own because C++ doesn't fix the order of two
        // draws within one expression.
        const Vec3 offset = cells.back() + direction * m_random.FGenerate(0, cell / 2);
        cells.pop_back();
        GetExactLocation(placed, offset);
    }
}

// A main object in the middle, others around it, the rest in between; collections stay together.
void SetPiece::ApplyCampPositioning() {
    // Pointers into m_placedObjects, which must not grow or shrink while they are in use. Parts
    // are placed during the sorting, so their spots are blocked before any search begins.
    std::vector<PlacedObject*> mains, perimeter, others;
    for (PlacedObject& placed : m_placedObjects) {
        if (placed.part)
            PlacePart(placed);
        else if (placed.entry->tags & kMain)
            mains.push_back(&placed);
        else if (placed.entry->tags & kPerimeter)
            perimeter.push_back(&placed);
        else
            others.push_back(&placed);
    }
    // One main object, drawn at random, gets the middle; further ones go to the edge with the
    // perimeter.
    if (!mains.empty()) {
        std::swap(mains[m_random.Next() % mains.size()], mains.back());
        GetNearbyLocation(*mains.back(), GetCoords());
        mains.pop_back();
    }
    for (PlacedObject* placed : mains) GetOutlyingLocation(*placed);
    for (PlacedObject* placed : perimeter) GetOutlyingLocation(*placed);

    std::unordered_map<unsigned, WorldVec3> collections;  // where each collection's next object goes
    for (PlacedObject* placed : others) {
        const unsigned collection = placed->entry->collectionIndex;
        const auto anchor = collections.find(collection);
        if (anchor == collections.end()) {
            // The first object of a collection that finds room becomes its anchor. Collection 0 is
            // never stored, so its objects each get a free location of their own.
            if (GetFreeLocation(*placed) && collection != 0) collections.emplace(collection, placed->coords);
        } else if (GetNearbyLocation(*placed, anchor->second) &&
                   (placed->coords - GetCoords()).Length() < m_placementRadius) {
            // The next object goes near this one, so a collection grows as a chain. An object at
            // or beyond the radius stays where it is but doesn't become the anchor, which keeps
            // the chain from wandering off.
            anchor->second = placed->coords;
        }
    }
}

// --- Single objects --------------------------------------------------------------------------------------------------

static float GetClearance(unsigned objectId, float buffer) {
    return ObjectManager::GetObject<Entity>(objectId)->GetRadius() + buffer;
}

bool SetPiece::GetFreeLocation(PlacedObject& placed) {
    WorldVec3 point;
    const bool isFound = NavManager::Get()->RequestAndBlockRandomPointInRadius(
        GetCoords(), m_placementRadius, point, GetClearance(placed.objectId, placed.entry->buffer));
    return Settle(placed, isFound, point, GetCoords());
}

bool SetPiece::GetOutlyingLocation(PlacedObject& placed) {
    WorldVec3 point;
    const bool isFound = NavManager::Get()->RequestAndBlockRandomPointOnRadius(
        GetCoords(), m_placementRadius, point, GetClearance(placed.objectId, placed.entry->buffer));
    return Settle(placed, isFound, point, GetCoords());
}

bool SetPiece::GetNearbyLocation(PlacedObject& placed, const WorldVec3& near) {
    WorldVec3 point;
    const bool isFound = NavManager::Get()->RequestAndBlockNearPoint(
        near, m_placementRadius, point, GetClearance(placed.objectId, placed.entry->buffer));
    return Settle(placed, isFound, point, near);
}

bool SetPiece::GetExactLocation(PlacedObject& placed, const Vec3& offset) {
    WorldVec3 point = GetCoords();
    point.TranslateToFloor(offset);
    const bool isFree = NavManager::Get()->BlockPoint(point, GetClearance(placed.objectId, placed.entry->buffer));
    return Settle(placed, isFree, point, GetCoords());
}

bool SetPiece::Settle(PlacedObject& placed, bool isFound, const WorldVec3& found, const WorldVec3& otherwise) {
    // Without room, a forced entry goes to `otherwise`: the set piece's own position or, from
    // GetNearbyLocation, the point it should have been near. Others are left without coordinates.
    if (!isFound && !placed.entry->force) {
        gEngine->Log(kLogInvalid, "SetPiece failed to spawn object, out of space! (%s)",
                     ObjectManager::GetObject(placed.objectId)->GetObjectName().c_str());
        return false;
    }
    placed.coords = WorldCoords(isFound ? found : otherwise);
    placed.coords.PutOnFloor();
    // Comes after the position is set, since three of the rotations depend on the direction
    // between object and set piece.
    ApplyRotation(*placed.entry, placed.coords);
    return true;
}

// Parts have the set piece's orientation. Only a part without a height of its own is put on the floor.
void SetPiece::PlacePart(PlacedObject& placed) {
    const Vec3& offset = placed.part->GetPosition();
    placed.coords = GetCoords();
    if (offset.y != 0)
        placed.coords.Translate(offset);
    else
        placed.coords.TranslateToFloor(offset);
    // The result is ignored: a part stands at its offset even if the spot is taken, and the call
    // only keeps later objects away.
    NavManager::Get()->BlockPoint(placed.coords, GetClearance(placed.objectId, placed.part->GetBuffer()));
}

void SetPiece::Scale(const PlacedObject& placed) {
    auto* actor = ObjectManager::GetObject<Actor>(placed.objectId);
    if (!actor) return;
    const float min = placed.part ? placed.part->GetMinScale() : placed.entry->scaleMin;
    const float max = placed.part ? placed.part->GetMaxScale() : placed.entry->scaleMax;
    // Starts from the base scale, so repeated calls don't add up: a base of 2 and a draw of 1.25
    // give 2.5. Without a proper range, min applies and nothing is drawn.
    actor->SetScale(actor->GetBaseScale() * (min < max ? m_random.FGenerate(min, max) : min));
}

// --- Directions -----------------------------------------------------------------------------------------------------

Vec3 SetPiece::DrawDirection() {
    const float angle = m_random.FGenerate(0, kFullTurn);
    return {std::cos(angle), 0, std::sin(angle)};
}

Vec3 SetPiece::GetDirection(const WorldVec3& from, const WorldVec3& to) {
    constexpr float kTooClose = 0.1f;
    const Vec3 way = to - from;
    // A vector of length 0 can't be normalized. This happens to a forced object that ended up at
    // the set piece's own position.
    return way.Length() < kTooClose ? DrawDirection() : way.Normalized();
}

void SetPiece::ApplyRotation(const SetPieceEntry& entry, WorldCoords& coords) {
    constexpr float kParallel = 0.9999f;
    Vec3 up = kVertical, forward;
    switch (entry.rotation) {
        case Rotation::None:
            forward = GetCoords().GetForward();
            // A forward that is nearly vertical would make its cross product with `up` almost
            // vanish.
            if (std::abs(forward.Dot(up)) >= kParallel) forward = {0, 0, 1};
            break;
        case Rotation::Y:
            forward = DrawDirection();
            break;
        case Rotation::XYZ: {
            const float x = m_random.FGenerate(-1, 1), y = m_random.FGenerate(-1, 1), z = m_random.FGenerate(-1, 1);
            const Vec3 drawn{x, y, z};
            // A very short vector gives no reliable direction, so `up` then stays vertical.
            if (drawn.LengthSquared() > 0.1f) up = drawn.Normalized();
            const Vec3 reference = std::abs(up.Dot(kVertical)) >= kParallel ? Vec3{0, 0, 1} : kVertical;
            // The double cross product gives a forward at right angles to `up`, which needs a
            // reference that isn't parallel to it. With up (1, 0, 0) and the vertical as
            // reference, the first product is (0, 0, 1) and the second (0, 1, 0).
            forward = up.Cross(reference).Normalized().Cross(up).Normalized();
            break;
        }
        case Rotation::Aligned:
            forward = GetDirection(GetCoords(), coords);
            // Half of the objects are turned by a right angle, so they stand across the line from
            // the centre instead of along it.
            if (m_random.IGenerate(0, 1) == 1) forward = forward.Cross(up);
            break;
        case Rotation::FaceOut:
            forward = GetDirection(GetCoords(), coords);
            break;
        case Rotation::FaceIn:
            forward = GetDirection(coords, GetCoords());
            break;
    }
    coords = WorldCoords(coords, {up.Cross(forward), up, forward, coords.GetRegionPosition()});
}

}  // namespace GAME
