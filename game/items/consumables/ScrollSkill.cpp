#include "game/items/consumables/ScrollSkill.h"

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/items/Item.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

void ScrollSkill::Load(const LoadTable& itemRecord) { m_skillName = itemRecord.GetString("skillName"); }

const Skill* ScrollSkill::Find(const Character& character) const {
    return ObjectManager::GetObject<Skill>(character.GetSkillManager().FindSkillId(m_skillName.c_str()));
}

void ScrollSkill::Cast(Character& user) const {
    if (const Skill* skill = Find(user))
        user.ActivateSkill(skill->GetReferenceNumber(), "End", user.GetObjectId(), user.GetCoords());
}

void ScrollSkill::AppendText(const Item& item, const Character* character, const char* directionsTag,
                             std::vector<GameTextLine>& lines) const {
    if (const Skill* skill = character ? Find(*character) : nullptr)
        GameEngine::GenerateUIScrollSkillText(skill, lines);
    AppendBlankGameTextLine(lines);
    item.GetUIRequirementText(character, lines);
    if (item.ShowsDirections())
        AppendTagLine(GameTextClass::ItemDirections,
                      item.AreRequirementsMet(character) ? directionsTag : "tagComponentError", lines);
}

}  // namespace GAME
