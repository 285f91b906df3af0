#include "game/character/CharacterMovementManager.h"

#include <algorithm>
#include <utility>

#include "engine/navigation/NavManager.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/character/controller/ControllerBaseCharacter.h"
#include "game/player/Player.h"
#include "game/skills/SkillTargets.h"

namespace GAME {

namespace {

// The most reports in one update. A report can make the controller order another move, which may fail at once.
constexpr int kMaxReports = 8;

constexpr float kReach = 1;        // metres by which a point may lie off the navigation mesh
constexpr int kFollowMs = 200;     // between two looks at where a target has gone
constexpr float kVisitGap = 0.5f;  // metres between a character and the one that it visits

// Whoever has caught up with a leader is as slow as he is. The navigation moves it on at its own speed, a step at a
// time, so only its legs have to be slowed.
void MoveLegsAtPaceOf(const Character& leader, Character& follower, const WorldVec3& goal) {
    constexpr float kBehind = 0.5f;
    follower.ForceSpeedUpdate();
    const float pace = leader.GetSpeed(), speed = follower.GetSpeed();
    const bool hasCaughtUp = pace > 0 && World::GetDistance(follower.GetCoords(), goal) < kBehind;
    if (hasCaughtUp && pace < speed)
        follower.SetAnimationSpeedMultiplier(0, follower.GetAnimationSpeedMultiplier(0) * pace / speed);
}

}  // namespace

PathResult CharacterMovementManager::FindPath(const WorldVec3& target, float tolerance, float range, float maxRatio,
                                              float limit, WorldVec3* end, float* distance) const {
    const NavManager& navigation = *NavManager::Get();
    const WorldVec3& position = m_character.GetCoords();
    // A path search finds the way out of an obstacle by itself. Whether there is one is only asked after a failure, to
    // tell the reason.
    const auto fail = [&](PathResult reason) {
        WorldVec3 start;
        return navigation.FindWayOut(position, start) ? reason : PathResult::OffMesh;
    };
    if (!target.GetRegion()) return PathResult::OffMesh;
    WorldVec3 goal = target;
    if (!navigation.IsPointOnPathMesh(target) &&
        !navigation.FindClosestPointOnPathMesh(target, goal, std::max(tolerance, kReach))) {
        return fail(PathResult::NoPath);
    }
    if (limit >= 0 && World::GetDistance(goal, target) > limit) return fail(PathResult::EndsTooFar);

    Path path;
    const float maxLength = maxRatio * World::GetDistance(position, goal);
    if (!navigation.FindPath({position, goal, range, maxLength}, path)) {
        return fail(path.tooLong ? PathResult::TooLong : PathResult::NoPath);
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
        m_goal = target;
    } else {
        m_report = Report::Failed;
    }
    return m_isMoving;
}

void CharacterMovementManager::SetPurpose(unsigned targetId, unsigned skillId) {
    if (!m_isMoving) return;
    m_targetId = targetId;
    m_skillId = skillId;
    m_followMs = kFollowMs;
    m_targetPlace = {};
    m_besideTarget = {};
    const auto* target = ObjectManager::GetObject<Character>(targetId);
    if (target && target->IsInWorld()) NoteTarget(*target);
}

void CharacterMovementManager::NoteTarget(const Character& target) {
    m_targetPlace = target.GetCoords();
    m_besideTarget = m_goal - m_targetPlace;
    if (m_skillId == 0 && !DynamicCast<Player>(&m_character)) return;
    // The character aims well within its reach, because the target moves on in the meantime, and may have left the goal
    // behind before the character could run.
    constexpr float kWellWithin = 0.5f;
    const float distance = m_besideTarget.Length(), reach = GetReach(&target, m_skillId);
    m_besideTarget *= kWellWithin * (distance > reach ? reach / distance : 1);
}

void CharacterMovementManager::SetSpeed(float metresPerSecond) {
    if (m_isMoving) NavManager::Get()->SetObjectSpeed(&m_character, metresPerSecond);
}

void CharacterMovementManager::Stop() {
    if (m_isMoving) NavManager::Get()->StopObject(&m_character);
    m_isMoving = false;
    m_goal = {};
    m_targetId = m_skillId = 0;
    m_report = Report::None;
}

bool CharacterMovementManager::CorrectCopy(const WorldVec3& place) {
    return GetConnections().IsControlledHere(m_character.GetObjectId()) ||
           NavManager::Get()->CorrectObject(&m_character, place);
}

void CharacterMovementManager::PathEnded(bool reached) {
    if (reached && !IsTargetInReach() && GoAfterTarget()) return;
    if (IsPursuitOfCopy()) return;
    m_isMoving = false;
    Stop();
    m_report = reached ? Report::Reached : Report::Failed;
}

// Goes to the same side of the target as before, as far as the ground there is free. False if the target stands still,
// has left through a portal, or no path leads to it.
bool CharacterMovementManager::GoAfterTarget() {
    const auto* target = ObjectManager::GetObject<Character>(m_targetId);
    if (!target || !target->IsInWorld()) return false;
    constexpr float kAtItsSide = 5;
    const bool isNew = !m_targetPlace.GetRegion();  // it arrived on this machine after the character
    if (isNew && World::GetDistance(m_goal, target->GetCoords()) < kAtItsSide) NoteTarget(*target);
    if (m_targetPlace == target->GetCoords()) return false;
    if (HasLeftThroughPortal(*target, m_targetPlace)) return false;
    m_targetPlace = target->GetCoords();
    NavManager& navigation = *NavManager::Get();
    WorldVec3 goal = m_targetPlace;
    goal.Translate(m_besideTarget);
    Path path;
    if (!navigation.FindStraightMovePoint(m_targetPlace, goal, goal) ||
        !navigation.FindPath({m_character.GetCoords(), goal}, path) || !navigation.RedirectObject(&m_character, path)) {
        return false;
    }
    m_goal = goal;
    return true;
}

// Whether a player's path ends within the next frame. He would lose the rest of that frame, and at a low frame rate
// never catch up with a target that is a little slower than he.
bool CharacterMovementManager::IsPlayersPathRunningOut(int elapsedMs) const {
    constexpr float kSecond = 1000;  // ms
    const float step = m_character.GetMotion().Length() * static_cast<float>(elapsedMs) / kSecond;
    return DynamicCast<Player>(&m_character) && World::GetDistance(m_character.GetCoords(), m_goal) < step;
}

// A copy of a character may catch up with its target when the original doesn't. It then waits at the target, until that
// goes on or the machine that controls the character sends the next order.
bool CharacterMovementManager::IsPursuitOfCopy() const {
    const bool isPursuit = m_skillId != 0 || !DynamicCast<Player>(&m_character);
    return isPursuit && ObjectManager::GetObject<Character>(m_targetId) &&
           !GetConnections().IsControlledHere(m_character.GetObjectId());
}

float CharacterMovementManager::GetReach(const Entity* target, unsigned skillId) const {
    if (skillId != 0)
        return Character::GetTargetDistance(m_character.GetObjectId(), target ? target->GetObjectId() : 0, skillId);
    return DynamicCast<Character>(target) ? m_character.GetRadius() + target->GetRadius() + kVisitGap : 0;
}

bool CharacterMovementManager::IsTargetInReach() const {
    if ((m_targetId == 0 && m_skillId == 0) || !DynamicCast<Player>(&m_character)) return false;
    const Entity* target = ObjectManager::GetObject<Entity>(m_targetId);
    const WorldVec3 place = target ? WorldVec3(target->GetCoords()) : m_goal;
    return World::GetDistance(m_character.GetCoords(), place) <= GetReach(target, m_skillId);
}

void CharacterMovementManager::Update(int elapsedMs) {
    if (m_isMoving) UpdateMove(elapsedMs);
    if (m_report != Report::None) TellController();
}

void CharacterMovementManager::UpdateMove(int elapsedMs) {
    if (IsTargetInReach() && !IsPursuitOfCopy()) {
        Stop();
        m_report = Report::Reached;
        return;
    }
    if (m_targetId == 0) return;
    m_followMs -= elapsedMs;
    if (m_followMs > 0 && !IsPlayersPathRunningOut(elapsedMs)) return;
    m_followMs = kFollowMs;
    GoAfterTarget();
    const auto* leader = m_skillId == 0 ? ObjectManager::GetObject<Character>(m_targetId) : nullptr;
    if (leader) MoveLegsAtPaceOf(*leader, m_character, m_goal);
}

void CharacterMovementManager::TellController() {
    for (int i = 0; i < kMaxReports && m_report != Report::None && !m_character.IsDestroyed(); ++i) {
        const Report report = std::exchange(m_report, Report::None);
        if (m_character.IsMoving()) m_character.SetActionState(ActionState::Unknown);
        auto* controller = m_character.GetControllerAs<ControllerBaseCharacter>();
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
