#include "game/character/CharacterMovementManager.h"

namespace GAME {

PathResult CharacterMovementManager::FindPath(const WorldVec3&, float, float, float, float, WorldVec3*, float*) const {
    return PathResult::NoPath;
}
bool CharacterMovementManager::MoveTo(const WorldVec3&, float) { return false; }
void CharacterMovementManager::SetSpeed(float) {}
void CharacterMovementManager::Stop() {}
void CharacterMovementManager::PathEnded(bool) {}
void CharacterMovementManager::Update() {}
WorldVec3 CharacterMovementManager::GetStraightMoveToPoint(const WorldVec3&) const { return {}; }
WorldVec3 CharacterMovementManager::GetPointAwayFromGoal(const WorldVec3&, float) const { return {}; }
void CharacterMovementManager::DisableMovement() {}

}  // namespace GAME
