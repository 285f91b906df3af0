/*
 * Works out what a skill's attack does and strikes targets with it. StrikeTargets goes through a
 * list of targets and has CollectCombatParameters build the attack for each valid one: it adds up
 * the skill's record, its modifiers and a share of the weapons' damage, then modifies, converts
 * and lastly processes the sum. Announce and SendProjectileHits don't strike, but hand the targets
 * and the attack's data to the skill services. For texts, CollectWeaponDamage takes the weapon
 * share through the same ModifyAndConvert step, hand by hand, and returns rounded ranges.
 */
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/ConversionAttribute.h"
#include "game/attributes/RacialBonus.h"
#include "game/combat/CombatLog.h"
#include "game/combat/CombatManager.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/items/equipment/Weapon.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"
#include "game/skills/LinkedSkills.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/activated/SkillActivatedSpell.h"
#include "game/skills/activated/SkillActivatedWeaponPool.h"
#include "game/skills/attacks/Skill_WPAttack.h"
#include "game/skills/attacks/Skill_WeaponPool.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// --- The damage of the skill's own record and of its modifiers -------------------------------------------------------

void Skill::CollectLocalOffensiveDamageAttributes(CombatAttributeAccumulator& sum, unsigned level) const {
    // The level goes to the profile alone; the call for the modifiers isn't given one.
    GetSkillProfile().GetOffensiveDamageAttributes(sum, level, 1);
    AddModifierOffensiveDamageAttributes(sum, 1);
}

void Skill::CollectLocalOffensiveModifierAttributes(CombatAttributeAccumulator& sum, unsigned level) const {
    GetSkillProfile().GetOffensiveModifierAttributes(sum, level, 1);
    AddModifierOffensiveModifierAttributes(sum);
}

void Skill::CollectLocalConversionAttributes(ConversionAttributeAccumulator& sum, bool) const {
    // Takes the current level instead of one from the caller, so a text for another level still
    // uses the conversions of the current one.
    GetSkillProfile().GetConversionAttributes(sum, GetCurrentLevel(), 1);
    AddModifierConversionAttributes(sum);
}

void Skill::CollectLocalRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage& sum) const {
    GetSkillProfile().GetRacialBonusDamage(races, sum, GetCurrentLevel(), 1);
    AddModifierRacialBonusDamage(races, sum);
}

void Skill::CollectLocalRetaliationModifierAttributes(CombatAttributeAccumulator& sum, unsigned level) const {
    GetSkillProfile().GetRetaliationModifierAttributes(sum, level);
    AddModifierRetaliationAttributes(sum);
}

bool Skill::CollectLocalWeaponDamage(float& percent, bool) const {
    // Adds to `percent` instead of setting it, so the caller has to start it off, as
    // CollectCombatParameters does with 0. A profile with 80 and one qualifying modifier with 20
    // then give 100.
    percent += GetSkillProfile().GetWeaponDamagePct(GetCurrentLevel());
    CollectWeaponDamageFromModifiers(GetCurrentLevel(), percent);
    return false;
}

void Skill::CollectWeaponDamageFromModifiers(unsigned, float& percent) const {
    ForEachSkill<Skill_Modifier>(GetModifiers(), [&](const Skill& modifier) {
        // A modifier has to pass both checks to count, and it counts at its own level, which is
        // why the level parameter is unnamed.
        if (modifier.QualifyingWeapon() && modifier.QualifyingHandState())
            percent += modifier.GetSkillProfile().GetWeaponDamagePct(modifier.GetCurrentLevel());
    });
}

// --- An attack on one target -----------------------------------------------------------------------------------------

namespace {

// The character whose statistics an attack uses: for a player-scaling pet, its player.
const Character& GetStriker(const Character& attacker) {
    if (!DynamicCast<PetPlayerScaling>(&attacker)) return attacker;
    const Player* leader = ObjectManager::GetObject<Player>(attacker.GetLeader());
    // If the leader can't be found, the pet falls back on its own statistics, so there is a
    // striker in either case.
    return leader ? *leader : attacker;
}

float GetCritDamage(const CombatAttributeAccumulator& attack, const Character& attacker) {
    return attack.GetTotalDamageModifierType(&attacker, CombatAttributeType::CritDamageModifier,
                                             CombatDamageType::Absolute);
}

ReductionInfo GetDamageReductions(const DurationDamageManager& debuffs) {
    using enum CombatAttributeType;
    return {.totalAbsolute = debuffs.GetFixedDamage(TotalDamageReductionAbsolute),
            .totalPercent = debuffs.GetFixedDamage(TotalDamageReductionPercent),
            .physicalPercent = debuffs.GetFixedDamage(PhysicalDamageReductionPercent),
            .elementalPercent = debuffs.GetFixedDamage(ElementalDamageReductionPercent)};
}

}  // namespace

