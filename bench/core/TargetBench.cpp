/*
 * Times the search for hostile targets around a place in a crowd of ten thousand monsters, beside
 * a plain sphere query in the same crowd. Both benchmarks build their own Battle and take the
 * centres from GetNextPlace, which begins at the same index, so they ask about the same sequence
 * of places. The search for targets also reports how many it finds on average.
 */
#include <benchmark/benchmark.h>

#include <vector>

#include "engine/core/Engine.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

// Ten thousand characters on a square, two metres apart, so that 40 are within reach of each.
struct Battle {
    static constexpr int kSide = 100;
    // The reach is 3.35 steps of the grid. Counted by centres, that covers 37 places, the middle
    // one included, and fewer near the edge of the square.
    static constexpr float kSpacing = 2, kReach = 6.7f;

    Battle() {
        world.Record("wolf",
                     {{"Class", "Monster"}, {"characterLife", 50}, {"myFaction", "beasts"}, {"actorRadius", 0.5}});
        world.Record("hunter", {{"Class", "Monster"}, {"myFaction", "survivors"}, {"factionBeasts", -100}});
        // The remainder gives the column and the quotient the row: wolf 205 stands in column 5 of
        // row 2, at x = 60 and z = 54.
        for (int i = 0; i < kSide * kSide; ++i)
            wolves.push_back(&world.Spawn<Monster>("wolf", {static_cast<float>(i % kSide) * kSpacing + 50, 0,
                                                            static_cast<float>(i / kSide) * kSpacing + 50}));
        // Lends the search its faction pack and nothing else. The places searched are those of the
        // wolves.
        hunter = &world.Make<Monster>("hunter");
        world.Frame();
    }
    const WorldCoords& GetNextPlace() {
        // 7919 shares no factor with 10000, so every wolf has its turn before one comes again:
        // 7919, 5838, 3757 and so on. Successive places lie many rows apart. With another number
        // of wolves this has to be checked anew.
        next = (next + 7919) % wolves.size();
        return wolves[next]->GetCoords();
    }

    TestWorld world;
    std::vector<Monster*> wolves;
    const Monster* hunter;
    size_t next = 0;
};

void FoesInReach(benchmark::State& state) {
    Battle battle;
    std::vector<unsigned> targets;
    size_t found = 0, queries = 0;
    for (auto _ : state) {
        targets.clear();
        gGameEngine->GetTargetsInRadius(battle.hunter->GetFactionPack(), battle.GetNextPlace(), Battle::kReach, targets,
                                        0, false, false);
        found += targets.size();
        ++queries;
    }
    state.counters["found"] = static_cast<double>(found) / static_cast<double>(queries);
}
BENCHMARK(FoesInReach);

// The yardstick: the world's plain query. Ours may take twice as long.
void YardstickEntitiesInReach(benchmark::State& state) {
    Battle battle;
    std::vector<Entity*> entities;
    for (auto _ : state) {
        entities.clear();
        const WorldCoords& place = battle.GetNextPlace();
        gEngine->GetWorld()->GetEntitiesInSphere(entities, place.GetRegion(),
                                                 {place.GetRegionPosition(), Battle::kReach});
        benchmark::DoNotOptimize(entities.data());
    }
}
BENCHMARK(YardstickEntitiesInReach);

}  // namespace
}  // namespace GAME
