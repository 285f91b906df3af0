/*
 * Times how long a character needs to take in one melee attack with twelve damages against forty
 * defences. Fight builds the world, two Knights and a finished attack, all outside the timed loop.
 * Each iteration then copies that attack and hands the copy to the defender's combat manager,
 * which gathers the Knight's defences and applies the rules record. The results are added up, and
 * the run ends in an error if their sum isn't the number of iterations.
 */
#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "engine/core/Random.h"
#include "game/character/Character.h"
#include "game/combat/CombatManager.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/EntryPoints.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using enum CombatAttributeType;

// Wears so much that every attack on it meets forty defences.
class Knight : public Character {
    GAME_CLASS(Knight)
public:
    // Adds 5 pieces of protection and 35 resistances, which makes the 40 in the benchmark's name.
    // A change to either number must go with a change of that name.
    void ContributeMiscDefenseAttributes(CombatAttributeAccumulator& out) const override {
        constexpr CombatAttributeRegion kRegions[] = {
            CombatAttributeRegion::Head, CombatAttributeRegion::Chest,     CombatAttributeRegion::Arms,
            CombatAttributeRegion::Legs, CombatAttributeRegion::Shoulders,
        };
        for (const CombatAttributeRegion region : kRegions) {
            out.AddDefense(std::make_unique<CombatAttributeDefense_AbsorptionProtection>(70.0f, 10.0f, region));
        }
        for (int i = 0; i < 35; ++i) {
            // Runs through twelve neighbouring values of the enumeration, beginning at Pierce, so
            // it relies on their order. For i = 13 the remainder is 1, the type after Pierce. In
            // 35 rounds eleven types come up three times and the last one twice.
            const auto type = static_cast<CombatAttributeType>(static_cast<int>(Pierce) + i % 12);
            // Since 12 is a multiple of 3, a type meets the same branch each time it comes round:
            // offsets 0, 3, 6 and 9 get duration defences, the other eight absolute ones. That
            // makes 12 of the first and 23 of the second.
            if (i % 3) {
                out.AddDefense(std::make_unique<CombatAttributeAbsDefense>(type, 2.0f));
            } else {
                out.AddDefense(std::make_unique<CombatAttributeDurDefense>(type, 2.0f));
            }
        }
    }
};
REGISTER_CLASS(Knight, Character)

struct Fight {
    Fight() {
        // With an offensiveAbilityDV of 100 the chance to hit is 110 less a tenth of the defensive
        // ability. It falls below 100 only when that ability exceeds 100, and the benchmark needs
        // attacks that land.
        world.Record("rules",
                     {{"combatRegionTorsoChance", 60},
                      {"combatRegionHeadChance", 40},
                      {"defensiveAbilityEquation", "defensiveAbilityDV * (1 + defensiveAbilityModifierDV / 100)"},
                      {"probabilityToHitEquation", "100 + offensiveAbilityDV / 10 - defensiveAbilityDV / 10"},
                      {"normalPTHEquation", "probabilityToHitDV / 100"},
                      {"physicalDamageDefenseEquationDGP", "physicalDamageDV - sumProtectionDV * sumAbsorptionDV"},
                      {"physcialDamageDefenseEquationDLEP", "physicalDamageDV * (1 - sumAbsorptionDV)"},
                      {"pthThreshold1", 200},
                      {"pthDamageModifier1", 1}});
        world.Record("knight", {{"Class", "Knight"}, {"characterLife", 1e9f}, {"combatManagerRecord", "rules"}});
        for (Knight** knight : {&attacker, &defender}) *knight = &world.Spawn<Knight>("knight");
        world.Frame();

        // A constant seed, so that the attack is built from the same random sequence in every run.
        RandomUniform generator(1);
        attack = std::make_unique<ParametersCombat>(generator);
        attack->attackerId = attacker->GetObjectId();
        attack->style = ParametersCombatStyle::Melee;
        attack->offensiveAbility = 100;
        CombatAttributeAccumulator& damage = attack->GetDamage();
        // One physical damage here, six absolute ones, three over time and two fixed ones over
        // time below: twelve together.
        damage.AddDamage(std::make_unique<CombatAttributeDamage_BasePhysical>(40.0f, 20.0f, 30.0f, 50.0f));
        for (const auto type : {Pierce, Cold, Fire, Lightning, Poison, Life}) {
            damage.AddDamage(std::make_unique<CombatAttributeAbsDamage>(type, 5.0f, 4.0f, 6.0f));
        }
        for (const auto type : {Bleeding, Fire, Cold}) {
            damage.AddDamage(std::make_unique<CombatAttributeDurDamage>(type, 5.0f, 2.0f, 0u, 4.0f, 6.0f));
        }
        for (const auto type : {RunSpeed, DefensiveAbility}) {
            damage.AddDamage(std::make_unique<CombatAttributeDurFixedDamage>(type, 5.0f, 2.0f, 0u, 4.0f, 6.0f));
        }
    }

    // Declared first and therefore destroyed last, after the attack. The two Knights are plain
    // pointers to what was spawned in it.
    TestWorld world;
    Knight* attacker = nullptr;
    Knight* defender = nullptr;
    std::unique_ptr<ParametersCombat> attack;
};

void AttackWith12DamagesOn40Defenses(benchmark::State& state) {
    Fight fight;
    gLogCombat.SetListener({});
    CombatManager& combat = fight.defender->GetCombatManager();
    unsigned landed = 0;
    for (auto _ : state) {
        // A fresh copy for each round keeps whatever TakeAttack changes in it from reaching the
        // next round. The copying is part of the measured time.
        ParametersCombat attack(*fight.attack);
        landed += combat.TakeAttack(attack, fight.defender->GetSkillManager(), fight.defender->GetBio());
    }
    // A missed attack would take another path than one that lands, and the mean time would then
    // describe a mixture.
    if (landed != state.iterations()) state.SkipWithError("an attack missed");
}
BENCHMARK(AttackWith12DamagesOn40Defenses);

}  // namespace
}  // namespace GAME
