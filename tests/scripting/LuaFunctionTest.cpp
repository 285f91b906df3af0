/*
 * Checks how C++ finds and calls Lua functions: by dotted name, with arguments and results, with
 * errors and their call stack, and with copies that outlive the Lua state. ScriptWorld runs a
 * script in a fresh world, replaces print with a function that collects text, and makes sure at
 * its end that nothing is left on the Lua stack. The last test swaps the binding to the Lua module
 * itself, which has to be in place before functions are looked up or called.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <cstring>
#include <lua.hpp>

#include "engine/core/Engine.h"
#include "engine/scripting/LuaFunction.h"
#include "game/foundation/ScriptParam.h"
#include "tests/TestWorld.h"

using namespace GAME;

namespace {

// A world whose scripts are given as text. The log of what they print lies in the global "printed".
struct ScriptWorld : TestWorld {
    // The base class is built first, so the engine and its Lua state exist when this is read.
    lua_State* lua = gEngine->GetLuaState();

    explicit ScriptWorld(const char* script) {
        EXPECT_TRUE(LuaGlue::BindModule());
        Run("printed = '' function print(text) printed = printed .. text .. '|' end");
        Run(script);
    }
    // This runs before the base class is destroyed, while the state is still open. It covers
    // failed lookups and calls too.
    ~ScriptWorld() { EXPECT_EQ(lua_gettop(lua), 0) << "something was left on the stack"; }

    void Run(const char* script) { ASSERT_EQ(luaL_dostring(lua, script), 0) << lua_tostring(lua, -1); }
    std::string Global(const char* name) {
        lua_getglobal(lua, name);
        const char* text = lua_tostring(lua, -1);
        // Lua gives no text for booleans and tables, so "nil" here means only that the global is
        // neither a string nor a number.
        const std::string result = text ? text : "nil";
        lua_pop(lua, 1);
        return result;
    }
};

TEST(LuaFunction, IsBoundByItsDottedName) {
    ScriptWorld world(R"(
        quests = {start = function() end, deep = {er = function() end}, number = 5, derived = setmetatable({}, {__index = {f = print}})}
        guarded = setmetatable({}, {__index = function(_, name) error("no " .. name) end})
    )");
    // Names are followed through metatables, as with derived.f. A step into something that isn't a
    // table, such as number.x, just leaves the function unbound, and so does the error that
    // guarded raises from its __index.
    const struct {
        const char* name;
        bool isBound;
    } cases[] = {
        {"print", true},
        {"quests.start", true},
        {"quests.deep.er", true},
        {"quests.derived.f", true},
        {"quests", false},
        {"quests.number", false},
        {"quests.number.x", false},
        {"quests.start.x", false},
        {"missing", false},
        {"missing.x", false},
        {"guarded.x", false},
        {"", false},
        {"quests.", false},
        {".", false},
    };
    for (const auto& [name, isBound] : cases) {
        EXPECT_EQ(LuaGlue::GetFunction(world.lua, name).IsBound(), isBound) << name;
    }
    EXPECT_FALSE(LuaGlue::GetFunction(nullptr, "print").IsBound());
}

TEST(LuaFunction, PassesArgumentsAndResults) {
    ScriptWorld world(R"(
        function describe(...)
            local text = select('#', ...)
            for i = 1, select('#', ...) do text = text .. ' ' .. type(select(i, ...)) .. ':' .. tostring(select(i, ...)) end
            seen = text
            return text
        end
        function isTwo(a, b) return a == 2 or b == 2 end
        function one() return 1 end
    )");
    LuaFunction describe = LuaGlue::GetFunction(world.lua, "describe");
    LuaArgList arguments;
    // The flag 7 arrives as true, and the unknown kind 9 as the number 0. The text has a zero byte
    // inside, so its length must be given and kept.
    ScriptParamsToLuaArgs(
        {{.kind = 2, .flag = 7}, {.kind = 3, .number = 0.5f}, {.kind = 4, .text = std::string("a\0b", 3)}, {.kind = 9}},
        nullptr, arguments);
    // An argument without a tag is nil. It still counts, which is why the script sees five.
    arguments.push_back({});
    LuaObject result;
    EXPECT_TRUE(result.IsNil());
    EXPECT_TRUE(describe.CallWithResult(arguments, result, LuaTracebackHandler));
    // The length 53 is needed because of the zero byte; a plain literal would end at "string:a".
    EXPECT_EQ(result.ToString(), std::string("5 boolean:true number:0.5 string:a\0b number:0 nil:nil", 53));
    EXPECT_TRUE(result.ToBoolean());
    EXPECT_EQ(result.ToNumber(), 0);

    // The largest unsigned id must arrive as it is, not as -1.
    EXPECT_TRUE(describe.Call(4294967295u));
    EXPECT_EQ(world.Global("seen"), "1 number:4294967295");

    bool answer = false;
    LuaFunction isTwo = LuaGlue::GetFunction(world.lua, "isTwo");
    EXPECT_TRUE(isTwo.CallForBool(1, 2, answer) && answer);
    EXPECT_TRUE(isTwo.CallForBool(1, answer) && !answer);
    // Set to true first, so that the call has to overwrite it: the function returns 1, the call
    // succeeds, and the answer is false.
    answer = true;
    EXPECT_TRUE(LuaGlue::GetFunction(world.lua, "one").CallForBool(1, answer));
    EXPECT_FALSE(answer) << "only a real true counts";
}

TEST(LuaFunction, KeepsTheErrorWithItsCallStack) {
    ScriptWorld world(R"(
        local secret = 42
        function inner(target) local name = "goblin" error("no such " .. name .. secret) end
        function outer(id) inner(id) end
        function throwTable() error({}) end
        function recurse(n) return 1 + recurse(n + 1) end
    )");
    LuaFunction outer = LuaGlue::GetFunction(world.lua, "outer");
    EXPECT_FALSE(outer.Call(7));
    // The trace names the function and lists the values it can see: the outer local secret, the
    // parameter and its own local.
    for (const char* part :
         {"no such goblin42\n  at ", " in inner\n    secret = 42\n    target = 7\n    name = \"goblin\"\n  at "}) {
        EXPECT_NE(outer.GetError().find(part), std::string::npos) << part << "\nis missing in\n" << outer.GetError();
    }
    LuaFunction throwTable = LuaGlue::GetFunction(world.lua, "throwTable");
    // The error value is a table and has no text, so its type stands in for the message.
    EXPECT_FALSE(throwTable.Call({}, LuaTracebackHandler));
    EXPECT_EQ(throwTable.GetError().find("(table)"), 0u);
    LuaFunction recurse = LuaGlue::GetFunction(world.lua, "recurse");
    // The addition keeps this from being a tail call, so the Lua stack really overflows. The trace
    // must be cut short instead of listing all those calls.
    EXPECT_FALSE(recurse.Call(1));
    EXPECT_LT(recurse.GetError().size(), 5000u);
    EXPECT_FALSE(LuaFunction("unbound").Call(1));
}

TEST(LuaFunction, CopiesShareTheFunctionUntilLuaIsClosed) {
    LuaFunction survivor;
    {
        ScriptWorld world("function f() called = true end");
        {
            const LuaFunction first = LuaGlue::GetFunction(world.lua, "f");
            survivor = first;
        }
        // Lua itself no longer refers to f after this, so only the reference held by the survivor
        // keeps it from being collected. The copy it came from is already gone.
        world.Run("f = nil collectgarbage()");
        EXPECT_TRUE(survivor.Call(1));
        EXPECT_EQ(world.Global("called"), "nil") << "a boolean has no text";
    }
    // Closing Lua must be noticed by the functions that are left; a call is refused and doesn't
    // touch the closed state.
    EXPECT_FALSE(survivor.IsBound());
    EXPECT_FALSE(survivor.Call(1));
}

TEST(LuaFunction, TracesThroughTheScriptsOwnPrint) {
    ScriptWorld world("function f(x) assert(x == 1) end");
    // Tracing is on before the lookup, so the first entry is GetFunction's. The calls follow, one
    // that succeeds and one where the assert fails.
    LuaGlue::SetTrace(7);
    LuaFunction f = LuaGlue::GetFunction(world.lua, "f");
    f.Call(1);
    f.Call(2);
    LuaGlue::SetTrace(0);
    // With tracing off this call adds nothing, so the text ends with the failure.
    f.Call(1);
    EXPECT_EQ(world.Global("printed"),
              "LuaGlue::GetFunction - f: succeeded|LuaFunction::PerformCall - 'f'\n: succeeded|"
              "LuaFunction::PerformCall - 'f'\n: failed|");
}

// A module of the 5.2 kind, made from the one that is here.
void* FindSymbol52(const char* name) {
    // In 5.2 these two are macros and not exported functions, so a lookup by name finds nothing.
    if (!std::strcmp(name, "lua_pcall") || !std::strcmp(name, "lua_tonumber")) return nullptr;
    if (!std::strcmp(name, "lua_pcallk")) {
        // The plus turns the lambda into a plain function pointer, which the cast below needs. The
        // context and the continuation that lua_pcallk takes in addition are ignored.
        const auto call = +[](lua_State* lua, int arguments, int results, int handler, int, lua_CFunction) {
            return lua_pcall(lua, arguments, results, handler);
        };
        return reinterpret_cast<void*>(call);
    }
    return dlsym(RTLD_DEFAULT, name);
}

TEST(LuaGlue, BindsTheModuleThatIsThere) {
    ScriptWorld world("function half(x) return x / 2 end");
    EXPECT_TRUE(LuaGlue::BindModule(FindSymbol52));
    LuaObject result;
    EXPECT_TRUE(LuaGlue::GetFunction(world.lua, "half")
                    .CallWithResult({{.tag = LuaArg::Tag::Number, .number = 3}}, result, nullptr));
    EXPECT_EQ(result.ToNumber(), 1.5f);

    // A failed binding takes the earlier one away: a function that was found a moment ago is now
    // unbound.
    EXPECT_FALSE(LuaGlue::BindModule([](const char*) -> void* { return nullptr; }));
    EXPECT_TRUE(world.HasLogged("LuaGlue: no Lua module is loaded!"));
    EXPECT_FALSE(LuaGlue::GetFunction(world.lua, "half").IsBound());
    // Binds the real module again, so that the failed attempt isn't what remains after this test.
    EXPECT_TRUE(LuaGlue::BindModule());
}

}  // namespace
