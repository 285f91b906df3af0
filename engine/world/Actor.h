#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/navigation/CrowdAgent.h"
#include "engine/physics/IPhysics2.h"
#include "engine/world/Entity.h"

namespace GAME {

class ActorConfigCommand;
class GraphicsAnim;
class GraphicsMesh;
class GraphicsMeshInstance;
class SkeletalPose;

// An entity with a mesh, attach points, animations, a size, commands and a physics body.
class Actor : public Entity, public IPhysics2, public CROWD::ICrowdAgent {
    GAME_CLASS(Actor)

public:
    Actor();
    ~Actor() override;

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void OnMoveInLevel(Level*) override;
    void OnRemoveFromLevel(Level*) override;
    void OnDestroy() override;
    Vec3 GetCenterOfMass() const override;  // half its height up
    const PhysicsMeshBase* GetPhysicsMesh() const override;
    void UpdateBoundingBox() override;
    bool OccludesPathing() const override { return true; }
    unsigned GetNumHitBoxes() const override;
    OBBox GetHitBox(int index) const override;
    bool CheckLOS(const Ray& regionRay, float distance) const override;
    void GetIntersection(const Ray& regionRay, Intersection&, PhysicsSurface, bool) const override;
    void InitialUpdate() override;
    bool IsStatic() const override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;  // reads before Load, applies after it
    float GetRadius() const override { return m_radius; }
    bool GetIsPartOfLevel() const override { return m_isPartOfLevel; }

    virtual void SetParentLevel(unsigned level);  // its creator's level; destructibles use it as their loot level
    virtual void SetScale(float);
    virtual void SetScale(const Vec3&);  // radius, height and boxes follow; 0 and NaN are ignored
    virtual void CreatePathObstacles();  // one for each hit box; removes its old ones first
    virtual void RemovePathObstacles();
    virtual std::wstring GetGameDescription(bool noColour, bool highlight) const;
    virtual void SendCameraShakeEvent(int durationMs, float amplitude);
    virtual void Detach(Entity* child);       // the child lives on and belongs to the caller; harmless if not attached
    virtual void FastUpdate(int elapsedMs);   // cheap update of carried things
    virtual void TweakPose(SkeletalPose&) {}  // after animations set the pose, before the mesh uses it

    void LoadLite(const LoadTable&, bool enabled);  // without a mesh

    // Size
    float GetHeight() const { return m_height; }
    void SetRadius(float);
    void SetHeight(float);
    const Vec3& GetHalfExtents() const { return m_halfExtents; }  // along its own axes
    float GetBaseScale() const { return m_baseScale; }            // the record's
    float GetCurrentScale() const { return m_scale.x; }
    const Vec3& GetScale() const { return m_scale; }

    // Attach points
    bool HasAttachPoint(const Name&) const;
    WorldCoords GetAttachedCoords(const Name&) const;  // a missing point: the actor's own coordinates
    // In the region that contains the point, if any.
    WorldCoords GetAttachedCoordsInRegion(const Name&, bool = false) const;

    // Commands run in order, at the latest before the next update, and never inside these calls.
    void Enqueue(ActorConfigCommand*);       // takes ownership
    void LocalEnqueue(ActorConfigCommand*);  // as Enqueue, but never sent

    const std::string& GetDescriptionTag() const { return m_descriptionTag; }  // empty for players
    unsigned GetParentLevel() const { return m_parentLevel; }
    void SetPartOfLevel(bool isPart) { m_isPartOfLevel = isPart; }
    unsigned GetNumUpdates() const { return m_numUpdates; }  // below 30: just spawned
    void SetNumUpdates(unsigned count) { m_numUpdates = count; }
    void SetCrowdGroup(int group) { m_crowdGroup = group; }  // -1 when dying or dead: others no longer avoid it
    int GetCrowdGroup() const { return m_crowdGroup; }

