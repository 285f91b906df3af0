#pragma once

#include "game/combat/CombatFilter.h"
#include "game/skills/Skill.h"
#include "game/skills/buffs/DamageShield.h"

namespace GAME {

// A learned skill that activates by itself for a time, giving attributes, a bonus and a shield. Its cooldown begins
// when it ends and can't be shortened.
class SelfActingBuff : public Skill, public CombatFilter {
public:
    void UnInstall(Character*) override;
    bool IsPassive() const override { return true; }
    void EndCooldown(int) override {}
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;

    float ModifyDamage(float damage, CombatAttributeType) override;

protected:
    SkillContribution GetContributions() const override;
    virtual void Begin(Character&);  // called on activation, unless that is silent
    bool IsDecidedHere() const;
    void StartItsTime() { m_remainingTime = m_totalTime = GetActiveDuration(); }

    int m_totalTime = 0, m_remainingTime = 0;  // ms
    DamageShield m_shield;
};

// Activates by chance when its character is hit.
class Skill_PassiveOnHitBuffSelf : public SelfActingBuff {
    GAME_CLASS(Skill_PassiveOnHitBuffSelf)

public:
    Skill_PassiveOnHitBuffSelf() { m_classLabel = "^bPassive On-Hit Buff Self"; }

    void Update(Character&, int elapsedMs) override;
    void OnHitActivation(Character&, const ParametersCombat&) override;
    bool IsSkillOnHitActive() const override { return GetCurrentLevel() != 0; }
    void StopSkill(Character&) override;
    bool IsTrackable(unsigned /*viewerId*/) const override { return m_remainingTime > 0; }
    int TrackableRemainingTime(unsigned viewerId) const override;
    int TrackableTotalTime(unsigned viewerId) const override;

protected:
    void SendEnd();  // sends at most once per activation

    bool m_isEndSent = false;
};

// Its shield absorbs a fixed amount of damage and then breaks. Hits of types that it doesn't absorb don't activate it.
class Skill_PassiveOnHitBuffShield : public Skill_PassiveOnHitBuffSelf {
    GAME_CLASS(Skill_PassiveOnHitBuffShield)

public:
    void Update(Character&, int elapsedMs) override;
    void OnHitActivation(Character&, const ParametersCombat&) override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;
    bool IsTrackable(unsigned /*viewerId*/) const override { return m_activeState.active && m_shield.absorption > 0; }
    int TrackableRemainingTime(unsigned viewerId) const override;  // reports damage instead of time
    int TrackableTotalTime(unsigned viewerId) const override;
    TrackType GetTrackableType() const override { return TrackType::Shield; }

    float ModifyDamage(float damage, CombatAttributeType) override;

private:
    float m_fullAbsorption = 0;
};

// Activates when its character's life is low.
class Skill_PassiveOnLifeBuffSelf : public SelfActingBuff {
    GAME_CLASS(Skill_PassiveOnLifeBuffSelf)

public:
    Skill_PassiveOnLifeBuffSelf() { m_classLabel = "^bPassive On-Life Buff Self"; }

    void Load(const LoadTable&) override;
    void UnInstall(Character*) override;
    void Update(Character&, int elapsedMs) override;
    void StopSkill(Character&) override;
    bool IsTrackable(unsigned /*viewerId*/) const override { return m_isRunning; }
    int TrackableRemainingTime(unsigned /*viewerId*/) const override { return m_isCounting ? m_remainingTime : 0; }
    int TrackableTotalTime(unsigned /*viewerId*/) const override { return m_isCounting ? m_totalTime : 0; }

protected:
    void Begin(Character&) override;

private:
    void End();

    bool m_waitsForLife = true;  // the duration starts only once life is above the threshold again
    bool m_isRunning = false, m_isCounting = false;
};

}  // namespace GAME
