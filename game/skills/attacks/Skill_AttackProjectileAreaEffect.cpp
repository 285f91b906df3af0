/*
 * Launches projectiles in several patterns: from the hand, dropped from above, as a burst around
 * an aimed shot, and as a ring or fan around the caster. The first three work out one launch at a
 * time and hand it to SendProjectile. The ring and the fan compute all their places first and send
 * them in a single call, and SkillSpawnObject creates the projectiles from such a list.
 * CreateProjectile and SkillSpawnObject follow the same order: make the projectile, fill in its
 * ProjectileInfo, prepare it, then launch it.
 */
#include "game/skills/attacks/Skill_AttackProjectileAreaEffect.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/items/Weapon.h"
#include "game/player/Player.h"
#include "game/skills/SkillManagerBase.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillServicesBase.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackProjectileAreaEffect, SkillActivatedSpell)
REGISTER_CLASS(Skill_AttackProjectileDrop, Skill_AttackProjectileAreaEffect)
REGISTER_CLASS(Skill_AttackProjectileBurst, SkillActivatedSpell)
REGISTER_CLASS(Skill_AttackProjectileRing, SkillActivatedSpell)
REGISTER_CLASS(Skill_AttackProjectileFan, Skill_AttackProjectileRing)

static constexpr Vec3 kVertical{0, 1, 0};
static constexpr float kRadiansPerDegree = std::numbers::pi_v<float> / 180;

// --- Area ------------------------------------------------------------------------------------------------------------

Skill_AttackProjectileAreaEffect::Skill_AttackProjectileAreaEffect() {
    m_classLabel = "^bAttack Area Effect";
    m_isSecondary = true;
}

WorldCoords Skill_AttackProjectileAreaEffect::GetLaunchPoint(Character& caster, const Name& event) const {
    return GetHandCoords(caster, event);
}

void Skill_AttackProjectileAreaEffect::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                                   const WorldVec3& target) {
    if (!GetManager().GetSkillServices() || !IsAimInLOS(caster, targetId, target)) return;
    for (int i = 0; i < GetNumProjectiles(); ++i) {
        // The launch point is asked for again for each projectile, so it follows the hand and can
        // be replaced by a subclass. Only the first projectile of a cast is marked as such.
        SendProjectile(GetLaunchPoint(caster, event), targetId, target, i == 0);
        IncHitIteration();
    }
}

void Skill_AttackProjectileAreaEffect::CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId,
                                                        const WorldVec3& aimPoint, unsigned isFirst, unsigned,
                                                        unsigned projectileId, unsigned seed) {
    if (isFirst) PlayHitSound(launch);
    // The special name is looked up by the id of the projectile, so single projectiles can differ
    // from the rest; an empty result means the usual one.
    const std::string special = GetSpecialProjectileName(projectileId);
    ProjectileBase* projectile = MakeProjectile(special.empty() ? GetProjectileName() : special, projectileId);
    if (!projectile) return;
    ProjectileInfo info;
    info.launchCoords = launch;
    info.sourceId = isFirst;
    info.targetId = targetId;
    info.targetPoint = aimPoint;
    info.duration = ToInt(GetModifierSum().activeDuration);
    Prepare(*projectile, info, owner, seed);
    projectile->PlaySwipeSound(owner.GetCoords());
    // If the special treatment takes the projectile over, it must not be launched a second time
    // here.
    if (!DoSpecialProjectileGo(owner, projectile)) projectile->Launch();
}

// --- Drop ------------------------------------------------------------------------------------------------------------

void Skill_AttackProjectileDrop::Load(const LoadTable& record) {
    Skill_AttackProjectileAreaEffect::Load(record);
    m_dropRadius = record.GetFloat("dropRadius");
    m_dropHeight = record.GetFloat("dropHeight");
    m_dropVariation = record.GetFloat("dropVariation");
    // The number from the record is bounded, since each unit of it means another projectile to
    // create on every cast.
    m_numProjectiles = BoundCount(record.GetInt("numProjectiles"), kProjectileLimit, record.GetName());
    m_launchesAboveTarget = record.GetBool("launchAboveTarget");
}

// The caster's own position, not the hand, is the base for a drop. ActivateNow then replaces it
// with a point above the caster or above the landing point.
WorldCoords Skill_AttackProjectileDrop::GetLaunchPoint(Character& caster, const Name&) const {
    return caster.GetCoords();
}

// Scales the random number by its maximum, so callers can multiply the result by the range they
// need.
static float DrawFraction() { return static_cast<float>(GameRand()) / kGameRandMax; }

// The distance is drawn evenly, not the area, so the points crowd towards the middle: half of them
// fall within half the radius, which is only a quarter of the circle.
static Vec3 DrawStepAside(float farthest) {
    const float angle = DrawFraction() * 2 * std::numbers::pi_v<float>;
    const float distance = DrawFraction() * farthest;
    return {std::cos(angle) * distance, 0, std::sin(angle) * distance};
}

