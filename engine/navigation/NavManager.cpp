#include "engine/navigation/NavManager.h"

#include "engine/navigation/Crowd.h"
#include "engine/navigation/PathMesh.h"

namespace GAME {

static NavManager* s_instance = nullptr;

NavManager::NavManager() { s_instance = this; }
NavManager::~NavManager() { s_instance = nullptr; }
NavManager* NavManager::Get() { return s_instance; }

bool NavManager::IsNavDataLoaded(const Region*) const { return false; }
bool NavManager::IsPointOnPathMesh(const WorldVec3&) const { return false; }
bool NavManager::FindClosestPointOnPathMesh(const WorldVec3&, WorldVec3&, float) const { return false; }
bool NavManager::FindStraightMovePoint(const WorldVec3&, const WorldVec3&, WorldVec3&) const { return false; }
bool NavManager::FindRandomPointInRadius(const WorldVec3&, float, WorldVec3&) { return false; }
bool NavManager::FindPath(const PathRequest&, Path&) const { return false; }
bool NavManager::FindPath(const WorldVec3&, const WorldVec3&, float*) const { return false; }
bool NavManager::FindPath(const WorldVec3&, const WorldVec3&, float, WorldVec3&) const { return false; }
bool NavManager::FillPointSet(std::vector<WorldVec3>&, const WorldCoords&, float, const std::vector<float>&, bool, bool) { return false; }
bool NavManager::BlockPoint(const WorldVec3&, float) { return false; }
bool NavManager::RequestAndBlockRandomPointInRadius(const WorldVec3&, float, WorldVec3&, float) { return false; }
bool NavManager::RequestAndBlockRandomPointOnRadius(const WorldVec3&, float, WorldVec3&, float) { return false; }
bool NavManager::RequestAndBlockNearPoint(const WorldVec3&, float, WorldVec3&, float) { return false; }
void NavManager::ClearRequestPointData() {}
unsigned NavManager::AddDynamicObstacle(Region*, const OBBox&) { return 1; }
void NavManager::RemoveDynamicObstacle(unsigned) {}
void NavManager::AddObject(Actor*) {}
void NavManager::RemoveObject(Actor*) {}
bool NavManager::MoveObject(Actor*, const Path&, float) { return false; }
void NavManager::SetObjectSpeed(Actor*, float) {}
void NavManager::StopObject(Actor*) {}
void NavManager::Update(int) {}

}  // namespace GAME
