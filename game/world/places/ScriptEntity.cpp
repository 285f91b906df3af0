/*
 * Provides a bare actor for scripts and an invisible obstacle for paths. ScriptEntity::Load takes
 * one of two ways: the editor reads the whole actor and perhaps a mesh, the game only a light
 * version. The methods for drawing, hit boxes and picking then go by whether there is a mesh, and
 * have nothing to offer without one. NavBlocker has its own loading and gets no mesh.
 */
#include "game/world/places/ScriptEntity.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "game/core/GameEngine.h"
#include "game/world/Travel.h"

namespace GAME {

REGISTER_CLASS(ScriptEntity, Actor)
REGISTER_CLASS(NavBlocker, ScriptEntity)

ScriptEntity::ScriptEntity() = default;
// A unique_ptr can delete the mesh instance only where its type is complete, and its header is
// included here.
ScriptEntity::~ScriptEntity() = default;

// An entity that is passed over is still loaded in the game, but not enabled.
void ScriptEntity::Load(const LoadTable& record) {
    if (gEngine->IsEditor())
        LoadForEditor(record);
    else
        LoadLite(record, /*enabled=*/!IsPassedOver());
}

void ScriptEntity::LoadForEditor(const LoadTable& record) {
    Actor::Load(record);
    if (const std::string mesh = record.GetString("editorMesh"); !mesh.empty()) {
        const float scale = record.GetFloat("editorScale", 1);
        m_editorMesh = std::make_unique<GraphicsMeshInstance>();
        m_editorMesh->SetMesh(mesh);
        m_editorMesh->SetScale({scale, scale, scale});
        m_editorMesh->SetDiffuseColor({0, 0, 1, 1});
    }
    m_blocksPathing = record.GetBool("pathing");
}

// Only one entity of a group of unique entities exists in a game.
bool ScriptEntity::IsPassedOver() const {
    // The game engine is asked only if one of the groups has this type. An entity outside such
    // groups is always enabled.
    return std::ranges::count(GetGroupsOf(*this), "Unique Entities", &LinkedGroup::type) > 0 &&
           !gGameEngine->IsUniqueEntitySelected(this, false);
}

bool ScriptEntity::PreLoad(bool wait) {
    if (!Actor::PreLoad(wait)) return false;
    if (m_editorMesh) m_editorMesh->PreLoad(wait);
    return true;
}

// --- The editor's mesh ----------------------------------------------------------------------------------------------

const GraphicsMesh* ScriptEntity::GetEditorMesh() const { return m_editorMesh ? m_editorMesh->GetMesh() : nullptr; }

void ScriptEntity::AddToScene(GraphicsSceneRenderer& renderer, const Frustum*) {
    constexpr int kShowEditorObjects = 8;
    if (!m_editorMesh || !renderer.IsRenderFlagSet(kShowEditorObjects)) return;
    // The mesh has coordinates of its own. They are copied at each drawing, so that it follows an
    // entity that designers move.
    m_editorMesh->SetObjectToRegionCoords(GetCoords().GetRegionCoords());
    m_editorMesh->PrepareForRendering();
    renderer.AddRenderable(m_editorMesh.get(), GetRegion());
}

void ScriptEntity::UpdateBoundingBox() {
    const Coords coords = GetCoords().GetRegionCoords();
    // These are half extents: without a mesh the box is a cube with edges of 2 around the origin.
    ABBox box{coords.origin, {1, 1, 1}};
    if (m_editorMesh) {
        const ABBox own = m_editorMesh->GetObjectSpaceBoundingBox();
        // The mesh's box is in object space. It is placed by the entity's coordinates and then
        // enclosed in a box along the region's axes: half extents of 2, 1, 1, turned by 90 degrees
        // about y, become 1, 1, 2.
        box = GetBounds({coords * Coords{.origin = own.centre}, own.halfExtents});
    }
    SetRegionBoundingBox(box, /*reindex=*/false);
}

const PhysicsMeshBase* ScriptEntity::GetPhysicsMesh() const {
    const GraphicsMesh* mesh = GetEditorMesh();
    return mesh ? mesh->GetPhysicsMesh() : nullptr;
}

unsigned ScriptEntity::GetNumHitBoxes() const {
    const GraphicsMesh* mesh = GetEditorMesh();
    return mesh ? mesh->GetNumHitBoxes() : 0;
}

OBBox ScriptEntity::GetHitBox(int index) const {
    const GraphicsMesh* mesh = GetEditorMesh();
    if (!mesh) return {};
    const OBBox own = mesh->GetHitBox(static_cast<unsigned>(index), m_editorMesh->GetSkeletalPose());
    return {GetCoords().GetRegionCoords() * own.frame, own.halfExtents};
}

void ScriptEntity::GetIntersection(const Ray& ray, Intersection& out, PhysicsSurface surface, bool) const {
    // Without a mesh the caller gets this default result, and not what was in the variable before.
    out = {};
    if (!m_editorMesh) return;
    const Coords toObject = GetCoords().GetRegionCoords().Inverse();
    m_editorMesh->GetIntersection({toObject.TransformPoint(ray.origin), toObject.TransformDirection(ray.direction)},
                                  out, surface);
    // A distance that isn't finite means a miss. For a hit the point is computed from the region's
    // ray, since the mesh was tested in object space: origin 10, direction 1 and distance 5 give
    // 15 on an axis.
    if (std::isfinite(out.distance)) out.point = ray.origin + ray.direction * out.distance;
}

// --- Navigation blocker ---------------------------------------------------------------------------------------------

NavBlocker::NavBlocker() {
    // OccludesPathing stays false for a blocker, as its Load doesn't read "pathing". This is what
    // makes it an obstacle.
    SetDynamicObstacle(true);
    SetVisibility(false);
}

void NavBlocker::Load(const LoadTable& record) {
    // Goes past ScriptEntity and Actor, so the blocker gets no editor mesh and isn't tested for
    // unique groups.
    Entity::Load(record);
    m_radius = std::max(1.0f, record.GetFloat("radius"));
    SetHeight(std::max(1.0f, record.GetFloat("height")));
}

void NavBlocker::UpdateBoundingBox() {
    // The radius serves as half the box's height too; the height from the record isn't used here.
    SetRegionBoundingBox({GetCoords().GetRegionPosition(), {m_radius, m_radius, m_radius}}, /*reindex=*/false);
}

void NavBlocker::UpdateSelf(int elapsedMs) {
    Entity::UpdateSelf(elapsedMs);
    if (!gEngine->IsEditor()) return;
    gEngine->GetDebugRenderManager()->RenderCircleXZ(GetRegion(), GetCoords().GetRegionPosition(), m_radius,
                                                     {1, 1, 0, 1});
}

}  // namespace GAME