WorldVec3 Skill_AttackProjectileDrop::GetLaunchPointAbove(const WorldVec3& base) const {
    Vec3 step = DrawStepAside(m_dropRadius);
    // Spreads the height evenly on both sides of the middle: a height of 10 with a variation of 2
    // gives 8 to 12.
    step.y = m_dropHeight - m_dropVariation + DrawFraction() * 2 * m_dropVariation;
    WorldVec3 point = base;
    point.TranslateInRegion(step);
    return point;
}

void Skill_AttackProjectileDrop::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                             const WorldVec3& target) {
    if (!GetManager().GetSkillServices() || !IsAimInLOS(caster, targetId, target)) return;
    const auto* entity = ObjectManager::GetObject<Entity>(targetId);
    for (int i = 0; i < GetNumProjectiles(); ++i) {
        // Each projectile scatters from the original centre, not from the landing point before it,
        // so the pattern doesn't drift. If the target no longer exists, the given point is the
        // centre.
        WorldVec3 landing = entity ? entity->GetCoords() : target;
        landing.TranslateInRegion(DrawStepAside(GetModifierSum().targetRadius));
        WorldCoords launch = GetLaunchPoint(caster, event);
        // Above the target, each projectile starts over its own landing point, but with a further
        // random step aside of up to the drop radius, so its path can slant a little.
        launch.Translation(GetLaunchPointAbove(m_launchesAboveTarget ? landing : launch));
        // Sent with no target id, because the scattered point is what counts and not the target it
        // was scattered around.
        SendProjectile(launch, 0, landing, i == 0);
        IncHitIteration();
    }
}

// --- Burst -----------------------------------------------------------------------------------------------------------

Skill_AttackProjectileBurst::Skill_AttackProjectileBurst() {
    m_classLabel = "^bProjectile Burst Attack";
    m_isPrimary = m_isSecondary = true;
    m_usesDefaultWhenCoolingDown = true;
}

// Only a skill whose manager belongs to a player can do without a clear line of sight.
bool Skill_AttackProjectileBurst::GetRequiresLOS() const { return !DynamicCast<Player>(GetManager().GetParent()); }

// Prefers the attachment point named Target on an actor, but only in the targeting mode of that
// name. Other entities and modes use the plain position, and a target that can't be resolved
// leaves the given point.
WorldVec3 Skill_AttackProjectileBurst::GetAimPoint(unsigned targetId, const WorldVec3& target) const {
    static const Name kTarget = "Target";
    const Entity* entity = ResolveValidateTarget(targetId);
    if (!entity) return target;
    const auto* actor = DynamicCast<Actor>(entity);
    return actor && GetSkillProfile().GetTargetingMode() == SkillTargetingMode::Target
               ? actor->GetAttachedCoords(kTarget)
               : entity->GetCoords();
}

WorldCoords Skill_AttackProjectileBurst::GetBurstCoords(const Character& caster, const Name& event,
                                                        const WorldVec3& aimPoint) const {
    WorldCoords launch = GetLaunchCoords(caster, event);
    // An alternate source keeps its own orientation; the turn towards the aim below is meant for
    // launches from the caster.
    if (ObjectManager::GetObject(GetSkillProfile().GetAlternateSourceLocationId())) return launch;
    Vec3 way = World::GetDirection(caster.GetCoords(), aimPoint);
    // Without its height, the direction turns the launch frame sideways only, so it stays upright
    // when the aim is uphill or downhill.
    way.y = 0;
    // An aim straight above, below or at the caster leaves no horizontal direction to look in, so
    // the frame keeps the one it has.
    if (way != Vec3()) launch.LookIn(launch, way, kVertical);
    return launch;
}

void Skill_AttackProjectileBurst::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                              const WorldVec3& target) {
    if (GetManager().GetSkillServices()) {
        const WorldVec3 aimPoint = GetAimPoint(targetId, target);
        const WorldCoords launch = GetBurstCoords(caster, event, aimPoint);
        unsigned weapon1 = 0, weapon2 = 0;
        GetWeaponIdsForCallback(event, weapon1, weapon2);
        // The first shot goes exactly at the aim point and is the only one that carries the target
        // id.
        SendProjectile(launch, targetId, aimPoint, weapon1, weapon2);

        const SkillProfile_Modifiers numbers = GetModifierSum();
        const Vec3 direction = World::GetDirection(launch, aimPoint);
        // Starts at 1 because the aimed shot counts towards the number: a launch number of 5 adds
        // four scattered shots, and 1 or less adds none.
        for (int i = 1; i < numbers.projectileLaunchNumber; ++i) {
            // The rotation applies to either side, so a value of 30 spreads the shots over 60
            // degrees in all.
            const float angle = gGameEngine->GetRandomGen().FGenerate(-numbers.projectileLaunchRotation,
                                                                      numbers.projectileLaunchRotation);
            Coords turn;
            turn.Rotate(kVertical, angle * kRadiansPerDegree);
            WorldVec3 point = launch;
            // Turning around the vertical axis keeps the slope of the aimed shot, so the extra
            // ones rise or fall just as steeply.
            point.TranslateInRegion(turn.TransformDirection(direction));
            ClearHitIteration();
            SendProjectile(launch, 0, point, weapon1, weapon2);
        }
    }
    // Outside the condition, so the sound is played even if nothing could be sent.
    PlayHitSound(caster.GetCoords());
}

