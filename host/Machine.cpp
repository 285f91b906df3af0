#include "host/Machine.h"

#include "engine/core/Clock.h"
#include "engine/core/Singleton.h"
#include "engine/data/SaveManager.h"
#include "engine/network/ConnectionManager.h"
#include "engine/sound/SoundManager.h"
#include "engine/world/World.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"
#include "game/network/GameSession.h"
#include "game/player/Player.h"
#include "game/quests/Quest2Repository.h"
#include "host/ScriptFunctions.h"

namespace GAME::sample {

Machine::Machine(const EngineSettings& settings) : m_engine(settings) {
    InitializeObjects();
    m_engine.SetGameUpdate([](int elapsedMs) { gGameEngine->Update(elapsedMs); });
    RegisterScriptFunctions(m_engine.GetLuaState());
    m_engine.RunScript("scripts/main.lua");
    gGameEngine->PostLuaInitialize();
}

Machine::~Machine() {
    gGameEngine->PreLuaShutdown();
    ShutdownObjects();
}

bool Machine::Serve(const Endpoint& endpoint, bool dedicated, const std::string& worldFile) {
    return GetConnections().StartServer(
        {.address = endpoint.address, .port = endpoint.port, .worldFile = worldFile, .dedicated = dedicated});
}

bool Machine::Join(const Endpoint& endpoint) {
    GetConnections().Leave("Calling again.");
    return GetConnections().Join(endpoint.address, endpoint.port);
}

// A save restores the progress of loaded quests only, so the quests are loaded before any character.
bool Machine::LoadWorld(const std::string& worldFile) {
    if (!m_engine.GetWorld()->Load(worldFile)) return false;
    Singleton<Quest2Repository>::Get()->Load();
    return true;
}

// Levels are loaded after the player: proxies roll for the player's level, and conversations check what has been heard.
void Machine::BeginGame(Player* player, int spawnPoint) {
    if (player) {
        World& world = *m_engine.GetWorld();
        world.AddEntity(player, world.GetPlayerSpawnPoint(spawnPoint), /*preload=*/true);
        gGameEngine->GetSession()->EnterGame(*player);
        player->SetHasBeenInGame(true);  // or its save doesn't note the difficulty
        world.LoadLevelsAround(player->GetRegion());
    }
    gGameEngine->EnableGameEngine();
    m_engine.StartGame();
}

void Machine::Frame(int elapsedMs) {
    m_engine.Update(elapsedMs);
    if (const Player* player = gGameEngine->GetMainPlayer())
        m_engine.GetSoundManager()->SetEarsPosition(player->GetCoords());
    if (!m_engine.IsNetworkEnabled()) UnloadForsakenLevels();
}

// The library loads the levels around the main player, and updates them in every frame until the host unloads them.
void Machine::UnloadForsakenLevels() {
    constexpr int kPatienceMs = 2000;
    const Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    World& world = *m_engine.GetWorld();
    const int now = m_engine.GetGameTime();
    for (const Region* region : world.GetRegionsAround(player->GetRegion())) m_lastNeeded[region->GetId()] = now;
    for (Region* region : std::vector(world.GetLoadedRegions())) {
        const int lastNeeded = m_lastNeeded.try_emplace(region->GetId(), now).first->second;
        if (player->IsAlive() && GetGameTimeSince(lastNeeded) > kPatienceMs) world.UnloadLevel(region);
    }
}

void Machine::EndGame() {
    const unsigned playerId = gGameEngine->GetPlayerId();
    {
        const SaveBatch batch(*m_engine.GetSaveManager());  // the character and the transfer stash are saved together
        gGameEngine->AutoSave();
        gGameEngine->ExitPlayingMode();
    }
    ObjectManager::DestroyObject(playerId);
    m_engine.GetWorld()->Unload();
    Singleton<Quest2Repository>::Get()->Reset();
    GetConnections().Leave("The game is over.");
    m_lastNeeded.clear();
}

}  // namespace GAME::sample
