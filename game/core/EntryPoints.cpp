#include "game/core/EntryPoints.h"

#include "game/core/GameEngine.h"

namespace GAME {

GameEngine* gGameEngine = nullptr;
LogChannel gLogCombat;

}  // namespace GAME

extern "C" void InitializeObjects() {
    if (GAME::gGameEngine) return;
    GAME::gGameEngine = new GAME::GameEngine;
    GAME::gGameEngine->Initialize();
}

extern "C" void ShutdownObjects() {
    if (!GAME::gGameEngine) return;
    GAME::gGameEngine->Shutdown();
    delete GAME::gGameEngine;
    GAME::gGameEngine = nullptr;
}
