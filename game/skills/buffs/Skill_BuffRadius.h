#pragma once

#include "game/skills/buffs/Pulse.h"
#include "game/skills/buffs/SwitchedBuffSelf.h"

namespace GAME {

class SkillServicesBase;

// An aura: while it is on, it keeps reapplying a short buff to the friends, or foes, around the caster. The caster pays
// for it and gets the buff too. Everything but the buff's name comes from the buff's record.
class Skill_BuffRadius : public SwitchedBuffSelf {
    GAME_CLASS(Skill_BuffRadius)

public:
    Skill_BuffRadius();

    void Load(const LoadTable&) override;
    void Update(Character&, int elapsedMs) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    const char* GetTargetRadiusTag() const override { return "ExplosionRadius"; }
    bool HasIconDisplay(unsigned /*viewerId*/) const override { return m_isOn && m_isDebuff; }  // buffs have own icons
    bool IsActive() const override { return m_isOn; }
    TrackType GetTrackableType() const override { return TrackType::Time; }

    virtual void UpdateSkillController(SkillServicesBase&, int elapsedMs);  // ends the aura when its time is up

protected:
    SkillContribution GetContributions() const override;
    void Begin(Character&) override;
    // The characters in range when the aura begins get its bonus.
    std::vector<unsigned> SendFirstTargets(const Character&);

    static constexpr int kPulseInterval = 1000;  // ms
    Pulse m_pulse;
    bool m_isOwnBuffDue = false;  // the next pulse gives the caster his own buff, however long that lasts

private:
    std::vector<unsigned> FindTargets(const Character&, unsigned exceptId) const;
    void SendPulse(const Character&);
    unsigned GetStrength() const;
    bool IsStrongest(const Character&) const;
    bool HasBuffOfAnother(const Character&) const;

    bool m_isDebuff = false;  // applied to enemies
};

// Without a time limit.
class Skill_BuffRadiusToggled : public Skill_BuffRadius {
    GAME_CLASS(Skill_BuffRadiusToggled)

public:
    Skill_BuffRadiusToggled();

    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    TrackType GetTrackableType() const override { return TrackType::Toggled; }
    void UpdateSkillController(SkillServicesBase&, int elapsedMs) override;

    bool IsOnByAnotherItem() const;  // only one of two items that grant it can have it on
};

}  // namespace GAME
