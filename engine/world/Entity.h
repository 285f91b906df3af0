#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/geometry/WorldPosition.h"
#include "engine/objects/Name.h"
#include "engine/objects/Object.h"
#include "engine/objects/UniqueId.h"

namespace GAME {

class BinaryReader;
class BinaryWriter;
class Footprint;
class GraphicsSceneRenderer;
class Level;
class NetPacket;
class NetPacketInBuffer;
class NetPacketOutBuffer;
class PhysicsMeshBase;
struct CollisionData;
struct MinimapGameNugget;

enum class Visibility : uint32_t { Invisible = 0, Hidden = 2, Visible = 3 };  // the number travels in packets

// How much of an entity's path obstacle can disappear during play: none of it, parts, or all.
enum DynamicOccluderType { kOccluderStatic = 0, kOccluderPartly = 1, kOccluderWholly = 2 };

// Base of everything that can stand in the world. The object manager owns it; the world only refers to it.
//
// Life cycle: constructed, loaded, preloaded, added to the world, InitialUpdate in its first frame, then Update every
// frame. It may move, leave the world or destroy itself at any point, even inside its own update.
class Entity : public Object {
    GAME_CLASS(Entity)

public:
    enum Restoration { kBeforeLoad = 0, kAfterLoad = 1 };
    enum CollisionType { kCollideDefault = 0, kCollideItem = 1, kCollideProjectile = 2, kCollideProjectiles = 3 };

    Entity();
    ~Entity() override;

    // Operations marked (view) are called only by a host that draws.
    virtual bool PreLoad(bool wait);  // readies resources; overrides call the base first and return false if it does
    virtual void AppendDetailMapData(std::vector<MinimapGameNugget>& out);
    virtual void Read(BinaryReader&);  // data of the placement in the world file
    virtual void Write(BinaryWriter&);
    virtual void OnAddToWorld();
    virtual void OnAddToLevel(Level*);  // the coordinates are set already
    virtual void OnMoveInLevel(Level*);
    virtual void OnRemoveFromLevel(Level*);
    void OnDestroy() override;  // once, before the destructor, while other objects still resolve
    virtual void AddToScene(GraphicsSceneRenderer&, const Frustum*);  // (view)
    virtual Vec3 GetCenterOfMass() const;  // in its own frame; GetCoords().TransformPoint gives the world position
    virtual const PhysicsMeshBase* GetPhysicsMesh() const;
    virtual void UpdateBoundingBox();  // after a move or a change of size
    virtual bool OccludesPathing() const;
    virtual unsigned GetNumHitBoxes() const;
    virtual OBBox GetHitBox(int index) const;  // region space, current pose
    virtual DynamicOccluderType DynamicPathingOccluder() const;
    virtual void CollisionCallback(const CollisionData&);
    virtual bool CheckLOS(const Ray& regionRay, float distance) const;  // true: doesn't block sight
    virtual void GetIntersection(const Ray& regionRay, Intersection&, PhysicsSurface, bool) const;
    // For ids registered for forced updates, while their region isn't updated.
    virtual void ForcedUpdate(int elapsedMs);
    virtual void InitialUpdate();  // before the first update after each entry into the world
    // Both flags concern only how the child is drawn, and are ignored here.
    virtual void Attach(Entity* child, const Coords& offset, const Name& attachPoint, bool keepScale, bool upright);
    virtual bool IsStatic() const;
    virtual bool DeleteOnEnteringUnloadedLevel() const;
    virtual bool ShouldServerSpawn(int host) const;  // asked for every host
    virtual NetPacket* CreateSpawnNetPacket();       // the caller deletes it
    virtual void WriteReplicationData(NetPacketOutBuffer&) const;
    // Only stores; may be called twice before ApplyReplicationData.
    virtual void ReadReplicationData(NetPacketInBuffer&);
    virtual void ApplyReplicationData();   // after Load, before InitialUpdate
    virtual void UpdateReplicationData();  // replaces ApplyReplicationData when the object exists already
    // Called each time that a client has been sent the replication data, to send it what they have no room for. True:
    // the client then needs the data once more.
    virtual bool CompleteReplica(int host, bool isFirst) const;
    virtual bool ShouldSaveState() const;
    // The state of a level that is unloaded. RestoreState is called before and after Load with the same reader, which
    // goes on where the first call has stopped: a class reads each value in one of the two calls only, and a derived
    // class reads in the call in which its base reads last.
    virtual void SaveState(BinaryWriter&);
    virtual void RestoreState(BinaryReader&, Restoration);
    virtual float GetRadius() const;
    virtual Visibility GetVisibility() const;
    virtual void AnimationCallback(int channel, const Name& event);  // overrides call their base first
    virtual bool IncludeInMinimap() const;
    virtual bool GetIsPartOfLevel() const;
    virtual void SetVisibility(Visibility);
    virtual void SetVisibility(bool);
    virtual bool UseExistingObjectForRestore() const;
    virtual void BillboardPunctuation();        // (view) turns icons to the camera, through SetAttachOffset
    virtual void WriteSimulationInformation();  // only for statistics exports
    virtual CollisionType GetCollisionType() const;
    virtual float GetExtents() const;  // horizontal radius of the ground it occupies
    virtual bool GetShouldRenderAcrossPortals() const;
    virtual bool IsDescriptionVisible() const;
    virtual bool CanBePlacedInEditor() const;
    virtual void UpdateController(int elapsedMs);
    virtual void UpdateSelf(int elapsedMs);  // every frame; game code may call it too, and elapsedMs may be 0
    virtual void DebugRender();              // (view)

