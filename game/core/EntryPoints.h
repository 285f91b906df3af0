#pragma once

#include "engine/core/Log.h"

namespace GAME {

class GameEngine;

extern GameEngine* gGameEngine;  // null before InitializeObjects and after ShutdownObjects
extern LogChannel gLogCombat;    // the combat log; its text arrives as formatted, without an added line end

}  // namespace GAME

// The host calls these as a pair, after creating the engine and before destroying it. A repeated call does nothing.
extern "C" void InitializeObjects();
extern "C" void ShutdownObjects();
