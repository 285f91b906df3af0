/*
 * Builds the subsystems, drives them once per frame in a fixed order and takes them down again.
 * The constructor routes the log first, then creates the subsystems; the destructor stops the
 * worker and destroys game objects before the members go. Between the two, the host calls Update,
 * which hands the elapsed time, or 0 while paused, to the game's callback and then to navigation,
 * world, physics, graphics and sound. Other code reaches the engine through gEngine, which is set
 * while it lives. Cues and statistic texts last until the next frame begins.
 */
#include "engine/core/Engine.h"

#include <unistd.h>

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <lua.hpp>
#include <random>

#include "engine/core/AsyncWorker.h"
#include "engine/core/Clock.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/core/Options.h"
#include "engine/core/Random.h"
#include "engine/core/Steamworks.h"
#include "engine/data/FileSystem.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/Resource.h"
#include "engine/data/SaveManager.h"
#include "engine/effects/DecalTypeManager.h"
#include "engine/effects/WeatherManager.h"
#include "engine/events/EngineEvents.h"
#include "engine/graphics/Cue.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/graphics/GraphicsCanvas.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/input/InputState.h"
#include "engine/navigation/NavManager.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/NetworkShim.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/scripting/LuaFunction.h"
#include "engine/scripting/LuaLibraries.h"
#include "engine/sound/AmbianceManager.h"
#include "engine/sound/Jukebox.h"
#include "engine/sound/SoundManager.h"
#include "engine/world/Entity.h"
#include "engine/world/InstanceGroups.h"
#include "engine/world/Level.h"
#include "engine/world/SectorData.h"
#include "engine/world/World.h"

