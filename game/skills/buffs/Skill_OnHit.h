#pragma once

#include "game/skills/buffs/SwitchedBuffSelf.h"

namespace GAME {

// Casting arms the skill: until it is cast again, it bursts by chance whenever its caster is attacked. In its active
// state, "active" means armed and "transition" means that a burst begins.
class ArmedSkill : public SwitchedBuffSelf {
public:
    void OnHitActivation(Character&, const ParametersCombat&) override;
    bool IsSkillOnHitActive() const override { return m_isOn; }
    bool WouldBeSwitchedOff() const override { return IsOnSomewhere(); }
    void EndCooldown(int) override {}
    TrackType GetTrackableType() const override { return TrackType::Time; }

protected:
    virtual bool IsBursting() const = 0;
    virtual void Burst(Character&) = 0;
    void StartBurstCooldown();
    void CountBurstCooldown(int elapsedMs);

private:
    int m_burstCooldown = 0;  // ms until it can burst again
};

// An armed skill whose burst is a short buff.
class Skill_OnHitBuffSelf : public ArmedSkill {
    GAME_CLASS(Skill_OnHitBuffSelf)

public:
    Skill_OnHitBuffSelf() { m_classLabel = "^bBuff Self - Activated On Hit"; }

    void Update(Character&, int elapsedMs) override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;
    void CollectPassiveCharAttributes(CharAttributeAccumulator&) const override;

protected:
    SkillContribution GetContributions() const override;
    bool IsBursting() const override { return GetRemainingTime() > 0; }
    void Burst(Character&) override;
};

// An armed skill whose burst is a ring that grows around the caster and strikes each enemy that it reaches.
class Skill_OnHitAttackRadius : public ArmedSkill {
    GAME_CLASS(Skill_OnHitAttackRadius)

public:
    Skill_OnHitAttackRadius() { m_classLabel = "^bAttack Radius - Activated On Hit"; }

    void EndRunningEffects() override { m_pendingTargets.clear(); }
    void Update(Character&, int elapsedMs) override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

    virtual void CreateVisualEffect(const WorldCoords& centre, float radius, int msPerUnit);

protected:
    SkillContribution GetContributions() const override;
    bool IsBursting() const override { return !m_pendingTargets.empty(); }
    void Burst(Character&) override;

private:
    int GetRingTime() const;  // ms for each metre of its radius
    std::vector<unsigned> TakeReachedTargets();

    int m_ringElapsed = 0;  // ms
    WorldVec3 m_ringCentre;
    std::vector<unsigned> m_pendingTargets;  // not yet reached by the ring
};

}  // namespace GAME
