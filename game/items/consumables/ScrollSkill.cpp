/*
 * Finds, casts and describes the skill that an item names, among the skills that the character
 * already has. Only the name is stored and `Find` looks it up on each call, so one item works for
 * any character and holds no pointer to a skill.
 */
#include "game/items/consumables/ScrollSkill.h"

#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/items/Item.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

void ScrollSkill::Load(const LoadTable& itemRecord) { m_skillName = itemRecord.GetString("skillName"); }

const Skill* ScrollSkill::Find(const Character& character) const {
    return ObjectManager::GetObject<Skill>(character.GetSkillManager().FindSkillId(m_skillName.c_str()));
}

// A skill against enemies is aimed at one nearby, or else straight ahead. Any other skill is cast on the user.
void ScrollSkill::Cast(Character& user) const {
    // Null both when the user lacks the skill and when the skill isn't one that can be activated.
    const auto* skill = DynamicCast<SkillActivated>(Find(user));
    if (!skill)
        return ReportMistake(user.GetObjectName(), "an item can't cast \"" + m_skillName +
                                                       "\", which isn't in a tree such as \"potionTree\"");
    unsigned targetId = user.GetObjectId();
    if (skill->GetTargetType() == SkillTargetType::Enemy) {
        // 0 stands for no target. If `GetValidTarget` leaves it so, the lookup below finds no
        // entity and the user's own coordinates are passed.
        targetId = 0;
        skill->GetValidTarget(user, targetId, user.GetCoords(), /*useOwnPosition=*/true, skill->GetRange());
    }
    const auto* target = ObjectManager::GetObject<Entity>(targetId);
    user.ActivateSkill(skill->GetReferenceNumber(), "End", targetId, target ? target->GetCoords() : user.GetCoords());
}

bool ScrollSkill::IsAvailable(const Character& user) const {
    const Skill* skill = Find(user);
    // A missing skill counts as available, so that the use goes ahead and `Cast` reports the
    // mistake.
    return !skill || skill->GetReason() == Skill_UseQuery::Available;
}

void ScrollSkill::AppendText(const Item& item, const Character* character, const char* directionsTag,
                             std::vector<GameTextLine>& lines) const {
    // Without a character there are no skills to search, so the text starts with the requirements.
    if (const Skill* skill = character ? Find(*character) : nullptr)
        GameEngine::GenerateUIScrollSkillText(skill, lines);
    AppendBlankGameTextLine(lines);
    item.GetUIRequirementText(character, lines);
    if (item.ShowsDirections())
        AppendTagLine(GameTextClass::ItemDirections,
                      item.AreRequirementsMet(character) ? directionsTag : "tagComponentError", lines);
}

}  // namespace GAME
