#pragma once

#include "game/skills/buffs/Pulse.h"
#include "game/skills/secondaries/SkillSecondary.h"

namespace GAME {

// A secondary skill that is on for a time and puts a buff on characters. Everything but the buff's name comes from the
// buff's record.
class SecondaryBuff : public SkillSecondary {
public:
    void Load(const LoadTable& record) override { LoadBuffResources(record); }
    void UnInstall(Character*) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void PrimaryStop(Character&) override;
    void StopSkill(Character&) override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;

protected:
    virtual int GetBuffTime() const = 0;  // ms; no buff is applied unless it is positive
    virtual bool IsAura() const = 0;

    void SwitchOn();
    void SwitchOff();

    bool m_isOn = false;      // only on the machine that controls the caster
    int m_remainingTime = 0;  // ms
};

// Buffs its caster when its primary skill strikes. Its own secondary skills act as long as the buff.
class SkillSecondary_BuffSelfDuration : public SecondaryBuff {
    GAME_CLASS(SkillSecondary_BuffSelfDuration)

public:
    SkillSecondary_BuffSelfDuration() { m_classLabel = "^bSecondary Buff Self"; }

    void Update(Character&, int elapsedMs) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const std::vector<unsigned>& targets,
                     const WorldVec3&) override;
    bool IsPassive() const override { return true; }

protected:
    int GetBuffTime() const override { return GetActiveDuration(); }
    bool IsAura() const override { return false; }
};

// An aura around its caster that begins with the primary skill's activation and lasts for its time, or until that skill
// stops. Friends in range at the start get its bonus; after that it keeps reapplying a short buff to everybody in
// range.
class SkillSecondary_BuffRadius : public SecondaryBuff {
    GAME_CLASS(SkillSecondary_BuffRadius)

public:
    SkillSecondary_BuffRadius() { m_classLabel = "^bSecondary Buff Other in Radius"; }

    void Update(Character&, int elapsedMs) override;
    void PrimaryActivateNow(Character&, unsigned targetId, const std::vector<unsigned>& targets,
                            const WorldVec3&) override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;
    const char* GetTargetRadiusTag() const override { return "ExplosionRadius"; }

protected:
    int GetBuffTime() const override;
    bool IsAura() const override { return true; }

private:
    void SendToFriends(const Character& caster, const WorldVec3& centre, bool isBeginning) const;

    Pulse m_pulse;
};

}  // namespace GAME
