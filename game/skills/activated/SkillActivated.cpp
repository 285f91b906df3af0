/*
 * Gives activated skills their shared tools: actions that do nothing by default, the search for
 * targets, projectiles, damage and buffs. An attack has two halves. The Execute methods need the
 * manager's services; they choose targets, draw random seeds where needed and announce the result
 * without dealing damage. The other half acts on what it is given: the Create methods build,
 * prepare and launch projectiles, and the Apply methods strike the listed targets. Target id 0
 * stands for "nobody" throughout, and a target out of reach is turned into 0 early on.
 */
#include "game/skills/activated/SkillActivated.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/geometry/Volumes.h"
#include "engine/graphics/GraphicsAnim.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundPak.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/items/equipment/Weapon.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

REGISTER_CLASS(SkillActivated, Skill)

void SkillActivated::Load(const LoadTable& record) {
    Skill::Load(record);
    m_additionalProjectileEffect = record.GetString("additionalProjectileFX");
    m_cameraShakeDuration = record.GetFloat("cameraShakeDurationSecs");
    m_cameraShakeAmplitude = record.GetFloat("cameraShakeAmplitude");
}

// --- The action ------------------------------------------------------------------------------------------------------

bool SkillActivated::StartAction(Character&, unsigned, const WorldVec3&, unsigned, const TargetLeadingData&) {
    // By default a skill has no action: the start reports failure, while the end reports success.
    // A derived class overrides the steps it has.
    return false;
}
void SkillActivated::SwipeAction(Character&, const Name&, unsigned, const WorldVec3&) {}
void SkillActivated::HitAction(Character&, const Name&, unsigned, const WorldVec3&) {}
bool SkillActivated::EndAction(Character&) { return true; }
bool SkillActivated::WarmUpStart(Character&) { return false; }
void SkillActivated::WarmUpEnd(Character&) {}
void SkillActivated::ActivateNow(Character&, const Name&, unsigned, const WorldVec3&) {}

bool SkillActivated::StartAnimation(Character& character, AnimationSet_Type type, float speed) {
    // The special animation has priority. The normal one is tried only if that fails, so one call
    // starts at most one of them.
    return MayBegin() && (StartSpecialAnimation(character, speed, false) ||
                          StartNormalAnimation(character, type, Name::noName, speed, false, 0));
}

void SkillActivated::CameraShake(Character& character) {
    constexpr float kNoShake = 0.0001f;  // seconds
    if (m_cameraShakeDuration > kNoShake)
        character.SendCameraShakeEvent(SecondsToMs(m_cameraShakeDuration), m_cameraShakeAmplitude);
}

// The hit event of an animation, which tells which hands strike.
static Name GetHitEvent(const GraphicsAnim& clip) {
    static const Name kRight = "RightHandHit", kLeft = "LeftHandHit", kBoth = "Both";
    const bool strikesLeft = clip.HasCallbackPoint(kLeft);
    if (clip.HasCallbackPoint(kRight)) return strikesLeft ? kBoth : kRight;
    return strikesLeft ? kLeft : Name::noName;
}

// Prefers the special animation and falls back to the normal one if the profile names none or the
// character's set lacks its clip. The three outputs are written only once a clip is found; without
// one they keep the caller's values.
bool SkillActivated::GetHitCallbackPoint(const Character& character, Name& event, unsigned& length,
                                         unsigned& frameRate) const {
    const AnimationSet* clips = character.GetAnimationSet();
    if (!clips) return false;
    const Name& special = GetSkillProfile().GetSpecialAnimationName();
    const GraphicsAnim* clip = special.IsEmpty() ? nullptr : clips->GetClip(AnimationSet_Type::Special, special);
    const bool isSpecial = clip != nullptr;
    if (!isSpecial && m_animationType != AnimationSet_Type::None) clip = clips->GetClip(m_animationType, Name::noName);
    if (!clip) return false;
    event = GetHitEvent(*clip);
    length = clip->GetLength();
    frameRate = clip->GetFrameRate();
    // A special clip counts even without a hit event, so callers can get true together with an
    // empty event. A normal clip needs one.
    return isSpecial || !event.IsEmpty();
}

// --- Finding targets -------------------------------------------------------------------------------------------------

