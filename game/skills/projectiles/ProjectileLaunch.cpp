// Launching projectiles.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Options.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/Mistakes.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameEvents.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

void ProjectileBase::Launch() {
    ProjectileGo();
    if (!IsInWorld()) DeleteProjectile();
}

bool ProjectileBase::EnterWorld(const WorldCoords& place) {
    if (gEngine->GetWorld()->AddEntity(this, place, true)) return true;
    DeleteProjectile();
    return false;
}

void ProjectileBase::BeginFlight() {
    StartFlightFx();
    StartLaunchAnimation();
    m_state = State::Flying;
    UpdateSelf(0);
}

// --- Aiming ----------------------------------------------------------------------------------------------------------

const Actor* ProjectileBase::GetAttackableTarget() const {
    const Actor* target = ObjectManager::GetObject<Actor>(m_info.targetId);
    return target && target->IsInWorld() && GameEngine::IsAttackableClass(target) ? target : nullptr;
}

WorldVec3 ProjectileBase::GetCharacterOrPoint() const {
    const Character* target = ObjectManager::GetObject<Character>(m_info.targetId);
    return target && target->IsInWorld() ? WorldVec3(target->GetCoords()) : m_info.targetPoint;
}

// Flies at the target, or else at a metre above the target point. If that point is too near to give a direction, it
// flies straight ahead.
bool ProjectileBase::ShootAtTarget() {
    constexpr float kLeastDistance = 2;  // metres
    for (const auto& [key, value] : {std::pair{"projectileVelocity", m_velocity}, {"projectileDistance", m_distance}})
        if (value == 0) ReportMistake(GetObjectName(), std::string("without \"") + key + "\" it flies nowhere");
    if (!EnterWorld(m_info.launchCoords)) return false;
    if (const Actor* target = GetAttackableTarget()) {
        MoveStraightLine(GetHitPoint(target));
        return true;
    }
    WorldVec3 aim = m_info.targetPoint;
    aim.TranslateInRegion({0, 1, 0});
    World::GetDistance(m_info.launchCoords, aim) < kLeastDistance ? MoveStraightLine() : MoveStraightLine(aim);
    return true;
}

// --- Motion ----------------------------------------------------------------------------------------------------------

// Fragments have no target, and the shots of a ring have their own place as target. They fly straight ahead, too.
void ProjectileBase::MoveStraightLine(const WorldVec3& target) {
    WorldCoords coords = GetCoords();
    const Vec3 way = World::GetDirection(coords, target);
    if (way == Vec3()) {
        LookAlongGround();
    } else {
        coords.LookIn(coords, way, {0, 1, 0});
        SetCoords(coords);
    }
    FlyForward(GetTotalSpeed(), false);
}

void ProjectileBase::MoveStraightLine() {
    LookAlongGround();
    FlyForward(m_velocity, false);
}

// A level shot would hit the ground on a rising slope, and pass over everybody on a falling one. So the shot gets the
// slope that keeps it at body height above the ground as far as a straight line can.
void ProjectileBase::LookAlongGround() {
    constexpr float kStride = 2, kFar = 12, kLeeway = 0.7f;  // metres
    WorldCoords coords = GetCoords();
    const Vec3 ahead = coords.GetForward();
    float least = -1, most = 1;  // the range of slopes that keep the height up to this distance
    for (float distance = kStride; distance <= kFar; distance += kStride) {
        const Vec3 way = ahead * distance;
        const float rise = FollowGround(coords, way).y - way.y;
        const float lower = (rise - kLeeway) / distance, upper = (rise + kLeeway) / distance;
        if (lower > most || upper < least) break;
        least = std::max(least, lower);
        most = std::min(most, upper);
    }
    const float slope = (least + most) / 2;
    if (slope == 0) return;
    coords.LookIn(coords, ahead + Vec3{0, slope, 0}, {0, 1, 0});
    SetCoords(coords);
}

// Throws with the speed needed to land on the target at this angle. If that exceeds the projectile's velocity, the
// throw falls short.
void ProjectileBase::MoveTrajectory(const WorldVec3& target, float angle) {
    constexpr float kNoDistance = 0.01f, kLeastSpeed = 5;
    WorldCoords coords = GetCoords();
    WorldVec3 aim = target;
    if (!(World::GetDistance(coords, aim) > kNoDistance) || !aim.GetRegion()) {
        aim = coords;
        aim.TranslateInRegion(FollowGround(coords, coords.GetForward() * m_distance));
    }
    const Vec3 way = aim - coords;
    const float distance = Vec3{way.x, 0, way.z}.Length();
    float speed = kLeastSpeed;
    if (distance >= 0.0001f) {
        const float cosine = std::cos(angle);
        const float reach = (std::tan(angle) * distance - way.y) * 2 * cosine * cosine;
        if (reach > 0) speed = std::max(speed, std::sqrt(distance * distance * PhysicsEngine::GetGravity() / reach));
    }
    coords.LookAtNoLean(coords, aim, {0, 1, 0});
    coords.Rotate(coords.GetRight(), -angle);
    SetCoords(coords);
    FlyForward(std::min(speed, m_velocity), true);
}

void ProjectileBase::ThrowAt(const WorldVec3& target) {
    MoveTrajectory(target, GetLaunchAngle() * std::numbers::pi_v<float> / 180);
    m_tumbles = true;
}

void ProjectileBase::FlyForward(float speed, bool falls) {
    ApplyFumbleDamage();
    SetGravityEnabled(falls);
    SetPhysicsSimulation(kThrownSimulation);
    SetMotion(GetCoords().GetForward() * speed);
}

// --- Fumbles ---------------------------------------------------------------------------------------------------------

void ProjectileBase::ApplyFumbleDamage() {
    constexpr float kDegree = std::numbers::pi_v<float> / 180;
    const Character* owner = ObjectManager::GetObject<Character>(m_info.ownerId);
    if (!owner) return;
    const float fumble = owner->GetCombatManager().ContributeFumbleDamage();
    const float projectileFumble = owner->GetCombatManager().ContributeProjectileFumbleDamage();
    if (fumble > 0 || projectileFumble > 0) {
        const float first = m_random.FGenerate(0, 100), second = m_random.FGenerate(0, 100);
        if (fumble >= first || projectileFumble >= second) m_info.fumbled = true;
    }
    if (!m_info.fumbled) return;

    // A fumble deflects the shot in one of three of the four diagonal directions.
    constexpr struct { float yaw, pitch; } kSigns[] = {{-1, 1}, {1, -1}, {-1, -1}};
    const float yaw = m_random.FGenerate(8, 15) * kDegree, pitch = m_random.FGenerate(5, 10) * kDegree;
    const auto& sign = kSigns[m_random.Next() % 3];
    WorldCoords coords = GetCoords();
    coords.Rotate(coords.GetUp(), yaw * sign.yaw);
    coords.Rotate(coords.GetRight(), pitch * sign.pitch);
    coords.Orthonormalize();
    SetCoords(coords);
    ShowFumble(*owner);
}

void ProjectileBase::ShowFumble(const Character& owner) {
    static const Name kHead = "HeadEffect";
    if (owner.GetObjectId() != gGameEngine->GetPlayerId()) return;
    if (!gEngine->GetOptions()->GetBool(Options::FloatingCombatText)) return;
    EventManager::Send(
        GameEvent_FloatingText{.position = owner.GetAttachedCoords(kHead),
                               .styleName = gGameEngine->GetDatabase().GetString("FumbleStyle"),
                               .text = LocalizationManager::Instance().LocalizeWithoutParams("tagFumble")});
}

}  // namespace GAME
