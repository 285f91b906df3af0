#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/core/Log.h"
#include "engine/data/Text.h"

struct lua_State;

namespace GAME {

class AmbianceManager;
class AsyncWorker;
class ConnectionManager;
class ConversationResource;
class DebugRenderManager;
class DecalTypeManager;
class FileSystem;
class GameInfo;
class GraphicsEngine;
class InputState;
class Jukebox;
class NavManager;
class NetworkShim;
class Options;
class PhysicsEngine;
class Region;
class ResourceLoader;
class SaveManager;
class SoundManager;
class WeatherManager;
class World;
template <class T>
class ResourceManager;
enum class CinematicTextType;
struct CinematicText;
struct Color;
struct Cue;
struct ResetObject;

struct EngineSettings {
    std::string dataFolder = "data";  // read only; empty: none
    std::string userFolder;           // saves lie below it; empty: $XDG_DATA_HOME, else ~/.local/share
    Language language = Language::English;
    bool editor = false;
    bool workerThread = true;          // false: jobs run in the frame, every run is the same
    unsigned seed = 0;                 // for SeedGameRand; 0: every run differs
    LogChannel::Listener logListener;  // also hears what the constructor logs; empty: every line goes to stderr
};

// Everything below the game: it makes, advances and ends the parts that the game-logic library stands on.
// One object, owned by the host program, there before the first game object and after the last.
class Engine {
public:
    // For the host, before it makes an engine: one sentence on what is missing or can't be written, or "".
    static std::string CheckFolders(const EngineSettings& settings);

    explicit Engine(const EngineSettings& settings = {});
    virtual ~Engine();
    Engine(const Engine&) = delete;
    Engine& operator=(const Engine&) = delete;

    // frame
    void Update(int elapsedMs);  // one frame
    void SetGameUpdate(std::function<void(int elapsedMs)> update);
    void StartGame();  // tells everybody that the game starts; the main player must exist
    void SetPaused(bool paused) { m_paused = paused; }  // frames go on, with 0 ms; a network game doesn't pause
    bool IsPaused() const { return m_paused && !IsNetworkEnabled(); }

    // log: printf format, one call is one line, any length
    virtual void Log(int level, const char* format, ...) __attribute__((format(printf, 3, 4)));
    LogChannel& GetLog() { return m_log; }

    // how this program runs
    bool IsEditor() const { return m_settings.editor; }  // never changes; constructors read it
    bool IsNetworkEnabled() const;  // this and the next three follow the connection; all false in single player
    bool IsNetworkServer() const;
    bool IsNetworkClient() const;
    bool IsDedicatedServer() const;
    bool IsNavigationEnabled() const { return true; }
    bool IsCharacterDataLogEnabled() const { return false; }  // debug text over characters
    bool GetAtomicCommit() const { return true; }             // handed on to the SaveManager
    float GetLevelLoadInflation() const { return 32.0f; }     // metres by which region loaders widen their frustum

    // the moment
    int GetGameTime() const;  // ms, as in Clock.h
    unsigned GetFrameNumber() const { return m_frameNumber; }
    void SetRegionOfNote(Region* region);        // by the main player, every frame: its surroundings are kept loaded
    std::string GetAreaNameTag() const;          // of the sector the local player stands in; "" without one
    void RegisterForForcedUpdates(unsigned id);  // ForcedUpdate each frame although its region rests; harmless twice
    void UnregisterForForcedUpdates(unsigned id);
    std::span<const unsigned> GetForcedUpdates() const { return m_forcedUpdates; }  // ascending

    // its parts, never null but for the Lua state: without one scripts stay unbound and the game runs on
    World* GetWorld() const { return m_world.get(); }  // empty until the host loads it
    GameInfo* GetGameInfo() const { return m_gameInfo.get(); }
    Options* GetOptions() const { return m_options.get(); }
    FileSystem* GetFileSystem() const { return m_fileSystem.get(); }
    SaveManager* GetSaveManager() const { return m_saveManager.get(); }
    ResourceLoader* GetResourceLoader() const { return m_resourceLoader.get(); }
    ResourceManager<ConversationResource>* GetConversationResources() const { return m_conversationResources.get(); }
    AsyncWorker* GetAsyncWorker() const { return m_asyncWorker.get(); }
    ConnectionManager* GetNetworkConnectionManager() const { return m_connectionManager.get(); }
    NetworkShim* GetNetworkShim() const { return m_networkShim.get(); }
    lua_State* GetLuaState() const { return m_luaState.get(); }
    bool RunScript(const std::string& file);  // of the data folder; false and a line with the error text

