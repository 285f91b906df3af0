#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/world/Region.h"

namespace GAME {

class Actor;
class DecalType;
class FOWManager;
class WorldIndex;

struct WorldIntersection : Intersection {
    Region* region = nullptr;
    Entity* entity = nullptr;  // null: ground or wall
};

// What GetIntersection tests against.
enum IntersectionMask { kHitGround = 1, kHitWalls = 2, kHitStaticEntities = 4 };  // ground includes water

// The regions and the entities in them. Created empty with the engine. It never owns an entity's memory: the object
// manager does.
class World {
public:
    World();
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    // Contents
    bool Load(const std::string& worldFile);               // regions without their levels; false: it can't be read
    void Unload();                                         // destroys the entities in it
    const std::string& GetName() const { return m_name; }  // as given to Load
    Region* AddRegion(const RegionInfo&);                  // null when the id is taken or the region has no size
    void AddQuestFile(const std::string& file) { m_questFiles.push_back(file); }
    int GetNumQuestFiles() const { return static_cast<int>(m_questFiles.size()); }
    const std::string& GetQuestFile(int index) const;  // spelled as in the file
    void AddPlayerSpawnPoint(const WorldCoords& coords) { m_playerSpawnPoints.push_back(coords); }
    // The index wraps; the result has no region if there are no spawn points.
    WorldCoords GetPlayerSpawnPoint(int index) const;
    Region* GetRegionById(unsigned id) const;
    // In world space. Of several regions it is the one whose ground is nearest.
    Region* GetRegionContainingPoint(double x, double y, double z) const;
    const std::map<unsigned, std::unique_ptr<Region>>& GetRegions() const { return m_regions; }
    void GetRegionsInFrustum(std::vector<Region*>& out, const Frustum&, Region* start, bool onlyLoaded) const;
    std::vector<Region*> GetRegionsAround(const Region*) const;  // itself and those that touch it, by id
    bool LoadLevel(Region*);
    void LoadLevelsAround(Region*);  // the region and those that touch it
    void UnloadLevel(Region*);       // a server keeps a level that a client has loaded
    void ResetLevel(Region*);        // unloads the level anyway, and discards its saved state
    const std::vector<Region*>& GetLoadedRegions() const { return m_loadedRegions; }  // those with a level, by id

    // Adding, moving and removing are allowed at any point of the frame, even from the entity's own update. A position
    // without a region, or with a component that isn't finite, is refused.
    bool AddEntity(Entity*, const WorldCoords&, bool preload);  // false: invalid position, the entity is untouched
    bool AddEntity(Entity*, const WorldVec3&, bool preload);    // upright
    void RemoveEntity(Entity*);                                 // doesn't destroy it; harmless if it isn't in the world
    void SetCoords(Entity*, const WorldCoords&);                // across regions, too
    void PrefetchNeighbours(const Entity&) const;               // for a move that comes soon

    // Queries append their results. An entity is in a shape when its bounding box touches it; hidden ones count,
    // attached ones and those in private regions don't. Spheres and frustums give ascending object ids, cones and rays
    // the nearest first. `flag` and `listType` are ignored.
    void GetEntitiesInSphere(std::vector<Entity*>& out, Region*, const Sphere&, bool flag = true,
                             int listType = 2) const;
    void GetTaggedEntitiesInSphere(std::vector<Entity*>& out, Region*, const Sphere&, uint32_t anyOfTags) const;
    void GetEntitiesInCone(std::vector<Entity*>& out, const WorldVec3& apex, const Vec3& direction, float fullAngle,
                           float distance) const;
    void GetEntitiesAroundRay(std::vector<Entity*>& out, const WorldRay&, float length, float radius) const;
    void GetEntitiesInFrustum(std::vector<Entity*>& out, const WorldFrustum&) const;
    void GetAllIntersections(std::vector<WorldIntersection>& out, const WorldRay&, float length,
                             bool nearestFirst) const;
    WorldIntersection GetIntersection(const WorldRay&, int mask) const;  // the nearest; see IntersectionMask
    bool CheckLOS(const WorldRay&, float distance) const;                // true: sight is free
    float GetFloorHeight(const WorldVec3&) const;                        // region space, infinite when there is none
    WorldVec3 Resolve(const WorldVec3&) const;  // the same point in the region that contains it; no region if none does
    // Infinite if either position has no region.
    static float GetDistance(const WorldVec3& a, const WorldVec3& b) { return (b - a).Length(); }
    static float GetDistanceSquared(const WorldVec3& a, const WorldVec3& b) { return (b - a).LengthSquared(); }
    static Vec3 GetDirection(const WorldVec3& from, const WorldVec3& to);  // unit vector or zero

    // Marks on ground, grass and water. They only produce cues.
    void CreatePointDisturbance(const WorldVec3& position, float size, float strength, bool flag, int splashType);
    void CreateLineDisturbance(const WorldVec3& left, const WorldVec3& right, float strength, int splashType);
    void PlaceDecalOnGround(DecalType*, const WorldCoords&);  // null: nothing
    FOWManager* GetFOWManager() { return m_fowManager.get(); }
    void AddFOWVisibility(const WorldVec3&);  // called every frame with the main player's position

    // The engine's frame calls these.
    void RunCommands();
    void Update(int elapsedMs);
    void UpdatePhysics(int elapsedMs);

private:
    friend class Actor;
    friend class Entity;

    bool IsPlace(const WorldCoords&) const;
    void NoteCommands(const Actor&);  // its commands run at the next RunCommands, or at its update if that is sooner
    void MoveTo(Entity&, const WorldCoords&);
    void Reindex(Entity&);
    void TakeDownLevel(Region&);
    void EnterLevel(Entity&);
    void LeaveLevel(Entity&);
    bool IsLeftToServer(const Entity&) const;
    void PrefetchTurns(size_t present) const;  // for the entities after index `present`
    void UpdateForced(int elapsedMs);
    void CloseGaps();
    std::vector<Entity*> GetEntitiesIn(const Region&) const;
    template <class Visit>
    void VisitRay(const WorldRay&, float length, Visit) const;  // nearest first, until `Visit` returns false

    std::string m_name;
    std::map<unsigned, std::unique_ptr<Region>> m_regions;
    std::vector<Region*> m_loadedRegions;
    std::vector<std::string> m_questFiles;
    std::vector<WorldCoords> m_playerSpawnPoints;

    std::vector<Entity*> m_entities;  // in order of arrival; removal leaves a gap until the next update
    std::unique_ptr<WorldIndex> m_index;
    mutable std::vector<Entity*> m_onRay;
    std::vector<unsigned> m_commandedActors;  // ids of actors with waiting commands, in the order of their first one
    size_t m_numGaps = 0;
    // The regions of unloaded worlds: positions held elsewhere may still point to them.
    std::vector<std::unique_ptr<Region>> m_pastRegions;
    std::unique_ptr<FOWManager> m_fowManager;
};

}  // namespace GAME
