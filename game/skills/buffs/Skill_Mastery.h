#pragma once

#include "game/skills/buffs/Skill_Passive.h"

namespace GAME {

// Heads one class of skills: the skills created after it belong to it, up to the next mastery. Only points spent on it
// raise its level, and they can't be reclaimed one by one.
class Skill_Mastery : public Skill_Passive {
    GAME_CLASS(Skill_Mastery)

public:
    Skill_Mastery() { m_classLabel = "^bSkill Mastery"; }

    void Load(const LoadTable&) override;
    bool DecrementSkillLevel() override { return false; }
    void IncrementAugmentedSkillLevel(unsigned) override {}
    void DecrementAugmentedSkillLevel(unsigned) override {}

    unsigned GetEnumeration() const { return m_enumeration; }  // 0 to 8

private:
    unsigned m_enumeration = 0;
};

}  // namespace GAME
