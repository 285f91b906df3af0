#include "game/foundation/GameText.h"
#include "game/skills/Skill.h"

namespace GAME {

std::wstring Skill::CreateUISkillName(bool) const { return {}; }
void Skill::CreateUISkillName(GameTextClass, std::vector<GameTextLine>&) const {}
void Skill::CreateUISkillHeading(std::vector<GameTextLine>&, GameTextClass) const {}
void Skill::CreateUINameText(GameTextClass, std::vector<GameTextLine>&) const {}
void Skill::CreateUIParameterText(std::vector<GameTextLine>&, GameTextClass) const {}
void Skill::CreateUINextParameterText(std::vector<GameTextLine>&) const {}
void Skill::CreateUIShortSummaryText(GameTextClass, std::vector<GameTextLine>&, bool) const {}
void Skill::CreateUINextShortSummaryText(GameTextClass, std::vector<GameTextLine>&, bool) const {}

}  // namespace GAME
