/*
 * Launches projectiles at the aim, in a timed series around the caster, or at the points of a ring
 * around the aim. The straight and the ring attacks go through ExecuteRangedAttack as soon as they
 * are activated, whereas the orbiting one only stores its weapons, count and angle, and Update
 * sends the projectiles one by one. A new activation overwrites that state, so the rest of a
 * running series is dropped. The debuff variant keeps the straight launch and replaces the
 * loading, the projectile's name and the result of a hit.
 */
#include "game/skills/launchers/Skill_AttackProjectile.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>
#include <utility>

#include "engine/core/Numbers.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "game/character/Character.h"
#include "game/foundation/Chance.h"
#include "game/foundation/LevelList.h"
#include "game/foundation/RecordWords.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/attacks/Skill_AttackSpell.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackProjectile, SkillActivatedSpell)
REGISTER_CLASS(Skill_AttackProjectileDebuf, Skill_AttackProjectile)
REGISTER_CLASS(Skill_AttackProjectileOrbiting, Skill_AttackProjectile)
REGISTER_CLASS(Skill_AttackProjectileMultiHit, SkillActivatedSpell)

// --- Straight at the target ------------------------------------------------------------------------------------------

Skill_AttackProjectile::Skill_AttackProjectile() {
    m_classLabel = "^bProjectile Attack";
    m_isPrimary = m_isSecondary = true;
}

void Skill_AttackProjectile::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                         const WorldVec3& target) {
    unsigned weapon1 = 0, weapon2 = 0;
    GetWeaponIdsForCallback(event, weapon1, weapon2);
    ExecuteRangedAttack(caster, GetLaunchCoords(caster, event), targetId, target, weapon1, weapon2);
}

void Skill_AttackProjectile::CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId,
                                              const WorldVec3& aimPoint, unsigned weapon1, unsigned weapon2,
                                              unsigned projectileId, unsigned seed) {
    PlayHitSound(launch);
    DisableProjectiles();
    ProjectileSpell::CreateProjectile(owner, launch, targetId, aimPoint, weapon1, weapon2, projectileId, seed);
}

// --- Debuffs ---------------------------------------------------------------------------------------------------------

void Skill_AttackProjectileDebuf::Load(const LoadTable& record) {
    record.GetStringArray("projectileNames", m_projectileNames);
    LoadBuffResources(record);
}

std::string Skill_AttackProjectileDebuf::GetProjectileName() const {
    return GetAtLevel(m_projectileNames, GetCurrentLevel(), std::string());
}

void Skill_AttackProjectileDebuf::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                               const AttackInfo&) {
    PutDebuffOn(*this, caster, targets);
}

// --- Around the caster -----------------------------------------------------------------------------------------------

void Skill_AttackProjectileOrbiting::Load(const LoadTable& record) {
    Skill_AttackProjectile::Load(record);
    m_period = SecondsToMs(record.GetFloat("projectilePeriod"));
    m_direction = ReadWord(record.GetString("projectileDirection"),
                           {"Clockwise", "Counterclockwise", "Alternate", "Randomize"}, m_direction);
    m_startsAnywhere = record.GetString("projectileStart") == "Randomize";
}

void Skill_AttackProjectileOrbiting::ActivateNow(Character&, const Name& event, unsigned, const WorldVec3&) {
    if (!GetManager().GetSkillServices()) return;
    GetWeaponIdsForCallback(event, m_weapon1, m_weapon2);
    m_remaining = GetSkillProfile().GetNumberOfProjectiles(GetCurrentLevel());
    // From 0, any elapsed time takes the countdown below zero, so the first projectile doesn't
    // wait for a period.
    m_countdown = 0;
    m_isFirst = true;
    // LaunchNext flips an alternating direction before it sends, so this start makes the first
    // projectile go clockwise and the second counterclockwise.
    m_nextDirection = m_direction == Direction::Alternate ? Direction::Counterclockwise : m_direction;
    constexpr float kFullCircle = 2 * std::numbers::pi_v<float>;
    // One angle is drawn for the whole series, not one per projectile.
    m_startAngle = m_startsAnywhere ? RandomShare() * kFullCircle : 0;
}

// At most one projectile leaves per call, and time left over isn't carried on. With a period of
// 500 ms and calls of 100 ms, the countdown runs 400, 300, 200, 100, 0 and launches at -100, on
// the sixth call.
void Skill_AttackProjectileOrbiting::Update(Character& caster, int elapsedMs) {
    Skill_AttackProjectile::Update(caster, elapsedMs);
    if (m_remaining <= 0 || !GetManager().GetSkillServices()) return;
    m_countdown -= elapsedMs;
    if (m_countdown >= 0) return;
    LaunchNext(caster);
    m_countdown = m_period;
    --m_remaining;
}

// The first projectile pays, although the hit that began the launch is over.
void Skill_AttackProjectileOrbiting::LaunchNext(const Character& caster) {
    if (std::exchange(m_isFirst, false)) IncHitIteration();
    if (m_direction == Direction::Alternate) {
        m_nextDirection = m_nextDirection == Direction::Clockwise ? Direction::Counterclockwise : Direction::Clockwise;
    }
    // The caster's place is read at each launch, so the series follows a caster who moves.
    WorldCoords launch = caster.GetCoords();
    if (m_startsAnywhere) {
        // The caster's rotation is cleared first, so that the drawn angle counts from the world's
        // axes and a caster who turns doesn't shift it.
        launch.ClearRotation();
        launch.Rotate({0, 1, 0}, m_startAngle);
    }
    // No target is sent: its parameter carries the direction as a number, which CreateProjectile
    // passes on as the target id, and the aim point is the launch position itself.
    SendProjectile(launch, static_cast<unsigned>(m_nextDirection), launch, m_weapon1, m_weapon2);
}

// --- Around the target -----------------------------------------------------------------------------------------------

Skill_AttackProjectileMultiHit::Skill_AttackProjectileMultiHit() {
    m_classLabel = "^bProjectile Attack Multi Hit";
    m_isPrimary = m_isSecondary = true;
}

void Skill_AttackProjectileMultiHit::Load(const LoadTable& record) {
    ProjectileSpell::Load(record);
    const float distance = record.GetFloat("offset", 3);
    // At least one offset must exist, because ActivateNow takes its index modulo their number.
    const int count = std::max(BoundCount(record.GetInt("numHits", 8), kProjectileLimit, record.GetName()), 1);
    for (int i = 0; i < count; ++i) {
        // The points lie evenly on a circle. With 8 hits and an offset of 3, point 0 is (0, 0, 3)
        // and point 2, at 90 degrees, is (3, 0, 0).
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(count);
        m_offsets.push_back(Vec3{std::sin(angle), 0, std::cos(angle)} * distance);
    }
}

void Skill_AttackProjectileMultiHit::ActivateNow(Character& caster, const Name& event, unsigned,
                                                 const WorldVec3& target) {
    if (!GetManager().GetSkillServices()) return;
    WorldVec3 point = target;
    point.TranslateInRegion(FollowGround(target, m_offsets[m_nextOffset]));
    // The index outlives the cast, so the next shot continues round the ring; after point 7 of 8
    // comes point 0.
    m_nextOffset = (m_nextOffset + 1) % m_offsets.size();
    ExecuteRangedAttack(caster, GetLaunchCoords(caster, event), 0, point, 0, 0);
}

}  // namespace GAME
