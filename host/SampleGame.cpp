#include "host/SampleGame.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <optional>
#include <ostream>
#include <thread>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/data/BinaryStream.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundManager.h"
#include "engine/world/Entity.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "game/quests/Quest2Repository.h"
#include "host/Duel.h"
#include "host/QuestStory.h"

namespace GAME {
namespace {

using Clock = std::chrono::steady_clock;
using Milliseconds = std::chrono::duration<double, std::milli>;

constexpr char kWorldFile[] = "worlds/vale.world";

struct Outcome {
    int frames = 0;
    double gameSeconds = 0;
    Milliseconds time{0}, slowestFrame{0};
    uint32_t endState = 0;
};

void PrintLogs(const HostSettings& settings, LogChannel& log, std::ostream& out) {
    log.SetListener([&out, lowest = settings.logLevel](int level, std::string_view text) {
        if (level >= lowest) out << text << '\n';
    });
    if (settings.combatLog) gLogCombat.SetListener([&out](int, std::string_view text) { out << text; });
}

// By id: a search in one region also finds those of its neighbours.
std::vector<Entity*> GetEntities(const World& world) {
    std::vector<Entity*> entities;
    for (Region* region : world.GetLoadedRegions()) {
        const ABBox& box = region->GetBoundingBox();
        world.GetEntitiesInSphere(entities, region, {box.centre, box.halfExtents.Length()}, true, 2);
    }
    std::ranges::sort(entities, {}, &Entity::GetObjectId);
    const auto doubles = std::ranges::unique(entities);
    entities.erase(doubles.begin(), doubles.end());
    return entities;
}

// One number for who stands where and which random number comes next: two games that went the same way agree in it.
uint32_t GetState(const World& world) {
    BinaryWriter state;
    for (const Entity* entity : GetEntities(world)) {
        state.WriteUInt32(entity->GetObjectId());
        state.WriteVec3(entity->GetCoords().GetRegionPosition());
    }
    state.WriteInt32(GameRand());
    return HashString({reinterpret_cast<const char*>(state.GetData().data()), state.GetData().size()});
}

std::optional<Outcome> PlayWorld(const HostSettings& settings, Engine& engine, std::ostream& out) {
    World& world = *engine.GetWorld();
    if (!world.Load(kWorldFile)) return {};
    world.LoadLevelsAround(world.GetPlayerSpawnPoint(0).GetRegion());

    const std::vector<Entity*> entities = GetEntities(world);
    Duel duel(out, entities);
    std::optional<QuestStory> quests;
    for (Entity* entity : entities)
        if (auto* player = DynamicCast<Player>(entity); player && !quests) quests.emplace(out, *player);
    engine.SetGameUpdate([&duel](int elapsedMs) {
        gGameEngine->Update(elapsedMs);
        duel.Update();
        if (const Player* player = gGameEngine->GetMainPlayer())
            gEngine->GetSoundManager()->SetEarsPosition(player->GetCoords());
    });
    const auto isOver = [&](int frames) {
        constexpr int kLongestFight = 60000;
        return settings.frames > 0 ? frames == settings.frames : duel.IsOver() || engine.GetGameTime() >= kLongestFight;
    };

    Outcome outcome;
    const Clock::time_point start = Clock::now();
    while (!isOver(outcome.frames)) {
        const Clock::time_point frameStart = Clock::now();
        engine.Update(settings.step);
        ++outcome.frames;
        const Milliseconds time = Clock::now() - frameStart;
        outcome.time += time;
        outcome.slowestFrame = std::max(outcome.slowestFrame, time);
        if (settings.realtime)
            std::this_thread::sleep_until(start + outcome.frames * std::chrono::milliseconds(settings.step));
    }
    engine.SetGameUpdate({});
    duel.PrintSummary();
    outcome.gameSeconds = engine.GetGameTime() * 0.001;
    outcome.endState = GetState(world);
    world.Unload();
    ObjectManager::FreeDestroyedObjects();  // and with its characters what they wore
    return outcome;
}

void PrintSummary(const Outcome& outcome, std::ostream& out) {
    const unsigned made = ObjectManager::GetNumObjectsMade();
    char text[400];
    std::snprintf(text, sizeof text,
                  "frames      %d, %.1f s of game time\n"
                  "objects     %u made, %u destroyed\n"
                  "end state   %08x, the same in each run with one seed\n"
                  "frame time  %.3f ms, the slowest %.3f ms\n",
                  outcome.frames, outcome.gameSeconds, made, made - ObjectManager::GetNumObjects(), outcome.endState,
                  outcome.time.count() / std::max(outcome.frames, 1), outcome.slowestFrame.count());
    out << text;
}

}  // namespace

int PlaySampleGame(const HostSettings& settings, std::ostream& out, std::ostream& errors) {
    const EngineSettings engineSettings{.workerThread = settings.seed == 0,
                                        .seed = static_cast<unsigned>(settings.seed)};
    if (const std::string fault = Engine::CheckFolders(engineSettings); !fault.empty()) {
        errors << fault << '\n';
        return 1;
    }

    Engine engine(engineSettings);
    PrintLogs(settings, engine.GetLog(), errors);
    InitializeObjects();
    engine.RunScript("scripts/main.lua");
    gGameEngine->PostLuaInitialize();
    gGameEngine->SetGameBalanceLevel(1);  // at 0 the game gives its players nothing
    const std::optional<Outcome> outcome = PlayWorld(settings, engine, out);
    Singleton<Quest2Repository>::Destroy();
    gGameEngine->PreLuaShutdown();
    ShutdownObjects();
    gLogCombat.SetListener({});
    if (!outcome) {
        errors << "The world \"" << kWorldFile << "\" can't be read.\n";
        return 1;
    }
    PrintSummary(*outcome, out);
    return 0;
}

}  // namespace GAME