    // what a player would see and hear
    GraphicsEngine* GetGraphicsEngine() const { return m_graphicsEngine.get(); }
    SoundManager* GetSoundManager() const { return m_soundManager.get(); }
    Jukebox* GetJukebox() const { return m_jukebox.get(); }
    AmbianceManager* GetAmbianceManager() const { return m_ambianceManager.get(); }
    WeatherManager* GetWeatherManager() const { return m_weatherManager.get(); }
    DecalTypeManager* GetDecalTypeManager() const { return m_decalTypeManager.get(); }
    DebugRenderManager* GetDebugRenderManager() const { return m_debugRenderManager.get(); }
    InputState* GetInputState() const { return m_inputState.get(); }

    void ShowCinematicText(const std::wstring& title, const std::wstring& text, CinematicTextType type,
                           const Color& color);
    std::span<const CinematicText> GetCinematicTexts() const;  // the last 32, oldest first
    void ClearCinematicTexts();                                // by a host that has shown them
    void AddStatisticText(const std::string& line);            // overlay line, this frame only
    std::span<const std::string> GetStatisticTexts() const { return m_statisticTexts; }
    bool AreEffectsSuspended() const { return m_effectsSuspended; }  // items don't sparkle meanwhile
    void SetEffectsSuspended(bool suspended) { m_effectsSuspended = suspended; }
    void RegisterResetObject(ResetObject* object);  // graphics-device listeners; harmless twice
    void UnregisterResetObject(ResetObject* object);
    void ResetDevice();  // by a host that draws: each listener before and after

    // What happened in this frame, for tests and hosts: filled only while recording is on, forgotten when a
    // frame begins.
    void RecordCues(bool on) { m_recordCues = on; }
    bool IsRecordingCues() const { return m_recordCues; }
    void AddCue(Cue cue);
    std::span<const Cue> GetCues() const;

private:
    // First of all members, so that the others can reach the engine until the last of them has ended.
    struct GlobalPointer {
        explicit GlobalPointer(Engine* engine);
        ~GlobalPointer();
    };
    struct CloseLua {
        void operator()(lua_State* lua) const;
    };

    void ForgetLastFrame();

    GlobalPointer m_globalPointer{this};

    EngineSettings m_settings;
    LogChannel m_log;
    unsigned m_frameNumber = 0;
    bool m_paused = false;
    bool m_effectsSuspended = false;
    bool m_recordCues = false;
    std::function<void(int)> m_gameUpdate;
    std::vector<unsigned> m_forcedUpdates;

    std::vector<Cue> m_cues;
    std::vector<CinematicText> m_cinematicTexts;
    std::vector<std::string> m_statisticTexts;
    std::vector<ResetObject*> m_resetObjects;

    // In the order in which they need each other; they end in reverse.
    std::unique_ptr<lua_State, CloseLua> m_luaState;
    std::unique_ptr<FileSystem> m_fileSystem;
    std::unique_ptr<SaveManager> m_saveManager;
    std::unique_ptr<Options> m_options;
    std::unique_ptr<GameInfo> m_gameInfo;
    std::unique_ptr<ResourceLoader> m_resourceLoader;
    std::unique_ptr<ResourceManager<ConversationResource>> m_conversationResources;
    std::unique_ptr<GraphicsEngine> m_graphicsEngine;
    std::unique_ptr<SoundManager> m_soundManager;
    std::unique_ptr<Jukebox> m_jukebox;
    std::unique_ptr<AmbianceManager> m_ambianceManager;
    std::unique_ptr<WeatherManager> m_weatherManager;
    std::unique_ptr<DecalTypeManager> m_decalTypeManager;
    std::unique_ptr<DebugRenderManager> m_debugRenderManager;
    std::unique_ptr<InputState> m_inputState;
    std::unique_ptr<NavManager> m_navManager;
    std::unique_ptr<PhysicsEngine> m_physicsEngine;
    std::unique_ptr<World> m_world;
    std::unique_ptr<ConnectionManager> m_connectionManager;
    std::unique_ptr<NetworkShim> m_networkShim;
    std::unique_ptr<AsyncWorker> m_asyncWorker;
};

extern Engine* gEngine;

}  // namespace GAME
