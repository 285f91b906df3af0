#pragma once

#include "engine/core/Numbers.h"
#include "game/combat/CombatFilter.h"
#include "game/skills/Skill.h"
#include "game/skills/buffs/DamageShield.h"

namespace GAME {

// A buff that a skill puts on its own character or on another: for a time, until it is taken off, or for as long as the
// bearer stays in an aura. While it is active it adds its record's attributes to the bearer, raises the bearer's skills
// and absorbs damage. The bearer's `SkillManager` makes it and owns it.
class SkillBuff : public Skill, public CombatFilter {
    GAME_CLASS(SkillBuff)

public:
    SkillBuff();

    void Install(Character* bearer) override;
    void UnInstall(Character* bearer) override;
    void LoadResources(const LoadTable&) override;
    void Update(Character&, int elapsedMs) override;
    bool IsTempTrackable(unsigned /*viewerId*/) const override { return !m_isHiddenFromUI; }
    int TrackableRemainingTime(unsigned viewerId) const override;
    int TrackableTotalTime(unsigned viewerId) const override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;
    void HandleExclusiveSkill() override {}

    float ModifyDamage(float damage, CombatAttributeType) override;

    // --- Virtual operations of its own -------------------------------------------------------------------------------
    virtual void DispelBuff(Character&) {}
    virtual void DispelDeBuff(Character&) {}
    virtual bool ShouldRemoveOnDeath() const { return true; }
    virtual void Renew(int timeToLive) { SetTimeToLive(timeToLive); }  // called when the same buff is reapplied

    unsigned GetCasterId() const { return m_casterId; }
    void SetCasterId(unsigned characterId) { m_casterId = characterId; }
    unsigned GetParentSkillId() const { return m_parentSkillId; }  // the caster's skill that applied the buff
    void SetParentSkillId(unsigned skillId) { m_parentSkillId = skillId; }
    unsigned GetSeed() const { return m_seed; }
    void SetSeed(unsigned seed) { m_seed = seed; }
    bool IsAura() const { return m_isAura; }
    void SetAsAura() { m_isAura = true; }
    void SetTimeToLive(int ms) { m_remainingTime = m_totalTime = BoundMs(ms); }  // 0: unlimited

protected:
    virtual void InitializeBuff();  // called when the buff becomes active or inactive

    SkillContribution GetContributions() const override;
    void Dispel();            // unless its record forbids it
    int GetTimeLeft() const;  // ms; the maximum value for an unlimited buff
    void SetTimeLeft(int ms) { m_remainingTime = ms; }
    int GetTotalTime() const { return m_totalTime; }
    const DamageShield& GetShield() const { return m_shield; }
    void Expire();  // at the next update

private:
    bool ShowsTimeTo(unsigned viewerId) const;

    unsigned m_bearerId = 0;
    unsigned m_casterId = 0;
    unsigned m_parentSkillId = 0;
    unsigned m_seed = 0;
    DamageShield m_shield;
    int m_remainingTime = 0, m_totalTime = 0;  // ms
    unsigned m_skillEnhancement = 0;           // levels that the buff has added to the bearer's other skills
    bool m_isHiddenFromUI = false;
    bool m_isAura = false;
};

}  // namespace GAME