namespace GAME {

Engine* gEngine = nullptr;

namespace {

constexpr size_t kMaxCinematicTexts = 32;

// The folder named in the settings, or else the platform's folder for user data.
std::string GetUserFolder(const EngineSettings& settings) {
    if (!settings.userFolder.empty()) return settings.userFolder;
    const auto getVariable = [](const char* name) {
        // getenv returns null for an unset variable, and a std::string must not be built from
        // null.
        const char* value = std::getenv(name);
        return std::string(value ? value : "");
    };
    const std::string dataHome = getVariable("XDG_DATA_HOME");
    // With XDG_DATA_HOME=/data this gives /data/veldmoor; with it unset or empty and HOME=/home/x,
    // /home/x/.local/share/veldmoor.
    return (dataHome.empty() ? getVariable("HOME") + "/.local/share" : dataHome) + "/veldmoor";
}

}  // namespace

std::string Engine::CheckFolders(const EngineSettings& settings) {
    std::error_code error;
    if (!settings.dataFolder.empty() && !std::filesystem::is_directory(settings.dataFolder, error))
        return "The data folder \"" + settings.dataFolder + "\" is missing.";
    const std::string userFolder = GetUserFolder(settings);
    // The error is ignored because the next line tests the outcome: a folder that exists and
    // allows both writing and entering, which creating files in it needs.
    std::filesystem::create_directories(userFolder, error);
    if (!std::filesystem::is_directory(userFolder, error) || access(userFolder.c_str(), W_OK | X_OK) != 0)
        return "The folder for saves \"" + userFolder + "\" can't be written.";
    if (SaveFolder::IsInUse(userFolder)) return "Another game uses the folder for saves \"" + userFolder + "\".";
    return "";
}

Engine::Engine(const EngineSettings& settings) : m_settings(settings) {
    // Set before anything below can log. The fallback passes the length to printf, since a
    // string_view need not end in a zero.
    m_log.SetListener(settings.logListener ? settings.logListener : [](int, std::string_view text) {
        std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
    });
    for (const char* name : RTTI_ClassInfo::GetNamesRegisteredTwice())
        Log(kLogFailure, "RTTI: class %s is registered twice.", name);
    SetGameTime(0);
    SeedGameRand(settings.seed != 0 ? settings.seed : std::random_device()());

    m_luaState.reset(luaL_newstate());
    // If the state couldn't be created, binding is skipped and the engine goes on without Lua.
    if (m_luaState && LuaGlue::BindModule()) OpenSafeLuaLibraries(m_luaState.get());
    m_fileSystem = std::make_unique<FileSystem>(settings.dataFolder, GetUserFolder(settings));
    m_saveManager = std::make_unique<SaveManager>(m_fileSystem->GetUserFolder());
    LocalizationManager::Instance().Load(*m_fileSystem, settings.language);
    m_options = std::make_unique<Options>();
    m_gameInfo = std::make_unique<GameInfo>();
    m_resourceLoader = std::make_unique<ResourceLoader>();
    m_conversationResources = std::make_unique<ResourceManager<ConversationResource>>();
    m_graphicsEngine = std::make_unique<GraphicsEngine>();
    m_soundManager = std::make_unique<SoundManager>();
    m_jukebox = std::make_unique<Jukebox>();
    m_ambianceManager = std::make_unique<AmbianceManager>();
    m_weatherManager = std::make_unique<WeatherManager>();
    m_decalTypeManager = std::make_unique<DecalTypeManager>();
    m_debugRenderManager = std::make_unique<DebugRenderManager>();
    m_inputState = std::make_unique<InputState>();
    m_navManager = std::make_unique<NavManager>();
    m_physicsEngine = std::make_unique<PhysicsEngine>();
    m_world = std::make_unique<World>();
    m_connectionManager = std::make_unique<ConnectionManager>();
    m_networkShim = std::make_unique<NetworkShim>();
    // Created last: its thread can take jobs at once, and those may use any subsystem above.
    m_asyncWorker = std::make_unique<AsyncWorker>(settings.workerThread);
}

// Remaining game objects are destroyed while all subsystems still exist, because their destructors use them.
Engine::~Engine() {
    // Comes first and waits for the running job, which could otherwise touch objects while they
    // are being destroyed.
    m_asyncWorker->End();
    m_world->Unload();
    ObjectManager::FreeDestroyedObjects();
    ObjectManager::Clear();
    EventManager::Clear();
    InstanceGroupManager::Get()->Clear();
    SectorDataManager::Get()->Clear();
    Steamworks::Close();
}

Engine::GlobalPointer::GlobalPointer(Engine* engine) { gEngine = engine; }
Engine::GlobalPointer::~GlobalPointer() { gEngine = nullptr; }

void Engine::CloseLua::operator()(lua_State* lua) const {
    // The glue drops its hold on the state while the pointer is still valid; after lua_close it
    // would dangle.
    LuaGlue::ForgetState(lua);
    lua_close(lua);
}

// The order matters: messages and queued commands come in before the game and the world move, so
// they count in this frame. Flush follows the jobs, so what they queue for the network can still
// go out. Destroyed objects are freed after the subsystems have run, so their memory outlasts the
// frame's work.
void Engine::Update(int elapsedMs) {
    elapsedMs = std::max(elapsedMs, 0);  // the host's clock may have been set back
    AdvanceTime(elapsedMs, IsPaused());
    // Done only after AdvanceTime, which needs the true value: when paused, Update(16) leaves game
    // time alone, moves a machine time set by a test on by 16, and gives the subsystems 0.
    if (IsPaused()) elapsedMs = 0;

    ForgetLastFrame();
    m_connectionManager->Receive();
    m_world->RunCommands();
    if (m_gameUpdate) m_gameUpdate(elapsedMs);
    m_navManager->Update(elapsedMs);
    m_world->Update(elapsedMs);
    m_world->UpdatePhysics(elapsedMs);
    m_graphicsEngine->Update(elapsedMs);
    m_soundManager->Update(elapsedMs);
    m_ambianceManager->Update(elapsedMs);
    // Runs jobs only if the worker has no thread of its own.
    m_asyncWorker->RunWaitingJobs();
    m_connectionManager->Flush();
    ObjectManager::FreeDestroyedObjects();
    ++m_frameNumber;
}

// Clearing at the start of a frame, not at its end, lets the host read the cues and texts between
// two updates.
void Engine::ForgetLastFrame() {
    m_cues.clear();
    m_statisticTexts.clear();
    m_debugRenderManager->Clear();
    m_graphicsEngine->BeginFrame();
    m_weatherManager->ClearParticleModifiers();
}

// Replaces the earlier callback; an empty one switches the step off.
void Engine::SetGameUpdate(std::function<void(int)> update) { m_gameUpdate = std::move(update); }

void Engine::StartGame() { EventManager::Send(GameEvent_PreRun{}); }

void Engine::Log(int level, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    m_log.LogV(level, format, arguments);
    va_end(arguments);
}

bool Engine::IsNetworkEnabled() const { return m_connectionManager->IsNetworkEnabled(); }
bool Engine::IsNetworkServer() const { return m_connectionManager->IsServer(); }
bool Engine::IsNetworkClient() const { return m_connectionManager->IsClient(); }
bool Engine::IsDedicatedServer() const { return m_connectionManager->IsDedicatedServer(); }

bool Engine::IsCharacterDataLogEnabled() const { return m_debugRenderManager->IsEnabled(); }

// The qualifier is needed: a plain GetGameTime() would call this method again without end.
int Engine::GetGameTime() const { return GAME::GetGameTime(); }

void Engine::SetRegionOfNote(Region* region) {
    m_world->LoadLevelsAround(region);  // each time, since a neighbour may have been reset or unloaded
}

std::string Engine::GetAreaNameTag() const {
    const unsigned player = m_connectionManager->GetHostPlayer(m_connectionManager->GetLocalHostID());
    const Entity* entity = ObjectManager::GetObject<Entity>(player);
    // No local player, or no sector where it stands, ends in an empty tag.
    const SectorData* sector =
        entity ? SectorDataManager::Get()->GetSectorDataAt(entity->GetCoords(), kAreaNameLayer) : nullptr;
    return sector ? sector->tag : "";
}

// Keeps the ids ascending and unique: adding 5 to {3, 8} puts it before the 8, and adding 8
// changes nothing.
void Engine::RegisterForForcedUpdates(unsigned id) {
    const auto place = std::ranges::lower_bound(m_forcedUpdates, id);
    if (place == m_forcedUpdates.end() || *place != id) m_forcedUpdates.insert(place, id);
}

void Engine::UnregisterForForcedUpdates(unsigned id) {
    const auto place = std::ranges::lower_bound(m_forcedUpdates, id);
    // The search finds the first id that isn't smaller, so it must be compared: removing 5 from
    // {3, 8} lands on 8, which has to stay.
    if (place != m_forcedUpdates.end() && *place == id) m_forcedUpdates.erase(place);
}

bool Engine::RunScript(const std::string& file) {
    const auto fail = [&](const char* reason) {
        // The reason can be null: lua_tostring returns that for an error value that is neither a
        // string nor a number.
        Log(kLogScript, "The script \"%s\" failed: %s", file.c_str(), reason ? reason : "an error without a text");
        return false;
    };
    const std::unique_ptr<File> script = m_fileSystem->Open(file);
    if (!script) return fail("there is no such file");
    lua_State* lua = GetLuaState();
    if (!lua) return fail("there is no Lua");

    // The @ before the chunk's name tells Lua that it is a file name, so error messages show it as
    // one. Loading and running each leave one error value on the stack when they fail, and nothing
    // on success.
    const auto* text = static_cast<const char*>(script->GetData());
    // As text only: a damaged compiled chunk can take the whole process down.
    if (luaL_loadbufferx(lua, text, script->GetSize(), ("@" + file).c_str(), "t") == 0 && lua_pcall(lua, 0, 0, 0) == 0)
        return true;
    // The text belongs to Lua, so it is logged before the pop, after which it may be collected.
    fail(lua_tostring(lua, -1));
    lua_pop(lua, 1);
    return false;
}

void Engine::ClearCinematicTexts() { m_cinematicTexts.clear(); }

void Engine::ShowCinematicText(const std::wstring& title, const std::wstring& text, CinematicTextType type,
                               const Color& color) {
    // When 32 texts are held, the oldest makes room for the new one.
    if (m_cinematicTexts.size() == kMaxCinematicTexts) m_cinematicTexts.erase(m_cinematicTexts.begin());
    m_cinematicTexts.push_back({title, text, type, color});
}

// A view of the list itself, valid only until a text is added or the list is cleared.
std::span<const CinematicText> Engine::GetCinematicTexts() const { return m_cinematicTexts; }

void Engine::AddStatisticText(const std::string& line) { m_statisticTexts.push_back(line); }

// Ignores null and repeats, so each listener is called once per reset. The list doesn't own its
// listeners: one must unregister before it is destroyed.
void Engine::RegisterResetObject(ResetObject* object) {
    if (object && std::ranges::find(m_resetObjects, object) == m_resetObjects.end()) m_resetObjects.push_back(object);
}

void Engine::UnregisterResetObject(ResetObject* object) { std::erase(m_resetObjects, object); }

// Two passes, so that every listener has finished its first step before any begins the second.
// Listeners must not register or unregister meanwhile, as that would change the list under the
// loop.
void Engine::ResetDevice() {
    for (ResetObject* object : m_resetObjects) object->PreDeviceReset();
    for (ResetObject* object : m_resetObjects) object->PostDeviceReset();
}

// While recording is off the cue is dropped. Switching it off doesn't remove cues already kept;
// the next frame does.
void Engine::AddCue(Cue cue) {
    if (m_recordCues) m_cues.push_back(std::move(cue));
}

// Valid until the next cue is added or the next frame begins.
std::span<const Cue> Engine::GetCues() const { return m_cues; }

}  // namespace GAME
