#include "game/character/CharacterMovementManager.h"

#include <algorithm>
#include <utility>

#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/player/controller/ControllerBaseCharacter.h"

namespace GAME {

namespace {

// A pursuit gives up after some failures in a row, and a report may lead to the next failure at once.
constexpr int kMaxReports = 8;

constexpr float kReach = 1;  // metres by which a point may lie off the navigation mesh

}  // namespace

PathResult CharacterMovementManager::FindPath(const WorldVec3& target, float tolerance, float range, float maxRatio,
                                              float limit, WorldVec3* end, float* distance) const {
    const NavManager& navigation = *NavManager::Get();
    const WorldVec3& position = m_character.GetCoords();
    WorldVec3 start, goal = target;
    if (!target.GetRegion() || !navigation.FindClosestPointOnPathMesh(position, start, kReach)) {
        return PathResult::OffMesh;
    }
    if (!navigation.IsPointOnPathMesh(target) &&
        !navigation.FindClosestPointOnPathMesh(target, goal, std::max(tolerance, kReach))) {
        return PathResult::NoPath;
    }
    if (limit >= 0 && World::GetDistance(goal, target) > limit) return PathResult::EndsTooFar;

    Path path;
    const float maxLength = maxRatio * World::GetDistance(position, goal);
    if (!navigation.FindPath({position, goal, range, maxLength}, path)) {
        return path.tooLong ? PathResult::TooLong : PathResult::NoPath;
    }
    if (end) *end = path.points.back();
    if (distance) *distance = path.length;
    return PathResult::Found;
}

bool CharacterMovementManager::MoveTo(const WorldVec3& target, float metresPerSecond) {
    NavManager& navigation = *NavManager::Get();
    Path path;
    Stop();
    m_isMoving = !m_isDisabled && navigation.FindPath({m_character.GetCoords(), target}, path) &&
                 navigation.MoveObject(&m_character, path, metresPerSecond);
    if (m_isMoving) {
        m_target = target;
    } else {
        m_report = Report::Failed;
    }
    return m_isMoving;
}

void CharacterMovementManager::SetSpeed(float metresPerSecond) {
    if (m_isMoving) NavManager::Get()->SetObjectSpeed(&m_character, metresPerSecond);
}

void CharacterMovementManager::Stop() {
    if (m_isMoving) NavManager::Get()->StopObject(&m_character);
    m_isMoving = false;
    m_target = {};
    m_report = Report::None;
}

void CharacterMovementManager::PathEnded(bool reached) {
    m_isMoving = false;
    m_target = {};
    m_report = reached ? Report::Reached : Report::Failed;
}

void CharacterMovementManager::Update() {
    for (int i = 0; i < kMaxReports && m_report != Report::None && !m_character.IsDestroyed(); ++i) {
        const Report report = std::exchange(m_report, Report::None);
        if (m_character.IsMoving()) m_character.SetActionState(ActionState::Unknown);
        auto* const controller = ObjectManager::GetObject<ControllerBaseCharacter>(m_character.GetControllerId());
        if (!controller) return;
        if (report == Report::Reached) {
            controller->EndOfPathReached();
        } else {
            controller->PathFailed();
        }
    }
}

WorldVec3 CharacterMovementManager::GetStraightMoveToPoint(const WorldVec3& target) const {
    WorldVec3 point;
    NavManager::Get()->FindStraightMovePoint(m_character.GetCoords(), target, point);
    return point;
}

WorldVec3 CharacterMovementManager::GetPointAwayFromGoal(const WorldVec3& goal, float distance) const {
    if (distance < 0.0001f) return goal;
    WorldVec3 point;
    NavManager::Get()->FindPath(m_character.GetCoords(), goal, distance, point);
    return point;
}

void CharacterMovementManager::DisableMovement() {
    Stop();
    m_isDisabled = true;
    if (std::exchange(m_isRegistered, false)) NavManager::Get()->RemoveObject(&m_character);
}

}  // namespace GAME
