/*
 * Times frames of the world while crowds of actors rest, walk or push past each other. Frame
 * spreads actors at a fixed density, and some of them patrol without end, so its load stays
 * steady. Pack sends a thousand actors to their goals once and runs frames until the path of each
 * has ended. The actors report this through CrowdAgentPathEnded, and Pack counts their flags.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <vector>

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
    // Turns round whether or not the goal was reached, so from always holds the place just aimed
    // at.
    void CrowdAgentPathEnded(bool) override {
        std::swap(from, to);
        Go();
    }
    void Go() {
        Path path;
        // The path starts where the actor stands now, which may differ from the stored end if it
        // was pushed or stopped early. Without a path no order is given.
        if (NavManager::Get()->FindPath({GetCoords(), to}, path)) NavManager::Get()->MoveObject(this, path, 4);
    }

    WorldVec3 from, to;
};
REGISTER_CLASS(Patrol, Actor)

// Gives way as monsters do.
class PackMember : public Actor {
    GAME_CLASS(PackMember)

public:
    bool CrowdAgentDepenetrate(CROWD::CrowdAgentState own, int ownRank, CROWD::CrowdAgentState other,
                               int otherRank) override {
        // A moving member says yes to one that isn't moving, and to a moving one of equal or lower
        // rank. Between movers of ranks 1 and 2, rank 2 says yes and rank 1 no.
        if (own == CROWD::kMoving) return other != CROWD::kMoving || otherRank <= ownRank;
        // Otherwise it says yes just to another that isn't moving and has a higher rank. At equal
        // ranks both say no.
        return other != CROWD::kMoving && otherRank > ownRank;
    }
    void CrowdAgentPathEnded(bool reached) override {
        hasEnded = true;
        hasArrived = reached;
    }

    bool hasEnded = false, hasArrived = false;
};
REGISTER_CLASS(PackMember, Actor)

namespace {

// At the same density, whatever their number: one actor on 50 square metres.
void Frame(benchmark::State& state, int numResting, int numWalking) {
    TestWorld world;
    world.Record("patrol", {{"Class", "Patrol"}, {"actorRadius", 0.5}, {"actorHeight", 2}});
    // For 11000 actors the side is about 742 m, for 1100 about 235 m.
    const float side = std::sqrt(50.0f * static_cast<float>(numResting + numWalking));
    const auto pick = [&] { return 10 + side * static_cast<float>(GameRand()) / kGameRandMax; };
    for (int i = 0; i < numResting + numWalking; ++i) {
        Patrol& actor = world.Spawn<Patrol>("patrol", {pick(), 0, pick()});
        NavManager::Get()->AddObject(&actor);
        // The first numWalking actors get a way of 20 m along x. The others are merely added to
        // the navigation.
        if (i >= numWalking) continue;
        actor.from = actor.GetCoords();
        actor.to = actor.from;
        actor.to.TranslateInRegion({20, 0, 0});
        actor.Go();
    }
    // Lets the crowd get going before the timing begins.
    world.Frames(50);
    for (auto _ : state) world.Frame();
}

void FrameOf10000RestingAnd1000Walking(benchmark::State& state) { Frame(state, 10000, 1000); }
BENCHMARK(FrameOf10000RestingAnd1000Walking)->Unit(benchmark::kMicrosecond);

// The yardstick: ten times as many may take 11 times as long.
void YardstickFrameOf1000RestingAnd100Walking(benchmark::State& state) { Frame(state, 1000, 100); }
BENCHMARK(YardstickFrameOf1000RestingAnd100Walking)->Unit(benchmark::kMicrosecond);

// A thousand on two sides of a wall with a gap of 5 m every 20 m, or without the wall.
class Pack {
public:
    template <class GetGoal>
    Pack(bool hasWall, GetGoal getGoal) {
        NavManager& navigation = *NavManager::Get();
        m_world.Record("member", {{"Class", "PackMember"}, {"actorRadius", 0.5}, {"actorHeight", 2}});
        // A piece is 15 m long: the first covers z from 402.5 to 417.5 and the next starts at
        // 422.5, which leaves the gap of 5 m.
        for (float z = 410; hasWall && z < 600; z += 20)
            navigation.AddDynamicObstacle(&m_world.GetRegion(), {{.origin = {500, 1, z}}, {0.3f, 1, 7.5f}});
        for (int i = 0; i < 1000; ++i) {
            // Even numbers start at the greater x, odd ones at the smaller, in ten columns 20 to
            // 42.5 m from the middle. The divisions are of integers: number 203 gets x = 500 - 25
            // and z = 440 + 2.5.
            const Vec3 start{500 + (i % 2 == 0 ? 1 : -1) * (20 + i / 100 * 2.5f), 0, 440 + i / 2 % 50 * 2.5f};
            PackMember& member = *m_members.emplace_back(&m_world.Spawn<PackMember>("member", start));
            Path path;
            navigation.AddObject(&member);
            navigation.FindPath({member.GetCoords(), {&m_world.GetRegion(), getGoal(start)}}, path);
            navigation.MoveObject(&member, path, 4);
        }
    }

    int Count(bool PackMember::*what) const { return static_cast<int>(std::ranges::count(m_members, true, what)); }
    // Times the frames up to the end of the last order.
    void Walk(benchmark::State& state) {
        int numFrames = 0;
        for (auto _ : state)
            for (; Count(&PackMember::hasEnded) < 1000; ++numFrames) m_world.Frame();
        // Divides the time by the number of frames: 500 frames in 2 s show as 4 ms.
        const auto perFrame = benchmark::Counter::kIsRate | benchmark::Counter::kInvert;
        state.counters = {{"frame", {static_cast<double>(numFrames), perFrame}},
                          {"gameSeconds", numFrames * TestWorld::kFrameMs / 1000.0},
                          {"arrived", Count(&PackMember::hasArrived)}};
    }
    void Rest(benchmark::State& state) {
        while (Count(&PackMember::hasEnded) < 1000) m_world.Frame();
        m_world.Frames(150);
        for (auto _ : state) m_world.Frame();
    }

private:
    TestWorld m_world;
    std::vector<PackMember*> m_members;
};

Vec3 GetMiddle(const Vec3&) { return {500, 0, 500}; }
// Mirrors the start through the middle of the block, so (520, 440) goes to (480, 562.5). The goals
// are thus the starting places of the other side.
Vec3 GetOtherSide(const Vec3& start) { return {1000 - start.x, 0, 1002.5f - start.z}; }

void AThousandCrossGapsBothWays(benchmark::State& state) { Pack(/*hasWall=*/true, GetOtherSide).Walk(state); }
BENCHMARK(AThousandCrossGapsBothWays)->Iterations(1)->Unit(benchmark::kMillisecond);

void AThousandGoToOnePoint(benchmark::State& state) { Pack(/*hasWall=*/false, GetMiddle).Walk(state); }
BENCHMARK(AThousandGoToOnePoint)->Iterations(1)->Unit(benchmark::kMillisecond);

void FrameOfAThousandThreeSecondsAfterTheyCame(benchmark::State& state) {
    Pack(/*hasWall=*/false, GetMiddle).Rest(state);
}
// The fixed number keeps the library from calling the function again to find one, which would
// repeat the whole walk.
BENCHMARK(FrameOfAThousandThreeSecondsAfterTheyCame)->Iterations(100)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace GAME
