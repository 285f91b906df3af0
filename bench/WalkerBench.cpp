#include <benchmark/benchmark.h>

#include <cmath>

#include "engine/core/Random.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/Actor.h"
#include "tests/TestWorld.h"

namespace GAME {

// Walks to and fro for ever.
class Patrol : public Actor {
    GAME_CLASS(Patrol)

public:
    bool CrowdAgentDepenetrate(CROWD::CrowdAgentState, int, CROWD::CrowdAgentState, int) override { return true; }
    void CrowdAgentPathEnded(bool) override {
        std::swap(from, to);
        Go();
    }
    void Go() {
        Path path;
        if (NavManager::Get()->FindPath({GetCoords(), to}, path)) NavManager::Get()->MoveObject(this, path, 4);
    }

    WorldVec3 from, to;
};
REGISTER_CLASS(Patrol, Actor)

namespace {

// At the same density, whatever their number: one actor on 50 square metres.
void Frame(benchmark::State& state, int numResting, int numWalking) {
    TestWorld world;
    world.Record("patrol", {{"Class", "Patrol"}, {"actorRadius", 0.5}, {"actorHeight", 2}});
    const float side = std::sqrt(50.0f * static_cast<float>(numResting + numWalking));
    const auto pick = [&] { return 10 + side * static_cast<float>(GameRand()) / kGameRandMax; };
    for (int i = 0; i < numResting + numWalking; ++i) {
        Patrol& actor = world.Spawn<Patrol>("patrol", {pick(), 0, pick()});
        NavManager::Get()->AddObject(&actor);
        if (i >= numWalking) continue;
        actor.from = actor.GetCoords();
        actor.to = actor.from;
        actor.to.TranslateInRegion({20, 0, 0});
        actor.Go();
    }
    world.Frames(50);
    for (auto _ : state) world.Frame();
}

void FrameOf10000RestingAnd1000Walking(benchmark::State& state) { Frame(state, 10000, 1000); }
BENCHMARK(FrameOf10000RestingAnd1000Walking)->Unit(benchmark::kMicrosecond);

// The yardstick: ten times as many may take 11 times as long.
void YardstickFrameOf1000RestingAnd100Walking(benchmark::State& state) { Frame(state, 1000, 100); }
BENCHMARK(YardstickFrameOf1000RestingAnd100Walking)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace GAME
