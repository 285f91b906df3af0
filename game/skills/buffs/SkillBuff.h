#pragma once

#include "game/skills/Skill.h"

namespace GAME {

// What a skill of one character puts on another, or on its own: for a time, until it is taken off, or for as long as
// the bearer stays in an aura. The bearer's `SkillManager` makes it and owns it.
class SkillBuff : public Skill {
    GAME_CLASS(SkillBuff)

public:
    SkillBuff();

    void Update(Character&, int elapsedMs) override;
    int TrackableRemainingTime(unsigned viewerId) const override;
    int TrackableTotalTime(unsigned viewerId) const override;
    void HandleExclusiveSkill() override {}

    // --- Virtual operations of its own, in their order ---------------------------------------------------------------
    virtual void DispelBuff(Character&) {}
    virtual void DispelDeBuff(Character&) {}
    virtual bool ShouldRemoveOnDeath() const { return true; }

    unsigned GetCasterId() const { return m_casterId; }
    void SetCasterId(unsigned characterId) { m_casterId = characterId; }
    unsigned GetParentSkillId() const { return m_parentSkillId; }  // the caster's skill that put it on
    void SetParentSkillId(unsigned skillId) { m_parentSkillId = skillId; }
    unsigned GetSeed() const { return m_seed; }
    void SetSeed(unsigned seed) { m_seed = seed; }
    bool IsAura() const { return m_isAura; }
    void SetAsAura() { m_isAura = true; }
    void SetTimeToLive(int ms) { m_remainingTime = m_totalTime = ms; }  // 0: without end

private:
    bool ShowsTimeTo(unsigned viewerId) const;

    unsigned m_casterId = 0;
    unsigned m_parentSkillId = 0;
    unsigned m_seed = 0;
    int m_remainingTime = 0, m_totalTime = 0;  // ms
    bool m_isAura = false;
};

}  // namespace GAME
