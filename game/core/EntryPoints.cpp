#include "game/core/EntryPoints.h"

namespace GAME {

GameEngine* gGameEngine = nullptr;
LogChannel gLogCombat;

}  // namespace GAME

extern "C" void InitializeObjects() {}

extern "C" void ShutdownObjects() {}