// Measured as seen from above: on a slope the target stands higher or lower, and small foes stay below a horizontal
// cone.
static bool IsWithinAngle(const Character& character, unsigned targetId, float degrees, float distance) {
    // The id must belong to an existing entity in a region, as there is no null check. The caller
    // passes ids that a search has just delivered.
    const auto* target = ObjectManager::GetObject<Entity>(targetId);
    // The bounding box is relative to the target's region, so the character's position is
    // converted to the same region before the two are compared.
    const Ray ahead{target->GetRegion()->GetRelativePosition(character.GetCoords()),
                    character.GetCoords().GetForward()};
    ABBox box = target->GetRegionBoundingBox();
    box.centre.y = ahead.origin.y;
    return Intersects(box, Cone(ahead, degrees * std::numbers::pi_v<float> / 180, distance));
}

// Targets found by the search come first, and the aimed target last.
std::vector<unsigned> SkillActivated::FindMeleeTargets(const Character& character, unsigned targetId) const {
    constexpr float kStraightAhead = 10;  // degrees
    const float reach = gGameEngine->GetMeleeTargetDistance();
    // From here on a target beyond melee reach counts as no target, which lets the search below
    // look for another.
    if (!IsTargetInRange(character, targetId, reach)) targetId = 0;

    std::vector<unsigned> targets;
    const auto findAhead = [&](float angle, float distance) {
        constexpr float kHalfTurn = 180;  // degrees
        // Searches at least 180 degrees wide so that foes above or below aren't missed, then lets
        // the flat test narrow the result to the real angle.
        gGameEngine->GetTargetsInCone(character.GetFactionPack(), character.GetCoords(),
                                      character.GetCoords().GetForward(), std::max(angle, kHalfTurn), distance, targets,
                                      targetId, /*friends=*/false, /*includeHiding=*/false);
        std::erase_if(targets, [&](unsigned id) { return !IsWithinAngle(character, id, angle, distance); });
    };
    const auto keepAtMost = [&](size_t count) { targets.resize(std::min(targets.size(), count)); };

    const SkillProfile_Modifiers numbers = GetModifierSum();
    // With a target angle the attack is a sweep that looks for more foes even if one is aimed at.
    // Without it, the aimed target is the only one, or a single foe is looked for.
    if (numbers.targetAngle != 0) {
        findAhead(numbers.targetAngle, gGameEngine->GetMeleeAutoTargetDistance());
        // Leaves room for the aimed target, which is appended below: for 3 targets, 2 found ones
        // stay if there is an aimed one, otherwise 3. A number below 1 sets no limit, and that
        // test also keeps the unsigned subtraction from wrapping.
        if (numbers.targetNumber >= 1) keepAtMost(static_cast<size_t>(numbers.targetNumber) - (targetId != 0));
    } else if (targetId == 0) {
        // A blow aimed at nobody takes the first foe found in a narrow cone ahead.
        findAhead(kStraightAhead, reach);
        keepAtMost(1);
    }
    if (targetId != 0) targets.push_back(targetId);
    return targets;
}

bool SkillActivated::ExecuteMeleeAttack(Character& character, unsigned targetId, const WorldVec3&, unsigned weapon1,
                                        unsigned weapon2) {
    SkillServicesBase* services = GetManager().GetSkillServices();
    if (!services) return false;
    const std::vector<unsigned> targets = FindMeleeTargets(character, targetId);
    // Hitting nobody is reported as failure, and nothing is announced.
    if (targets.empty()) return false;
    AnnounceHits(*services, character, targets,
                 {.origin = character.GetCoords(),
                  .weapon1 = weapon1,
                  .weapon2 = weapon2,
                  .seed = gGameEngine->GetRandomGen().GenerateSeed(),
                  .melee = true});
    return true;
}

static constexpr float kCastReach = 20;  // metres

bool SkillActivated::ExecuteRadiusAttack(Character& character, unsigned targetId, const WorldVec3& centre) {
    if (!GetManager().GetSkillServices()) return false;
    // The aimed target must be within reach of the caster, not of the centre.
    if (!IsTargetInRange(character, targetId, kCastReach)) targetId = 0;

    std::vector<unsigned> targets;
    const float radius = GetModifierSum().targetRadius;
    // A centre too far from the caster cancels the search but not the attack: with the centre 25
    // metres away and the aimed target at 15, that target alone is hit.
    if (radius > 0 && World::GetDistance(character.GetCoords(), centre) < kCastReach)
        gGameEngine->GetTargetsInRadius(character.GetFactionPack(), centre, radius, targets, targetId,
                                        /*friends=*/false, /*includeHiding=*/false);
    if (targetId != 0) targets.push_back(targetId);
    if (targets.empty()) return false;
    Announce(targets, {.origin = character.GetCoords()});
    return true;
}

