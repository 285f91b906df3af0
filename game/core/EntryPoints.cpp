#include "game/core/EntryPoints.h"

#include "engine/core/AsyncWorker.h"
#include "engine/core/Engine.h"
#include "engine/core/Singleton.h"
#include "game/core/GameEngine.h"
#include "game/quests/Quest2Repository.h"

namespace GAME {

GameEngine* gGameEngine = nullptr;
LogChannel gLogCombat;

}  // namespace GAME

extern "C" void InitializeObjects() {
    if (GAME::gGameEngine) return;
    GAME::gGameEngine = new GAME::GameEngine;
    GAME::gGameEngine->Initialize();
    GAME::gEngine->GetAsyncWorker()->Begin();
}

extern "C" void ShutdownObjects() {
    if (!GAME::gGameEngine) return;
    GAME::gEngine->GetAsyncWorker()->End();              // its jobs ask the game engine
    GAME::Singleton<GAME::Quest2Repository>::Destroy();  // its quests hold objects and listen to events
    GAME::gGameEngine->Shutdown();
    delete GAME::gGameEngine;
    GAME::gGameEngine = nullptr;
}
