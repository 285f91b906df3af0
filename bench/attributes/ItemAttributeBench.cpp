#include <benchmark/benchmark.h>

#include "game/combat/CombatTypes.h"
#include "tests/attributes/PlainLoading.h"

namespace GAME {
namespace {

// A sword with a prefix and a suffix, which mention 15 kinds of attributes between them.
const LoadTable kOwn{{"characterBaseAttackSpeed", -0.05},
                     {"characterOffensiveAbility", 12},
                     {"characterStrengthModifier", 3},
                     {"defensiveFire", 8},
                     {"defensivePhysical", 4},
                     {"defensiveBlockModifier", 2},
                     {"lootRandomizerJitter", 20}};
const LoadTable kPrefix{{"characterStrength", 18},
                        {"defensiveFire", 10},
                        {"defensiveColdDuration", 15},
                        {"defensiveFireModifier", 5},
                        {"lootRandomizerJitter", 25}};
const LoadTable kSuffix{{"characterLife", 150},        {"characterAttackSpeedModifier", 6},
                        {"defensiveLifeMaxResist", 2}, {"defensiveStun", 20},
                        {"defensiveReflect", 4},       {"lootRandomizerJitter", 15}};
const LoadTable kModifier{{"characterDodgePercent", 3}};
const RecordsOfItem kRecords{&kOwn, &kPrefix, &kSuffix, &kModifier};

void ItemLoadsWhatItsRecordsMention(benchmark::State& state) {
    RandomUniform generator(7);
    CharAttributeStore_Equipment statistics;
    DefenseAttributeStore_Equipment defenses;
    statistics.SetRandomGen(&generator);
    defenses.SetRandomGen(&generator);
    for (auto _ : state) {
        statistics.Load(kOwn, &kPrefix, &kSuffix, &kModifier, true);
        defenses.Load(kOwn, &kPrefix, &kSuffix, &kModifier, true, CombatAttributeRegion::Chest);
    }
}
BENCHMARK(ItemLoadsWhatItsRecordsMention);

// The yardstick: ours should be 10 times faster.
void YardstickItemTriesEveryClass(benchmark::State& state) {
    RandomUniform generator(7);
    for (auto _ : state) {
        benchmark::DoNotOptimize(LoadStatisticsPlainly(kRecords, generator));
        benchmark::DoNotOptimize(LoadDefensesPlainly(kRecords, generator));
    }
}
BENCHMARK(YardstickItemTriesEveryClass);

}  // namespace
}  // namespace GAME
