#pragma once

#include <string>

#include "game/foundation/EquationAlgebra.h"

namespace GAME {

class LoadTable;

// How much experience a kill is worth and a player's death costs, by the formulas of the game-engine record. Owned by
// the game engine.
class ExperienceRules final : public EquationAlgebraResolver {
public:
    void Load(const LoadTable& gameEngineRecord);

    unsigned GetKillReward(unsigned monsterLevel, unsigned playerLevel, unsigned experiencePoints);
    unsigned GetDeathPenalty(unsigned playerLevel, unsigned experiencePoints);
    unsigned GetRedemption(unsigned lostExperience) const;  // the experience that a grave returns

    bool ResolveEquationVariable(const char* name, float& value) const override;

private:
    static const EquationVariables<ExperienceRules> s_variables;

    EquationAlgebra m_rewardEquation, m_penaltyEquation;
    float m_redemptionFactor = 1;
    float m_monsterLevel = 0, m_playerLevel = 0, m_experiencePoints = 0;
};

}  // namespace GAME
