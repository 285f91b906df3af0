#include "engine/core/Engine.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

#include "engine/core/AsyncWorker.h"
#include "engine/core/Clock.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Options.h"
#include "engine/core/Random.h"
#include "engine/events/GameEvents.h"
#include "engine/geometry/Geometry.h"

// Parts whose headers aren't there yet are empty.
#if __has_include("engine/data/FileSystem.h")
#include "engine/data/FileSystem.h"
#else
namespace GAME {
class FileSystem {};
}
#endif
#if __has_include("engine/data/SaveManager.h")
#include "engine/data/SaveManager.h"
#else
namespace GAME {
class SaveManager {};
}
#endif
#if __has_include("engine/data/Resource.h")
#include "engine/data/Resource.h"
#else
namespace GAME {
class ResourceLoader {};
template <class T>
class ResourceManager {};
}
#endif
#if __has_include("engine/graphics/GraphicsEngine.h")
#include "engine/graphics/GraphicsEngine.h"
#else
namespace GAME {
class GraphicsEngine {};
}
#endif
#if __has_include("engine/sound/SoundManager.h")
#include "engine/sound/SoundManager.h"
#else
namespace GAME {
class SoundManager {};
}
#endif
#if __has_include("engine/sound/Jukebox.h")
#include "engine/sound/Jukebox.h"
#else
namespace GAME {
class Jukebox {};
}
#endif
#if __has_include("engine/sound/AmbianceManager.h")
#include "engine/sound/AmbianceManager.h"
#else
namespace GAME {
class AmbianceManager {};
}
#endif
#if __has_include("engine/effects/WeatherManager.h")
#include "engine/effects/WeatherManager.h"
#else
namespace GAME {
class WeatherManager {};
}
#endif
#if __has_include("engine/effects/DecalTypeManager.h")
#include "engine/effects/DecalTypeManager.h"
#else
namespace GAME {
class DecalTypeManager {};
}
#endif
#if __has_include("engine/graphics/DebugRenderManager.h")
#include "engine/graphics/DebugRenderManager.h"
#else
namespace GAME {
class DebugRenderManager {};
}
#endif
#if __has_include("engine/input/InputState.h")
#include "engine/input/InputState.h"
#else
namespace GAME {
class InputState {};
}
#endif
#if __has_include("engine/graphics/Cue.h")
#include "engine/graphics/Cue.h"
#else
namespace GAME {
struct Cue {};
struct CinematicText {};
}
#endif
#if __has_include("engine/world/World.h")
#include "engine/world/World.h"
#else
namespace GAME {
class World {};
}
#endif
#if __has_include("engine/network/ConnectionManager.h")
#include "engine/network/ConnectionManager.h"
#else
namespace GAME {
class ConnectionManager {};
}
#endif
#if __has_include("engine/network/NetworkShim.h")
#include "engine/network/NetworkShim.h"
#else
namespace GAME {
class NetworkShim {};
}
#endif

namespace GAME {

Engine* gEngine = nullptr;

Engine::Engine(const EngineSettings& settings) : m_settings(settings) {
    gEngine = this;
    m_log.SetListener([](int, std::string_view text) {
        std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
    });
    m_options = std::make_unique<Options>();
    m_gameInfo = std::make_unique<GameInfo>();
    m_asyncWorker = std::make_unique<AsyncWorker>(settings.workerThread);
}

Engine::~Engine() {
    m_asyncWorker.reset();
    EventManager::Clear();
    gEngine = nullptr;
}

std::string Engine::CheckFolders(const EngineSettings&) { return ""; }

void Engine::Update(int elapsedMs) {
    const int gameMs = m_paused ? 0 : elapsedMs;
    AdvanceTime(elapsedMs, m_paused);
    if (m_gameUpdate) m_gameUpdate(gameMs);
    m_asyncWorker->RunWaitingJobs();
    ++m_frameNumber;
}

void Engine::SetGameUpdate(std::function<void(int)> update) { m_gameUpdate = std::move(update); }

void Engine::StartGame() { EventManager::Send(GameEvent_PreRun{}); }

void Engine::Log(int level, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    m_log.LogV(level, format, arguments);
    va_end(arguments);
}

bool Engine::IsNetworkEnabled() const { return false; }
bool Engine::IsNetworkServer() const { return false; }
bool Engine::IsNetworkClient() const { return false; }
bool Engine::IsDedicatedServer() const { return false; }

int Engine::GetGameTime() const { return GAME::GetGameTime(); }

void Engine::SetRegionOfNote(Region*) {}

std::string Engine::GetAreaNameTag() const { return m_areaNameTag; }

void Engine::RegisterForForcedUpdates(unsigned id) {
    const auto place = std::ranges::lower_bound(m_forcedUpdates, id);
    if (place == m_forcedUpdates.end() || *place != id) m_forcedUpdates.insert(place, id);
}

void Engine::UnregisterForForcedUpdates(unsigned id) {
    const auto place = std::ranges::lower_bound(m_forcedUpdates, id);
    if (place != m_forcedUpdates.end() && *place == id) m_forcedUpdates.erase(place);
}

bool Engine::RunScript(const std::string&) { return false; }

}  // namespace GAME
