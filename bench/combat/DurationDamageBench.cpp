#include <benchmark/benchmark.h>

#include "game/character/Character.h"
#include "game/combat/CombatFilter.h"
#include "game/combat/CombatManager.h"
#include "tests/TestWorld.h"
#include "tests/combat/PlainDurationDamage.h"

namespace GAME {
namespace {

// Twenty fires of 30 seconds each, lit again and again while two tenths of a second pass.
constexpr int kAttacks = 3000;
constexpr int kSources = 20;
constexpr float kSeconds = 30;
constexpr int kMsBetweenAttacks = 200;

unsigned GetSource(int attack) { return 1 + attack % kSources; }
float GetDamage(int attack) { return 10.0f + static_cast<float>(attack * 7 % 13); }

// Burns, but takes no harm.
class Log : public Character, public CombatFilter {
    GAME_CLASS(Log)
public:
    Log() { GetCombatManager().AssignParent(this), GetCombatManager().AddCombatFilter(this); }
    bool IsAlive() const override { return true; }
    float ModifyDamage(float damage, CombatAttributeType) override { return burned += damage, 0; }
    double burned = 0;
};
REGISTER_CLASS(Log, Character)

void TwentySourcesBurnACharacter(benchmark::State& state) {
    TestWorld world;
    world.Record("log", {{"Class", "Log"}});
    Log& log = world.Make<Log>("log");
    DurationDamageManager& damage = log.GetCombatManager().GetDurationDamageMgr();
    for (auto _ : state) {
        for (int i = 0; i < kAttacks; ++i) {
            damage.BeginNewAttack(ParametersCombatStyle::Melee);
            damage.AddDamage(CombatAttributeType::Fire, GetDamage(i), kSeconds, GetSource(i), 1, 1);
            damage.EndAttack();
            damage.Update(kMsBetweenAttacks);
        }
        damage.RemoveAllDamages();
    }
    state.counters["damage"] = log.burned / static_cast<double>(state.iterations());
}
BENCHMARK(TwentySourcesBurnACharacter)->Unit(benchmark::kMicrosecond);

// The yardstick: a list of contributions for every tenth of a second. It should take at least 50 times as long.
void YardstickPlainDurationDamage(benchmark::State& state) {
    double burned = 0;
    for (auto _ : state) {
        PlainDurationDamage damage({100});
        for (int i = 0; i < kAttacks; ++i) {
            damage.Add(GetDamage(i), kSeconds, GetSource(i), 1, 1);
            damage.EndAttack();
            burned += damage.Advance(kMsBetweenAttacks);
        }
    }
    state.counters["damage"] = burned / static_cast<double>(state.iterations());
}
BENCHMARK(YardstickPlainDurationDamage)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace GAME
