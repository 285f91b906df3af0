/*
 * Loads an actor's body from its record and derives its radius, height and boxes from three
 * inputs: the record's size, the mesh and the scale. Whatever changes one of these ends in
 * UpdateSize, so the derived values are never set elsewhere. Commands collect in a queue that the
 * world is told about once, then run in a batch. Saved state is read before loading but applied
 * after it, because loading would overwrite the scale.
 */
#include "engine/world/Actor.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Footprint.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/events/EngineEvents.h"
#include "engine/events/EventManager.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/network/ActorConfigCommand.h"
#include "engine/network/NetworkShim.h"
#include "engine/world/World.h"

namespace GAME {

REGISTER_CLASS(Actor, Entity)

Actor::Actor() { UpdateSize(); }
Actor::~Actor() = default;

// --- Loading ---------------------------------------------------------------------------------------------------------

void Actor::Load(const LoadTable& record) {
    Entity::Load(record);
    LoadAppearance(record);
    LoadBody(record);
}

void Actor::LoadLite(const LoadTable& record, bool enabled) {
    Entity::Load(record);
    LoadBody(record);
    if (!enabled) SetEnabled(false);
}

void Actor::LoadBody(const LoadTable& record) {
    m_descriptionTag = record.GetString("description");
    const float scale = record.GetFloat("scale", 1);
    // A zero or negative scale becomes 1, because SetRadius and SetHeight divide by the scale.
    m_baseScale = scale > 0 ? scale : 1;
    m_scale = {m_baseScale, m_baseScale, m_baseScale};
    m_ownRadius = record.GetFloat("actorRadius");
    m_ownHeight = record.GetFloat("actorHeight");
    m_physicsMass = record.GetFloat("physicsMass", m_physicsMass);
    m_physicsFriction = record.GetFloat("physicsFriction", m_physicsFriction);
    m_physicsRestitution = record.GetFloat("physicsRestitution", m_physicsRestitution);
    UpdateSize();
}

bool Actor::PreLoad(bool wait) {
    if (!Entity::PreLoad(wait)) return false;
    if (m_meshInstance) m_meshInstance->PreLoad(wait);
    return true;
}

// --- Size ------------------------------------------------------------------------------------------------------------

void Actor::UpdateSize() {
    // The record's radius and height win over the mesh's where they are above 0, each on its own.
    // With neither, the default box gives radius 1 and height 0.5 + 0.5 = 1. A record radius of
    // 0.5 at scale 2 gives 1.
    const GraphicsMesh* mesh = GetMesh();
    const ABBox model = mesh ? mesh->GetBoundingBox() : ABBox{{0, 0.5f, 0}, {1, 0.5f, 1}};
    const float radius = m_ownRadius > 0 ? m_ownRadius : std::max(model.halfExtents.x, model.halfExtents.z);
    const float height = m_ownHeight > 0 ? m_ownHeight : model.centre.y + model.halfExtents.y;
    m_radius = radius * m_scale.x;
    m_height = height * m_scale.y;

    // The box must contain everything that can be hit, so the mesh's box overrides the record's size.
    const ABBox box = mesh ? model : ABBox{{0, height / 2, 0}, {radius, height / 2, radius}};
    m_halfExtents = {box.halfExtents.x * m_scale.x, box.halfExtents.y * m_scale.y, box.halfExtents.z * m_scale.z};
    m_collisionBox.frame.origin = {box.centre.x * m_scale.x, box.centre.y * m_scale.y, box.centre.z * m_scale.z};
    m_collisionBox.halfExtents = m_halfExtents;
    if (m_meshInstance) m_meshInstance->SetScale(m_scale);
    // The constructor also gets here, when there is no place in the world to compute bounds for.
    if (GetObjectId() != 0 && GetCoords().GetRegion()) UpdateBoundingBox();
}

void Actor::SetScale(float scale) { SetScale(Vec3{scale, scale, scale}); }

void Actor::SetScale(const Vec3& scale) {
    const auto isSize = [](float value) { return value > 0 && std::isfinite(value); };
    // One bad axis rejects the whole call, so the old scale stays complete and the divisions by it
    // stay valid.
    if (!isSize(scale.x) || !isSize(scale.y) || !isSize(scale.z)) return;
    m_scale = scale;
    UpdateSize();
}

void Actor::SetRadius(float radius) {
    // The argument is the final size, so the scale is taken out before UpdateSize multiplies it in
    // again: 3 at scale 2 is stored as 1.5 and becomes 3. Later scaling changes it in proportion.
    // 0 brings back the mesh's own radius.
    m_ownRadius = radius / m_scale.x;
    UpdateSize();
}

void Actor::SetHeight(float height) {
    m_ownHeight = height / m_scale.y;
    UpdateSize();
}

void Actor::AddToFootprint(Footprint& footprint) const {
    Entity::AddToFootprint(footprint);
    footprint.Add(&m_radius);
}

Vec3 Actor::GetCenterOfMass() const { return {0, m_height / 2, 0}; }

void Actor::UpdateBoundingBox() {
    // The collision box is already scaled but still in the actor's own axes. It is placed in the
    // region first, then enclosed in a box along the region's axes, which grows as the actor
    // turns.
    const Coords coords = GetCoords().GetRegionCoords();
    SetRegionBoundingBox(GetBounds(OBBox{coords * m_collisionBox.frame, m_halfExtents}));
}

// --- Obstacles -------------------------------------------------------------------------------------------------------

bool Actor::IsStatic() const { return HasUniqueID() && GetPhysicsSimulation() == 0; }

bool Actor::CheckLOS(const Ray& ray, float distance) const {
    // True means that the view is clear. Hidden, non-colliding and physics-driven actors never
    // block it, nor does an actor without hit boxes.
    if (!IsVisible() || GetCollisionType() != kCollideDefault || GetPhysicsSimulation() != 0) return true;
    for (unsigned i = 0; i < GetNumHitBoxes(); ++i)
        if (IntersectRay(ray, GetHitBox(static_cast<int>(i))) <= distance) return false;
    return true;
}

void Actor::GetIntersection(const Ray& ray, Intersection& out, PhysicsSurface, bool) const {
    out = {};
    const unsigned numHitBoxes = GetNumHitBoxes();
    // Unlike in CheckLOS, an actor without hit boxes can still be hit, by its bounding box.
    if (numHitBoxes == 0) out.distance = IntersectRay(ray, GetRegionBoundingBox());
    for (unsigned i = 0; i < numHitBoxes; ++i)
        out.distance = std::min(out.distance, IntersectRay(ray, GetHitBox(static_cast<int>(i))));
    // On a miss the point and surface keep their defaults.
    if (!std::isfinite(out.distance)) return;
    out.point = ray.origin + ray.direction * out.distance;
    out.surface = PhysicsGetSurfaceType();
}

// --- Life cycle ------------------------------------------------------------------------------------------------------

void Actor::InitialUpdate() {
    Entity::InitialUpdate();
    // A carried actor blocks nothing, and a dynamic occluder is controlled by SetDynamicObstacle alone.
    if (IsInWorld() && IsStatic() && OccludesPathing() && DynamicPathingOccluder() == kOccluderStatic)
        CreatePathObstacles();
}

void Actor::OnMoveInLevel(Level* level) {
    Entity::OnMoveInLevel(level);
    // Only an actor that already has obstacles gets them rebuilt at the new place; moving never
    // makes the first ones.
    if (!m_pathObstacles.empty()) CreatePathObstacles();
}

void Actor::OnRemoveFromLevel(Level* level) {
    Entity::OnRemoveFromLevel(level);
    RemovePathObstacles();
}

void Actor::FastUpdate(int elapsedMs) { UpdateAttached(elapsedMs); }

void Actor::Detach(Entity* child) {
    if (child && child->GetParent() == this) child->Unlink();
}

void Actor::SetParentLevel(unsigned level) { m_parentLevel = level; }

std::wstring Actor::GetGameDescription(bool noColour, bool) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    return noColour ? texts.LocalizeStripColorTags(m_descriptionTag) : texts.Localize(m_descriptionTag);
}

