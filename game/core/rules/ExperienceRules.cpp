/*
 * Evaluates the experience formulas of a record, after Load has read them. The reward and penalty
 * getters first put their arguments into member fields, and the formula then reads them back by
 * name through ResolveEquationVariable. Because of these shared fields, two evaluations on one
 * object must not overlap.
 */
#include "game/core/rules/ExperienceRules.h"

#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "game/foundation/Formulas.h"

namespace GAME {

const EquationVariables<ExperienceRules> ExperienceRules::s_variables{
    {"monsterLevel", &ExperienceRules::m_monsterLevel},
    {"playerLevel", &ExperienceRules::m_playerLevel},
    {"experiencePoints", &ExperienceRules::m_experiencePoints},
};

void ExperienceRules::Load(const LoadTable& record) {
    constexpr const char* kFailure = "GameEngine: \"{name}\" is no formula: {text}";
    m_rewardEquation = LoadFormula(record, "experienceRewardEquation", kFailure);
    m_penaltyEquation = LoadFormula(record, "deathPenaltyEquation", kFailure);
    m_redemptionFactor = record.GetFloat("deathRedemptionFactor", 1);
}

unsigned ExperienceRules::GetKillReward(unsigned monsterLevel, unsigned playerLevel, unsigned experiencePoints) {
    // Without a reward formula, the kill is worth its experience points unchanged.
    if (m_rewardEquation.IsEmpty()) return experiencePoints;
    m_monsterLevel = static_cast<float>(monsterLevel);
    m_playerLevel = static_cast<float>(std::max(1u, playerLevel));  // formulas divide by it
    m_experiencePoints = static_cast<float>(experiencePoints);
    return ToUnsigned(m_rewardEquation.Evaluate(*this));
}

unsigned ExperienceRules::GetDeathPenalty(unsigned playerLevel, unsigned experiencePoints) {
    // No monster is involved, and zero replaces the level that the last kill left in the field.
    m_monsterLevel = 0;
    m_playerLevel = static_cast<float>(playerLevel);
    m_experiencePoints = static_cast<float>(experiencePoints);
    return ToUnsigned(m_penaltyEquation.Evaluate(*this));
}

unsigned ExperienceRules::GetRedemption(unsigned lostExperience) const {
    // A float can't hold every whole number above 16,777,216; in double, 16,777,217 with a factor
    // of 1 stays exact.
    return ToUnsigned(static_cast<double>(lostExperience) * m_redemptionFactor);
}

bool ExperienceRules::ResolveEquationVariable(const char* name, float& value) const {
    return s_variables.Resolve(*this, name, value);
}

}  // namespace GAME
