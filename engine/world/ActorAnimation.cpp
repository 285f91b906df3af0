/*
 * Connects the actor to its mesh instance, which holds the mesh, textures, animation channels and
 * pose. Calls that set something create the instance on demand, while queries and StopAnimation
 * accept that there is none and return a neutral value. Hit boxes and attach points are computed
 * from the current pose at each call, then scaled and placed in the world, so their results go
 * stale when the actor moves or animates.
 */
#include <utility>

#include "engine/data/LoadTable.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/world/Actor.h"

namespace GAME {

namespace {

Vec3 Scaled(const Vec3& vector, const Vec3& scale) {
    return {vector.x * scale.x, vector.y * scale.y, vector.z * scale.z};
}

// Scales only the position. The axes keep their length, so the size of a box must be scaled
// separately, as GetHitBox does.
Coords Scaled(Coords frame, const Vec3& scale) {
    frame.origin = Scaled(frame.origin, scale);
    return frame;
}

}  // namespace

// --- Clips -----------------------------------------------------------------------------------------------------------

bool Actor::PlayAnimation(int channel, GraphicsAnim* anim, bool loop, float speed, int) {
    return GetMeshInstance()->PlayAnimation(channel, anim, loop, speed);
}

void Actor::StopAnimation(int channel) {
    if (m_meshInstance) m_meshInstance->StopChannel(channel);
}

void Actor::PoseAtEnd(GraphicsAnim* anim) { GetMeshInstance()->PoseAtEnd(anim); }

void Actor::SetAnimationSpeedMultiplier(int channel, float multiplier) {
    if (AnimChannel* playing = m_meshInstance ? m_meshInstance->GetAnimChannel(channel) : nullptr)
        playing->SetSpeedMultiplier(multiplier);
}

float Actor::GetAnimationSpeedMultiplier(int channel) const {
    const AnimChannel* playing = m_meshInstance ? m_meshInstance->GetAnimChannel(channel) : nullptr;
    return playing ? playing->GetSpeedMultiplier() : 1;
}

GraphicsAnim* Actor::GetCurrentAnimation(int channel) const {
    const AnimChannel* playing = m_meshInstance ? m_meshInstance->GetAnimChannel(channel) : nullptr;
    return playing ? playing->GetAnim() : nullptr;
}

int Actor::GetRemainingAnimationTime(int channel) const {
    const AnimChannel* playing = m_meshInstance ? m_meshInstance->GetAnimChannel(channel) : nullptr;
    return playing ? playing->GetRemainingTime() : 0;
}

// --- Appearance ------------------------------------------------------------------------------------------------------

void Actor::LoadAppearance(const LoadTable& record) {
    m_meshFile = record.GetString("mesh", m_defaultMeshFile);
    m_baseTexture = record.GetString("baseTexture");
    m_bumpTexture = record.GetString("bumpTexture");
    m_castsShadows = record.GetBool("castsShadows", true);
    // No instance is made for a record without a mesh. The texture names are kept for a later call
    // with an empty name.
    if (m_meshFile.empty()) return;
    RestoreMesh();
    // The empty name selects the record's texture stored above.
    SetBaseTexture("");
    SetBumpTexture("");
}

GraphicsMeshInstance* Actor::GetMeshInstance() {
    if (!m_meshInstance) SetMeshInstance(std::make_unique<GraphicsMeshInstance>());
    return m_meshInstance.get();
}

std::unique_ptr<GraphicsMeshInstance> Actor::SetMeshInstance(std::unique_ptr<GraphicsMeshInstance> instance) {
    // The old instance goes back to the caller and may outlive this actor, so it must not keep
    // pointing to it.
    if (m_meshInstance) m_meshInstance->SetWearer(nullptr);
    if (instance) {
        instance->BindChannel(0, this);
        instance->SetWearer(this);
    }
    std::swap(m_meshInstance, instance);
    // Must follow the swap, because it measures the new mesh and hands the actor's scale to the
    // new instance.
    UpdateSize();
    return instance;
}

void Actor::SetMesh(const std::string& file) {
    GetMeshInstance()->SetMesh(file);
    // Another mesh can change the radius, height and boxes.
    UpdateSize();
}

void Actor::RestoreMesh() { SetMesh(m_meshFile); }
void Actor::SetBaseTexture(const std::string& file) {
    GetMeshInstance()->SetBaseTexture(file.empty() ? m_baseTexture : file);
}
void Actor::SetBumpTexture(const std::string& file) {
    GetMeshInstance()->SetBumpTexture(file.empty() ? m_bumpTexture : file);
}
void Actor::ForceDefaultMeshFile(const std::string& file) { m_defaultMeshFile = file; }
void Actor::SetTintColor(const Color& color) { GetMeshInstance()->SetDiffuseColor(color); }

const GraphicsMesh* Actor::GetMesh() const { return m_meshInstance ? m_meshInstance->GetMesh() : nullptr; }

ABBox Actor::GetMeshBoundingBox() const {
    return m_meshInstance ? m_meshInstance->GetObjectSpaceBoundingBox()
                          : GraphicsMeshInstance().GetObjectSpaceBoundingBox();
}

const PhysicsMeshBase* Actor::GetPhysicsMesh() const {
    const GraphicsMesh* mesh = GetMesh();
    return mesh ? mesh->GetPhysicsMesh() : nullptr;
}

// --- Pose, and what follows it ---------------------------------------------------------------------------------------

void Actor::GetPose(SkeletalPose& pose) const {
    pose = m_meshInstance ? m_meshInstance->GetSkeletalPose() : SkeletalPose();
}
void Actor::SetPose(const SkeletalPose& pose) { GetMeshInstance()->SetSkeletalPose(pose); }

unsigned Actor::GetNumHitBoxes() const {
    const GraphicsMesh* mesh = GetMesh();
    return mesh ? mesh->GetNumHitBoxes() : 0;
}

OBBox Actor::GetHitBox(int index) const {
    const GraphicsMesh* mesh = GetMesh();
    if (!mesh || index < 0) return {};
    // A mesh can only come from an instance, so the instance needs no check of its own here. The
    // index is checked only against negative values; callers stay below GetNumHitBoxes.
    const OBBox box = mesh->GetHitBox(static_cast<unsigned>(index), m_meshInstance->GetSkeletalPose());
    // Scaled in the actor's own space before it is placed: at scale 2, a box centred 1 up with
    // half extents of 0.2 ends 2 up with 0.4.
    return {GetCoords().GetRegionCoords() * Scaled(box.frame, m_scale), Scaled(box.halfExtents, m_scale)};
}

bool Actor::HasAttachPoint(const Name& name) const {
    const GraphicsMesh* mesh = GetMesh();
    return mesh && mesh->GetAttachPoint(name);
}

WorldCoords Actor::GetAttachedCoords(const Name& name) const {
    const GraphicsMesh* mesh = GetMesh();
    const AttachPoint* point = mesh ? mesh->GetAttachPoint(name) : nullptr;
    if (!point) return GetCoords();
    const Coords& bone = mesh->GetBoneCoords(point->bone, m_meshInstance->GetSkeletalPose());
    // Goes from the point's offset to its bone, then to the scaled actor, then to the world. With
    // an unturned bone 1.5 up, an offset of 0.5 up and scale 2, the point lies 4 above an upright
    // actor's origin. Scaling last makes the offset grow with the body.
    return GetCoords() * Scaled(bone * point->offset, m_scale);
}

WorldCoords Actor::GetAttachedCoordsInRegion(const Name& name, bool) const {
    WorldCoords coords = GetAttachedCoords(name);
    coords.Translate({});  // into the region that holds it
    return coords;
}

}  // namespace GAME
