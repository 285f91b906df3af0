/*
 * Turns debug drawing requests into Shape records. While collection is enabled, each request
 * appends one record to a shared list, which grows until Clear empties it; while it is disabled,
 * the request is dropped. Positions given as a region and a vector are first wrapped in a
 * WorldCoords, so every shape carries its own frame. A separate process-wide table maps object ids
 * to editor categories.
 */
#include "engine/graphics/DebugRenderManager.h"

namespace GAME {

using Kind = DebugRenderManager::Shape::Kind;

void DebugRenderManager::RenderSphere(const WorldVec3& centre, float radius, const Color& color) {
    if (m_isEnabled) m_shapes.push_back({Kind::Sphere, WorldCoords(centre), {}, radius, color, {}});
}

void DebugRenderManager::RenderRay(const WorldRay& ray, float length, const Color& color) {
    if (m_isEnabled) m_shapes.push_back({Kind::Ray, WorldCoords(ray.origin), ray.direction * length, 0, color, {}});
}

// Has no check of its own: the overload for frames, to which it forwards, tests m_isEnabled.
void DebugRenderManager::RenderBox(Region* region, const ABBox& box, const Color& color) {
    RenderBox(WorldCoords(WorldVec3(region, box.centre)), box.halfExtents, color);
}

void DebugRenderManager::RenderBox(const WorldCoords& frame, const Vec3& extents, const Color& color) {
    if (m_isEnabled) m_shapes.push_back({Kind::Box, frame, extents, 0, color, {}});
}

void DebugRenderManager::RenderCircleXZ(Region* region, const Vec3& centre, float radius, const Color& color) {
    if (m_isEnabled) m_shapes.push_back({Kind::Circle, WorldCoords(WorldVec3(region, centre)), {}, radius, color, {}});
}

// The end is stored relative to the start: from (1, 0, 0) to (4, 0, 0) gives extents of (3, 0, 0).
void DebugRenderManager::RenderLine(Region* region, const Vec3& from, const Vec3& to, const Color& color) {
    if (m_isEnabled) m_shapes.push_back({Kind::Line, WorldCoords(WorldVec3(region, from)), to - from, 0, color, {}});
}

void DebugRenderManager::RenderText(const WorldVec3& place, const std::string& text, const Color& color) {
    if (m_isEnabled) m_shapes.push_back({Kind::Text, WorldCoords(place), {}, 0, color, text});
}

EditorFilter* EditorFilter::Get() {
    static EditorFilter filter;
    return &filter;
}

// Adding a known id again replaces its category.
void EditorFilter::AddFilterObject(unsigned id, int category) { m_categories[id] = category; }
void EditorFilter::RemoveFilterObject(unsigned id) { m_categories.erase(id); }

}  // namespace GAME