void SkillActivated::SendTargetInReach(const Character& character, unsigned targetId) {
    // The id is resolved first, so a target that no longer exists ends the call before its
    // distance matters.
    if (!ResolveValidateTarget(targetId) || !IsTargetInRange(character, targetId, kCastReach)) return;
    Announce({targetId}, {.origin = character.GetCoords()});
}

bool SkillActivated::SwapPlaces(Character& caster, Character& target) const {
    constexpr float kLag = 5;  // metres that this machine's copies may be behind
    // Allows 25 metres in all, the usual 20 and 5 for the lag, so that a swap isn't refused
    // because of slightly old positions.
    if (IsFixedInPlace(target) || !IsTargetInRange(caster, target.GetObjectId(), kCastReach + kLag)) return false;
    // Both places are copied before anyone moves. If the caster's destination were read after the
    // first teleport, it would be the caster's own place.
    const WorldCoords casterPlace = caster.GetCoords(), targetPlace = target.GetCoords();
    target.TeleportToLocation(casterPlace);
    caster.TeleportToLocation(targetPlace);
    return true;
}

// --- Shots -----------------------------------------------------------------------------------------------------------

namespace {

// The spread of projectiles that have no target of their own, to either side of the aimed point.
struct Scatter {
    WorldVec3 centre;
    Vec3 side;
    float width = 0;  // to either side

    // Finds the line across the shot on which stray projectiles land. The centre is the target,
    // unless that lies behind the shooter.
    Scatter(const WorldCoords& launch, const WorldVec3& target, float halfAngle) : centre(target) {
        constexpr float kStraightAhead = 10;  // metres
        const Vec3 way = target - launch;
        Vec3 direction = way.Normalized();
        float distance = way.Length();
        // Never shoot backwards.
        if (!(direction.Dot(launch.GetForward()) > 0)) {
            // Also reached if the target is at the launch point, since a direction without length
            // doesn't give a product above 0. The aim becomes a point 10 metres ahead.
            direction = launch.GetForward();
            distance = kStraightAhead;
            centre = launch;
            centre.TranslateInRegion(FollowGround(launch, direction * distance));
        }
        // A horizontal vector at right angles to the shot: the direction (0, 0, 1) gives (1, 0,
        // 0).
        side = Vec3{direction.z, 0, -direction.x}.Normalized();
        // A shot straight up or down has no horizontal part, so the launch position supplies the
        // side.
        if (side == Vec3()) side = launch.GetRight();
        // The spread grows with the distance: a half angle of 0.1 radians gives about 1 metre to
        // either side at 10 metres, and 2 at 20.
        width = std::tan(halfAngle) * distance;
    }

    WorldVec3 DrawPoint() const {
        WorldVec3 point = centre;
        // Draws anew on each call, so the stray projectiles of one volley get separate points.
        point.TranslateInRegion(FollowGround(centre, side * (width * RandomSignedShare())));
        return point;
    }
};

}  // namespace

