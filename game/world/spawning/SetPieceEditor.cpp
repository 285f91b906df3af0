/*
 * Shows a set piece to someone editing a level: its radius, a sample arrangement of its objects,
 * and a sphere by which it can be picked. UpdatePreview counts down a timer, then AttachPreview
 * picks and places objects and attaches them to the set piece. A move in the editor destroys them
 * and restarts the timer. m_isPreviewed tells whether there is an arrangement, and sets the colour
 * in DrawPreview.
 */
#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/data/Text.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/world/spawning/SetPiece.h"

// The display of a set piece in the editor and in debug views.

namespace GAME {

Visibility SetPiece::GetVisibility() const {
    return gEngine->IsEditor() || gGameEngine->GetDebugSetpieces() ? Visibility::Visible : Visibility::Invisible;
}

void SetPiece::UpdateBoundingBox() {
    // At least 0.5, so that a set piece with a tiny radius still has a box with some volume.
    const float extent = std::max(m_placementRadius, 0.5f);
    SetRegionBoundingBox({GetCoords().GetRegionPosition(), {extent, extent, extent}});
}

// The editor picks a set piece by a sphere around its position.
void SetPiece::GetIntersection(const Ray& ray, Intersection& hit, PhysicsSurface surface, bool flag) const {
    hit = {};
    if (!gEngine->IsEditor()) {
        if (gGameEngine->GetDebugSetpieces()) Actor::GetIntersection(ray, hit, surface, flag);
        return;
    }
    constexpr float kRadiusSquared = 1;
    // The ray direction must have length 1, as `along` is the distance to the ray's point nearest
    // the centre. From 5 m away and straight at it, along is 5 and missSquared 25 - 25 = 0, so the
    // hit is at 5 - 1 = 4 m.
    const Vec3 way = GetCoords().GetRegionPosition() - ray.origin;
    const float along = way.Dot(ray.direction), distanceSquared = way.LengthSquared();
    const float missSquared = distanceSquared - along * along;
    const bool isInside = distanceSquared <= kRadiusSquared;
    // A ray that starts inside the sphere hits at distance 0 even if the centre lies behind it, so
    // `along` is tested only from outside.
    if (!isInside && (along < 0 || missSquared > kRadiusSquared)) return;
    hit.distance = isInside ? 0 : along - std::sqrt(kRadiusSquared - missSquared);
    hit.point = ray.origin + ray.direction * hit.distance;
    hit.surface = kSurfaceDefault;
}

void SetPiece::DrawRadius() const {
    gEngine->GetDebugRenderManager()->RenderCircleXZ(GetRegion(), GetCoords().GetRegionPosition(), m_placementRadius,
                                                     {0, 1, 0, 1});
}

// --- The preview ----------------------------------------------------------------------------------------------------

// A preview is picked after its set piece has loaded, so the object manager's check for cyclic records doesn't apply.
bool SetPiece::IsInPreviewOf(const std::string& record) const {
    if (!m_isPreviewed) return false;
    for (const Entity* owner = this; owner; owner = owner->GetParent())
        if (PathStringEqualsNoCase(owner->GetObjectName(), record)) return true;
    return false;
}

void SetPiece::UpdatePreview(int elapsedMs) {
    // The time runs only while the region's navigation data is loaded, since Place asks for free
    // points there. After it has run out, nothing more is attached until a move sets the timer
    // again.
    if (m_previewTimer > 0 && NavManager::Get()->IsNavDataLoaded(GetRegion())) {
        m_previewTimer -= elapsedMs;
        if (m_previewTimer < 1) AttachPreview();
    }
    DrawPreview();
}

void SetPiece::DrawPreview() const {
    constexpr int kCircles = 10;
    constexpr Color kWhite{1, 1, 1, 1};
    DebugRenderManager& debug = *gEngine->GetDebugRenderManager();
    const Vec3 centre = GetCoords().GetRegionPosition();
    Color color = m_isPreviewed ? Color{0, 1, 0, 1} : Color{1, 0, 0, 1};
    debug.RenderLine(GetRegion(), centre, centre + GetCoords().GetForward() * m_placementRadius, color);
    for (int i = 0; i < kCircles; ++i) {
        // The circles shrink from the full radius to a tenth of it, and alpha falls from 1 to (0.1
        // + 1) / 2 = 0.55.
        const float share = 1 - static_cast<float>(i) / kCircles;
        color.a = (share + 1) / 2;
        debug.RenderCircleXZ(GetRegion(), centre, m_placementRadius * share, color);
    }
    for (const PlacedObject& placed : m_placedObjects) {
        const auto* entity = ObjectManager::GetObject<Entity>(placed.objectId);
        if (!entity || !entity->GetParent()) continue;
        const Vec3 place = centre + (entity->GetCoords() - GetCoords());
        debug.RenderLine(GetRegion(), centre, place, kWhite);
        debug.RenderCircleXZ(GetRegion(), place, entity->GetRadius(), kWhite);
    }
}

void SetPiece::AttachPreview() {
    // Set before Pick, because IsInPreviewOf returns false without it, even for a record that is
    // asked about during the pick.
    m_isPreviewed = true;
    Pick();
    Place();
    const Coords own = GetCoords().GetRegionCoords();
    for (const PlacedObject& placed : m_placedObjects) {
        if (!placed.coords.GetRegion()) continue;
        Coords coords = placed.coords.GetRegionCoords();
        coords.origin = own.origin + (placed.coords - GetCoords());  // it may stand in another region
        // The inverse makes the coordinates relative to the set piece, as the object becomes its
        // child.
        Attach(ObjectManager::GetObject<Entity>(placed.objectId), own.Inverse() * coords, Name::noName,
               /*keepScale=*/false, /*upright=*/false);
    }
    UpdateBoundingBox();
}

void SetPiece::DetachPreview() {
    if (!m_isPreviewed) return;
    m_isPreviewed = false;
    DestroyPlacedObjects();
    // Without this the next arrangement would start with only the picks that the last one left
    // over.
    for (SetPieceEntry& entry : m_entries) entry.remaining = entry.limit;
}

// The preview shows a new arrangement some time after a move.
void SetPiece::OnMoveInLevel(Level* level) {
    constexpr int kPreviewDelay = 3000;
    if (gEngine->IsEditor()) {
        DetachPreview();
        m_previewTimer = kPreviewDelay;
    }
    Actor::OnMoveInLevel(level);
}

}  // namespace GAME