void Actor::SendCameraShakeEvent(int durationMs, float amplitude) {
    EventManager::Send(GameEvent_CameraShake{
        .durationMs = static_cast<float>(durationMs), .amplitude = amplitude, .position = GetCoords()});
}

// --- Commands --------------------------------------------------------------------------------------------------------

void Actor::Enqueue(ActorConfigCommand* command) {
    // Owned before the checks, so a refused command is deleted on return.
    std::unique_ptr<ActorConfigCommand> owned(command);
    if (!command || IsDestroyed()) return;
    m_commands.push_back(std::move(owned));
    // The world needs one note per batch. Of three commands enqueued in a row, only the first
    // reports the actor.
    if (std::exchange(m_hasWaitingCommands, true)) return;
    gEngine->GetWorld()->NoteCommands(*this);
}

void Actor::LocalEnqueue(ActorConfigCommand* command) {
    if (command) command->SetNetworked(false);
    Enqueue(command);
}

void Actor::RunWaitingCommands() {
    // Commands enqueued while these run wait for the next call.
    m_hasWaitingCommands = false;
    // The queue is moved out first, so a command that enqueues another cannot disturb this loop.
    // The flag is cleared before that, so the new command is reported to the world again.
    for (const auto& command : std::exchange(m_commands, {})) {
        // A command may destroy the actor; the rest of the batch is then dropped.
        if (IsDestroyed()) return;
        gEngine->GetNetworkShim()->RunCommand(*this, *command);
    }
}