// Enemies right beside the target get one projectile each, before the target does.
bool SkillActivated::ExecuteRangedAttack(Character& character, const WorldCoords& launch, unsigned targetId,
                                         const WorldVec3& target, unsigned weapon1, unsigned weapon2) {
    constexpr float kBesideTarget = 1;  // metres
    SkillServicesBase* services = GetManager().GetSkillServices();
    if (!services) return false;
    const SkillProfile& profile = GetSkillProfile();
    const SkillProfile_Modifiers numbers = GetModifierSum();
    const unsigned level = GetCurrentLevel();
    // The skill's own number and the modifiers are added before the limit applies, so bonuses
    // can't exceed it.
    const int count = BoundCount(profile.GetNumberOfProjectiles(level) + numbers.projectileLaunchNumber,
                                 kProjectileLimit, GetObjectName());

    std::vector<unsigned> targets;
    if (count > 1) {
        gGameEngine->GetTargetsInRadius(character.GetFactionPack(), target, kBesideTarget, targets, targetId,
                                        /*friends=*/false, /*includeHiding=*/false);
        // Keeps one projectile for the aimed target: with 3 projectiles and 5 foes beside it, 2 of
        // them get one and the target gets the third.
        targets.resize(std::min(targets.size(), static_cast<size_t>(count) - 1));
    }
    // Added even if it is 0; that entry resolves to no entity and its projectile is aimed at a
    // point.
    targets.push_back(targetId);

    // The profile's angle covers both sides and is halved, while the modifier is added to each
    // side in full: 0.4 and 0.1 give 0.3.
    const Scatter scatter(launch, target, profile.GetProjectileAngle(level) * 0.5f + numbers.projectileAngle);
    for (int i = 0; i < count; ++i) {
        // Projectiles beyond the list have no target. With 5 projectiles, one foe beside the
        // target and the target itself, numbers 0 and 1 fly at those two and 2 to 4 are scattered.
        // The first projectile isn't scattered: without an entity it goes to the centre.
        const unsigned id = static_cast<size_t>(i) < targets.size() ? targets[i] : 0;
        const Entity* entity = ResolveValidateTarget(id);
        WorldVec3 point = scatter.centre;
        if (entity)
            point = entity->GetCoords();
        else if (i > 0)
            point = scatter.DrawPoint();
        // Each projectile gets a seed of its own, so their random results don't repeat one
        // another.
        services->SendCreateProjectile(this, launch, id, point, gGameEngine->GetRandomGen().GenerateSeed(), weapon1,
                                       weapon2);
    }
    return count > 0;
}

// A projectile set by the skill's modifiers replaces the one in the profile for the current level.
std::string SkillActivated::GetProjectileName() const {
    SkillProfile_ProjectileModifiers changes;
    GetSkillProjectileModifierData(changes, true);
    return !changes.projectileOverride.empty() ? changes.projectileOverride
                                               : GetSkillProfile().GetProjectileName(GetCurrentLevel());
}

void SkillActivated::AddProjectileEffects(ProjectileBase* projectile) const {
    // A projectile marked as cast gets the effect even if the skill isn't enabled at that moment.
    if ((IsSkillEnabled() || projectile->IsFromCast()) && !m_additionalProjectileEffect.empty())
        projectile->SetSkillFlightFx(m_additionalProjectileEffect);
}

// Launches the weapon's projectile from its muzzle, unless that pokes through a closed gate.
void SkillActivated::CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId,
                                      const WorldVec3& aimPoint, unsigned weapon1, unsigned weapon2,
                                      unsigned projectileId, unsigned seed) {
    static const Name kMuzzle = "Shoot";
    ProjectileInfo info;
    info.launchCoords = launch;
    const Weapon* weapon = ObjectManager::GetObject<Weapon>(weapon1);
    // The second weapon counts only if the first id yields none. The weapon chosen here supplies
    // the sound, the record, the piercing chance and the muzzle.
    if (!weapon) weapon = ObjectManager::GetObject<Weapon>(weapon2);
    std::string record;
    if (weapon) {
        weapon->PlayHitSound(owner.GetCoords());
        record = weapon->GetProjectileName();
        info.piercingChance = weapon->GetProjectilePiercingChance();
        // Only a weapon that is attached to something and stands in a region can tell where its
        // muzzle is; otherwise the shot starts at `launch`.
        if (weapon->GetParent() && weapon->GetRegion()) {
            const WorldCoords muzzle = weapon->GetAttachedCoords(kMuzzle);
            if (muzzle.GetRegion() && IsTargetInLOS(launch, muzzle)) info.launchCoords = muzzle;
        }
    }
    PlayHitSound(owner.GetCoords());

    // The id comes from the caller and isn't made up here. If creation fails, the shot is logged
    // and dropped, though its sounds have already been played.
    auto* projectile = ObjectManager::CreateObjectFromFile<ProjectileBase>(record, projectileId);
    if (!projectile) {
        gEngine->Log(kLogFailure, "Failed to spawn ranged projectile (%s) (%s)", record.c_str(),
                     weapon ? weapon->GetObjectName().c_str() : "");
        return;
    }
    // Both ids are passed on as given, even if the projectile was taken from the second weapon.
    info.sourceId = weapon1;
    info.alternateSourceId = weapon2;
    info.targetId = targetId;
    info.targetPoint = aimPoint;
    Launch(*projectile, info, owner, seed);
}

