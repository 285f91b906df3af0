#include "game/foundation/GameText.h"
#include "game/skills/Skill.h"

namespace GAME {

void Skill::CreateUISpecializedText1(GameTextClass, std::vector<GameTextLine>&) const {}
void Skill::CreateUISpecializedText2(GameTextClass, std::vector<GameTextLine>&) const {}
void Skill::CreateUIModifierText(GameTextClass, std::vector<GameTextLine>&, const std::vector<std::wstring>&) const {}
void Skill::CreateUIPetText(Character&, unsigned, GameTextClass, std::vector<GameTextLine>&) const {}
void Skill::CreateUINextPetText(Character&, unsigned, GameTextClass, std::vector<GameTextLine>&) const {}
void Skill::CreateUINextSpecializedText1(std::vector<GameTextLine>&, int, GameTextClass) const {}
void Skill::CreateUINextSpecializedText2(std::vector<GameTextLine>&, int, GameTextClass) const {}
void Skill::CreateUINextModifierText(std::vector<GameTextLine>&, const std::vector<std::wstring>&, int,
                                     GameTextClass) const {}

}  // namespace GAME
