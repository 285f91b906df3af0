#pragma once

#include "game/skills/activated/SkillActivatedWeaponPool.h"

namespace GAME {

class Skill_WeaponPool_BasicAttack : public SkillActivatedWeaponPool {
    GAME_CLASS(Skill_WeaponPool_BasicAttack)

public:
    Skill_WeaponPool_BasicAttack();
};

// The default attack of every character. It needs no mana and works with any weapons.
class Skill_WeaponPool_Default : public SkillActivatedWeaponPool {
    GAME_CLASS(Skill_WeaponPool_Default)

public:
    Skill_WeaponPool_Default();

    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
};

// Hits build up charges, which are lost when no further hit comes in time. The machine that controls the character
// counts them and sends the count to the others.
class ChargedWeaponPool : public SkillActivatedWeaponPool {
public:
    ChargedWeaponPool();

    void UnInstall(Character*) override;
    void Update(Character&, int elapsedMs) override;
    bool IsTrackable(unsigned) const override { return m_charges != 0; }
    int TrackableTotalTime(unsigned) const override { return GetMaxCharges(); }
    void StopSkill(Character&) override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;

    // These change the charges on this machine only, and restart the charge timer.
    void IncrementCharge(const Character& attacker);  // also starts the lockout
    void DecrementCharge();
    void ResetCharge() { SetCharges(0); }

protected:
    virtual void LoseCharges(bool isTimeUp) = 0;  // called every frame while there are charges
    virtual void SetChargeEffect(Character&, int charges) = 0;

    int GetCharges() const;  // valid on every machine
    int GetMaxCharges() const;
    bool CanGainCharge(const std::vector<unsigned>& targets) const;
    void GainCharge(const Character&);  // this and DropCharges notify every machine
    void DropCharges();
    bool IsLockedOut() const { return m_chargeLockout > 0; }

    int m_charges = 0;

private:
    void SetCharges(int charges);
    void SendCharges() const;

    int m_chargeTimer = 0;    // ms until charges are lost
    int m_chargeLockout = 0;  // ms until the next one can be gained
};

// With full charges, the next swing is the pool's own finale, which spends them. Until then it draws strikes like any
// other pool.
class Skill_WeaponPool_ChargedFinale : public ChargedWeaponPool {
    GAME_CLASS(Skill_WeaponPool_ChargedFinale)

public:
    Skill_WeaponPool_ChargedFinale();

    int TrackableRemainingTime(unsigned) const override { return GetMaxCharges() - m_charges; }
    TrackType GetTrackableType() const override { return TrackType::ChargedFinale; }
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;
    bool StartAction(Character&, unsigned targetId, const WorldVec3& target, unsigned seed,
                     const TargetLeadingData&) override;
    void SwipeAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void HitAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void WPPostAttackCallback(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    float CalculateDPS(SkillAttackInfo&) const override;

protected:
    void LoseCharges(bool isTimeUp) override;
    void SetChargeEffect(Character&, int charges) override;

private:
    bool IsFinaleDue() const;

    unsigned m_chargeAuraId = 0;
};

// A pool whose charges are lost one by one, or all at once when the skill can't be used any more. Each charge count has
// its own particle effect.
class DecayingChargePool : public ChargedWeaponPool {
public:
    int TrackableRemainingTime(unsigned) const override { return m_charges; }
    TrackType GetTrackableType() const override { return TrackType::Charges; }

protected:
    void LoseCharges(bool isTimeUp) override;
    void SetChargeEffect(Character&, int charges) override;

private:
    unsigned m_chargeEffectId = 0;          // the running effect
    std::vector<unsigned> m_chargeEffects;  // the character's effects, by charge count; made on first use
};

class Skill_WeaponPool_ChargedLinear : public DecayingChargePool {
    GAME_CLASS(Skill_WeaponPool_ChargedLinear)

public:
    Skill_WeaponPool_ChargedLinear() { m_classLabel = "^bCharging Weapon Attack - Linear"; }

    void CreateUINextParameterText(std::vector<GameTextLine>&) const override;
    void WPPostAttackCallback(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

    using Skill::CreateUIParameterText;
    virtual void CreateUIParameterText(std::vector<GameTextLine>&) const;  // the values at full charges
};

// Each charge increases the damage of the pool and of the strikes drawn from it. Without charges the pool adds nothing.
class Skill_WeaponPool_ChargedScaling : public DecayingChargePool {
    GAME_CLASS(Skill_WeaponPool_ChargedScaling)

public:
    Skill_WeaponPool_ChargedScaling() { m_classLabel = "^bCharging Weapon Attack - Scaling"; }

    void CollectLocalOffensiveDamageAttributes(CombatAttributeAccumulator&, unsigned level) const override;
    void CollectLocalOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned level) const override;
    bool CollectLocalWeaponDamage(float& percent, bool forDisplay) const override;
    void CollectLocalConversionAttributes(ConversionAttributeAccumulator&, bool forDisplay) const override;
    void CollectLocalRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&) const override;
    void CollectPassiveOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const override;
    void CollectPassiveOffensiveModifierAttributes(CombatAttributeAccumulator&) const override;
    void CollectPassiveRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&) const override;
    void WPPreAttackCallback(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void WPPostAttackCallback(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

    float GetMaxChargeMultiplier() const { return GetChargeMultiplier(GetMaxCharges()); }

protected:
    SkillContribution GetContributions() const override;

private:
    float GetChargeMultiplier(int charges) const;
    float GetScale(bool forDisplay) const;  // for display: at full charges; 0: the pool adds nothing
};

}  // namespace GAME
