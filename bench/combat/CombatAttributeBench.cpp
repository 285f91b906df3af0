#include <benchmark/benchmark.h>

#include <memory>

#include "game/combat/CombatAttributeAccumulator.h"

namespace GAME {
namespace {

// What the worn items of a well equipped character hand to every attack on it.
constexpr int kResistances = 150;
constexpr int kTypes = 30;

CombatAttributeType GetResistedType(int i) { return static_cast<CombatAttributeType>(1 + i % kTypes); }

void ResistancesAddedAndCleared(benchmark::State& state) {
    CombatAttributeAccumulator attack;
    for (auto _ : state) {
        for (int i = 0; i < kResistances; ++i) {
            attack.AddDefense(std::make_unique<CombatAttributeAbsDefense>(GetResistedType(i), 1.0f));
        }
        attack.Clear();
    }
}
BENCHMARK(ResistancesAddedAndCleared);

// The yardstick: each made and destroyed, in the ordinary way. Adding may take 1.5 times as long.
void YardstickNewAndDelete(benchmark::State& state) {
    for (auto _ : state) {
        for (int i = 0; i < kResistances; ++i) {
            CombatAttribute* resistance = ::new CombatAttributeAbsDefense(GetResistedType(i), 1.0f);
            benchmark::DoNotOptimize(resistance);
            resistance->~CombatAttribute();
            ::operator delete(resistance);
        }
    }
}
BENCHMARK(YardstickNewAndDelete);

// The same with the memory that attributes recycle.
void RecycledNewAndDelete(benchmark::State& state) {
    for (auto _ : state) {
        for (int i = 0; i < kResistances; ++i) {
            std::unique_ptr<CombatAttribute> resistance =
                std::make_unique<CombatAttributeAbsDefense>(GetResistedType(i), 1.0f);
            benchmark::DoNotOptimize(resistance.get());
        }
    }
}
BENCHMARK(RecycledNewAndDelete);

}  // namespace
}  // namespace GAME