    // Position
    const WorldCoords& GetCoords() const { return m_parent ? FollowParent() : m_coords; }
    Region* GetRegion() const { return GetCoords().GetRegion(); }
    void SetCoords(const WorldCoords&);                               // in the world the same as World::SetCoords
    bool IsInWorld() const { return m_worldSlot != kNoSlot; }         // false if carried, attached or only created
    bool NeedsInitialUpdate() const { return m_needsInitialUpdate; }  // true until InitialUpdate has returned
    void RunInitialUpdate();  // runs a pending InitialUpdate now instead of at the first update
    const ABBox& GetRegionBoundingBox() const { return m_regionBoundingBox; }
    void SetRegionBoundingBox(const ABBox&, bool reindex = true);
    void Update(int elapsedMs);  // UpdateController, UpdateSelf, then the attached entities
    bool IsVisible() const;      // its parent has to be visible, too
    void SetEnabled(bool);       // disabled: placed and saved, but neither updated nor found
    bool IsEnabled() const { return m_isEnabled; }
    // Bits whose meaning the game defines. A query with a tag mask skips entities that have none of its bits.
    uint32_t GetQueryTags() const { return m_queryTags; }
    void SetQueryTags(uint32_t);

    // Attachments: the children move, update and hide with their parent, in the order in which they were attached.
    Entity* GetParent() const { return m_parent; }
    void RemoveFromParent();
    unsigned GetNumAttachedEntities() const { return static_cast<unsigned>(m_attached.size()); }
    Entity* GetAttachedEntity(unsigned index) const { return index < m_attached.size() ? m_attached[index] : nullptr; }
    void SetAttachOffset(const Coords&);
    void SetStationaryAttachment(bool isStationary) { m_isStationaryAttachment = isStationary; }
    bool IsStationaryAttachment() const { return m_isStationaryAttachment; }  // (view)

    // Identity, saving, replication
    bool HasUniqueID() const { return !m_uniqueId.IsZero(); }  // only placed objects have one
    const UniqueId& GetUniqueID() const { return m_uniqueId; }
    void SetUniqueID(const UniqueId&, bool = true);
    void SetOwner(unsigned objectId) { m_owner = objectId; }
    unsigned GetOwner() const { return m_owner; }
    void SetSaveState(bool save) { m_savesState = save; }
    void SetShouldServerSpawn(bool spawn) { m_serverSpawns = spawn; }
    bool WasRestored() const { return m_wasRestored; }
    void MarkRestored() { m_wasRestored = true; }  // called before Load by the code that restores the entity

