/*
 * Adds the numbers and attributes of a modifier to the skill that it belongs to. Modifiers can
 * have modifiers themselves, so a request goes down the chain, and each enabled one adds its
 * share, at its own current level, to a sum that the caller owns. The Collect methods share one
 * pattern: stop if disabled, add the own profile's values, then pass the same sum on through the
 * matching AddModifier method. Projectile modifiers also turn the hits of a projectile into
 * strikes and show an effect at the point of impact.
 */
#include "game/skills/buffs/Skill_Modifier.h"

#include "engine/data/LoadTable.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/skills/LinkedSkills.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

REGISTER_CLASS(Skill_Modifier, Skill)
REGISTER_CLASS(Skill_ProjectileModifier, Skill_Modifier)
REGISTER_CLASS(Skill_Transmuter, Skill_Modifier)

// The mana cost of a modifier is part of its skill's cost, so the modifier itself never lacks mana.
Skill_Modifier::Skill_Modifier() {
    m_classLabel = "^bSkill Modifier";
    m_ignoresMana = true;
}

void Skill_Modifier::Load(const LoadTable& record) {
    Skill::Load(record);
    record.GetStringArray("fxChanges", m_fxChanges);
}

void Skill_Modifier::GetSkillModifierData(SkillProfile_Modifiers& numbers, bool onlyIfEnabled) const {
    // With onlyIfEnabled false, a disabled modifier counts as well, but that holds for this one
    // alone: those below it are always asked with true. They are asked even if this one is
    // disabled, unlike in the Collect methods, which stop there.
    if (IsSkillEnabled() || !onlyIfEnabled) numbers += GetSkillProfile().GetSkillModifierData(GetCurrentLevel());
    ForEachSkill<Skill_Modifier>(GetModifiers(),
                                 [&](Skill_Modifier& modifier) { modifier.GetSkillModifierData(numbers, true); });
}

void Skill_Modifier::GetSkillProjectileModifierData(SkillProfile_ProjectileModifiers& numbers,
                                                    bool onlyIfEnabled) const {
    if (IsSkillEnabled() || !onlyIfEnabled)
        numbers += GetSkillProfile().GetSkillProjectileModifierData(GetCurrentLevel());
    ForEachSkill<Skill_Modifier>(
        GetModifiers(), [&](Skill_Modifier& modifier) { modifier.GetSkillProjectileModifierData(numbers, true); });
}

void Skill_Modifier::CollectModifierCharAttributes(CharAttributeAccumulator& sum, bool own, bool penalty) const {
    // A disabled modifier cuts off its whole branch: its own modifiers aren't asked either.
    if (!IsSkillEnabled()) return;
    // The two flags let a caller gather bonuses and penalties separately. The reduction of
    // penalties counts as a bonus, so it goes with own.
    if (own) {
        GetSkillProfile().GetCharAttributes(sum, GetCurrentLevel());
        GetSkillProfile().GetCharAttributesPenaltyReduction(sum, GetCurrentLevel());
    }
    if (penalty) GetSkillProfile().GetCharAttributesPenalty(sum, GetCurrentLevel());
    AddModifierCharAttributes(sum, own, penalty);
}

void Skill_Modifier::CollectModifierSkillAttributes(SkillAttributeAccumulator& sum) const {
    if (!IsSkillEnabled()) return;
    GetSkillProfile().GetSkillAttributes(sum, GetCurrentLevel());
    AddModifierSkillAttributes(sum);
}

void Skill_Modifier::CollectModifierOffensiveDamageAttributes(CombatAttributeAccumulator& sum, float scale) const {
    if (!IsSkillEnabled()) return;
    // The caller's scale applies to the damage here and is passed on unchanged, so it isn't
    // multiplied again at each level down. The modifier, conversion and racial damage attributes
    // below use a fixed scale of 1.
    GetSkillProfile().GetOffensiveDamageAttributes(sum, GetCurrentLevel(), scale);
    AddModifierOffensiveDamageAttributes(sum, scale);
}

