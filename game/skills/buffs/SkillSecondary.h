#pragma once

#include "game/skills/Skill.h"

namespace GAME {

// A skill that is never started by itself: the skill in whose secondary list it stands drives it when it activates,
// strikes and stops. It passes all but the strikes on to secondary skills of its own.
class SkillSecondary : public Skill {
    GAME_CLASS(SkillSecondary)

public:
    SkillSecondary();

    bool IsActive() const override { return m_isActive; }

    virtual void PrimaryActivateNow(Character&, unsigned targetId, const std::vector<unsigned>& targets,
                                    const WorldVec3&);
    virtual void ActivateNow(Character&, const Name& /*event*/, unsigned /*targetId*/,
                             const std::vector<unsigned>& /*targets*/, const WorldVec3&) {}
    virtual void PrimaryStop(Character&);

protected:
    bool m_isActive = false;
};

// Raises a skill of the pets that its primary skill summons.
class SkillSecondary_PetModifier : public SkillSecondary {
    GAME_CLASS(SkillSecondary_PetModifier)

public:
    SkillSecondary_PetModifier() { m_classLabel = "^bSecondary Skill - Pet Modifier"; }

    void Load(const LoadTable&) override;

    const std::string& GetPetSkillName() const { return m_petSkillName; }
    virtual void CollectModifierPetChanges(std::vector<std::string>&) const {}

private:
    std::string m_petSkillName;
};

}  // namespace GAME
