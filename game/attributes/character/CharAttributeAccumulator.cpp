/*
 * Sums up flat values and percentages for each statistic and combines the two only when a value is
 * read. Percentages pass through the defenses as they are added, so defenses must be in place
 * before the slowing effects they should weaken. Types outside the known range are ignored when
 * adding and read as 0.
 */
#include "game/attributes/character/CharAttributeAccumulator.h"

#include <algorithm>
#include <cmath>

namespace GAME {

namespace {

// Formulas and packets name types by number.
bool IsStatistic(CharAttributeType type) {
    // The type becomes an index into the totals, so other numbers must stop here.
    return type > CharAttributeType::Unknown && static_cast<int>(type) < kNumCharAttributeTypes;
}

}  // namespace

void CharAttributeAccumulator::AddValue(CharAttributeType type, float amount) {
    if (IsStatistic(type)) m_totals[static_cast<int>(type)].value += amount;
}

void CharAttributeAccumulator::AddModifier(CharAttributeType type, float percent) {
    if (IsStatistic(type)) m_totals[static_cast<int>(type)].percent += ExecuteDefense(type, percent);
}

float CharAttributeAccumulator::GetValue(CharAttributeType type) const {
    if (!IsStatistic(type)) return 0;
    const Totals& totals = m_totals[static_cast<int>(type)];
    const float factor = totals.percent * 0.01f;
    // The absolute value lets a bonus raise a negative total: -10 with 20 percent gives -8. Either
    // sign stops at 0, so 10 with -150 percent gives 0, not -5.
    if (totals.value < 0) return std::min(std::abs(totals.value) * factor + totals.value, 0.0f);
    return std::max((factor + 1) * totals.value, 0.0f);
}

float CharAttributeAccumulator::GetModifier(CharAttributeType type) const {
    return IsStatistic(type) ? m_totals[static_cast<int>(type)].percent : 0;
}

void CharAttributeAccumulator::Clear() {
    m_totals = {};
    if (m_defenses.IsSet()) m_defenses.Edit().Clear();
}

float CharAttributeAccumulator::ExecuteDefense(CharAttributeType type, float percent) const {
    const CombatAttributeType slow = GetCombatType(type);
    if (!m_defenseModify || slow == CombatAttributeType::Unknown || percent >= 0) return percent;
    // Only reductions of the three speeds get here. With a defense of 40, -30 percent becomes -18.
    return percent * (1 - m_defenses.Get().GetTotalDefenseType(slow) * 0.01f);
}

CombatAttributeType CharAttributeAccumulator::GetCombatType(CharAttributeType type) {
    switch (type) {
        case CharAttributeType::RunSpeed:
            return CombatAttributeType::RunSpeed;
        case CharAttributeType::AttackSpeed:
            return CombatAttributeType::AttackSpeed;
        case CharAttributeType::SpellCastSpeed:
            return CombatAttributeType::SpellCastSpeed;
        default:
            return CombatAttributeType::Unknown;
    }
}

}  // namespace GAME
