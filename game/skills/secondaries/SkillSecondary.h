#pragma once

#include "game/skills/Skill.h"

namespace GAME {

class SkillServicesBase;

// A skill that is never started by itself: its primary skill, whose secondary list holds it, calls it on activation, on
// a strike and on stopping. It passes all but the strikes on to secondary skills of its own.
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
    // The services through which it announces what it does. Null while it is disabled, and on machines that don't
    // control its character.
    SkillServicesBase* GetServicesToAct() const;
    void GiveBonus(Character&) const;  // the play statistics don't count it as life from a skill

    bool m_isActive = false;
};

// Gives the characters that its primary skill reached some life and mana.
class SkillSecondary_Bonus : public SkillSecondary {
    GAME_CLASS(SkillSecondary_Bonus)

public:
    SkillSecondary_Bonus() { m_classLabel = "^bSecondary Skill - Bonus"; }

    void ActivateNow(Character&, const Name& event, unsigned targetId, const std::vector<unsigned>& targets,
                     const WorldVec3&) override;
};

// Raises a skill of the pets that its primary skill summons, and can replace them with other pets.
class SkillSecondary_PetModifier : public SkillSecondary {
    GAME_CLASS(SkillSecondary_PetModifier)

public:
    SkillSecondary_PetModifier() { m_classLabel = "^bSecondary Skill - Pet Modifier"; }

    void Load(const LoadTable&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const std::vector<unsigned>& pets,
                     const WorldVec3&) override;
    const char* GetTargetRadiusTag() const override { return "ExplosionRadius"; }

    const std::string& GetPetSkillName() const { return m_petSkillName; }
    virtual void CollectModifierPetChanges(std::vector<std::string>&) const;

private:
    void Raise(Skill& petSkill) const;

    std::string m_petSkillName;
    std::vector<std::string> m_petChanges;  // pet records, by level of the primary skill
};

}  // namespace GAME
