/*
 * Hands out the skill profiles, item sets and default skill manager kept in m_parts->skills, and
 * builds the lines that describe a skill. The texts all come from GenerateUISkillText, which
 * appends to the caller's list; the two shorter methods differ only in the style they pass.
 */
#include "engine/data/LocalizationManager.h"
#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"
#include "game/foundation/GameText.h"
#include "game/skills/Skill.h"

namespace GAME {

// --- Resources -------------------------------------------------------------------------------------------------------

const SkillProfile* GameEngine::LoadSkillResource(const Name& name, const LoadTable& record, unsigned) {
    // The nameless last argument has no effect on what is loaded.
    return m_parts->skills.Load(name, record);
}

const SkillProfile* GameEngine::GetSkillResource(const Name& name) const { return m_parts->skills.Get(name); }
const SkillProfile* GameEngine::GetNullSkillResource() const { return m_parts->skills.GetNullProfile(); }
SkillManagerLite* GameEngine::GetDefaultSkillManager() const { return m_parts->skills.GetDefaultManager(); }
// The item is ignored; the record name alone decides which set is loaded.
void GameEngine::LoadItemSet(const std::string& record, Item*) { m_parts->skills.LoadItemSet(record); }
ItemSet* GameEngine::GetItemSet(const std::string& record) const { return m_parts->skills.GetItemSet(record); }

// --- Texts -----------------------------------------------------------------------------------------------------------

void GameEngine::GenerateUISkillText(const Skill* skill, GameTextClass style, std::vector<GameTextLine>& lines,
                                     bool withParameters) {
    // Without a skill the list stays as it was.
    if (!skill) return;
    skill->CreateUISkillHeading(lines, style);
    const unsigned neededMastery = skill->IsItemSkill() ? 0 : skill->GetMasteryLevelRequirement();
    // The cast keeps the comparison signed. A requirement of 10 at mastery level 4 adds the line;
    // an item skill needs 0 and so adds none at level 0 or above.
    if (static_cast<int>(neededMastery) > skill->GetMasteryLevel()) {
        lines.emplace_back(GameTextClass::SkillRequirements,
                           LocalizationManager::Instance().Localize("tagSkillMasteryRequirement", neededMastery));
    }
    if (withParameters) skill->CreateUIParameterText(lines, style);
}

void GameEngine::GenerateUISkillInfo(const Skill* skill, std::vector<GameTextLine>& lines) {
    GenerateUISkillText(skill, GameTextClass::SkillStatsCurrent, lines, true);
}

void GameEngine::GenerateUIScrollSkillText(const Skill* skill, std::vector<GameTextLine>& lines) {
    GenerateUISkillText(skill, GameTextClass::ItemSkillStats, lines, true);
}

}  // namespace GAME