    // Motion and obstacle
    void SetMotion(const Vec3&);  // of a simulated entity also the velocity of its first body
    Vec3 GetMotion() const { return m_motion; }
    void SetGravityEnabled(bool enabled) { m_isGravityEnabled = enabled; }
    bool IsGravityEnabled() const { return m_isGravityEnabled; }
    static constexpr int kThrownSimulation = 2, kRagdollSimulation = 3;
    void SetPhysicsSimulation(int mode);  // 0 none, 2 thrown, 3 ragdoll; takes effect at the next physics step
    int GetPhysicsSimulation() const { return m_physicsSimulation; }
    bool PhysicsIsSimulated() const;  // false once at rest
    void SetDynamicObstacle(bool);    // blocks paths while it is in a level
    bool IsDynamicObstacle() const { return m_isDynamicObstacle; }

    // Icon overhead and description
    void SetDescriptionVisible(bool visible) { m_isDescriptionVisible = visible; }
    // Replaces the previous one; a missing record attaches nothing.
    void AttachPunctuation(const std::string& effectRecord);
    Entity* GetPunctuation() const;
    void RemovePunctuation();

    void AddToFootprint(Footprint&) const;  // adds the members that others read: id, class and position

protected:
    // The memory that the entity's update reads beyond its first members; the world prefetches it a few entities ahead.
    // The entity owns the footprint.
    void SetFootprint(const Footprint* footprint) { m_footprint = footprint; }

private:
    friend class World;
    friend class WorldIndex;
    friend class Region;
    friend class LevelState;
    friend class Actor;
    friend class Crowd;

    static constexpr uint32_t kNoSlot = ~0u;
    // How many bytes of an entity to prefetch for a query result, for an update and for a move.
    static constexpr size_t kSizeForLook = 96, kSizeForTurn = 176, kSizeForMove = 512;

    // The cells of the world index that the entity occupies; none while it isn't indexed.
    struct CellRange {
        int minX = 0, minZ = 0, maxX = -1, maxZ = -1;
        bool operator==(const CellRange&) const = default;
        bool IsEmpty() const { return maxX < minX; }
    };

    void TakeTurn(int elapsedMs);  // Update, after InitialUpdate when that is due
    void UpdateAttached(int elapsedMs);
    const WorldCoords& FollowParent() const;  // recomputes the coordinates of an attached entity
    void PlaceAt(const WorldCoords&);
    void Unlink();
    void PlaceObstacle();  // moves its dynamic obstacle, if any, to its current position
    void RemoveObstacle();

    Entity* m_parent = nullptr;
    uint32_t m_worldSlot = kNoSlot;
    mutable WorldCoords m_coords;

    // The members read in every frame are kept together: thousands of entities are idle.
    Level* m_level = nullptr;  // the level it was added to
    const Footprint* m_footprint = nullptr;
    std::vector<Entity*> m_attached;
    unsigned m_numUpdates = 0;
    bool m_isEnabled = true;
    bool m_needsInitialUpdate = true;
    bool m_hasWaitingCommands = false;

    bool m_isIndexed = false;  // the index has its current position and size
    bool m_isPreLoaded = false;
    bool m_savesState = false;
    bool m_serverSpawns = false;
    bool m_wasRestored = false;
    bool m_isGravityEnabled = true;
    bool m_isDynamicObstacle = false;
    bool m_isDescriptionVisible = true;
    bool m_isStationaryAttachment = false;
    Visibility m_visibility = Visibility::Visible;

    ABBox m_regionBoundingBox;
    CellRange m_cells;
    uint32_t m_queryTags = 0;
    int m_walker = -1;        // index in the crowd; -1: not a walker
    unsigned m_obstacle = 0;  // obstacle id in the NavManager
    Vec3 m_motion;
    int m_physicsSimulation = 0;

    Region* m_privateRegion = nullptr;  // an entity never leaves its private region
    Coords m_attachOffset;
    Name m_attachPoint;

    UniqueId m_uniqueId;
    unsigned m_owner = 0;
    unsigned m_punctuation = 0;
};

}  // namespace GAME
