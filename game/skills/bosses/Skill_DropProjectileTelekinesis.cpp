/*
 * Rains a handful of objects around the caster and clears up what lies there. Load reads the
 * spread, the heights, the count and up to five projectile records. GetLaunchPoint then draws a
 * random place overhead, GetSpecialProjectileName picks a record, and DoSpecialProjectileGo sets
 * off idle objects nearby before it lets the new one fall.
 */
#include "game/skills/bosses/Skill_DropProjectileTelekinesis.h"

#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "game/character/Character.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/skills/projectiles/ProjectileTelekinesis.h"

namespace GAME {

REGISTER_CLASS(Skill_DropProjectileTelekinesis, Skill_AttackProjectileAreaEffect)

void Skill_DropProjectileTelekinesis::Load(const LoadTable& record) {
    constexpr size_t kMostNames = 5;
    Skill_AttackProjectileAreaEffect::Load(record);
    m_dropOffset = record.GetFloat("dropOffset", 10);
    m_dropHeight = record.GetFloat("dropHeight", 14);
    m_dropHeightDeviation = record.GetFloat("dropHeightDeviation", 20);
    m_numProjectiles = BoundCount(record.GetInt("numProjectiles", 3), kProjectileLimit, record.GetName());
    record.GetStringArray("skillProjectileName", m_projectileNames);
    // The list is cut before entries are erased, so names beyond the fifth never move up to fill a
    // gap.
    if (m_projectileNames.size() > kMostNames) m_projectileNames.resize(kMostNames);
    std::erase(m_projectileNames, "");
}

WorldCoords Skill_DropProjectileTelekinesis::GetLaunchPoint(Character& caster, const Name&) const {
    // With an offset of 10, a fraction of 0.25 gives 0.25 * 20 - 10 = -5, and 0.5 gives 0.
    const auto drawToSide = [this] { return RandomFraction() * 2 * m_dropOffset - m_dropOffset; };
    Vec3 step;
    step.z = drawToSide();
    step.y = m_dropHeight + RandomFraction() * m_dropHeightDeviation;
    step.x = drawToSide();
    WorldCoords launch = caster.GetCoords();
    launch.Translate(step);
    return launch;
}

// The record is chosen by the projectile's id, so every machine chooses the same one.
std::string Skill_DropProjectileTelekinesis::GetSpecialProjectileName(unsigned projectileId) const {
    // The check for an empty list also prevents a modulo by zero. With three names, id 7 takes
    // index 1.
    return m_projectileNames.empty() ? GetProjectileName() : m_projectileNames[projectileId % m_projectileNames.size()];
}

bool Skill_DropProjectileTelekinesis::DoSpecialProjectileGo(Character& caster, ProjectileBase* projectile) {
    constexpr float kReach = 30;  // metres
    const WorldCoords centre = caster.GetCoords();
    std::vector<ProjectileTelekinesis*> things;
    GetEntitiesInSphere(things, centre.GetRegion(), {centre.GetRegionPosition(), kReach});
    for (ProjectileTelekinesis* thing : things) {
        // Idleness is the only test here, so it doesn't matter who dropped the object.
        if (thing->IsIdle()) thing->Explode(false);
    }
    auto* falling = DynamicCast<ProjectileTelekinesis>(projectile);
    // For another kind of projectile the idle objects have exploded by now, but nothing shakes or
    // falls.
    if (!falling) return false;
    caster.SendCameraShakeEvent(2000, 2);
    falling->ProjectileFall();
    return true;
}

}  // namespace GAME
