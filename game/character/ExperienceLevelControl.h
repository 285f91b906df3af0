#pragma once

namespace GAME {

class Character;
class CheckedReader;
class LoadTable;
enum class ExperienceSource : int;
struct LevelRules;

// Level, experience and the points that a character hasn't spent yet. Owned by the character. Characters with the same
// level record share its rules.
class ExperienceLevelControl {
public:
    ExperienceLevelControl();
    void Load(const LoadTable& character);  // keeps a level that is already set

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
    unsigned GetStrengthIncrement() const;
    unsigned GetDexterityIncrement() const;
    unsigned GetIntelligenceIncrement() const;
    int GetLifeIncrement() const;
    int GetManaIncrement() const;

    unsigned GetMaxLevel() const;                          // 0: no limit
    unsigned GetExperienceForLevel(unsigned level) const;  // the total at which the next level begins; 0: never
    unsigned GetLastLevelExperience() const;               // the total at which the current level began
    // With `exact`, the character's experience bonus isn't applied.
    void ReceiveExperience(Character&, unsigned amount, ExperienceSource, bool exact);

    void ReadProperties(CheckedReader&, unsigned version);
    void DumpExperienceLevels() const;

private:
    bool IsAtMaxLevel() const;
    bool HasReachedNextLevel() const;
    void GainExperience(Character&, unsigned amount);
    void GainLevel(Character&);

    const LevelRules* m_rules;
    unsigned m_level = 0;
    unsigned m_experience = 0;
    unsigned m_modifierPoints = 0, m_skillPoints = 0;
    unsigned m_devotionPoints = 0, m_totalDevotionPoints = 0;
};

}  // namespace GAME
