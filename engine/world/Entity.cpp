/*
 * Supplies default behaviour for objects in the world: overridable hooks do nothing or give a
 * neutral answer, while updating, placing, attaching and identification share the logic here.
 * While an entity is in the world, SetCoords goes through World, and changes to its box, tags or
 * enabled state reindex it. Once attached, it leaves the world, is updated by its parent and has
 * its coordinates recomputed from the parent at each GetCoords. Attach and Unlink keep m_parent
 * and the parent's m_attached in step, which updates and destruction rely on.
 */
#include "engine/world/Entity.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Footprint.h"
#include "engine/network/EnginePackets.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/world/Actor.h"
#include "engine/world/UniqueIdMap.h"
#include "engine/world/World.h"

namespace GAME {

REGISTER_CLASS(Entity, Object)

Entity::Entity() = default;

// Unlink is called here rather than RemoveFromParent, so that no Detach override of the parent
// runs for a half-destroyed child.
Entity::~Entity() {
    if (IsInWorld()) gEngine->GetWorld()->RemoveEntity(this);
    if (m_physicsSimulation != 0 && PhysicsEngine::Get()) PhysicsEngine::Get()->Forget(*this);
    Unlink();
    // The list is emptied and m_parent cleared before a child is destroyed. Otherwise the child's
    // own RemoveFromParent would follow m_parent back into this dying entity and edit the list
    // during the loop.
    for (Entity* child : std::exchange(m_attached, {})) {
        child->m_parent = nullptr;
        ObjectManager::DestroyObject(child);
    }
}

// --- Life cycle ------------------------------------------------------------------------------------------------------

bool Entity::PreLoad(bool) {
    m_isPreLoaded = true;
    return true;
}

void Entity::Read(BinaryReader&) {}
void Entity::Write(BinaryWriter&) {}
void Entity::OnAddToWorld() {}
void Entity::OnAddToLevel(Level*) {}
void Entity::OnMoveInLevel(Level*) {}
void Entity::OnRemoveFromLevel(Level*) {}

void Entity::OnDestroy() {
    if (IsInWorld()) gEngine->GetWorld()->RemoveEntity(this);
    RemoveFromParent();
    if (HasUniqueID()) UniqueIdMap::Get()->Remove(m_uniqueId, this);
    Object::OnDestroy();
}

void Entity::InitialUpdate() {}
void Entity::UpdateController(int) {}
void Entity::UpdateSelf(int) {}
void Entity::ForcedUpdate(int elapsedMs) { Update(elapsedMs); }

void Entity::RunInitialUpdate() {
    if (!m_needsInitialUpdate) return;
    InitialUpdate();
    // Cleared only after InitialUpdate has returned, so InitialUpdate must not call
    // RunInitialUpdate itself: the flag would still be set and the call would recurse.
    m_needsInitialUpdate = false;
}

void Entity::TakeTurn(int elapsedMs) {
    if (m_needsInitialUpdate) {
        RunInitialUpdate();
        if (IsDestroyed()) return;
    }
    Update(elapsedMs);
}

void Entity::Update(int elapsedMs) {
    UpdateController(elapsedMs);
    // A controller may destroy its entity. UpdateSelf is then skipped, and so are the count and
    // the children.
    if (IsDestroyed()) return;
    UpdateSelf(elapsedMs);
    ++m_numUpdates;
    if (!m_attached.empty()) UpdateAttached(elapsedMs);
}

void Entity::AddToFootprint(Footprint& footprint) const {
    footprint.Add(ObjectManager::GetTableEntry(GetObjectId()), 1);
    footprint.Add(this, kSizeForLook);
}

void Entity::UpdateAttached(int elapsedMs) {
    // Children may be attached, detached or destroyed during the loop, so they are copied first. One list serves all
    // nesting levels.
    static thread_local std::vector<Entity*> due;
    // The shared list works as a stack. A parent with three children uses slots 0 to 2; if the
    // first child has two of its own, the nested call uses slots 3 and 4 and then shrinks the list
    // back to 3. Slots are read by index because a nested insert may reallocate the list.
    const size_t first = due.size(), end = first + m_attached.size();
    due.insert(due.end(), m_attached.begin(), m_attached.end());
    // A child that an earlier sibling detached or moved to another parent fails the m_parent test
    // and is skipped. One attached during the loop isn't in the copy and waits for the next
    // update.
    for (size_t i = first; i < end && !IsDestroyed(); ++i)
        if (Entity* child = due[i]; child->m_parent == this && child->m_isEnabled) child->TakeTurn(elapsedMs);
    due.resize(first);
}

// --- What a host that draws or an editor asks for --------------------------------------------------------------------

void Entity::AppendDetailMapData(std::vector<MinimapGameNugget>&) {}
void Entity::AnimationCallback(int, const Name&) {}
void Entity::AddToScene(GraphicsSceneRenderer&, const Frustum*) {}
void Entity::BillboardPunctuation() {}
void Entity::WriteSimulationInformation() {}
void Entity::DebugRender() {}
bool Entity::IncludeInMinimap() const { return false; }
bool Entity::GetShouldRenderAcrossPortals() const { return false; }
bool Entity::CanBePlacedInEditor() const { return true; }
bool Entity::IsDescriptionVisible() const { return m_isDescriptionVisible; }

// --- Shape -----------------------------------------------------------------------------------------------------------

Vec3 Entity::GetCenterOfMass() const { return {}; }
const PhysicsMeshBase* Entity::GetPhysicsMesh() const { return nullptr; }
bool Entity::OccludesPathing() const { return false; }
unsigned Entity::GetNumHitBoxes() const { return 0; }
OBBox Entity::GetHitBox(int) const { return {GetCoords().GetRegionCoords(), {}}; }
DynamicOccluderType Entity::DynamicPathingOccluder() const { return kOccluderStatic; }
void Entity::CollisionCallback(const CollisionData&) {}
bool Entity::CheckLOS(const Ray&, float) const { return true; }
void Entity::GetIntersection(const Ray&, Intersection& out, PhysicsSurface, bool) const { out = {}; }
bool Entity::IsStatic() const { return false; }
bool Entity::GetIsPartOfLevel() const { return false; }
Entity::CollisionType Entity::GetCollisionType() const { return kCollideDefault; }
float Entity::GetRadius() const { return 0; }
float Entity::GetExtents() const { return GetRadius(); }

void Entity::UpdateBoundingBox() {
    const float radius = GetRadius();
    // The box is a cube around the position: radius 2 at x = 10 spans 8 to 12. With the default
    // radius of 0 it shrinks to a point.
    SetRegionBoundingBox({GetCoords().GetRegionPosition(), {radius, radius, radius}});
}

void Entity::SetRegionBoundingBox(const ABBox& box, bool reindex) {
    m_regionBoundingBox = box;
    if (reindex && IsInWorld()) gEngine->GetWorld()->Reindex(*this);
}

// --- Position --------------------------------------------------------------------------------------------------------

const WorldCoords& Entity::FollowParent() const {
    // Needs a parent. The attach point counts only if it is named and the parent is an Actor;
    // otherwise the offset starts at the parent's own coordinates. A chain of parents is resolved
    // recursively, because the parent's GetCoords follows its own parent first.
    const Actor* actor = DynamicCast<Actor>(m_parent);
    const WorldCoords& base =
        actor && !m_attachPoint.IsEmpty() ? actor->GetAttachedCoords(m_attachPoint) : m_parent->GetCoords();
    return m_coords = base * m_attachOffset;
}

// For an attached entity this has no lasting effect, since the next GetCoords overwrites m_coords
// from the parent. Use SetAttachOffset to move a child.
void Entity::SetCoords(const WorldCoords& coords) {
    if (IsInWorld())
        gEngine->GetWorld()->SetCoords(this, coords);
    else
        PlaceAt(coords);
}

void Entity::PlaceAt(const WorldCoords& coords) {
    // With a private region, only the position and axes within the region are taken over; the
    // region in the argument is ignored.
    m_coords = m_privateRegion ? WorldCoords(m_privateRegion, coords.GetRegionCoords()) : coords;
    UpdateBoundingBox();
}

void Entity::SetEnabled(bool enabled) {
    if (m_isEnabled == enabled) return;
    m_isEnabled = enabled;
    if (IsInWorld()) gEngine->GetWorld()->Reindex(*this);
}

void Entity::SetQueryTags(uint32_t tags) {
    // The exchange stores the new tags before Reindex runs, and unchanged tags cost no reindexing.
    if (std::exchange(m_queryTags, tags) != tags && IsInWorld()) gEngine->GetWorld()->Reindex(*this);
}

// --- Visibility ------------------------------------------------------------------------------------------------------

Visibility Entity::GetVisibility() const { return m_visibility; }
void Entity::SetVisibility(Visibility visibility) { m_visibility = visibility; }
// False gives Invisible, not Hidden. The call goes through the virtual overload, so a class that
// overrides that one sees both forms.
void Entity::SetVisibility(bool visible) { SetVisibility(visible ? Visibility::Visible : Visibility::Invisible); }
bool Entity::IsVisible() const {
    return GetVisibility() == Visibility::Visible && (!m_parent || m_parent->IsVisible());
}

// --- Attachments -----------------------------------------------------------------------------------------------------

void Entity::Attach(Entity* child, const Coords& offset, const Name& attachPoint, bool, bool) {
    if (!child || child->IsDestroyed()) return;
    // The walk starts at this entity, so it refuses attaching to itself as well as to a
    // descendant. If A carries B, B can't attach A: such a cycle would make FollowParent recurse
    // without end.
    for (const Entity* ancestor = this; ancestor; ancestor = ancestor->m_parent)
        if (ancestor == child) return;

    // Must come before m_parent is overwritten, or the old parent would keep the child in its
    // list. Attaching again to the same parent therefore moves the child to the end of the update
    // order.
    child->RemoveFromParent();
    if (child->IsInWorld()) gEngine->GetWorld()->RemoveEntity(child);
    if (child->m_privateRegion) child->m_privateRegion->RemoveEntity(child);
    child->m_parent = this;
    child->m_attachOffset = offset;
    child->m_attachPoint = attachPoint;
    m_attached.push_back(child);
}

void Entity::RemoveFromParent() {
    // Actor::Detach is virtual, and some actors do more work in it.
    if (Actor* actor = DynamicCast<Actor>(m_parent)) actor->Detach(this);
    // Covers parents that aren't actors, and does nothing if Detach has already cleared m_parent.
    Unlink();
}

void Entity::Unlink() {
    if (!m_parent) return;
    GetCoords();  // refreshes the coordinates, so that the entity stays where it is
    std::erase(m_parent->m_attached, this);
    m_parent = nullptr;
}

void Entity::SetAttachOffset(const Coords& offset) { m_attachOffset = offset; }

void Entity::AttachPunctuation(const std::string& effectRecord) {
    Entity* icon = ObjectManager::CreateObjectFromFile<Entity>(effectRecord);
    if (!icon) return;
    // The old icon goes only once the new one exists, so a missing record leaves it in place. The
    // new id is stored afterwards, because RemovePunctuation resets m_punctuation to 0.
    RemovePunctuation();
    m_punctuation = icon->GetObjectId();
    Coords overhead;
    if (const Actor* actor = DynamicCast<Actor>(this)) overhead.origin.y = actor->GetHeight();
    Attach(icon, overhead, Name::noName, /*keepScale=*/false, /*upright=*/true);
}

Entity* Entity::GetPunctuation() const { return ObjectManager::GetObject<Entity>(m_punctuation); }
void Entity::RemovePunctuation() { ObjectManager::DestroyObject(std::exchange(m_punctuation, 0)); }

// --- Identity, saving, replication -----------------------------------------------------------------------------------

void Entity::SetUniqueID(const UniqueId& id, bool) {
    if (id == m_uniqueId) return;
    // The map entry has to be removed under the old id, before m_uniqueId changes. A zero id only
    // unregisters the entity.
    if (HasUniqueID()) UniqueIdMap::Get()->Remove(m_uniqueId, this);
    m_uniqueId = id;
    if (HasUniqueID()) UniqueIdMap::Get()->Add(m_uniqueId, this);
}

bool Entity::DeleteOnEnteringUnloadedLevel() const { return false; }
bool Entity::UseExistingObjectForRestore() const { return false; }
bool Entity::ShouldSaveState() const { return m_savesState; }
void Entity::SaveState(BinaryWriter&) {}
void Entity::RestoreState(BinaryReader&, Restoration) {}
bool Entity::ShouldServerSpawn(int) const { return m_serverSpawns; }
NetPacket* Entity::CreateSpawnNetPacket() { return new SpawnEntityPacket(GetObjectId()); }
void Entity::WriteReplicationData(NetPacketOutBuffer&) const {}
void Entity::ReadReplicationData(NetPacketInBuffer&) {}
void Entity::ApplyReplicationData() {}
void Entity::UpdateReplicationData() {}
bool Entity::CompleteReplica(int, bool) const { return false; }

}  // namespace GAME
