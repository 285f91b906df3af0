/*
 * Launches a whole group of projectiles with a single command. ActivateNow works out a place for
 * each one, creates the ids and sends both lists; SkillSpawnObject then makes a projectile for
 * each entry and launches it from its place. The ring and the fan share this path and differ in
 * their skill type and in how they validate a target.
 */
#include "game/skills/launchers/Skill_AttackProjectileRing.h"

#include <algorithm>
#include <numbers>

#include "engine/data/Mistakes.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/items/equipment/Weapon.h"
#include "game/skills/SpawnList.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackProjectileRing, SkillActivatedSpell)
REGISTER_CLASS(Skill_AttackProjectileFan, Skill_AttackProjectileRing)

Skill_AttackProjectileRing::Skill_AttackProjectileRing() {
    m_classLabel = "^bProjectile Ring Attack";
    m_skillType = Skill_Type::Untargeted;
    m_isSecondary = true;
}

Skill_AttackProjectileFan::Skill_AttackProjectileFan() {
    m_classLabel = "^bProjectile Fan Attack";
    // The ring's constructor has run before this, so the type set there is replaced.
    m_skillType = Skill_Type::Aimed;
}

bool Skill_AttackProjectileRing::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place,
                                                bool useOwnPosition, float radius) const {
    return Skill::GetValidTarget(user, targetId, place, useOwnPosition, radius);
}

int Skill_AttackProjectileRing::GetNumProjectiles() const {
    return std::max(GetModifierSum().projectileLaunchNumber, 1);
}

std::vector<WorldCoords> Skill_AttackProjectileRing::GetPlaces(const Character& caster) const {
    constexpr Vec3 kVertical{0, 1, 0}, kHandHeight{0, 1, 0};
    const int count = GetNumProjectiles();
    const float angle = GetModifierSum().projectileLaunchRotation * (std::numbers::pi_v<float> / 180);
    // The mistake is only reported; the projectiles are still launched.
    if (count > 1 && angle == 0)
        ReportMistake(GetObjectName(), "without \"projectileLaunchRotation\" all its projectiles fly the same way");
    std::vector<WorldCoords> places;
    for (int i = 0; i < count; ++i) {
        WorldCoords place = caster.GetCoords();
        // Dividing by the count, not by one less, keeps the first and last apart on a full circle:
        // 4 projectiles over 360 degrees leave at -180, -90, 0 and 90.
        place.Rotate(kVertical, angle * (static_cast<float>(i) / static_cast<float>(count) - 0.5f));
        // This has to follow the rotation: the forward direction is now the projectile's own, so
        // each one starts at the caster's edge on its own side.
        place.TranslateInRegion(kHandHeight + place.GetForward() * caster.GetRadius());
        places.push_back(place);
    }
    return places;
}

void Skill_AttackProjectileRing::ActivateNow(Character& caster, const Name& event, unsigned, const WorldVec3&) {
    SkillServicesBase* services = GetManager().GetSkillServices();
    if (!services) return;
    unsigned weapon1 = 0, weapon2 = 0;
    GetWeaponIdsForCallback(event, weapon1, weapon2);
    // The second id is kept only if it belongs to an offhand object.
    if (!ObjectManager::GetObject<WeaponArmor_Offhand>(weapon2)) weapon2 = 0;
    const std::vector<WorldCoords> places = GetPlaces(caster);
    std::vector<unsigned> ids(places.size());
    // The sender creates the ids, one per place, so that they can travel in the command with the
    // places.
    std::ranges::generate(ids, &ObjectManager::CreateObjectID);
    services->SendSpawnObject(this, caster.GetCoords(), 0, places, ids, gGameEngine->GetRandomGen().GenerateSeed(),
                              weapon1, weapon2);
}

void Skill_AttackProjectileRing::SkillSpawnObject(Character& caster, const WorldCoords& origin, unsigned targetId,
                                                  const std::vector<WorldCoords>& places,
                                                  const std::vector<unsigned>& ids, unsigned weapon1, unsigned weapon2,
                                                  unsigned seed) {
    const SpawnList shots(origin, places, ids, GetNumProjectiles());
    // Without entries nothing is charged and no sound is played.
    if (shots.ids.empty()) return;
    ChargeOnce();
    PlayHitSound(origin);
    bool isHeard = false;
    shots.ForEach([&](const WorldCoords& place, unsigned id) {
        ProjectileBase* projectile = MakeProjectile(GetProjectileName(), id);
        // This leaves only the lambda, so the next entry is still tried, and the swipe sound falls
        // to the first projectile that can be made.
        if (!projectile) return;
        // The target point is the launch place itself, so it gives no direction; that is in the
        // launch coordinates.
        ProjectileInfo info{.launchCoords = place,
                            .sourceId = weapon1,
                            .alternateSourceId = weapon2,
                            .targetId = targetId,
                            .targetPoint = place};
        Prepare(*projectile, info, caster, seed);
        if (!isHeard) projectile->PlaySwipeSound(caster.GetCoords());
        isHeard = true;
        projectile->Launch();
    });
}

}  // namespace GAME
