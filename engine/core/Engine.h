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
    bool workerThread = true;          // false: jobs run inside the frame, so runs are repeatable
    unsigned seed = 0;                 // for SeedGameRand; 0: every run differs
    LogChannel::Listener logListener;  // also hears what the constructor logs; empty: every line goes to stderr
};

// The platform layer as one object: it creates, updates and destroys the subsystems that the game-logic library builds
// on. The host program owns it; it must be created before the first game object and outlive the last.
class Engine {
public:
    // For the host to call before it creates an engine. Returns a sentence on which folder is missing, not writable or
    // in use by another game, or "" if all is well.
    static std::string CheckFolders(const EngineSettings& settings);

    explicit Engine(const EngineSettings& settings = {});
    virtual ~Engine();
    Engine(const Engine&) = delete;
    Engine& operator=(const Engine&) = delete;

    // The frame
    void Update(int elapsedMs);
    void SetGameUpdate(std::function<void(int elapsedMs)> update);
    void StartGame();                                   // broadcasts the start of the game; the main player must exist
    void SetPaused(bool paused) { m_paused = paused; }  // frames go on, with 0 ms; a network game doesn't pause
    bool IsPaused() const { return m_paused && !IsNetworkEnabled(); }

    // Logging: printf format, one line of any length per call
    virtual void Log(int level, const char* format, ...) __attribute__((format(printf, 3, 4)));
    LogChannel& GetLog() { return m_log; }

    // This machine's role, as the connection manager knows it: all false in single player
    bool IsNetworkEnabled() const;
    bool IsNetworkServer() const;
    bool IsNetworkClient() const;
    bool IsDedicatedServer() const;

    // How this program runs
    bool IsEditor() const { return m_settings.editor; }    // never changes; constructors read it
    bool IsCharacterDataLogEnabled() const;                // debug texts over characters: with all other debug shapes
    bool GetAtomicCommit() const { return true; }          // files are replaced as a whole
    float GetLevelLoadInflation() const { return 32.0f; }  // metres by which region loaders widen their frustum

    // Current state
    int GetGameTime() const;  // ms, as in Clock.h
    unsigned GetFrameNumber() const { return m_frameNumber; }
    void SetRegionOfNote(Region* region);  // called every frame by the main player: keeps the surroundings loaded
    std::string GetAreaNameTag() const;    // of the sector the local player stands in; "" without one
    // The entity gets ForcedUpdate every frame while its region isn't updated. Registering twice is harmless.
    void RegisterForForcedUpdates(unsigned id);
    void UnregisterForForcedUpdates(unsigned id);
    std::span<const unsigned> GetForcedUpdates() const { return m_forcedUpdates; }  // ascending

    // Subsystems. Only the Lua state can be null; scripts then stay unbound and the game still runs.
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
    bool RunScript(const std::string& file);  // a file of the data folder; on failure logs the error and returns false

    // What a player would see and hear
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
    void ClearCinematicTexts();                                // called by a host that has shown them
    void AddStatisticText(const std::string& line);            // overlay line, this frame only
    std::span<const std::string> GetStatisticTexts() const { return m_statisticTexts; }
    bool AreEffectsSuspended() const { return m_effectsSuspended; }  // items don't sparkle while suspended
    void SetEffectsSuspended(bool suspended) { m_effectsSuspended = suspended; }
    void RegisterResetObject(ResetObject* object);  // graphics-device listeners; harmless twice
    void UnregisterResetObject(ResetObject* object);
    void ResetDevice();  // called by a rendering host: PreDeviceReset, then PostDeviceReset, on every listener

    // Cues record what happened in this frame, for tests and hosts. They are kept only while recording is on, and
    // cleared when a frame begins.
    void RecordCues(bool on) { m_recordCues = on; }
    bool IsRecordingCues() const { return m_recordCues; }
    void AddCue(Cue cue);
    std::span<const Cue> GetCues() const;

private:
    // The first member, so that the others can reach the engine until the last of them is destroyed.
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

    // In dependency order; destroyed in reverse.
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