// --- Level state -----------------------------------------------------------------------------------------------------

void Actor::SaveState(BinaryWriter& writer) {
    Entity::SaveState(writer);
    // Collected in a block of its own and written as one string, so that RestoreState can take it
    // from the reader whole and parse it later. Both must keep the same field order.
    BinaryWriter block;
    block.WriteUInt32(static_cast<uint32_t>(GetVisibility()));
    block.WriteBool(IsEnabled());
    block.WriteVec3(m_scale);
    block.WriteUInt32(m_numUpdates);
    block.WriteBool(m_meshInstance != nullptr);
    if (m_meshInstance) m_meshInstance->SaveState(block);
    const auto data = block.GetData();
    writer.WriteString(std::string(reinterpret_cast<const char*>(data.data()), data.size()));
}

void Actor::RestoreState(BinaryReader& reader, Restoration restoration) {
    Entity::RestoreState(reader, restoration);
    // Called twice: the first pass only stores the block, the second applies it.
    if (restoration == kBeforeLoad) {
        reader.ReadString(m_restoredState);
        return;
    }
    const std::string state = std::exchange(m_restoredState, {});
    if (state.empty()) return;
    BinaryReader block(state.data(), state.size());
    const uint32_t visibility = block.ReadUInt32();
    const bool isEnabled = block.ReadBool();
    const Vec3 scale = block.ReadVec3();
    const uint32_t numUpdates = block.ReadUInt32();
    const bool hasLook = block.ReadBool();
    // Checked before anything is applied, so a block cut short in these fields changes nothing
    // here.
    if (block.HasFailed()) return;
    // A number that matches no known value leaves the visibility alone.
    for (const Visibility known : {Visibility::Invisible, Visibility::Hidden, Visibility::Visible})
        if (static_cast<uint32_t>(known) == visibility) SetVisibility(known);
    SetEnabled(isEnabled);
    SetScale(scale);
    m_numUpdates = numUpdates;
    if (hasLook) GetMeshInstance()->RestoreState(block);
}

}  // namespace GAME
