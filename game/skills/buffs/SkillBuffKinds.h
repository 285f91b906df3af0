#pragma once

#include "game/skills/buffs/Pulse.h"
#include "game/skills/buffs/SkillBuff.h"

namespace GAME {

// A buff that enemies can dispel.
class SkillBuff_Passive : public SkillBuff {
    GAME_CLASS(SkillBuff_Passive)

public:
    SkillBuff_Passive();

    bool IsPassive() const override { return true; }
    const char* GetTargetRadiusTag() const override { return "ExplosionRadius"; }
    void DispelBuff(Character&) override { Dispel(); }
};

// A buff that immobilizes its bearer.
class SkillBuff_BuffImmobilize : public SkillBuff_Passive {
    GAME_CLASS(SkillBuff_BuffImmobilize)

public:
    SkillBuff_BuffImmobilize();

    void Update(Character&, int elapsedMs) override;

private:
    HoldingPulse m_hold;
};

// A shield that wears out: it absorbs damage from a pool, and ends when the pool is used up.
class SkillBuff_PassiveShield : public SkillBuff_Passive {
    GAME_CLASS(SkillBuff_PassiveShield)

public:
    SkillBuff_PassiveShield() { m_classLabel = "^bSkill Buff Passive Shield"; }

    float ModifyDamage(float damage, CombatAttributeType) override;

protected:
    void InitializeBuff() override;

private:
    float m_pool = 0;
};

}  // namespace GAME
