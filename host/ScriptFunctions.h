#pragma once

struct lua_State;

namespace GAME::sample {

// The library gives scripts nothing of the game. This gives them the table `game`, before the first of them runs.
void RegisterScriptFunctions(lua_State*);

}  // namespace GAME::sample
