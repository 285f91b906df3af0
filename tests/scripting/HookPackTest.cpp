/*
 * Loads Lua functions by name from a record into the numbered slots of a hook pack and fires them.
 * DoorHooks ties three keys to the slots 0 to 2, and HookWorld supplies the scripts, whose global
 * "seen" collects the arguments that arrive. The tests cover working hooks as well as slots that
 * are broken, unknown, empty or out of range.
 */
#include <gtest/gtest.h>

#include <lua.hpp>

#include "engine/core/Engine.h"
#include "engine/scripting/HookPack.h"
#include "tests/TestWorld.h"

using namespace GAME;

namespace {

class DoorHooks : public HookPack {
public:
    DoorHooks() : HookPack(3) {}

protected:
    bool LoadHooks(unsigned objectId, const LoadTable& record) override {
        // If the base class refuses the record, no slot is filled and the caller learns of it.
        if (!HookPack::LoadHooks(objectId, record)) return false;
        LoadEventHook(record, 0, "mayOpen");
        LoadEventHook(record, 1, "onOpen");
        LoadEventHook(record, 2, "onClose");
        return true;
    }
};

struct HookWorld : TestWorld {
    HookWorld() {
        LuaGlue::BindModule();
        // onOpen returns 1 on purpose, to tell a true value in Lua from a real true.
        Run(R"(seen = ''
            function mayOpen(id) return id == 5 end
            function onOpen(...) seen = seen .. table.concat({...}, ',') .. ';' return 1 end
            function broken() error('the hinge is broken: %s%n') end)");
    }
    static void Run(const char* script) { ASSERT_EQ(luaL_dostring(gEngine->GetLuaState(), script), 0); }
    static std::string Seen() {
        lua_State* lua = gEngine->GetLuaState();
        lua_getglobal(lua, "seen");
        const std::string seen = lua_tostring(lua, -1);
        lua_pop(lua, 1);
        return seen;
    }
};

TEST(HookPack, FiresTheFunctionsThatTheRecordNames) {
    HookWorld world;
    world.Record("door", {{"mayOpen", "mayOpen"}, {"onOpen", "onOpen"}});
    DoorHooks hooks;
    EXPECT_FALSE(hooks.LoadFromFile(1, "missing"));
    ASSERT_TRUE(hooks.LoadFromFile(1, "door"));
    EXPECT_TRUE(hooks.IsHooked(1)) << "before the first firing, too";
    EXPECT_FALSE(hooks.IsHooked(2));

    // The Bool call without a slot number asks slot 0, mayOpen, which accepts only the id 5.
    EXPECT_TRUE(hooks.ExecuteObjectHookBool(5));
    EXPECT_FALSE(hooks.ExecuteObjectHookBool(6));
    hooks.ExecuteEventHook(1);
    hooks.ExecuteObjectHook(1, 7);
    hooks.ExecuteTwoObjectHook(1, 7, 0);
    EXPECT_FALSE(hooks.ExecuteTwoObjectHookBool(1, 8, 9)) << "1 isn't true";
    // The copy must be able to call the same function; its 4 is the last entry below.
    DoorHooks copy = hooks;
    copy.GetFunction(1).Call(4);
    // Each call adds its arguments and a semicolon. The event hook passes none, which leaves the
    // lone semicolon at the start.
    EXPECT_EQ(HookWorld::Seen(), ";7;7,0;8,9;4;");
}

TEST(HookPack, ASlotWithoutAWorkingFunctionDoesNothing) {
    HookWorld world;
    world.ClearLogs();
    DoorHooks hooks;
    hooks.LoadFromTable(1, {{"mayOpen", "broken"}, {"onOpen", "noSuchFunction"}});
    EXPECT_FALSE(hooks.ExecuteObjectHookBool(5));
    // The error text has to reach the log as it is, without its percent signs being taken for a
    // format.
    EXPECT_EQ(world.CountLogged("the hinge is broken: %s%n"), 1);
    hooks.ExecuteObjectHook(1, 5);
    // The record has no key for slot 2, and slot 3 lies behind the last one. Neither call may fail
    // or leave a message.
    hooks.ExecuteObjectHook(2, 5);
    hooks.ExecuteObjectHook(3, 5);
    EXPECT_FALSE(hooks.GetFunction(2).IsBound());
    EXPECT_EQ(world.CountLogged("Lua function 'noSuchFunction' does not exist!"), 1);
    EXPECT_EQ(world.GetLog().size(), 2u);
}

}  // namespace
