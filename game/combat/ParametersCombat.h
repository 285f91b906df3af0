#pragma once

#include <array>
#include <string>

#include "engine/physics/PhysicsUtil.h"
#include "game/combat/CombatAttributeAccumulator.h"

namespace GAME {

// The seven numbers from which everything random of one attack is seeded, so that it resolves the same way wherever it
// is resolved. Each number follows from the one before it.
struct AttackRandoms {
    enum Use { kDamage = 0, kResolution = 2, kRetaliation = 3 };

    AttackRandoms() = default;
    AttackRandoms(unsigned minimum, unsigned maximum) : minimum(minimum), maximum(maximum) {}
    void Fill(RandomUniform& generator);
    // For hitting and for retaliation. Begun with the number itself, it would repeat what the damage rolls.
    RandomUniform MakeGenerator(Use use) const { return RandomUniform(MixSeed(values[use])); }

    unsigned minimum = 1;
    unsigned maximum = 0xFFFFFFFF;
    std::array<unsigned, 7> values{};
};

// The parameters of an attack other than its damages.
struct AttackFields {
    unsigned attackerId = 0;
    unsigned skillId = 0;  // the attacking skill, or its parent
    ParametersCombatStyle style = ParametersCombatStyle::Direct;
    float offensiveAbility = 0;
    AttackRandoms randoms;
    std::string auraName;  // the aura that the attack puts on the defender
    int auraDuration = 0;  // seconds
    PhysicsMotion physicsMotion;
    float racialBonusDamage = 0;
    float fumbleChance = 0;  // percent, melee
    float energyCost = 0;
    float damageModifier = 0;   // from the chance to hit: 0 missed, above 1 a critical hit
    float critDamageBonus = 0;  // added to a modifier above 1
    float explosionRadius = 0;  // above 0: neither deflected nor blocked
    bool projectileFumbled = false;
    bool blocked = false;
    bool suppressCritEffects = false;
    unsigned critBand = 0;
};

// One attack on one target. The attacking skill fills it, `Character::AttackTarget` hands it over, and the defender's
// combat manager resolves it and writes the outcome into it.
class ParametersCombat : public AttackFields {
public:
    explicit ParametersCombat(RandomUniform& generator);
    explicit ParametersCombat(const AttackFields& fields) : AttackFields(fields) {}  // without damages
    ParametersCombat(const ParametersCombat&) = default;
    ParametersCombat& operator=(const ParametersCombat&);
    virtual ~ParametersCombat() = default;

    virtual CombatAttributeAccumulator& GetDamage() { return m_damage; }
    virtual const CombatAttributeAccumulator& GetDamage() const { return m_damage; }

private:
    CombatAttributeAccumulator m_damage;
};

// An attack that is only worked out, to show the damage per second of a skill.
class ParametersCombatDisplay : public ParametersCombat {
public:
    explicit ParametersCombatDisplay(RandomUniform& generator);
    ParametersCombatDisplay(const ParametersCombatDisplay&) = default;
    ParametersCombatDisplay& operator=(const ParametersCombatDisplay&);

    CombatDisplayAccumulator& GetDamage() override { return m_displayDamage; }
    const CombatDisplayAccumulator& GetDamage() const override { return m_displayDamage; }

private:
    CombatDisplayAccumulator m_displayDamage;
};

}  // namespace GAME