// --- Ring and fan ----------------------------------------------------------------------------------------------------

Skill_AttackProjectileRing::Skill_AttackProjectileRing() {
    m_classLabel = "^bProjectile Ring Attack";
    m_skillType = Skill_Type::Untargeted;
    m_isSecondary = true;
}

Skill_AttackProjectileFan::Skill_AttackProjectileFan() {
    m_classLabel = "^bProjectile Fan Attack";
    m_skillType = Skill_Type::Aimed;
}

bool Skill_AttackProjectileRing::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place,
                                                bool useOwnPosition, float radius) const {
    return Skill::GetValidTarget(user, targetId, place, useOwnPosition, radius);
}

// Spreads the places evenly over the rotation, centred on the caster's forward direction. The
// modifiers may give a number below 1, but there is at least one place.
std::vector<WorldCoords> Skill_AttackProjectileRing::GetPlaces(const Character& caster) const {
    constexpr Vec3 kHandHeight{0, 1, 0};
    const SkillProfile_Modifiers numbers = GetModifierSum();
    const int count = std::max(numbers.projectileLaunchNumber, 1);
    const float angle = numbers.projectileLaunchRotation * kRadiansPerDegree;
    std::vector<WorldCoords> places;
    for (int i = 0; i < count; ++i) {
        WorldCoords place = caster.GetCoords();
        // With 4 projectiles over 360 degrees, the turns are -180, -90, 0 and 90. Dividing by the
        // count and not by one less keeps the last from landing on the first in a full circle.
        place.Rotate(kVertical, angle * (static_cast<float>(i) / static_cast<float>(count) - 0.5f));
        // Comes after the rotation, so the forward axis is already that of the projectile. The
        // step moves it to the edge of the caster's body, so it doesn't start in the middle.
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
    // The second weapon is passed on only if it is an off-hand item; any other id is dropped.
    if (!ObjectManager::GetObject<WeaponArmor_Offhand>(weapon2)) weapon2 = 0;
    const std::vector<WorldCoords> places = GetPlaces(caster);
    std::vector<unsigned> ids(places.size());
    // The ids are made by the sender, one for each place, and travel with the places.
    // SkillSpawnObject then creates each projectile under the id it is given and doesn't choose
    // one itself.
    std::ranges::generate(ids, &ObjectManager::CreateObjectID);
    services->SendSpawnObject(this, caster.GetCoords(), 0, places, ids, gGameEngine->GetRandomGen().GenerateSeed(),
                              weapon1, weapon2);
}

void Skill_AttackProjectileRing::SkillSpawnObject(Character& caster, const WorldCoords& origin, unsigned targetId,
                                                  const std::vector<WorldCoords>& places,
                                                  const std::vector<unsigned>& ids, unsigned weapon1, unsigned weapon2,
                                                  unsigned seed) {
    // An empty list leaves before Charge, so it costs nothing and makes no sound.
    if (ids.empty()) return;
    // Charged once for the whole ring, however many projectiles it has.
    Charge();
    PlayHitSound(origin);
    bool isHeard = false;
    for (size_t i = 0; i < ids.size(); ++i) {
        ProjectileBase* projectile = MakeProjectile(GetProjectileName(), ids[i]);
        if (!projectile) continue;
        ProjectileInfo info;
        // Should there be fewer places than ids, the remaining projectiles start at the origin.
        info.launchCoords = i < places.size() ? places[i] : origin;
        // There is no point to aim at, so the target point is the launch point, and the heading
        // lies in the rotation that GetPlaces gave the place.
        info.targetPoint = info.launchCoords;
        info.targetId = targetId;
        info.sourceId = weapon1;
        info.alternateSourceId = weapon2;
        Prepare(*projectile, info, caster, seed);
        if (!isHeard) projectile->PlaySwipeSound(caster.GetCoords());
        // Set only once a projectile exists, so if the first can't be created, the next one that
        // can plays the sound for the ring.
        isHeard = true;
        projectile->Launch();
    }
}

}  // namespace GAME
