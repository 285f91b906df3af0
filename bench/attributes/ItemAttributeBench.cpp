/*
 * Times the loading of an item's four attribute stores from its own record, prefix, suffix and
 * modifier. The yardstick gets the same four records but goes through the plain loaders of the
 * tests. The stores are made once and loaded anew in each round, so their construction isn't
 * timed.
 */
#include <benchmark/benchmark.h>

#include "game/combat/CombatTypes.h"
#include "tests/attributes/PlainLoading.h"

namespace GAME {
namespace {

// An item whose records mention 15 kinds of attributes between them.
const LoadTable kOwn{{"characterOffensiveAbility", 12}, {"characterStrengthModifier", 3}, {"defensiveFire", 8},
                     {"defensivePhysical", 4},          {"offensivePhysicalMin", 10},     {"offensivePhysicalMax", 15},
                     {"lootRandomizerJitter", 20}};
// Some keys, such as defensiveFire and lootRandomizerJitter, are also in kOwn, so the records
// overlap as well as add to each other.
const LoadTable kPrefix{{"characterStrength", 18},
                        {"defensiveFire", 10},
                        {"defensiveColdDuration", 15},
                        {"offensiveFireMin", 20},
                        {"lootRandomizerJitter", 25}};
const LoadTable kSuffix{{"characterLife", 150}, {"characterAttackSpeedModifier", 6}, {"defensiveLifeMaxResist", 2},
                        {"defensiveStun", 20},  {"retaliationPhysicalModifier", 30}, {"lootRandomizerJitter", 15}};
const LoadTable kModifier{{"characterDodgePercent", 3}, {"defensiveReflect", 4}};
// Holds pointers to the tables above, which therefore must stay in place as long as it is used.
const RecordsOfItem kRecords{&kOwn, &kPrefix, &kSuffix, &kModifier};

void ItemLoadsWhatItsRecordsMention(benchmark::State& state) {
    RandomUniform generator(7);
    CharAttributeStore_Equipment statistics;
    DamageAttributeStore_Equipment damage;
    DefenseAttributeStore_Equipment defenses;
    RetaliationAttributeStore_Equipment retaliation;
    // The stores share one generator, which they must have before the first Load. It isn't seeded
    // again, so its sequence runs on from round to round.
    statistics.SetRandomGen(&generator);
    damage.SetRandomGen(&generator);
    defenses.SetRandomGen(&generator);
    retaliation.SetRandomGen(&generator);
    for (auto _ : state) {
        statistics.Load(kOwn, &kPrefix, &kSuffix, &kModifier, true);
        damage.Load(kOwn, &kPrefix, &kSuffix, &kModifier, true);
        retaliation.Load(kOwn, &kPrefix, &kSuffix, &kModifier, true);
        defenses.Load(kOwn, &kPrefix, &kSuffix, &kModifier, true, CombatAttributeRegion::Chest);
    }
}
BENCHMARK(ItemLoadsWhatItsRecordsMention);

// The yardstick: ours should be 10 times faster.
void YardstickItemTriesEveryClass(benchmark::State& state) {
    RandomUniform generator(7);
    for (auto _ : state) {
        // The results aren't used otherwise, so without this the compiler could drop work.
        benchmark::DoNotOptimize(LoadStatisticsPlainly(kRecords, generator));
        benchmark::DoNotOptimize(LoadDamagePlainly(kRecords, generator));
        benchmark::DoNotOptimize(LoadRetaliationPlainly(kRecords, generator));
        benchmark::DoNotOptimize(LoadDefensesPlainly(kRecords, generator));
    }
}
BENCHMARK(YardstickItemTriesEveryClass);

}  // namespace
}  // namespace GAME
