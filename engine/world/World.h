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

// What GetIntersection looks at.
enum IntersectionMask { kHitGround = 1, kHitWalls = 2, kHitStaticEntities = 4 };  // the first: water, too

// The regions and everybody who stands in them. Made with the engine, empty at first. It never owns an entity's memory:
// the object manager does.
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
    WorldCoords GetPlayerSpawnPoint(int index) const;  // wraps past the last; none: no place
    Region* GetRegionById(unsigned id) const;
    Region* GetRegionContainingPoint(int x, int y, int z) const;  // world space; of several the lowest id
    const std::map<unsigned, std::unique_ptr<Region>>& GetRegions() const { return m_regions; }
    void GetRegionsInFrustum(std::vector<Region*>& out, const Frustum&, Region* start, bool onlyLoaded) const;
    std::vector<Region*> GetRegionsAround(const Region*) const;  // itself and those that touch it, by id
    bool LoadLevel(Region*);
    void LoadLevelsAround(Region*);  // the region and those that touch it
    void UnloadLevel(Region*);
    void ResetLevel(Region*);  // unloads it; next time it is as if nobody had been there
    const std::vector<Region*>& GetLoadedRegions() const { return m_loadedRegions; }  // those with a level, by id

    // Coming, moving, going: at any moment of the frame, also from the entity's own update. A place without a region or
    // with a part that isn't finite is refused, so nobody gets lost.
    bool AddEntity(Entity*, const WorldCoords&, bool preload);  // false: no place, the entity is untouched
    bool AddEntity(Entity*, const WorldVec3&, bool preload);    // upright
    void RemoveEntity(Entity*);                                 // lives on; harmless when not in the world
    void SetCoords(Entity*, const WorldCoords&);                // across regions, too
    void PrefetchNeighbours(const Entity&) const;               // for a move that comes soon

    // Queries append their results. An entity is in a shape when its bounding box touches it; hidden ones count,
    // attached ones and those in private regions don't. Spheres and frustums give ascending object ids, cones and rays
    // the nearest first. The flag and the list type of callers change nothing.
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
    WorldVec3 Resolve(const WorldVec3&) const;  // the same place, in the region that it lies in; none: no place
    // Infinite when one is no place.
    static float GetDistance(const WorldVec3& a, const WorldVec3& b) { return (b - a).Length(); }
    static float GetDistanceSquared(const WorldVec3& a, const WorldVec3& b) { return (b - a).LengthSquared(); }
    static Vec3 GetDirection(const WorldVec3& from, const WorldVec3& to);  // unit vector or zero

    // Traces on ground, grass and water. Only cues come of them.
    void CreatePointDisturbance(const WorldVec3& position, float size, float strength, bool flag, int splashType);
    void CreateLineDisturbance(const WorldVec3& left, const WorldVec3& right, float strength, int splashType);
    void PlaceDecalOnGround(DecalType*, const WorldCoords&);  // null: nothing
    FOWManager* GetFOWManager();
    void AddFOWVisibility(const WorldVec3&);  // the main player's place, every frame

    // The engine's frame calls these.
    void RunCommands();
    void Update(int elapsedMs);
    void UpdatePhysics(int elapsedMs);

private:
    friend class Actor;
    friend class Entity;

    bool IsPlace(const WorldCoords&) const;
    void NoteCommands(const Actor&);  // they run at the next RunCommands, unless its own turn comes first
    void MoveTo(Entity&, const WorldCoords&);
    void Reindex(Entity&);
    void EnterLevel(Entity&);
    void LeaveLevel(Entity&);
    bool IsLeftToServer(const Entity&) const;
    void PrefetchTurns(size_t present) const;  // of the entities behind that one in the list
    void UpdateForced(int elapsedMs);
    void CloseGaps();
    std::vector<Entity*> GetEntitiesIn(const Region&) const;
    template <class Visit>
    void VisitRay(const WorldRay&, float length, Visit) const;  // nearest first, until one answers false

    std::string m_name;
    std::map<unsigned, std::unique_ptr<Region>> m_regions;
    std::vector<Region*> m_loadedRegions;
    std::vector<std::string> m_questFiles;
    std::vector<WorldCoords> m_playerSpawnPoints;

    std::vector<Entity*> m_entities;  // in the order in which they came; who left leaves a gap until the next update
    std::unique_ptr<WorldIndex> m_index;
    mutable std::vector<Entity*> m_onRay;
    std::vector<unsigned> m_commandedActors;  // ids of actors with waiting commands, in the order of their first one
    size_t m_numGaps = 0;
    std::vector<std::unique_ptr<Region>> m_pastRegions;  // of unloaded worlds: somebody may still hold a place in them
    std::unique_ptr<FOWManager> m_fowManager;
};

}  // namespace GAME
