/*
 * Draws the random numbers of an attack, seeds its damages from them and copies attacks together
 * with their damages.
 */
#include "game/combat/ParametersCombat.h"

namespace GAME {

void AttackRandoms::Fill(RandomUniform& generator) {
    const unsigned count = maximum - minimum + 1;  // 0: the full range of unsigned
    for (unsigned& value : values) {
        const unsigned state = generator.Next();
        // With limits 1 and 6, a state of 13 gives 1 + 13 % 6 = 2.
        value = count ? minimum + state % count : state;
    }
}

ParametersCombat::ParametersCombat(RandomUniform& generator) {
    randoms.Fill(generator);
    // Needs the numbers drawn just before; otherwise every attack would start from seed 0.
    m_damage.SetSeed(randoms.values[AttackRandoms::kDamage]);
}

ParametersCombat& ParametersCombat::operator=(const ParametersCombat& other) {
    AttackFields::operator=(other);
    m_damage.CopyFrom(other.m_damage);
    return *this;
}

ParametersCombatDisplay::ParametersCombatDisplay(RandomUniform& generator) : ParametersCombat(generator) {
    // The base constructor has already filled `randoms`, so both accumulators start from the same
    // seed.
    m_displayDamage.SetSeed(randoms.values[AttackRandoms::kDamage]);
}

ParametersCombatDisplay& ParametersCombatDisplay::operator=(const ParametersCombatDisplay& other) {
    ParametersCombat::operator=(other);
    m_displayDamage.CopyFrom(other.m_displayDamage);
    return *this;
}

}  // namespace GAME
