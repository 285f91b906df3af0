/*
 * Attacks with the weapons in hand, by shooting or by melee as Shoots decides; the range profile,
 * the search for a target and the strike all follow that one answer. An attack starts with an
 * animation, its swipe event brings sounds and weapon trails, its hit event activates the skill,
 * and EndAction stops the trails. Projectile hits are announced through SendHits. StrikeAround can
 * spread a hit once to enemies nearby, and the damage estimates combine both hands.
 */
#include "game/skills/activated/SkillActivatedWeapon.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Numbers.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/AnimationSet.h"
#include "game/core/GameEngine.h"
#include "game/items/equipment/Weapon.h"
#include "game/player/Player.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// --- What weapon skills share ----------------------------------------------------------------------------------------

WeaponSkillBase::WeaponSkillBase() {
    m_targetType = SkillTargetType::Enemy;
    m_animationType = AnimationSet_Type::Attack;
}

// A subclass that overrides this changes range, targeting and strike together.
bool WeaponSkillBase::Shoots() const { return GetManager().IsRangedWeapon(); }

void WeaponSkillBase::Update(Character& character, int elapsedMs) {
    Skill::Update(character, elapsedMs);
    // Refreshed on each update, because the user may have swapped a melee weapon for a ranged one
    // since the last.
    m_rangeProfile = Shoots() ? GetManager().GetWeaponRangeProfile() : Skill_RangeProfile::Melee;
}

bool WeaponSkillBase::FindTarget(const Character& user, unsigned& targetId, const WorldVec3& place, bool useOwnPosition,
                                 float radius, bool targetRequired) const {
    return Shoots() ? GetValidRangedTarget(user, targetId, place, useOwnPosition, radius, targetRequired)
                    : GetValidMeleeTarget(user, targetId, place, useOwnPosition, radius, targetRequired);
}

// The origin is the launch point, not the point of impact. The seed is drawn once here and travels
// with the announcement, so that its receivers share it. The caller decides about the fumble,
// which needn't be the projectile's own.
void WeaponSkillBase::SendHits(const ProjectileInfo& projectile, const std::vector<unsigned>& targets, bool fumbled) {
    SendProjectileHits(projectile, targets,
                       {.origin = projectile.launchCoords,
                        .weapon1 = projectile.sourceId,
                        .weapon2 = projectile.alternateSourceId,
                        .seed = gGameEngine->GetRandomGen().GenerateSeed(),
                        .fumbled = fumbled,
                        .poolReference = projectile.poolReference});
}

bool WeaponSkillBase::StrikeWithWeapons(Character& attacker, const Name& event, unsigned targetId,
                                        const WorldVec3& target) {
    // The event decides which hand strikes, and for a shot also the point it is launched from.
    unsigned weapon1 = 0, weapon2 = 0;
    GetWeaponIdsForCallback(event, weapon1, weapon2);
    return Shoots() ? ExecuteRangedAttack(attacker, GetCoordsFromCallback(attacker, event), targetId, target, weapon1,
                                          weapon2)
                    : ExecuteMeleeAttack(attacker, targetId, target, weapon1, weapon2);
}

bool WeaponSkillBase::StrikeAround(Character& attacker, const Entity& target, const AttackInfo& hit) {
    // Spread hits are announced with followUp set, and this check stops them here. Without it, two
    // enemies close together could pass a hit back and forth without end.
    if (!GetManager().GetSkillServices() || hit.followUp) return false;
    const WorldCoords centre = target.GetCoords();
    GetManager().CreateFxPak(GetSkillProfile().GetRadiusEffectName(GetCurrentLevel()), centre, false);

    std::vector<unsigned> targets;
    gGameEngine->GetTargetsInRadius(attacker.GetFactionPack(), centre, GetModifierSum().targetRadius, targets,
                                    target.GetObjectId(), /*friends=*/false, /*includeHiding=*/false);
    // The result is still true: it tells that the hit was allowed to spread, not that it reached
    // anyone. The effect has been shown by then too.
    if (targets.empty()) return true;
    Announce(targets, {.origin = centre,
                       .weapon1 = hit.weapon2,
                       .weapon2 = hit.weapon1,
                       .melee = hit.melee,
                       .followUp = true,
                       .poolReference = hit.poolReference});
    return true;
}

// Dual-wielded weapons alternate.
float WeaponSkillBase::CalculateDPSOfHands(SkillAttackInfo& info) {
    // Take hands of 10 to 20 and 6 to 12 at 2 attacks per second. The average is 15 + 9 = 24 and
    // the sum 16 + 32 = 48, which gives 0.5 * 24 + 0.5 * 48 = 36. That equals 0.75 * 2 * 24, the
    // same share that scales the shown range to 12 to 24.
    constexpr float kShareOfEach = 0.75f;
    info.shownMin = info.min1 + info.min2;
    info.shownMax = info.max1 + info.max2;
    // Without two weapons, the rate counts the first hand alone: 10 to 20 at 2 attacks per second
    // gives 30.
    if (!info.dualWield || !(info.max1 > 0)) return RoundHalfUp((info.min1 + info.max1) / 2 * info.attacksPerSecond);
    const float average = (info.min1 + info.max1) / 2 + (info.min2 + info.max2) / 2;
    // Must be taken before the shown values are scaled, or the share would count twice in this
    // part.
    const float sum = info.shownMin + info.shownMax;
    info.shownMin *= kShareOfEach;
    info.shownMax *= kShareOfEach;
    return RoundHalfUp(0.25f * info.attacksPerSecond * average + 0.25f * info.attacksPerSecond * sum);
}

