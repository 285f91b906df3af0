#pragma once

#include <string>
#include <vector>

#include "game/skills/activated/SkillActivatedWeapon.h"

namespace GAME {

// The plain strike or shot with the weapons in hand.
//
// The skill may have a warm-up: it pays its cost when its user starts running to the target, its passive attributes
// apply during the run, and the strike at the end is free. The move action begins and ends the warm-up.
class Skill_AttackWeapon : public SkillActivatedWeapon {
    GAME_CLASS(Skill_AttackWeapon)

public:
    Skill_AttackWeapon();

    void UnInstall(Character*) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void Cancel(Character&) override;
    bool GetWarmUpWasActive() const override { return m_warmUpWasActive; }
    bool WarmUpStart(Character&) override;
    void WarmUpEnd(Character&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

protected:
    SkillContribution GetContributions() const override;
    bool IsWarmingUp() const { return m_isWarmingUp; }

private:
    void SetWarmingUp(Character&, bool on);

    Name m_lastCallbackName;  // the animation event of the last strike
    bool m_isWarmingUp = false;
    bool m_warmUpWasActive = false;   // a warm-up has paid for the coming strike
    unsigned m_warmUpEndFrame = ~0u;  // the frame in which the last warm-up ended
};

// A charge: its user pushes through other characters while running, and its melee modifiers add their attacks to the
// strike.
class Skill_AttackWeaponCharge : public Skill_AttackWeapon {
    GAME_CLASS(Skill_AttackWeaponCharge)

public:
    Skill_AttackWeaponCharge();

    void Cancel(Character&) override;
    void StopSkill(Character& character) override { Cancel(character); }
    bool ShouldMonsterSkillBeInterruptedWhilePursuing() const override { return false; }
    bool OnPathFailed() override { return true; }
    bool WarmUpStart(Character&) override;
    void WarmUpEnd(Character&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
};

// A charge during which its user is hidden.
class Skill_AttackWeaponBlink : public Skill_AttackWeaponCharge {
    GAME_CLASS(Skill_AttackWeaponBlink)

public:
    Skill_AttackWeaponBlink() { m_classLabel = "^bMelee Weapon Attack with Charge and Blink"; }

    void Cancel(Character&) override;
    bool WarmUpStart(Character&) override;
    void WarmUpEnd(Character&) override;

    // Whether a blink hides the character now. A copy of it must not be made hidden: nothing would show the copy again.
    static bool Hides(const Character&);
};

// Each hit also strikes the enemies around its target.
class Skill_AttackWeaponRadius : public Skill_AttackWeapon {
    GAME_CLASS(Skill_AttackWeaponRadius)

public:
    void OnHitTarget(Character& attacker, Entity& target, const ParametersCombat&, const AttackInfo&) override;
};

// The first shot goes at the target, the others come down around it.
class Skill_AttackWeaponRangedSpread : public Skill_AttackWeapon {
    GAME_CLASS(Skill_AttackWeaponRangedSpread)

public:
    Skill_AttackWeaponRangedSpread() { m_classLabel = "^bWeapon Attack - Ranged Spread"; }

    void Load(const LoadTable&) override;
    bool ExecuteRangedAttack(Character&, const WorldCoords& launch, unsigned targetId, const WorldVec3& target,
                             unsigned weapon1, unsigned weapon2) override;

private:
    void Drift(WorldVec3& point, const WorldCoords& attacker, int shot) const;

    float m_driftMin = 0, m_driftMax = 0;  // metres
};

// Strikes as with a weapon, but with the skill's own damage.
class Skill_AttackInherent : public SkillActivatedWeapon {
    GAME_CLASS(Skill_AttackInherent)

public:
    Skill_AttackInherent();

    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

protected:
    bool Shoots() const override { return false; }
};

}  // namespace GAME
