#pragma once

#include <vector>

#include "engine/data/LocalizationManager.h"
#include "game/foundation/GameText.h"

namespace GAME {

class Character;

// Writes the lines of a skill's text that describe the pet it summons.
class PetSummary {
public:
    PetSummary(const Character& pet, GameTextClass style, bool isNextLevel, std::vector<GameTextLine>& lines)
        : m_pet(pet), m_style(style), m_isNextLevel(isNextLevel), m_lines(lines) {}

    template <class... Arguments>
    void AddLine(GameTextClass style, const char* tag, const Arguments&... arguments) {
        const LocalizationManager& texts = LocalizationManager::Instance();
        m_lines.emplace_back(
            style, m_isNextLevel ? texts.LocalizeStripColorTags(tag, arguments...) : texts.Localize(tag, arguments...));
    }
    void AddTitle(GameTextClass style);
    bool AddSkills(bool full);  // whether there are any to show
    void AddDamage(float min, float max);

private:
    const Character& m_pet;
    GameTextClass m_style;
    bool m_isNextLevel;  // for the skill's next level: without colours
    std::vector<GameTextLine>& m_lines;
};

}  // namespace GAME
