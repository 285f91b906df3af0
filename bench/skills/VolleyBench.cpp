// Three hundred arrows fly side by side. They must look out for each other only while something is in flight that
// bursts when they hit it, as in the yardstick.
#include <benchmark/benchmark.h>

#include "game/skills/projectiles/ProjectileBase.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

// Fires one projectile level along z, from 300 before the middle of the world to the middle, so
// launches that differ only in x fly side by side. It returns the id and not the object, as the
// volley outlives single frames.
unsigned Launch(TestWorld& world, const char* record, float x) {
    const WorldVec3 from(&world.GetRegion(), TestWorld::kMiddle + Vec3{x, 30, -300});
    ProjectileInfo info{.launchCoords = WorldCoords(from), .targetPoint = from};
    info.targetPoint.TranslateInRegion({0, 0, 300});
    auto& projectile = world.Make<ProjectileBase>(record);
    projectile.LoadInfo(info, 3);
    projectile.ProjectileGo();
    return projectile.GetObjectId();
}

// With the default spacing, neighbours start two radii of 0.1 apart, and the 300 arrows reach from
// x = 0 to 299 * 0.2 = 59.8.
void AFrameOfAVolley(benchmark::State& state, bool withFireball, float spacing = 0.2f) {
    constexpr int kArrows = 300, kFramesOfFlight = 100;
    TestWorld world;
    for (const auto& [record, className] :
         {std::pair{"arrow", "ProjectileArrowLike"}, {"ball", "ProjectileFireballLike"}})
        world.Record(
            record,
            {{"Class", className}, {"actorRadius", 0.1}, {"projectileVelocity", 20}, {"projectileDistance", 500}});
    std::vector<unsigned> volley;
    int frame = 0;
    for (auto _ : state) {
        // True on frames 0, 100, 200 and so on, so the first pass launches too, with an empty
        // volley to destroy. Launching and the two frames after it stay untimed.
        if (frame++ % kFramesOfFlight == 0) {
            state.PauseTiming();
            for (const unsigned id : volley) ObjectManager::DestroyObject(id);
            volley.clear();
            // The fireball starts 200 to the side of the nearest arrow and aims parallel to it.
            if (withFireball) volley.push_back(Launch(world, "ball", -200));
            for (int i = 0; i < kArrows; ++i) volley.push_back(Launch(world, "arrow", static_cast<float>(i) * spacing));
            world.Frames(2);
            state.ResumeTiming();
        }
        world.Frame();
    }
}
BENCHMARK_CAPTURE(AFrameOfAVolley, Arrows, false)->Unit(benchmark::kMicrosecond);
// A spacing of 0 starts every arrow at x = 0.
BENCHMARK_CAPTURE(AFrameOfAVolley, ArrowsFromOneSpot, false, 0)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(AFrameOfAVolley, YardstickArrowsAndAFireball, true)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace GAME
