#include "engine/scripting/LuaLibraries.h"

#include <initializer_list>
#include <lua.hpp>

namespace GAME {

namespace {

constexpr luaL_Reg kSafeLibraries[] = {
    {"", luaopen_base},
    {LUA_STRLIBNAME, luaopen_string},
    {LUA_TABLIBNAME, luaopen_table},
    {LUA_MATHLIBNAME, luaopen_math},
    {LUA_BITLIBNAME, luaopen_bit},
};
constexpr const char* kSafeOsFunctions[] = {"time", "clock", "date"};

void RemoveField(lua_State* lua, const char* table, const char* name) {
    lua_getglobal(lua, table);
    lua_pushnil(lua);
    lua_setfield(lua, -2, name);
    lua_pop(lua, 1);
}

// The global `os` becomes a table of its own. The whole library stays in the registry, which scripts can't see.
void OpenClockOfOs(lua_State* lua) {
    lua_pushcfunction(lua, luaopen_os);
    lua_call(lua, 0, 1);
    lua_newtable(lua);
    for (const char* name : kSafeOsFunctions) {
        lua_getfield(lua, -2, name);
        lua_setfield(lua, -2, name);
    }
    lua_setglobal(lua, LUA_OSLIBNAME);
    lua_pop(lua, 1);
}

// Replaces load(chunk, name, mode, environment) and forces text mode: a compiled chunk can do anything to the process.
// Lua's own `load` is the upvalue.
int LoadTextOnly(lua_State* lua) {
    constexpr int kMode = 3, kNumArguments = 4;
    lua_settop(lua, kNumArguments);
    lua_pushliteral(lua, "t");
    lua_replace(lua, kMode);
    lua_pushvalue(lua, lua_upvalueindex(1));
    lua_insert(lua, 1);
    lua_call(lua, kNumArguments, LUA_MULTRET);
    return lua_gettop(lua);
}

}  // namespace

void OpenSafeLuaLibraries(lua_State* lua) {
    for (const luaL_Reg& library : kSafeLibraries) {
        lua_pushcfunction(lua, library.func);
        lua_pushstring(lua, library.name);
        lua_call(lua, 1, 0);
    }
    OpenClockOfOs(lua);
    RemoveField(lua, "_G", "dofile");
    RemoveField(lua, "_G", "loadfile");
    RemoveField(lua, LUA_STRLIBNAME, "dump");
    for (const char* name : {"load", "loadstring"}) {
        lua_getglobal(lua, name);
        lua_pushcclosure(lua, LoadTextOnly, 1);
        lua_setglobal(lua, name);
    }
}

}  // namespace GAME