// Fires the skill's own projectile in place of the weapon's: it starts exactly at `launch`, and
// the source ids are merely recorded, with no muzzle, weapon sound or weapon piercing.
void SkillActivated::CreateOwnProjectile(Character& owner, const WorldCoords& launch, unsigned targetId,
                                         const WorldVec3& aimPoint, unsigned sourceId, unsigned alternateSourceId,
                                         unsigned projectileId, unsigned seed) {
    ProjectileInfo info{.launchCoords = launch,
                        .sourceId = sourceId,
                        .alternateSourceId = alternateSourceId,
                        .targetId = targetId,
                        .targetPoint = aimPoint,
                        .duration = ToInt(GetModifierSum().activeDuration)};
    CreateOwnProjectile(owner, info, projectileId, seed);
}

// Changes `info`, because Prepare fills in the fields that concern the skill and the owner.
void SkillActivated::CreateOwnProjectile(Character& owner, ProjectileInfo& info, unsigned projectileId, unsigned seed) {
    if (ProjectileBase* projectile = MakeProjectile(GetProjectileName(), projectileId))
        Launch(*projectile, info, owner, seed);
}

// The result isn't ready to fly: it still has to go through Prepare, which Launch does itself. It
// is null if creation fails.
ProjectileBase* SkillActivated::MakeProjectile(const std::string& record, unsigned projectileId) const {
    auto* projectile = ObjectManager::CreateObjectFromFile<ProjectileBase>(record, projectileId);
    if (!projectile)
        gEngine->Log(kLogFailure, "Failed to spawn projectile (%s) (%s)", record.c_str(), GetObjectName().c_str());
    return projectile;
}

// Does everything short of the launch. The fields of `info` must be complete before LoadInfo hands
// them to the projectile.
void SkillActivated::Prepare(ProjectileBase& projectile, ProjectileInfo& info, Character& owner, unsigned seed) const {
    info.skillId = GetObjectId();
    info.ownerId = owner.GetObjectId();
    info.factions = owner.GetFactionPack();
    // Added to what the caller set, so a weapon's 10 and a modifier of 15 make 25. Use a fresh
    // `info` for each projectile: a second pass with the same one would make it 40.
    info.piercingChance += GetModifierSum().projectilePiercing;
    info.speedModifier = GetTotalSkillAttribute(SkillAttributeType::ProjectileSpeedModifier, true);
    projectile.LoadInfo(info, seed);
    // Has to come before AddProjectileEffects, which checks this mark.
    projectile.SetFromCast();
    AddProjectileModifier(&projectile);
    AddProjectileEffects(&projectile);
}

void SkillActivated::Launch(ProjectileBase& projectile, ProjectileInfo& info, Character& owner, unsigned seed) const {
    Prepare(projectile, info, owner, seed);
    projectile.PlaySwipeSound(owner.GetCoords());
    projectile.Launch();
}

// --- Damage ----------------------------------------------------------------------------------------------------------

// The pulses of an area effect suppress the effects of critical hits.
void SkillActivated::SendSpellHits(const ProjectileInfo& projectile, const WorldCoords& hit,
                                   const std::vector<unsigned>& targets) {
    // The hits start from the point of impact, not from the caster, and one seed serves the whole
    // list of targets.
    SendProjectileHits(projectile, targets,
                       {.origin = hit,
                        .weapon1 = projectile.sourceId,
                        .weapon2 = projectile.alternateSourceId,
                        .seed = gGameEngine->GetRandomGen().GenerateSeed(),
                        .suppressCritEffects = projectile.areaPulse});
}

static void PlayWeaponHitSounds(const Character& attacker, unsigned weapon1, unsigned weapon2) {
    const Weapon* first = ObjectManager::GetObject<Weapon>(weapon1);
    const Weapon* second = ObjectManager::GetObject<Weapon>(weapon2);
    if (first) first->PlayHitSound(attacker.GetCoords());
    if (second) second->PlayHitSound(attacker.GetCoords());
    SoundPak* unarmed = attacker.GetUnarmedHitSound();
    // The unarmed sound is for an attack in which neither id yields a weapon, and a character may
    // have none.
    if (!first && !second && unarmed) unarmed->Play(attacker.GetCoords());
}

