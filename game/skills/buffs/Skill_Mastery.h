#pragma once

#include "game/skills/buffs/Skill_Passive.h"

namespace GAME {

// Heads one class of skills: those made after it belong to it until the next mastery. Nothing but its own points
// raises it, and they can't be taken back one by one.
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
