#pragma once

#include <array>

#include "game/attributes/character/CharAttribute.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "game/foundation/Seldom.h"

namespace GAME {

// Adds up what everything that acts on a character gives to its statistics: a value and a percentage for each. The
// character's bio keeps one and fills it anew when something changes; others are made for a single figure.
class CharAttributeAccumulator {
public:
    void AddValue(CharAttributeType type, float amount);
    void AddModifier(CharAttributeType type, float percent);  // slows are reduced by slow resistance
    float GetValue(CharAttributeType type) const;             // with the modifier applied, which never flips the sign
    float GetModifier(CharAttributeType type) const;
    void Clear();  // also clears the defences

    // Slow resistance. While the flag is on, what slows the character down is reduced by the defences that the owner
    // has filled in. Debuffs turn it on for what they add; the character's own slows act in full.
    void SetDefenseModify(bool modify) { m_defenseModify = modify; }
    CombatAttributeAccumulator& GetDefenseAttr() { return m_defenses.Edit(); }
    void ReleaseDefenses() { m_defenses.Reset(); }  // call once all attributes are added
    float ExecuteDefense(CharAttributeType type, float percent) const;
    static CombatAttributeType GetCombatType(CharAttributeType type);  // of the slow that affects it, or Unknown

private:
    struct Totals {
        float value = 0;
        float percent = 0;
    };

    std::array<Totals, kNumCharAttributeTypes> m_totals{};
    Seldom<CombatAttributeAccumulator> m_defenses;
    bool m_defenseModify = false;
};

}  // namespace GAME