// The order matters: the skill's damage and the weapons' share must be in the sum before
// ModifyAndConvert, and ProcessDamage needs the finished sum. Statistics, debuffs and the attacker
// id come from the striker, so a player-scaling pet with a leader attacks in the player's name.
void Skill::CollectCombatParameters(const Character& attacker, const Entity* target, ParametersCombatStyle style,
                                    unsigned weapon1, unsigned weapon2, ParametersCombat& attack, float damagePercent,
                                    bool noHandHit) {
    const Character& striker = GetStriker(attacker);
    const DurationDamageManager& debuffs = striker.GetCombatManager().GetDurationDamageMgr();
    const SkillManager& skills = striker.GetSkillManager();
    CombatAttributeAccumulator& damage = attack.GetDamage();
    const unsigned level = GetCurrentLevel();

    const auto* pooledStrike = DynamicCast<Skill_WPAttack>(this);
    attack.style = style;
    attack.attackerId = striker.GetObjectId();
    // A pooled strike with a parent skill attacks under the parent's id. A parent id of 0 means
    // that there is none, and the strike's own id is used.
    attack.skillId =
        pooledStrike && pooledStrike->GetParentSkillId() != 0 ? pooledStrike->GetParentSkillId() : GetObjectId();
    attack.explosionRadius = GetSkillProfile().GetSkillProjectileModifierData(level).projectileExplosionRadius;

    const RacialBonus_Damage racialBonus = GetRacialBonusDamage(striker, target, weapon1, weapon2);
    attack.racialBonusDamage = racialBonus.absolute;
    if (racialBonus.percent > 0) {
        // A percentage of 0 stands for unchanged damage, so it has to become 100 before the bonus
        // is added. With a bonus of 15, 0 gives 115 and 50 gives 65; without this step, 0 would
        // give 15.
        damagePercent = (damagePercent == 0 ? 100 : damagePercent) + racialBonus.percent;
        LOG_COMBAT("^bRacial Bonus Damage Percent %f\n", damagePercent);
    }
    if (racialBonus.absolute > 0) LOG_COMBAT("^bRacial Bonus Damage Absolute %f\n", racialBonus.absolute);

    CollectLocalOffensiveDamageAttributes(damage, level);
    CollectLocalOffensiveModifierAttributes(damage, level);
    attack.critDamageBonus += GetCritDamage(damage, striker);

    // The attacker's damage reductions apply to a skill only in proportion to its weapon damage.
    float weaponPercent = 0, reduction = 0;
    CollectLocalWeaponDamage(weaponPercent, damage.IsUsedForDisplay());
    // Without weapon damage, the weapons add nothing and `reduction` stays 0.
    if (weaponPercent > 0) {
        LOG_COMBAT("^bWeapon Damage Percentage %f\n", weaponPercent);
        LOG_COMBAT("^bWeapon IDs: %u, %u\n", weapon1, weapon2);
        // The collector takes a factor, not a percentage: 150 percent becomes 1.5.
        skills.CollectAvailableOffensiveDamageAttributes(weapon1, weapon2, damage, weaponPercent * 0.01f, noHandHit);
        reduction = debuffs.GetFixedDamage(CombatAttributeType::OffensiveReduction);
    }

    attack.critDamageBonus += ModifyAndConvert(striker, damage);
    damage.ProcessDamage(striker, GetDamageReductions(debuffs), damagePercent, reduction);

    attack.offensiveAbility = skills.CalculateOffensiveAbility(0);
    attack.fumbleChance = debuffs.GetFixedDamage(CombatAttributeType::Fumble);
    attack.energyCost = GetManaCost();
}

RacialBonus_Damage Skill::GetRacialBonusDamage(const Character& striker, const Entity* target, unsigned weapon1,
                                               unsigned weapon2) const {
    RacialBonus_Damage bonus;
    if (const auto* character = DynamicCast<Character>(target)) {
        CollectLocalRacialBonusDamage(character->GetRace(), bonus);
        // The skill's own bonuses count in any case, those of the striker only if the profile asks
        // for them. A target that isn't a character has no races here and gets an empty bonus.
        if (GetSkillProfile().IncludeRacialDamage())
            striker.ContributeRacialBonusDamage(character->GetRace(), weapon1, weapon2, bonus);
    }
    return bonus;
}

