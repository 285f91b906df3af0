/*
 * Relays the start and stop of the driving skill to this skill's own secondary skills, and reads
 * the name of the pet skill for the pet variant.
 */
#include "game/skills/buffs/SkillSecondary.h"

#include "engine/data/LoadTable.h"

namespace GAME {

REGISTER_CLASS(SkillSecondary, Skill)
REGISTER_CLASS(SkillSecondary_PetModifier, SkillSecondary)

SkillSecondary::SkillSecondary() {
    m_classLabel = "^bSecondary Skill";
    m_acceptsDisruption = true;
}

// Targets and point are handed on unchanged, and m_isActive is not touched.
void SkillSecondary::PrimaryActivateNow(Character& caster, unsigned targetId, const std::vector<unsigned>& targets,
                                        const WorldVec3& point) {
    PrimaryActivateSecondarySkills(caster, targetId, targets, point);
}

void SkillSecondary::PrimaryStop(Character& caster) { PrimaryStopSecondarySkills(caster); }

void SkillSecondary_PetModifier::Load(const LoadTable& record) {
    Skill::Load(record);
    m_petSkillName = record.GetString("petSkillName");
}

}  // namespace GAME
