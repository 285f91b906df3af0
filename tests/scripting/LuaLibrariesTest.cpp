/*
 * Checks what scripts can reach in the Lua state of gEngine. The first and last tests put each
 * script into a TestWorld as a file and run it through RunScript, the one expecting failure and
 * the other success. The middle test works on the Lua state itself, where it makes bytecode with
 * lua_dump and offers it to the loaders.
 */
#include <gmock/gmock.h>

#include <lua.hpp>

#include "engine/core/Engine.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

bool RunAsScript(const std::string& script) {
    TestWorld world({.files = {{"try.lua", script}}});
    const bool hasRun = gEngine->RunScript("try.lua");
    // The log must agree with the result, so a run that fails silently is caught as well as a good
    // one that complains.
    EXPECT_EQ(world.HasLogged("The script \"try.lua\" failed"), !hasRun);
    return hasRun;
}

TEST(LuaLibraries, NoScriptReachesAFileAProcessOrNativeCode) {
    for (const char* script :
         {"io.open('file', 'w')", "io.popen('true')", "os.execute('true')", "os.remove('file')", "os.exit(3)",
          "os.getenv('HOME')", "require('ffi')", "local wide = 1LL; ffi.new('int')",
          "package.loadlib('libc.so.6', 'f')", "debug.getregistry()", "jit.on()", "dofile('file')", "loadfile('file')",
          "loadstring(string.dump(function() end))", "getfenv(os.time).os.execute('true')"}) {
        EXPECT_FALSE(RunAsScript(script)) << script;
    }
}

TEST(LuaLibraries, CompiledChunksAreRefusedHoweverTheyCome) {
    TestWorld world;
    lua_State* lua = gEngine->GetLuaState();
    std::string compiled;
    ASSERT_EQ(luaL_loadstring(lua, "return 1"), 0);
    const auto append = [](lua_State*, const void* bytes, size_t size, void* text) {
        static_cast<std::string*>(text)->append(static_cast<const char*>(bytes), size);
        return 0;
    };
    ASSERT_EQ(lua_dump(lua, append, &compiled), 0);
    lua_pushlstring(lua, compiled.data(), compiled.size());
    lua_setglobal(lua, "compiled");
    // The modes b and bt ask for bytecode outright, and gmatch hands it over one byte a call.
    for (const std::string call : {"loadstring(compiled)", "loadstring(compiled, 'name', 'b')",
                                   "load(compiled, 'name', 'bt')", "load(compiled:gmatch('.'))"}) {
        // A refusal gives nil and a message, so a load that fails for another reason fails here
        // too and shows its text.
        const std::string script = "local f, why = " + call + " assert(not f and why:find('wrong mode'), why)";
        EXPECT_EQ(luaL_dostring(lua, script.c_str()), 0) << call;
    }
}

TEST(LuaLibraries, ScriptsKeepWhatTheyNeed) {
    EXPECT_TRUE(RunAsScript(R"(
        assert(('%d'):format(bit.band(math.max(6, 3), 3)) == table.concat({2}))
        assert(os.time() > 0 and os.clock() >= 0 and os.date('!%Y', 0) == '1970')
        assert(loadstring('return 1 + 1')() == 2 and load('return x', 'name', 't', {x = 5})() == 5)
        assert(coroutine.wrap(function() coroutine.yield(7) end)() == 7))"));
}

}  // namespace
}  // namespace GAME
