#pragma once

#include "engine/core/Random.h"
#include "game/skills/buffs/Pulse.h"
#include "game/skills/buffs/SkillBuff.h"

namespace GAME {

// A debuff. Once a second it attacks its bearer on behalf of the caster, and never misses.
class SkillBuff_Debuf : public SkillBuff {
    GAME_CLASS(SkillBuff_Debuf)

public:
    SkillBuff_Debuf();

    void Update(Character&, int elapsedMs) override;
    void CollectPassiveCharAttributes(CharAttributeAccumulator&) const override;
    void DispelDeBuff(Character&) override { Dispel(); }

protected:
    SkillContribution GetContributions() const override;

private:
    void AttackBearer(Character&);

    Pulse m_attackPulse;
    float m_damageModifier = 0;  // of the last attack; 0: none yet
    RandomUniform m_random;      // for the hit rolls of its attacks
};

// A disease: at intervals it spreads to other enemies of its original caster.
class SkillBuff_Contageous : public SkillBuff_Debuf {
    GAME_CLASS(SkillBuff_Contageous)

public:
    SkillBuff_Contageous() { m_classLabel = "^bSkill Buff Contagious"; }

    void Install(Character* bearer) override;
    void Update(Character&, int elapsedMs) override;
    bool ShouldRemoveOnDeath() const override { return false; }

private:
    void Spread(const Character& bearer);
    std::vector<unsigned> FindVictims(const Character& bearer, const Character& firstCaster) const;
    SkillBuffTransfer Describe() const;

    Pulse m_spreadPulse;
    int m_spreadsLeft = 0;  // how often it can still spread from this bearer
    unsigned m_firstCasterId = 0;
};

// Holds its bearer for a time that the bearer's resistance shortens.
class SkillBuff_DebufTrap : public SkillBuff_Debuf {
    GAME_CLASS(SkillBuff_DebufTrap)

public:
    SkillBuff_DebufTrap() { m_classLabel = "^bSkill DeBuff Trap"; }

    void Install(Character* bearer) override;
    void Update(Character&, int elapsedMs) override;
    void Renew(int timeToLive) override;

protected:
    virtual void ApplyBuffDamage(Character&, float seconds);
    virtual float GetResistance(const CombatAttributeAccumulator&) const;  // percent

private:
    void ShortenTimeLeft();

    HoldingPulse m_hold;
    float m_resistance = 0;  // percent, rolled in Install
    float m_pvpFactor = 1;
};

class SkillBuff_DebufFreeze : public SkillBuff_DebufTrap {
    GAME_CLASS(SkillBuff_DebufFreeze)

public:
    SkillBuff_DebufFreeze() { m_classLabel = "^bSkill DeBuff Freeze"; }

protected:
    void ApplyBuffDamage(Character&, float seconds) override;
    float GetResistance(const CombatAttributeAccumulator&) const override;
};

}  // namespace GAME
