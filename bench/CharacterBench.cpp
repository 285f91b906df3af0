// What characters cost, next to what they are made of: a plain actor, and the reading of their record.
#include <benchmark/benchmark.h>

#include "game/character/Character.h"
#include "game/character/CharacterMovementManager.h"
#include "tests/TestWorld.h"

namespace GAME {

namespace {

constexpr int kCrowd = 2000;

// Both classes in Stand read this one record, so the difference between their times comes from the
// class and not from the data.
LoadTable MakeRecord(const char* className) {
    return {{"Class", className},
            {"characterLife", 250},
            {"characterMana", 80},
            {"characterStrength", 30},
            {"characterLifeRegen", 1.5},
            {"characterRunSpeed", 1.1},
            {"defensiveFire", 20},
            {"myFaction", "beasts"},
            {"raceNames", "Wolf"},
            {"unarmedRunAnimation1", "run.anm"},
            {"unarmedAttackIdleAnimation1", "idle.anm"}};
}

struct Crowd {
    Crowd(const char* className, int count) {
        // The records must be there before Spawn asks for them by name.
        world.Record("wolf", MakeRecord(className));
        for (const char* clip : {"run.anm", "idle.anm"}) world.Record(clip, {{"length", 30}});
        for (int i = 0; i < count; ++i) {
            // A grid of 50 to a row, 20 apart: number 120 stands in column 20 of row 2, at x 410
            // and z 50.
            members.push_back(&world.Spawn<Actor>("wolf", {20.0f * (i % 50) + 10, 0, 20.0f * (i / 50) + 10}));
        }
        // Plays the first frame here, outside the timed loop.
        world.Frame();
    }

    TestWorld world;
    std::vector<Actor*> members;
};

void Stand(benchmark::State& state, const char* className) {
    Crowd crowd(className, kCrowd);
    for (auto _ : state) crowd.world.Frame();
}
BENCHMARK_CAPTURE(Stand, actors, "Actor")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Stand, characters, "Character")->Unit(benchmark::kMicrosecond);

void Walk(benchmark::State& state) {
    Crowd crowd("Character", static_cast<int>(state.range(0)));
    int step = 0;
    for (auto _ : state) {
        // Every 50 frames the targets move to the other side by 5, so the crowd walks to and fro.
        // Giving the orders isn't timed.
        if (step++ % 50 == 0) {
            state.PauseTiming();
            const float side = step % 100 < 50 ? 5.0f : -5.0f;
            for (Actor* member : crowd.members) {
                WorldVec3 target = member->GetCoords();
                target.TranslateInRegion({side, 0, 0});
                // The cast holds because Walk makes its crowd with the class Character.
                static_cast<Character*>(member)->GetMovementManager().MoveTo(target, 5);
            }
            state.ResumeTiming();
        }
        crowd.world.Frame();
    }
}
BENCHMARK(Walk)->Arg(200)->Arg(kCrowd)->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace GAME
