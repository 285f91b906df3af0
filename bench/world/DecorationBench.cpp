// A level full of dressing: an idle decoration should cost about what a plain actor does.
#include <benchmark/benchmark.h>

#include "engine/world/Actor.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

void AFrameOfTenThousand(benchmark::State& state, const char* className) {
    TestWorld world;
    world.Record("stone.msh", {});
    world.Record("thing", {{"Class", className}, {"mesh", "stone.msh"}});
    for (int x = 0; x < 100; ++x)
        for (int z = 0; z < 100; ++z)
            world.Spawn<Actor>("thing", {static_cast<float>(x) * 10 + 5, 0, static_cast<float>(z) * 10 + 5});
    world.Frame();
    for (auto _ : state) world.Frame();
}
BENCHMARK_CAPTURE(AFrameOfTenThousand, Actors, "Actor")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(AFrameOfTenThousand, Decorations, "Decoration")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(AFrameOfTenThousand, Destructibles, "Destructible")->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace GAME
