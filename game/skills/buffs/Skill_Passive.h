#pragma once

#include "game/combat/CombatFilter.h"
#include "game/skills/Skill.h"

namespace GAME {

// A skill that works while it is learned and is never cast.
class Skill_Passive : public Skill {
    GAME_CLASS(Skill_Passive)

public:
    Skill_Passive();

    bool IsPassive() const override { return true; }
    void SetSkillLevel(unsigned level) override;
    void Update(Character&, int elapsedMs) override;
    bool IsIdle() const override { return m_petBonusCountdown < 0 && Skill::IsIdle(); }

protected:
    SkillContribution GetContributions() const override;

private:
    int m_petBonusCountdown = 2;  // in updates; below 0 when finished
};

// Lets its character hold a weapon in each hand. Its attributes count while it does.
class Skill_PassiveDualWieldWeapon : public Skill_Passive {
    GAME_CLASS(Skill_PassiveDualWieldWeapon)

public:
    Skill_PassiveDualWieldWeapon() { m_classLabel = "^bPassive Skill - Allows Dual Wielded Weapon"; }

    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
};

class Skill_PassiveShield : public Skill_Passive, public CombatFilter {
    GAME_CLASS(Skill_PassiveShield)

public:
    Skill_PassiveShield() { m_classLabel = "^bPassive Shield Skill"; }

    void Install(Character*) override;
    void UnInstall(Character*) override;

    float ModifyDamage(float damage, CombatAttributeType) override;
};

}  // namespace GAME
