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

// What may stop blocking a path that the game plans: nothing of it, parts, or all.
enum DynamicOccluderType { kOccluderStatic = 0, kOccluderPartly = 1, kOccluderWholly = 2 };

// Base of everything that can stand in the world. The object manager owns it; the world only knows it.
//
// Its life: constructed, loaded, preloaded, added to the world, InitialUpdate at its first turn, then Update every
// frame. It may move, leave the world or destroy itself at any point, also inside its own update.
class Entity : public Object {
    GAME_CLASS(Entity)

public:
    enum Restoration { kBeforeLoad = 0, kAfterLoad = 1 };
    enum CollisionType { kCollideDefault = 0, kCollideItem = 1, kCollideProjectile = 2, kCollideProjectiles = 3 };

    Entity();
    ~Entity() override;

    // Operations marked (view) are called only by a host that draws.
    virtual bool PreLoad(bool wait);  // makes resources ready; overrides call the base first and pass a false on
    virtual void AppendDetailMapData(std::vector<MinimapGameNugget>& out);
    virtual void Read(BinaryReader&);  // data of the placement in the world file
    virtual void Write(BinaryWriter&);
    virtual void OnAddToWorld();
    virtual void OnAddToLevel(Level*);  // the coordinates are set already
    virtual void OnMoveInLevel(Level*);
    virtual void OnRemoveFromLevel(Level*);
    void OnDestroy() override;  // once, before the destructor, while other objects still resolve
    virtual void AddToScene(GraphicsSceneRenderer&, const Frustum*);  // (view)
    virtual Vec3 GetCenterOfMass() const;  // in its own frame; GetCoords().TransformPoint makes it a place
    virtual const PhysicsMeshBase* GetPhysicsMesh() const;
    virtual void UpdateBoundingBox();  // after a move or a change of size
    virtual bool OccludesPathing() const;
    virtual unsigned GetNumHitBoxes() const;
    virtual OBBox GetHitBox(int index) const;  // region space, current pose
    virtual DynamicOccluderType DynamicPathingOccluder() const;
    virtual void CollisionCallback(const CollisionData&);
    virtual bool CheckLOS(const Ray& regionRay, float distance) const;  // true: doesn't block sight
    virtual void GetIntersection(const Ray& regionRay, Intersection&, PhysicsSurface, bool) const;
    virtual void ForcedUpdate(int elapsedMs);  // for ids registered for forced updates whose region rests
    virtual void InitialUpdate();              // first turn after entering the world; again after entering anew
    virtual void Attach(Entity* child, const Coords& offset, const Name& attachPoint, bool keepScale, bool upright);
    virtual bool IsStatic() const;
    virtual bool DeleteOnEnteringUnloadedLevel() const;
    virtual bool ShouldServerSpawn(int host) const;  // asked for every host
    virtual NetPacket* CreateSpawnNetPacket();       // the caller deletes it
    virtual void WriteReplicationData(NetPacketOutBuffer&) const;
    virtual void ReadReplicationData(NetPacketInBuffer&);  // only stores; may come twice before Apply
    virtual void ApplyReplicationData();                   // after Load, before InitialUpdate
    virtual void UpdateReplicationData();                  // instead of Apply when the object exists already
    virtual bool ShouldSaveState() const;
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
    virtual float GetExtents() const;  // horizontal radius of the ground it takes
    virtual bool GetShouldRenderAcrossPortals() const;
    virtual bool IsDescriptionVisible() const;
    virtual bool CanBePlacedInEditor() const;
    virtual void UpdateController(int elapsedMs);
    virtual void UpdateSelf(int elapsedMs);  // every frame; may get 0, also from game code
    virtual void DebugRender();              // (view)

    // Place
    const WorldCoords& GetCoords() const { return m_parent ? FollowParent() : m_coords; }
    Region* GetRegion() const { return GetCoords().GetRegion(); }
    void SetCoords(const WorldCoords&);                        // in the world the same as World::SetCoords
    bool IsInWorld() const { return m_worldSlot != kNoSlot; }  // false for carried, attached and merely created ones
    bool NeedsInitialUpdate() const { return m_needsInitialUpdate; }  // true until InitialUpdate has returned
    void RunInitialUpdate();                                          // if it is due; else its first turn does it
    const ABBox& GetRegionBoundingBox() const { return m_regionBoundingBox; }
    void SetRegionBoundingBox(const ABBox&, bool reindex = true);
    void Update(int elapsedMs);  // UpdateController, UpdateSelf, then the attached ones
    bool IsVisible() const;      // its parent has to be visible, too
    void SetEnabled(bool);       // disabled: placed and saved, but neither updated nor found
    bool IsEnabled() const { return m_isEnabled; }
    // Bits whose meaning is the game's. A query that names some passes over all entities that have none of them.
    uint32_t GetQueryTags() const { return m_queryTags; }
    void SetQueryTags(uint32_t);