void SkillActivated::ApplyDamage(Character& attacker, const std::vector<unsigned>& targets, const AttackInfo& info,
                                 ParametersCombatStyle style) {
    const bool isMelee = style == ParametersCombatStyle::Melee;
    Strike strike = Strike::From(info, style);
    strike.usedWeapon1 = info.weapon1;
    strike.usedWeapon2 = info.weapon2;
    strike.fumbled = info.fumbled;
    if (isMelee) strike.effect = Strike::Effect::OnHit;
    // The weapon sounds belong to the swing, not to each victim: a sweep that strikes four foes
    // plays them once, at the first. If nobody is struck they aren't played, nor are they for
    // ranged hits.
    bool isFirstHit = true;
    StrikeTargets(attacker, targets, strike, [&](Entity& target, const ParametersCombat& attack) {
        if (isMelee && isFirstHit) PlayWeaponHitSounds(attacker, info.weapon1, info.weapon2);
        isFirstHit = false;
        // Runs for each struck target in both styles; this is where a derived skill can add its
        // own consequences.
        OnHitTarget(attacker, target, attack, info);
    });
}

void SkillActivated::ApplyMeleeDamage(Character& attacker, const std::vector<unsigned>& targets,
                                      const AttackInfo& info) {
    // The skill's own sound comes before the strikes and doesn't depend on whether they hit,
    // unlike the weapon sounds in ApplyDamage.
    PlayHitSound(attacker.GetCoords());
    ApplyDamage(attacker, targets, info, ParametersCombatStyle::Melee);
}

void SkillActivated::ApplyRangedDamage(Character& attacker, const std::vector<unsigned>& targets,
                                       const AttackInfo& info) {
    // No sound here, in contrast to melee: CreateProjectile plays the skill's and the weapon's hit
    // sounds at launch.
    ApplyDamage(attacker, targets, info, ParametersCombatStyle::Ranged);
}

// Several targets share the damage. The share is at least 1 percent, because 0 would mean full damage for each.
void SkillActivated::ApplyMeleeDamageInherent(Character& attacker, const std::vector<unsigned>& targets,
                                              const WorldCoords& origin, unsigned seed) {
    PlayHitSound(attacker.GetCoords());
    // Whole percents, rounded down: 3 targets get 33 each, and 150 would get 0 but are raised to
    // 1. A single target leaves the share at 0, which means full damage.
    const size_t share = targets.size() > 1 ? std::max<size_t>(100 / targets.size(), 1) : 0;
    StrikeTargets(attacker, targets,
                  {.style = ParametersCombatStyle::Melee,
                   .origin = origin,
                   .seed = seed,
                   .damagePercent = static_cast<float>(share)});
}

bool SkillActivated::NeedsNobody(const Character& user, unsigned targetId) const {
    // A skill aimed at a point can be used without a target, whatever the id says.
    if (GetSkillProfile().GetTargetingMode() == SkillTargetingMode::Point) return true;
    // A weapon may strike at the air, but not because its target has vanished.
    const bool hasVanished = targetId != 0 && !ObjectManager::GetObject(targetId);
    // Id 0 means that nobody was aimed at; an id without an object means that the target is gone.
    // For weapon attacks the second case ends here.
    if (hasVanished && GetSkillGroup() == kWeaponAttacks) return false;
    return GetValidTarget(user, targetId, user.GetCoords(), false, 0) && targetId == 0;
}

// --- Buffs -----------------------------------------------------------------------------------------------------------

void SkillActivated::ApplyBuffOnTarget(Character& caster, Character& target, const std::string& buffName,
                                       int timeToLive, bool debuff, bool aura) {
    // Built before the choice below, so a buff and a debuff carry the same data.
    const SkillBuffTransfer buff = MakeBuff(caster, buffName, timeToLive, aura);
    const std::vector<Weapon_Type>& weapons = GetSkillProfile().GetQualifyingWeapons();
    const EquipmentHandTypes hands = GetSkillProfile().GetQualifyingDualWeapons();
    // A debuff is handed to the caster and the method ends there, so the auto-cast services aren't
    // told about it.
    if (debuff) return caster.DebufTarget(target, true, buff, weapons, hands);
    if (SkillServicesBase* services = target.GetSkillManager().GetSkillServices())
        services->CreateUpdateSkillBuff(buff, weapons, hands);
    // Independent of the step above: the caster's auto-cast services hear of the target even if
    // the target's manager has no services.
    if (SkillServicesBase* services = caster.GetSkillManager().GetAutoCastServices())
        services->CastingBuff(target.GetObjectId());
}

}  // namespace GAME
