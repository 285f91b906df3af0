#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/Actor.h"
#include "engine/world/World.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

constexpr float kRadius = 10;

// Actors spread over a square region, a hundred square metres for each.
class Crowded {
public:
    explicit Crowded(int count) : m_side(10 * std::sqrt(static_cast<float>(count))) {
        m_world.Record("actor", {{"Class", "Actor"}, {"actorRadius", 0.5}, {"actorHeight", 2}});
        m_region = places.AddRegion({.id = 100, .offset = {10000, 0, 10000}, .size = {m_side, 50, m_side}});
        places.LoadLevel(m_region);
        for (int i = 0; i < count; ++i) {
            Actor* actor = ObjectManager::CreateObjectFromFile<Actor>("actor");
            places.AddEntity(actor, GetRandomPlace(), true);
            actors.push_back(actor);
        }
    }

    WorldVec3 GetRandomPlace() { return {m_region, {m_random.FGenerate(0, m_side), 0, m_random.FGenerate(0, m_side)}}; }

private:
    TestWorld m_world;
    RandomUniform m_random{5};
    float m_side;
    Region* m_region;

public:
    World& places = *gEngine->GetWorld();
    std::vector<Actor*> actors;
};

void ActorsWithin10Metres(benchmark::State& state) {
    Crowded crowd(static_cast<int>(state.range(0)));
    std::vector<Entity*> near;
    std::vector<Actor*> found;
    size_t next = 0;
    for (auto _ : state) {
        const WorldCoords& place = crowd.actors[next]->GetCoords();
        next = (next + 7919) % crowd.actors.size();
        near.clear();
        found.clear();
        crowd.places.GetEntitiesInSphere(near, place.GetRegion(), {place.GetRegionPosition(), kRadius});
        for (Entity* entity : near)
            if (Actor* actor = DynamicCast<Actor>(entity)) found.push_back(actor);
        benchmark::DoNotOptimize(found.data());
    }
}
// The second may take twice as long as the first.
BENCHMARK(ActorsWithin10Metres)->Arg(10000)->Arg(100000);

// A wave's frustum of 6 by 3 m. The number of actors in the world shouldn't matter.
void ActorsInAFrustum(benchmark::State& state) {
    Crowded crowd(static_cast<int>(state.range(0)));
    std::vector<Entity*> found;
    size_t next = 0;
    for (auto _ : state) {
        const WorldCoords& place = crowd.actors[next]->GetCoords();
        next = (next + 7919) % crowd.actors.size();
        WorldFrustum wave{place.GetRegion()};
        wave.frustum.Build(place.GetRegionCoords(), 6, 2, 6, 2, 3);
        found.clear();
        crowd.places.GetEntitiesInFrustum(found, wave);
        benchmark::DoNotOptimize(found.data());
    }
}
BENCHMARK(ActorsInAFrustum)->Arg(1000)->Arg(10000);

// The yardstick of ActorsWithin10Metres: it should take 50 times as long.
void YardstickScanOfAll(benchmark::State& state) {
    Crowded crowd(static_cast<int>(state.range(0)));
    std::vector<Actor*> found;
    size_t next = 0;
    for (auto _ : state) {
        const WorldCoords& place = crowd.actors[next]->GetCoords();
        next = (next + 7919) % crowd.actors.size();
        found.clear();
        for (Entity* entity : crowd.actors) {
            const float reach = kRadius + entity->GetRadius();
            if (World::GetDistanceSquared(place, entity->GetCoords()) > reach * reach) continue;
            if (Actor* actor = DynamicCast<Actor>(entity)) found.push_back(actor);
        }
        benchmark::DoNotOptimize(found.data());
    }
}
BENCHMARK(YardstickScanOfAll)->Arg(10000);

// A frame with so many resting actors and a tenth as many that walk. The second may take 11 times as long as the first.
void Frame(benchmark::State& state) {
    const int resting = static_cast<int>(state.range(0)), walking = resting / 10;
    Crowded crowd(resting + walking);
    NavManager& ways = *NavManager::Get();
    for (int i = 0; i < walking; ++i) ways.AddObject(crowd.actors[i * 11]);
    int frame = 0;
    for (auto _ : state) {
        // Everybody gets a new way now and then, one after another.
        if (frame % 1000 == 0) {
            state.PauseTiming();
            for (int i = 0; i < walking; ++i) {
                Actor* walker = crowd.actors[i * 11];
                Path path;
                if (ways.FindPath({walker->GetCoords(), crowd.GetRandomPlace()}, path))
                    ways.MoveObject(walker, path, 5);
            }
            state.ResumeTiming();
        }
        ++frame;
        gEngine->Update(16);
    }
}
BENCHMARK(Frame)->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace GAME
