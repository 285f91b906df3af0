/*
 * Times the look-up of an object by id with a check of its class, against a hash map under a lock
 * with dynamic_cast. Both benchmarks make the same kind of Crowd and go round its ids in the same
 * shuffled order. The objects are of the lowest class and are asked for as BenchLevel3, so the
 * check has to succeed through a base class three levels up.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <mutex>
#include <random>
#include <unordered_map>
#include <vector>

#include "engine/objects/ObjectManager.h"
#include "tests/TestWorld.h"

namespace GAME {

// Six levels, as deep as monsters and items lie below Object.
class BenchLevel1 : public Object {
    GAME_CLASS(BenchLevel1)
};
class BenchLevel2 : public BenchLevel1 {
    GAME_CLASS(BenchLevel2)
};
class BenchLevel3 : public BenchLevel2 {
    GAME_CLASS(BenchLevel3)
};
class BenchLevel4 : public BenchLevel3 {
    GAME_CLASS(BenchLevel4)
};
class BenchLevel5 : public BenchLevel4 {
    GAME_CLASS(BenchLevel5)
};
class BenchLevel6 : public BenchLevel5 {
    GAME_CLASS(BenchLevel6)
};
// CreateObject finds BenchLevel6 by its name, which needs this registration.
REGISTER_CLASS(BenchLevel1, Object)
REGISTER_CLASS(BenchLevel2, BenchLevel1)
REGISTER_CLASS(BenchLevel3, BenchLevel2)
REGISTER_CLASS(BenchLevel4, BenchLevel3)
REGISTER_CLASS(BenchLevel5, BenchLevel4)
REGISTER_CLASS(BenchLevel6, BenchLevel5)

namespace {

constexpr int kObjects = 100000;

// 100,000 objects and their ids in the order of chance.
struct Crowd {
    Crowd() {
        for (int i = 0; i < kObjects; ++i) objects.push_back(ObjectManager::CreateObject<Object>("BenchLevel6"));
        for (const Object* object : objects) ids.push_back(object->GetObjectId());
        // The fixed seed gives both benchmarks the same order.
        std::ranges::shuffle(ids, std::minstd_rand(1));
    }
    // Runs before the members are destroyed, so the world still stands while the objects go.
    ~Crowd() {
        for (Object* object : objects) ObjectManager::DestroyObject(object);
    }

    TestWorld world;
    std::vector<Object*> objects;
    std::vector<unsigned> ids;
};

void TypedLookUp(benchmark::State& state) {
    const Crowd crowd;
    size_t next = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(ObjectManager::GetObject<BenchLevel3>(crowd.ids[next]));
        if (++next == crowd.ids.size()) next = 0;
    }
}
BENCHMARK(TypedLookUp);

// The yardstick: ours should be 5 times faster.
void YardstickLockedMapAndDynamicCast(benchmark::State& state) {
    const Crowd crowd;
    std::recursive_mutex mutex;
    std::unordered_map<unsigned, Object*> map;
    for (Object* object : crowd.objects) map.emplace(object->GetObjectId(), object);
    size_t next = 0;
    for (auto _ : state) {
        // Taken anew for each look-up, so that its cost is part of the time.
        const std::lock_guard lock(mutex);
        const auto found = map.find(crowd.ids[next]);
        benchmark::DoNotOptimize(found == map.end() ? nullptr : dynamic_cast<BenchLevel3*>(found->second));
        if (++next == crowd.ids.size()) next = 0;
    }
}
BENCHMARK(YardstickLockedMapAndDynamicCast);

}  // namespace
}  // namespace GAME