// The skill's own modifiers and conversions come first, and damage that they convert isn't converted again.
float Skill::ModifyAndConvert(const Character& striker, CombatAttributeAccumulator& damage) const {
    damage.MergePhysicalDamage();
    // The striker's modifiers are collected further down, so this call can't apply them. They take
    // effect in the second ModifyDamage, on the damage types that are left after both conversions.
    damage.ModifyDamage();
    ConversionAttributeAccumulator conversions;
    CollectLocalConversionAttributes(conversions, damage.IsUsedForDisplay());
    conversions.Apply(damage);

    const SkillManager& skills = striker.GetSkillManager();
    skills.CollectAvailableOffensiveModifierAttributes(damage, 0);
    // Read after the striker's modifiers have come in and before the last ModifyDamage. The caller
    // adds it to the crit damage that it read from the skill's own attributes.
    const float critDamage = GetCritDamage(damage, striker);
    // These go into the accumulator that has already been through one Apply, not into a fresh one.
    skills.GetConversionAttributes(conversions);
    striker.GetEquipConversionAttributes(conversions);
    conversions.Apply(damage);
    damage.ModifyDamage();
    return critDamage;
}

// --- Striking --------------------------------------------------------------------------------------------------------

RandomUniform Skill::MakeGenerator(unsigned attackSeed) {
    // A seed that IsFrozen rejects is replaced by 1, so all attacks with such seeds start from the
    // same generator state.
    return RandomUniform(RandomUniform::IsFrozen(attackSeed) ? 1 : attackSeed);
}

Skill::Strike Skill::Strike::From(const AttackInfo& info, ParametersCombatStyle style) {
    // Fields that aren't named here, such as the effect and the damage percentage, keep their
    // defaults until the caller sets them.
    return {.style = style, .origin = info.origin, .weapon1 = info.weapon1, .weapon2 = info.weapon2, .seed = info.seed};
}

// Returns the number of targets for which AttackTarget succeeded, which can be lower than the
// number in the list.
int Skill::StrikeTargets(Character& attacker, const std::vector<unsigned>& targets, const Strike& strike,
                         const OnHit& onHit) {
    RandomUniform seeds = MakeGenerator(strike.seed);
    int numHits = 0;
    for (const unsigned id : targets) {
        Entity* target = ResolveValidateTarget(id);
        // Skipped before a seed is drawn: if the second of three targets is gone, the third gets
        // the second seed. Whoever wants the same rolls needs the same valid targets in the same
        // order.
        if (!target) continue;
        // A copy from before the attack, so an effect shown after a hit still appears where the
        // target was when it was struck.
        const WorldCoords place = target->GetCoords();
        WorldCoords struckPlace = place;
        // The centre of mass matters only to the throw; effects stay at the target's own
        // coordinates.
        if (strike.atCentreOfMass) struckPlace.Translation(place.TransformPoint(target->GetCenterOfMass()));

        // Each target has a generator of its own, so the number of rolls made for one doesn't
        // change the rolls of the next.
        RandomUniform random(seeds.GenerateSeed());
        ParametersCombat attack(random);
        attack.projectileFumbled = strike.fumbled;
        attack.suppressCritEffects = strike.suppressCritEffects;
        CollectCombatParameters(attacker, target, strike.style, strike.weapon1, strike.weapon2, attack,
                                strike.damagePercent, false);
        if (!strike.withoutThrow) InitRagDollData(attack.physicsMotion, strike.origin, struckPlace);

        // Always shows the effect even if the attack then fails, whereas OnHit waits for its
        // success. Failed attacks also skip the count and the callback.
        if (strike.effect == Strike::Effect::Always) CreateTargetFx(place, false);
        if (!attacker.AttackTarget(GetObjectId(), *target, attack, true, strike.usedWeapon1, strike.usedWeapon2))
            continue;
        if (strike.effect == Strike::Effect::OnHit) CreateTargetFx(place, false);
        ++numHits;
        if (onHit) onHit(*target, attack);
    }
    return numHits;
}

void Skill::Announce(const std::vector<unsigned>& targets, AttackInfo info) const {
    SkillServicesBase* services = GetManager().GetSkillServices();
    if (!services) return;
    // The new seed goes into this method's own copy of the info. Strike::From passes the info's
    // seed on to StrikeTargets, so it determines the seeds of the single targets. Without services
    // nothing is drawn, and the game's generator stays as it was.
    info.seed = gGameEngine->GetRandomGen().GenerateSeed();
    services->SendTargetResult(this, targets, info);
}

// The list is often empty after an explosion, because the shot has already hit all those whom the explosion reaches.
void Skill::SendProjectileHits(const ProjectileInfo& projectile, const std::vector<unsigned>& targets,
                               const AttackInfo& info) {
    if (targets.empty()) return;
    SkillServicesBase* services = GetManager().GetSkillServices();
    auto* attacker = DynamicCast<Character>(ResolveValidateTarget(projectile.ownerId));
    if (!services || !attacker) return;
    // Comes after the checks, so an empty list, missing services or a missing owner leave the hit
    // as it is.
    EndHit();
    AnnounceHits(*services, *attacker, targets, info);
}