void Skill_Modifier::CollectModifierOffensiveModifierAttributes(CombatAttributeAccumulator& sum) const {
    if (!IsSkillEnabled()) return;
    GetSkillProfile().GetOffensiveModifierAttributes(sum, GetCurrentLevel(), 1);
    AddModifierOffensiveModifierAttributes(sum);
}

void Skill_Modifier::CollectModifierRetaliationAttributes(CombatAttributeAccumulator& sum) const {
    if (!IsSkillEnabled()) return;
    GetSkillProfile().GetRetaliationAttributes(sum, GetCurrentLevel());
    AddModifierRetaliationAttributes(sum);
}

void Skill_Modifier::CollectModifierDefenseAttributes(CombatAttributeAccumulator& sum) const {
    if (!IsSkillEnabled()) return;
    GetSkillProfile().GetDefenseAttributes(sum, GetCurrentLevel());
    AddModifierDefenseAttributes(sum);
}

void Skill_Modifier::CollectModifierConversionAttributes(ConversionAttributeAccumulator& sum) const {
    if (!IsSkillEnabled()) return;
    GetSkillProfile().GetConversionAttributes(sum, GetCurrentLevel(), 1);
    AddModifierConversionAttributes(sum);
}

void Skill_Modifier::CollectModifierRacialBonusDamage(const std::vector<std::string>& races,
                                                      RacialBonus_Damage& sum) const {
    if (!IsSkillEnabled()) return;
    // The races are handed to the profile, which adds to the sum by them; the same list goes on to
    // the modifiers below.
    GetSkillProfile().GetRacialBonusDamage(races, sum, GetCurrentLevel(), 1);
    AddModifierRacialBonusDamage(races, sum);
}

void Skill_Modifier::CollectModifierRacialBonusDefense(const std::vector<std::string>& races,
                                                       RacialBonus_Defense& sum) const {
    if (!IsSkillEnabled()) return;
    GetSkillProfile().GetRacialBonusDefense(races, sum, GetCurrentLevel());
    AddModifierRacialBonusDefense(races, sum);
}

// The innermost modifier that has changes wins.
void Skill_Modifier::CollectModifierFXChanges(std::vector<std::string>& fxChanges) const {
    if (!IsSkillEnabled()) return;
    // Runs before the own changes are looked at, the reverse of the other Collect methods. If this
    // modifier has {a} and one below it has {b}, the list is already {b} and {a} is not used.
    AddModifierFXChanges(fxChanges);
    // Replaces the list instead of adding to it, so changes of two modifiers are never mixed here.
    if (fxChanges.empty()) fxChanges = m_fxChanges;
}

// --- Projectiles -----------------------------------------------------------------------------------------------------

void Skill_ProjectileModifier::TargetInformation(const ProjectileInfo& projectile, const WorldCoords& hit,
                                                 const std::vector<unsigned>& targets) {
    if (!targets.empty()) {
        // The launch point, not the point of impact, is the origin of the strike, and the seed is
        // drawn once for all targets of this hit.
        SendProjectileHits(projectile, targets,
                           {.origin = projectile.launchCoords,
                            .weapon1 = projectile.sourceId,
                            .weapon2 = projectile.alternateSourceId,
                            .seed = gGameEngine->GetRandomGen().GenerateSeed()});
    }
    // Stands outside the check, so a projectile that hits only the ground still shows its impact.
    CreateImpactFx(hit);
}

void Skill_ProjectileModifier::CreateImpactFx(const WorldCoords& hit) const {
    // The effect is chosen by level, and an empty name means none for this level.
    const std::string& effect = GetSkillProfile().GetProjModImpactFxPakName(GetCurrentLevel());
    if (!effect.empty()) GetManager().CreateFxPak(effect, hit, false);
}

void Skill_ProjectileModifier::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                            const AttackInfo& info) {
    Strike strike = Strike::From(info, ParametersCombatStyle::Ranged);
    // Clears the effect that Strike::From has set up, so this must stay between that call and
    // StrikeTargets.
    strike.effect = Strike::Effect::None;
    StrikeTargets(caster, targets, strike);
}

}  // namespace GAME
