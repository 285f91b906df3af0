/*
 * Works out where to aim so that a projectile meets a moving target. LeadTarget asks
 * ComputeLeadingInterceptPoint, which looks up both characters, takes speed and range from the
 * weapon or else from the skill, and leaves the geometry to ComputeInterceptPoint. A position
 * without a region means "no result" throughout, so callers test the region before they use a
 * point.
 */
#include "game/skills/TargetLeading.h"

#include <cmath>
#include <optional>

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/items/equipment/Weapon.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillProfile.h"

namespace GAME {
namespace {

// Seconds until a projectile that leaves the origin at `speed` meets a target that moves from `start`. The offset is
// added only if the equation has two solutions.
std::optional<float> GetMeetingTime(const Vec3& start, const Vec3& velocity, float speed, float offset) {
    constexpr float kSameSpeed = 0.0001f;
    // Solves |start + velocity * t| = speed * t, squared into a * t² + b * t + c = 0. For a target
    // 10 metres away that crosses at 3 against a speed of 5, a is -16, b is 0 and the discriminant
    // 6400, which gives 2.5 seconds.
    const float a = velocity.LengthSquared() - speed * speed;
    const float b = 2 * velocity.Dot(start);
    const float discriminant = b * b - 4 * a * start.LengthSquared();
    // With equal speeds `a` is close to 0 and the divisions below would blow up; a negative
    // discriminant means that the paths never meet.
    if (std::abs(a) < kSameSpeed || discriminant < 0) return std::nullopt;

    const float root = std::sqrt(discriminant);
    const float time1 = (root - b) / (2 * a), time2 = (-b - root) / (2 * a);
    // Takes the earlier of the positive times. If neither is positive this yields time2, and the
    // next line rejects it when negative.
    const float time = time1 > 0 && (time2 <= 0 || time1 < time2) ? time1 : time2;
    if (time < 0) return std::nullopt;
    return discriminant > 0 ? time + offset : time;
}

// A projectile record and its range.
struct Shot {
    std::string projectile;
    float range = 0;  // metres, 0: any
};

Shot GetShot(const TargetLeadingData& data) {
    // A weapon's shot keeps range 0, so its intercept point isn't limited.
    if (const Weapon* weapon = ObjectManager::GetObject<Weapon>(data.weaponId)) return {weapon->GetProjectileName()};
    const Skill* skill = ObjectManager::GetObject<Skill>(data.skillId);
    if (!skill) return {};
    return {skill->GetSkillProfile().GetProjectileName(skill->GetCurrentLevel()), skill->GetRange()};
}

float GetSpeed(const Shot& shot) {
    return shot.projectile.empty() ? 0 : ObjectManager::GetLoadTable(shot.projectile).GetFloat("projectileVelocity");
}

Vec3 GetVelocity(const Character& target) {
    constexpr float kShare = 0.7f;  // lead by less than the full speed: the target may stop or turn
    const WorldVec3 destination = target.GetPathTarget();
    // A character that isn't moving, or has no destination, counts as standing still.
    if (target.GetActionState() != ActionState::Move || !destination.GetRegion()) return {};
    const Vec3 velocity = World::GetDirection(target.GetCoords(), destination) * (target.GetSpeed() * kShare);
    return velocity.IsFinite() ? velocity : Vec3();
}

}  // namespace

WorldVec3 ComputeInterceptPoint(const WorldVec3& target, const Vec3& targetVelocity, const WorldVec3& shooter,
                                float projectileSpeed, float timeOffset) {
    // Checked before the standing target, so a speed of 0 gives no result even for a target that
    // doesn't move.
    if (!target.GetRegion() || !shooter.GetRegion() || projectileSpeed == 0) return {};
    if (targetVelocity == Vec3()) return target;
    const std::optional<float> time = GetMeetingTime(target - shooter, targetVelocity, projectileSpeed, timeOffset);
    if (!time) return {};
    WorldVec3 point = target;
    point.Translate(targetVelocity * *time);
    return point;
}

float GetProjectileSpeed(const TargetLeadingData& data) { return GetSpeed(GetShot(data)); }

WorldVec3 ComputeLeadingInterceptPoint(const TargetLeadingData& data) {
    const Character* shooter = ObjectManager::GetObject<Character>(data.shooterId);
    const Character* target = ObjectManager::GetObject<Character>(data.targetId);
    if (!target) return {};
    if (!shooter) return target->GetCoords();

    const Shot shot = GetShot(data);
    WorldVec3 point =
        ComputeInterceptPoint(target->GetCoords(), GetVelocity(*target), shooter->GetCoords(), GetSpeed(shot), 0);
    if (!point.GetRegion()) return target->GetCoords();
    // Pulls a point beyond the range back along the same line: with a range of 20 and a point 25
    // metres away, the aim is 20 metres out.
    if (shot.range > 0 && World::GetDistance(shooter->GetCoords(), point) > shot.range) {
        const Vec3 direction = World::GetDirection(shooter->GetCoords(), point);
        point = shooter->GetCoords();
        point.Translate(direction * shot.range);
    }
    return point;
}

void LeadTarget(const TargetLeadingData& data, unsigned& targetId, WorldVec3& target) {
    if (!data.leading) return;
    const WorldVec3 point = ComputeLeadingInterceptPoint(data);
    if (!point.GetRegion()) return;
    // The id goes even if the point is just the target's current position, so the shot is aimed at
    // a place and no longer at a character.
    targetId = 0;
    target = point;
}

}  // namespace GAME