// --- The attack ------------------------------------------------------------------------------------------------------

REGISTER_CLASS(SkillActivatedWeapon, SkillActivated)

float SkillActivatedWeapon::GetRunSpeedAcceleration() const { return GetModifierSum().speedAcceleration; }

// Picks the plain attack for a target within 45 degrees of the player's view and a turning one
// beyond that: 30 degrees off needs no turn, 60 does.
static AnimationSet_Type GetPlayersAttack(const Character& player, unsigned targetId, const WorldVec3& target) {
    constexpr float kLeastTurn = std::numbers::pi_v<float> / 4;
    const Entity* entity = ObjectManager::GetObject<Entity>(targetId);
    // A target that still exists counts where it stands now; the given place serves only when the
    // id finds nothing. Height is then dropped, so a target up a slope doesn't seem to be off to
    // the side.
    Vec3 way = (entity ? entity->GetCoords() : target) - player.GetCoords();
    way.y = 0;
    const Vec3 direction = way.Normalized();
    // Rounding can push the dot product of two unit vectors slightly past 1, where acos has no
    // result; hence the clamp.
    const float angle = std::acos(std::clamp(direction.Dot(player.GetCoords().GetForward()), -1.0f, 1.0f));
    // A target on the player's own spot has no direction, so there is nothing to turn to.
    if (direction == Vec3() || angle < kLeastTurn) return AnimationSet_Type::Attack;
    return direction.Dot(player.GetCoords().GetRight()) < 0 ? AnimationSet_Type::AttTurnRight90
                                                            : AnimationSet_Type::AttTurnLeft90;
}

bool SkillActivatedWeapon::StartAction(Character& character, unsigned targetId, const WorldVec3& target, unsigned,
                                       const TargetLeadingData&) {
    // Only players turn; other characters use the plain attack at whatever angle the target
    // stands.
    const AnimationSet_Type attack =
        DynamicCast<Player>(&character) ? GetPlayersAttack(character, targetId, target) : AnimationSet_Type::Attack;
    return StartAnimation(character, attack, GetManager().GetAttackSpeed());
}

void SkillActivatedWeapon::SwipeAction(Character& character, const Name& event, unsigned, const WorldVec3&) {
    static const Name kRight = "SwipeRight", kLeft = "SwipeLeft", kBoth = "SwipeBoth";
    PlayWeaponSwipeSound(character, event);
    PlaySwipeSound(character.GetCoords());
    const auto startTrail = [](unsigned weaponId) {
        // A hand whose id doesn't resolve to a weapon gets no trail.
        if (Weapon* weapon = ObjectManager::GetObject<Weapon>(weaponId)) weapon->EnableWeaponTrail();
    };
    if (event == kRight || event == kBoth) startTrail(GetManager().GetRightHandWeapon());
    if (event == kLeft || event == kBoth) startTrail(GetManager().GetLeftHandWeapon());
}

void SkillActivatedWeapon::HitAction(Character& character, const Name& event, unsigned targetId,
                                     const WorldVec3& target) {
    ActivateNow(character, event, targetId, target);
}

bool SkillActivatedWeapon::EndAction(Character&) {
    // Stops the trails that SwipeAction started, without asking which hands swung.
    StopWeaponTrails();
    return true;
}

// A skill with a warm-up run needs a real target to run to.
bool SkillActivatedWeapon::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place,
                                          bool useOwnPosition, float radius) const {
    return FindTarget(user, targetId, place, useOwnPosition, radius, GetSkillProfile().AllowsWarmUp());
}

void SkillActivatedWeapon::TargetInformation(const ProjectileInfo& projectile, const WorldCoords&,
                                             const std::vector<unsigned>& targets) {
    SendHits(projectile, targets, projectile.fumbled);
}

// With a cooldown, the attack speed no longer matters: one blow with both hands lands per
// cooldown. Hands of 10 to 20 and 6 to 12 show 16 to 32, an average of 24, and a cooldown of 5
// seconds reduced by 0.2 to 4 gives 6.
float SkillActivatedWeapon::CalculateDPS(SkillAttackInfo& info) const {
    const float cooldown = (1 - info.cooldownReduction) * GetModifierSum().cooldownTime;
    if (!(cooldown > 0)) return CalculateDPSOfHands(info);
    info.shownMin = info.min1 + info.min2;
    info.shownMax = info.max1 + info.max2;
    return RoundHalfUp((info.shownMin + info.shownMax) / 2 / cooldown);
}

}  // namespace GAME