    // Physics body, from the record
    const OBBox& GetCollisionBox() const { return m_collisionBox; }
    int GetCollisionShape() const { return m_collisionShape; }  // 0 box, 1 sphere
    float GetPhysicsMass() const { return m_physicsMass; }
    float GetPhysicsFriction() const { return m_physicsFriction; }
    float GetPhysicsRestitution() const { return m_physicsRestitution; }
    bool PhysicsSetup(PhysicsSystem2*) override;
    void PhysicsSync(PhysicsSystem2*) override;
    void PhysicsUpdate(PhysicsSystem2*) override;
    void PhysicsCollision(const CollisionData&) override;

    // Animations
    bool PlayAnimation(int channel, GraphicsAnim*, bool loop, float speed, int blendMs);  // false: nothing to play
    void StopAnimation(int channel);                                                      // sends no event
    void PoseAtEnd(GraphicsAnim*);                         // jumps to the last frame, without playing or sending events
    void SetAnimationSpeedMultiplier(int channel, float);  // of the running animation; 0 freezes it
    float GetAnimationSpeedMultiplier(int channel) const;  // 1 when nothing plays
    GraphicsAnim* GetCurrentAnimation(int channel = 0) const;
    int GetRemainingAnimationTime(int channel = 0) const;  // ms, 0 when nothing plays

    // Appearance. Names are asset files; an unknown one leaves a usable actor.
    GraphicsMeshInstance* GetMeshInstance();  // never null, though its GetMesh() may be
    const GraphicsMeshInstance* FindMeshInstance() const { return m_meshInstance.get(); }  // null until it has one
    // Returns the previous instance.
    std::unique_ptr<GraphicsMeshInstance> SetMeshInstance(std::unique_ptr<GraphicsMeshInstance>);
    bool HasMesh() const { return GetMesh() != nullptr; }
    void SetMesh(const std::string& file);
    void RestoreMesh();                       // the record's own mesh again
    void SetBaseTexture(const std::string&);  // empty: the record's own
    void SetBumpTexture(const std::string&);
    void ForceDefaultMeshFile(const std::string&);  // before Load; used when the record names no mesh
    void SetTintColor(const Color&);                // (1, 1, 1, 1): none
    void SetCastsShadows(bool castsShadows) { m_castsShadows = castsShadows; }
    ABBox GetMeshBoundingBox() const;

    // Pose
    void GetPose(SkeletalPose&) const;
    void SetPose(const SkeletalPose&);                       // empty: rest pose
    bool GetFellFaceDown() const { return m_fellFaceDown; }  // how a ragdoll came to rest; false without one

    void AddToFootprint(Footprint&) const;  // adds the radius too

protected:
    // Called by the world every frame, and by a departing actor whose commands must not be lost.
    void RunWaitingCommands();

private:
    friend class World;

    void LoadAppearance(const LoadTable&);  // mesh, textures and shadows
    void LoadBody(const LoadTable&);
    const GraphicsMesh* GetMesh() const;  // null without one
    void UpdateSize();

    // Kept together, because every step of a walker reads them.
    std::vector<unsigned> m_pathObstacles;
    float m_radius = 1, m_height = 1;  // scaled, like the boxes
    Vec3 m_halfExtents;
    OBBox m_collisionBox;
    int m_crowdGroup = 0;

    std::vector<std::unique_ptr<ActorConfigCommand>> m_commands;
    std::string m_restoredState;  // read before Load, applied after it

    std::string m_descriptionTag;
    float m_ownRadius = 0, m_ownHeight = 0;  // before scaling; 0: those of the mesh
    float m_baseScale = 1;
    Vec3 m_scale{1, 1, 1};
    unsigned m_parentLevel = 0;
    bool m_isPartOfLevel = true;

    bool m_fellFaceDown = false;
    int m_collisionShape = 0;
    float m_physicsMass = 1, m_physicsFriction = 0.5f, m_physicsRestitution = 0.3f;

    mutable std::unique_ptr<GraphicsMeshInstance> m_meshInstance;
    bool m_castsShadows = true;
    std::string m_meshFile, m_defaultMeshFile, m_baseTexture, m_bumpTexture;
};

}  // namespace GAME
