#pragma once

#include <utility>

#include "game/skills/activated/SkillActivatedWeapon.h"

namespace GAME {

class SkillActivatedWeaponPool;

// One of the strikes that a weapon pool draws from at each swing. The pool skill that draws it becomes its parent. The
// strike borrows the parent's sounds, effects, numbers and damage, unless the parent withholds them, and always uses
// the parent's hit iteration. For texts it borrows from a mock parent instead.
class Skill_WPAttack : public SkillActivatedWeapon {
    GAME_CLASS(Skill_WPAttack)

public:
    Skill_WPAttack() { m_classLabel = "^bBasic Weapon Attack"; }

    unsigned GetChanceWeight(bool evenIfDisabled) const override;
    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    bool IsIdle() const override { return SkillActivatedWeapon::IsIdle(); }
    float GetTotalSkillAttribute(SkillAttributeType, bool withChance) const override;
    using SkillActivatedWeapon::GetSkillModifierData;
    void GetSkillModifierData(SkillProfile_Modifiers&, bool onlyIfEnabled) const override;
    using SkillActivatedWeapon::GetSkillProjectileModifierData;
    void GetSkillProjectileModifierData(SkillProfile_ProjectileModifiers&, bool onlyIfEnabled) const override;
    void AddProjectileModifier(ProjectileBase*) const override;
    void AddProjectileEffects(ProjectileBase*) const override;
    void PlaySwipeSound(const WorldVec3&) const override;
    void PlayHitSound(const WorldVec3&) const override;
    void CreateTargetFx(const WorldCoords&, bool fast) override;
    void CollectLocalOffensiveDamageAttributes(CombatAttributeAccumulator&, unsigned level) const override;
    void CollectLocalOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned level) const override;
    bool CollectLocalWeaponDamage(float& percent, bool forDisplay) const override;
    void CollectLocalConversionAttributes(ConversionAttributeAccumulator&, bool forDisplay) const override;
    void CollectLocalRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&) const override;
    void ClearHitIteration() override;
    void IncHitIteration() override;
    int GetHitIteration() const override;
    int TakeHitIteration() const override;
    void TargetInformation(const ProjectileInfo&, const WorldCoords& hit,
                           const std::vector<unsigned>& targets) override;

    unsigned GetParentSkillId() const { return m_parentSkillId; }
    void SetParentSkillId(unsigned skillId);
    void SetPoolOfNextHit(unsigned reference) { m_poolOfNextHit = reference; }
    void SetMockParentSkillId(unsigned skillId) { m_mockParentSkillId = skillId; }

protected:
    unsigned TakePoolOfHit() { return std::exchange(m_poolOfNextHit, kNoSkillReference); }
    Skill* GetLender(bool forDisplay = false) const;  // the parent to borrow from; null: none
    void Prepare(ProjectileBase&, ProjectileInfo&, Character& owner, unsigned seed) const override;

    // While it exists, the strike has the parent that it had when the hit was launched.
    class ParentOfHit {
    public:
        ParentOfHit(Skill_WPAttack&, unsigned poolReference);
        ~ParentOfHit() { m_strike.SetParentSkillId(m_present); }
        ParentOfHit(const ParentOfHit&) = delete;
        ParentOfHit& operator=(const ParentOfHit&) = delete;

    private:
        Skill_WPAttack& m_strike;
        unsigned m_present;
    };

private:
    Skill* GetParentSkill() const;

    unsigned m_parentSkillId = 0;
    unsigned m_mockParentSkillId = 0;
    unsigned m_poolOfNextHit = kNoSkillReference;
};

class Skill_WPAttack_BasicAttack : public Skill_WPAttack {
    GAME_CLASS(Skill_WPAttack_BasicAttack)

public:
    Skill_WPAttack_BasicAttack() { m_classLabel = "^bPooled Weapon Attack"; }

    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

protected:
    void AnnounceHits(SkillServicesBase&, Character& attacker, const std::vector<unsigned>& targets,
                      const AttackInfo&) override;

private:
    SkillActivatedWeaponPool* GetPool() const;
};

// A critical hit also strikes the enemies around its target.
class Skill_WPAttack_RadialCrit : public Skill_WPAttack_BasicAttack {
    GAME_CLASS(Skill_WPAttack_RadialCrit)

public:
    Skill_WPAttack_RadialCrit() { m_classLabel = "^bRadial attack on critical hit"; }

    void OnHitTarget(Character& attacker, Entity& target, const ParametersCombat&, const AttackInfo&) override;
};

}  // namespace GAME