void Skill::AnnounceHits(SkillServicesBase& services, Character&, const std::vector<unsigned>& targets,
                         const AttackInfo& info) {
    // Keeps the seed that came with the info, unlike Announce, which draws a new one.
    services.SendTargetResult(this, targets, info);
}

// --- Weapon damage for texts -----------------------------------------------------------------------------------------

void Skill::CollectWeaponParameters(Character* character, unsigned weapon1, unsigned weapon2, unsigned level,
                                    CombatDisplayAccumulator& damage) const {
    // Unlike an attack, this leaves out the skill's own offensive damage, racial bonuses and the
    // striker's debuffs, so the result is the weapons' share. The crit damage that
    // ModifyAndConvert returns isn't used.
    CollectLocalOffensiveModifierAttributes(damage, level);
    // Asks the profile directly, because CollectLocalWeaponDamage would take the current level
    // instead of the one the text is for.
    const float percent = GetSkillProfile().GetWeaponDamagePct(level);
    if (percent > 0) {
        character->GetSkillManager().CollectAvailableOffensiveDamageAttributes(weapon1, weapon2, damage,
                                                                               percent * 0.01f, false);
    }
    ModifyAndConvert(*character, damage);
    damage.ProcessDamage(*character, {}, 0, 0);
}

// The skill whose animation decides which hands strike.
const SkillActivated* Skill::GetStrikingSkill() const {
    if (DynamicCast<Skill_WeaponPool_ChargedLinear>(this)) {
        const unsigned strikeId = GetManager().GetDefaultSkillId(DefaultSkill::WeaponPoolAttack);
        if (auto* strike = ObjectManager::GetObject<Skill_WPAttack>(strikeId)) {
            // Changes the manager's default strike, although this method is const, and doesn't
            // undo it: the last skill that asked stays the mock parent.
            strike->SetMockParentSkillId(GetObjectId());
            return strike;
        }
    }
    if (const auto* activated = DynamicCast<SkillActivated>(this)) return activated;
    // A skill that isn't activated itself borrows the first activated one among its base skills.
    for (const unsigned id : GetBaseSkills()) {
        if (const auto* activated = ObjectManager::GetObject<SkillActivated>(id)) return activated;
    }
    return nullptr;
}

void Skill::CollectWeaponDamage(float& min1, float& max1, float& min2, float& max2, unsigned level) const {
    Player* player = gGameEngine->GetMainPlayer();
    // Without a main player the outputs keep the caller's values; the later returns leave them at
    // 0.
    if (!player) return;
    min1 = max1 = min2 = max2 = 0;
    const SkillActivated* striking = GetStrikingSkill();
    if (!striking) return;

    unsigned weapon1 = 0, weapon2 = 0, length = 0, frameRate = 0;
    Name event;
    striking->GetHitCallbackPoint(*player, event, length, frameRate);  // without a one-handed event, both hands strike
    player->GetWeaponIdsForCallback(event, weapon1, weapon2);
    const Weapon* second = ObjectManager::GetObject<Weapon>(weapon2);
    const Weapon_Type secondType = second ? second->GetWeaponType() : Weapon_Type::Unknown;

    const bool isSpell = DynamicCast<SkillActivatedSpell>(striking) != nullptr;
    if (!isSpell && !DynamicCast<SkillActivatedWeapon>(striking) && !DynamicCast<SkillActivatedWeaponPool>(striking))
        return;
    // Off-hand items add to the first weapon's damage. A second weapon strikes by itself, but in a spell only if it is
    // the only one.
    const bool helps = isSpell ? !player->GetSkillManager().IsLeftHandWeapon() && secondType != Weapon_Type::Shield
                               : secondType == Weapon_Type::Offhand;
    // In a weapon attack, a sword with an Offhand item gives one range for both, while two swords
    // give a range each. In a spell, the second weapon gets its own range only if the first id is
    // 0.
    const bool strikesItself = weapon2 != 0 && (isSpell ? weapon1 == 0 : !helps);
    CombatDisplayAccumulator mainHand, offHand;
    // With empty hands strikesItself is false, so the main hand is still collected, with both ids
    // 0.
    if (weapon1 != 0 || !strikesItself) CollectWeaponParameters(player, weapon1, helps ? weapon2 : 0, level, mainHand);
    if (strikesItself) CollectWeaponParameters(player, 0, weapon2, level, offHand);

    const auto addRange = [](const CombatDisplayAccumulator& damage, float& min, float& max) {
        damage.GetMinMaxDamage(min, max, CombatAttributeType::Unknown, 0, CombatDamageType::None);
        // Rounding comes last and treats each end by itself: 10.5 to 20.4 becomes 11 to 20.
        min = RoundHalfUp(min);
        max = RoundHalfUp(max);
    };
    addRange(mainHand, min1, max1);
    addRange(offHand, min2, max2);
}

}  // namespace GAME
