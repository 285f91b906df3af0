#pragma once

#include "game/skills/activated/SkillActivatedBuff.h"

namespace GAME {

// A self buff that is on or off. Switching it only announces the new state; every machine applies it on arrival, with
// costs, sounds and effects, or silently. Only the machine that controls the caster can switch it.
class SwitchedBuffSelf : public SkillActivatedBuffSelf {
public:
    void UnInstall(Character*) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;  // toggles
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;
    void StopSkill(Character&) override;
    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    bool WouldBeSwitchedOff() const override { return IsOnSomewhere() && GetTrackableType() == TrackType::Toggled; }
    bool IsTrackable(unsigned /*viewerId*/) const override { return m_isOn; }
    int TrackableRemainingTime(unsigned viewerId) const override;
    int TrackableTotalTime(unsigned viewerId) const override;
    TrackType GetTrackableType() const override { return TrackType::Toggled; }

protected:
    SwitchedBuffSelf() { m_isSecondary = true; }

    virtual void Begin(Character&) {}  // called when it is switched on, unless that is silent

    bool IsDecidedHere() const;
    bool IsOnHere() const { return m_isOn && IsDecidedHere(); }
    bool IsOnSomewhere() const { return m_isOn || m_activeState.active; }
    void SwitchOn();
    void SwitchOnForItsTime();
    void SwitchOff();
    void StartItsTime();
    bool HasItsTimePassed(int elapsedMs) { return (m_remainingTime -= elapsedMs) <= 0; }
    int GetTotalTime() const { return m_totalTime; }
    int GetRemainingTime() const { return m_remainingTime; }
    void PayWhileActive(Character&, int elapsedMs);

    // Announces the targets, if there are any, at no further cost.
    void SendTargets(const std::vector<unsigned>& targets, const AttackInfo&);

    bool m_isOn = false;  // where the caster is controlled, as requested: the active state follows

private:
    int m_totalTime = 0, m_remainingTime = 0;  // ms; 0: until it's switched off
};

}  // namespace GAME
