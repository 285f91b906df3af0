#pragma once

struct lua_State;

namespace GAME::sample {

// The library exposes no game functions to Lua. This registers the table `game`; call it before any script runs.
void RegisterScriptFunctions(lua_State*);

}  // namespace GAME::sample
