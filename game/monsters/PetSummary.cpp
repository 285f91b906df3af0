/*
 * Appends the title, skill and damage lines of a pet's summary to a list that the caller owns.
 * Title, skills and damage each bring their own blank line, so the parts can be left out
 * independently.
 */
#include "game/monsters/PetSummary.h"

#include "game/character/Character.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

void PetSummary::AddTitle(GameTextClass style) {
    AppendBlankGameTextLine(m_lines);
    AddLine(style, "tagSkillPetAbilities", m_pet.GetDescriptionTag());
}

bool PetSummary::AddSkills(bool full) {
    const size_t numLines = m_lines.size();
    for (const Skill* skill : m_pet.GetSkillManager().GetSkillList()) {
        // A skill without a level, or one not meant for display, leaves no trace, not even a blank
        // line.
        if (skill->GetCurrentLevel() == 0 || !skill->IsPetDisplayable()) continue;
        if (m_isNextLevel) {
            skill->CreateUINextShortSummaryText(m_style, m_lines, full);
        } else {
            skill->CreateUIShortSummaryText(m_style, m_lines, full);
        }
        AppendBlankGameTextLine(m_lines);
    }
    // Each listed skill adds at least its blank line, so a grown list means that one was shown.
    return m_lines.size() != numLines;
}

void PetSummary::AddDamage(float min, float max) {
    if (min == max) {
        AddLine(m_style, "SkillPetDescriptionDamageMinOnly", static_cast<double>(min));
    } else {
        AddLine(m_style, "SkillPetDescriptionDamageMinMax", static_cast<double>(min), static_cast<double>(max));
    }
    AppendBlankGameTextLine(m_lines);
}

}  // namespace GAME
