#pragma once

#include <string>
#include <vector>

#include "game/foundation/EquationAlgebra.h"

namespace GAME {

class Character;
class CheckedReader;
class LoadTable;
enum class ExperienceSource : int;

// Level, experience and the points that a character hasn't spent yet. Owned by the character.
class ExperienceLevelControl {
public:
    void Load(const LoadTable& character);  // a level that is already set stays

    unsigned GetLevel() const { return m_level; }
    void SetLevel(unsigned level) { m_level = level; }
    unsigned GetExperiencePoints() const { return m_experience; }
    void SetExperiencePoints(unsigned points) { m_experience = points; }
    unsigned GetModifierPoints() const { return m_modifierPoints; }
    void SetModifierPoints(unsigned points) { m_modifierPoints = points; }
    unsigned GetSkillPoints() const { return m_skillPoints; }
    void SetSkillPoints(unsigned points) { m_skillPoints = points; }
    unsigned GetDevotionPoints() const { return m_devotionPoints; }
    void SetDevotionPoints(unsigned points) { m_devotionPoints = points; }
    unsigned GetTotalDevotionPoints() const { return m_totalDevotionPoints; }
    void SetTotalDevotionPoints(unsigned points) { m_totalDevotionPoints = points; }

    // What one spent point adds.
    unsigned GetStrengthIncrement() const { return m_strengthIncrement; }
    unsigned GetDexterityIncrement() const { return m_dexterityIncrement; }
    unsigned GetIntelligenceIncrement() const { return m_intelligenceIncrement; }
    int GetLifeIncrement() const { return m_lifeIncrement; }
    int GetManaIncrement() const { return m_manaIncrement; }

    unsigned GetMaxLevel() const { return m_maxLevel; }    // 0: no limit
    unsigned GetExperienceForLevel(unsigned level) const;  // the total at which the next level begins
    unsigned GetLastLevelExperience() const;               // where the present one began
    void ReceiveExperience(Character&, unsigned amount, ExperienceSource, bool exact);  // exact: nothing adds to it

    void ReadProperties(CheckedReader&, unsigned version);
    void DumpExperienceLevels() const;

private:
    bool IsAtMaxLevel() const { return m_maxLevel != 0 && m_level >= m_maxLevel; }
    bool HasReachedNextLevel() const;
    void GainLevel();

    unsigned m_level = 0;
    unsigned m_experience = 0;
    unsigned m_modifierPoints = 0, m_skillPoints = 0;
    unsigned m_devotionPoints = 0, m_totalDevotionPoints = 0;

    EquationAlgebra m_experienceEquation;
    unsigned m_maxLevel = 0;
    std::vector<int> m_modifierPointsPerLevel, m_skillPointsPerLevel;
    unsigned m_strengthIncrement = 0, m_dexterityIncrement = 0, m_intelligenceIncrement = 0;
    int m_lifeIncrement = 0, m_manaIncrement = 0;
    std::string m_levelUpEffect;
};

}  // namespace GAME