    // Attachments: the children move, update and hide with their parent, in the order in which they were attached.
    Entity* GetParent() const { return m_parent; }
    void RemoveFromParent();
    unsigned GetNumAttachedEntities() const { return static_cast<unsigned>(m_attached.size()); }
    Entity* GetAttachedEntity(unsigned index) const { return index < m_attached.size() ? m_attached[index] : nullptr; }
    void SetAttachOffset(const Coords&);
    void SetStationaryAttachment(bool);

    // Identity, saving, replication
    bool HasUniqueID() const { return !m_uniqueId.IsZero(); }  // only placed objects have one
    const UniqueId& GetUniqueID() const { return m_uniqueId; }
    void SetUniqueID(const UniqueId&, bool = true);
    void SetOwner(unsigned objectId) { m_owner = objectId; }
    unsigned GetOwner() const { return m_owner; }
    void SetSaveState(bool save) { m_savesState = save; }
    void SetShouldServerSpawn(bool spawn) { m_serverSpawns = spawn; }
    bool WasRestored() const { return m_wasRestored; }
    void MarkRestored() { m_wasRestored = true; }  // by whoever restores it, before Load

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

    // Icon overhead and description
    void SetDescriptionVisible(bool visible) { m_isDescriptionVisible = visible; }
    void AttachPunctuation(const std::string& effectRecord);  // replaces the one before; a missing record: nothing
    Entity* GetPunctuation() const;
    void RemovePunctuation();

    void AddToFootprint(Footprint&) const;  // what others look at: its id, its class and its place

protected:
    // What its turn looks at beyond its first members; the world asks for that some turns ahead. The entity owns it.
    void SetFootprint(const Footprint* footprint) { m_footprint = footprint; }

private:
    friend class World;
    friend class WorldIndex;
    friend class Region;
    friend class LevelState;
    friend class Actor;
    friend class Crowd;

    static constexpr uint32_t kNoSlot = ~0u;
    // How much of its memory is needed by whoever finds it, by its turn and by a move.
    static constexpr size_t kSizeForLook = 96, kSizeForTurn = 176, kSizeForMove = 512;

    // The cells of the world's index in which it stands; none while it can't be found.
    struct CellRange {
        int minX = 0, minZ = 0, maxX = -1, maxZ = -1;
        bool operator==(const CellRange&) const = default;
        bool IsEmpty() const { return maxX < minX; }
    };

    void TakeTurn(int elapsedMs);  // Update, after InitialUpdate when that is due
    void UpdateAttached(int elapsedMs);
    const WorldCoords& FollowParent() const;  // the coordinates of an attached entity, worked out anew
    void PlaceAt(const WorldCoords&);
    void Unlink();
    void PlaceObstacle();  // where it stands now, if it is one
    void RemoveObstacle();

    Entity* m_parent = nullptr;
    uint32_t m_worldSlot = kNoSlot;
    mutable WorldCoords m_coords;

    // What every frame looks at lies together: thousands of entities have nothing to do.
    Level* m_level = nullptr;  // the one it was added to
    const Footprint* m_footprint = nullptr;
    std::vector<Entity*> m_attached;
    unsigned m_numUpdates = 0;
    bool m_isEnabled = true;
    bool m_needsInitialUpdate = true;
    bool m_hasWaitingCommands = false;

    bool m_isIndexed = false;  // with its present place and size
    bool m_isPreLoaded = false;
    bool m_savesState = false;
    bool m_serverSpawns = false;
    bool m_wasRestored = false;
    bool m_isGravityEnabled = true;
    bool m_isDynamicObstacle = false;
    bool m_isDescriptionVisible = true;
    bool m_keepsScale = false;
    bool m_isUpright = false;
    bool m_isStationary = false;
    Visibility m_visibility = Visibility::Visible;

    ABBox m_regionBoundingBox;
    CellRange m_cells;
    uint32_t m_queryTags = 0;
    int m_walker = -1;        // its place in the crowd; -1: it isn't one of them
    unsigned m_obstacle = 0;  // of the navigation
    Vec3 m_motion;
    int m_physicsSimulation = 0;

    Region* m_privateRegion = nullptr;  // it never leaves this one
    Coords m_attachOffset;
    Name m_attachPoint;

    UniqueId m_uniqueId;
    unsigned m_owner = 0;
    unsigned m_punctuation = 0;
};

}  // namespace GAME
