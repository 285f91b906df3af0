/*
 * Times two duties of an AI controller: changing between named states, and finding enemies in
 * sight within a crowd. GuardController registers twenty states whose hooks do nothing, so a
 * change costs what the controller itself spends on it. Camp sets out the characters and can give
 * one of them such a controller; LookOut adds an enemy of the crowd in its middle. Each duty has a
 * yardstick next to it: a lookup in a hash map, and the world's own sphere query.
 */
#include <benchmark/benchmark.h>

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/character/controller/ControllerAI.h"
#include "game/character/controller/ControllerAIStateT.h"
#include "tests/TestWorld.h"

namespace GAME {

// Stands guard in one of many states.
class GuardController : public ControllerAI {
    GAME_CLASS(GuardController)
public:
    // One class serves under all the names. The using declarations take over the base's
    // constructors and make FindEnemiesInSight callable from the benchmark, outside the class.
    class State final : public ControllerAIStateT<GuardController, Character> {
    public:
        using ControllerAIStateT::ControllerAIStateT;
        using ControllerAIStateT::FindEnemiesInSight;
        void OnBegin() override {}
        void OnEnd() override {}
        void OnUpdate(int) override {}
    };
    // The first two entries matter by position: the benchmarks switch between index 0 and index 1.
    // The other names fill the table that a lookup has to search.
    static inline const std::vector<std::string> kStates{
        "Startup", "Idle",        "LongIdle", "Wander",    "Patrol",    "Pursue",     "Attack",
        "Return",  "Flee",        "Dying",    "Dead",      "Stunned",   "Sleeping",   "Trapped",
        "Frozen",  "KnockedDown", "Confused", "QuestMove", "QuestWalk", "QuestOrient"};

    void RegisterStates() override {
        // Each name gets an object of its own, although all are of the same class, so changing the
        // name also changes the object.
        for (const std::string& name : kStates) AddState(name, new State(this));
    }
    void InitializeStates() override { SetState("Idle"); }
};
REGISTER_CLASS(GuardController, ControllerAI)

namespace {

// Ten thousand characters on a square, two metres apart, so that about 50 are in sight of each.
struct Camp {
    static constexpr int kSide = 100;
    // The sight is 3.7 steps of the grid. By centres that takes in 45 places, the middle one
    // included.
    static constexpr float kSpacing = 2, kSight = 7.4f;

    explicit Camp(int count) {
        // Both records have the same values except for the faction, which decides who is whose
        // enemy.
        for (const char* faction : {"beasts", "survivors"}) {
            world.Record(faction, {{"Class", "Character"},
                                   {"characterLife", 50},
                                   {"myFaction", faction},
                                   {"factionBeasts", -100},
                                   {"actorRadius", 0.5},
                                   {"unarmedAttackIdleAnimation1", "idle.anm"}});
        }
        world.Record("idle.anm", {{"length", 60}});
        world.Record("guard", {{"Class", "GuardController"}, {"ViewDistance", kSight}});
        for (int i = 0; i < count; ++i) Spawn("beasts", i);
    }
    // Counts places along the rows: 5050 is column 50 of row 50, which gives x = 150 and z = 150.
    // Whoever is spawned last is at the back of `characters`, and YardstickEntitiesInSight relies
    // on it.
    Character& Spawn(const char* record, int place) {
        Character& character = world.Spawn<Character>(record, {static_cast<float>(place % kSide) * kSpacing + 50, 0,
                                                               static_cast<float>(place / kSide) * kSpacing + 50});
        characters.push_back(&character);
        return character;
    }
    // The link has two ends, and both are set here: the controller learns the character's id, and
    // the character the controller's.
    GuardController& GiveMind(Character& character) {
        auto& controller = world.Make<GuardController>("guard");
        controller.AttachParent(character.GetObjectId());
        character.SetControllerId(controller.GetObjectId());
        return controller;
    }

    TestWorld world;
    std::vector<Character*> characters;
};

void SetState(benchmark::State& state) {
    Camp camp(1);
    GuardController& controller = camp.GiveMind(*camp.characters[0]);
    camp.world.Frame();
    size_t next = 0;
    // The index flips between 1 and 0, so from the second call on each one asks for a different
    // state from the one before. The first asks for Idle, which InitializeStates has already
    // chosen.
    for (auto _ : state) controller.SetState(GuardController::kStates[next ^= 1]);
}
BENCHMARK(SetState);

// The yardstick: a change of state may take 4 times as long.
void YardstickFindAWord(benchmark::State& state) {
    std::unordered_map<std::string, int> words;
    for (const std::string& name : GuardController::kStates) words.emplace(name, 1);
    size_t next = 0;
    // Uses the same names and the same flipping index as SetState, so that both look up the same
    // two words.
    for (auto _ : state) benchmark::DoNotOptimize(words.find(GuardController::kStates[next ^= 1]));
}
BENCHMARK(YardstickFindAWord);

struct LookOut : Camp {
    // The base is built first, with its full crowd of 10000. Only then does the initializer spawn
    // the survivor, on the same spot as beast 5050, and give it a controller.
    LookOut() : Camp(kSide * kSide), controller(GiveMind(Spawn("survivors", kSide * kSide / 2 + kSide / 2))) {
        world.Frame();
    }
    GuardController& controller;
};

void EnemiesInSight(benchmark::State& state) {
    LookOut lookOut;
    // The cast holds because RegisterStates adds nothing but State objects. The reference stays
    // good through the loop, where no state changes.
    const auto& guard = static_cast<GuardController::State&>(*lookOut.controller.GetExecutingState());
    std::vector<Character*> enemies;
    for (auto _ : state) guard.FindEnemiesInSight(enemies);
    state.counters["found"] = static_cast<double>(enemies.size());
}
BENCHMARK(EnemiesInSight);

// The yardstick: the world's plain query. Ours may take twice as long.
void YardstickEntitiesInSight(benchmark::State& state) {
    LookOut lookOut;
    const WorldCoords& place = lookOut.characters.back()->GetCoords();
    std::vector<Entity*> entities;
    for (auto _ : state) {
        entities.clear();
        gEngine->GetWorld()->GetEntitiesInSphere(entities, place.GetRegion(), {place.GetRegionPosition(), Camp::kSight},
                                                 true, 2);
        benchmark::DoNotOptimize(entities.data());
    }
}
BENCHMARK(YardstickEntitiesInSight);

}  // namespace
}  // namespace GAME
