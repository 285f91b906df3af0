#pragma once

struct lua_State;

namespace GAME {

// Gives a new state all that scripts may use: the base, `string`, `table`, `math` and `bit` libraries, and `time`,
// `clock` and `date` of `os`. Quests, conversations and records can call any global function by its name, so nothing
// here reaches a file, a process or native code, and no compiled chunk can be made or loaded.
void OpenSafeLuaLibraries(lua_State* lua);

}  // namespace GAME
