#pragma once

#include "game/skills/Skill.h"

namespace GAME {

// Improves the skill whose modifier list holds it: it adds its numbers, attributes and effects to that skill's. It is
// never cast. A modifier can have modifiers of its own.
class Skill_Modifier : public Skill {
    GAME_CLASS(Skill_Modifier)

public:
    Skill_Modifier();

    void Load(const LoadTable&) override;
    using Skill::GetSkillModifierData;
    using Skill::GetSkillProjectileModifierData;
    void GetSkillModifierData(SkillProfile_Modifiers&, bool onlyIfEnabled) const override;
    void GetSkillProjectileModifierData(SkillProfile_ProjectileModifiers&, bool onlyIfEnabled) const override;

    // --- Virtual operations of its own, which do nothing unless it is enabled ----------------------------------------
    virtual void CollectModifierCharAttributes(CharAttributeAccumulator&, bool own, bool penalty) const;
    virtual void CollectModifierSkillAttributes(SkillAttributeAccumulator&) const;
    virtual void CollectModifierOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const;
    virtual void CollectModifierOffensiveModifierAttributes(CombatAttributeAccumulator&) const;
    virtual void CollectModifierRetaliationAttributes(CombatAttributeAccumulator&) const;
    virtual void CollectModifierDefenseAttributes(CombatAttributeAccumulator&) const;
    virtual void CollectModifierConversionAttributes(ConversionAttributeAccumulator&) const;
    virtual void CollectModifierRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&) const;
    virtual void CollectModifierRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense&) const;
    virtual void CollectModifierFXChanges(std::vector<std::string>&) const;

private:
    std::vector<std::string> m_fxChanges;  // effect records that replace the parent's
};

// Modifies the projectiles of its skill. They report their hits to the modifier as well, which strikes those targets
// once more. Its explosions and fragments come beside those of the skill.
class Skill_ProjectileModifier : public Skill_Modifier {
    GAME_CLASS(Skill_ProjectileModifier)

public:
    Skill_ProjectileModifier() { m_classLabel = "^bSkill Projectile Modifier"; }

    void TargetInformation(const ProjectileInfo&, const WorldCoords& hit,
                           const std::vector<unsigned>& targets) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

    virtual void CollectModifierDamageAttributes(CombatAttributeAccumulator&) const {}
    virtual void CreateImpactFx(const WorldCoords& hit) const;
};

// A modifier that changes what the skill is. Only the points spent on it raise it.
class Skill_Transmuter : public Skill_Modifier {
    GAME_CLASS(Skill_Transmuter)

public:
    void IncrementAugmentedSkillLevel(unsigned) override {}
};

}  // namespace GAME
