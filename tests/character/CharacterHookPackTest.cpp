/*
 * Lets one character kill another and checks that the Lua functions named in their records are
 * called with both ids, even when those functions destroy the dead one and the killer. The fixture
 * binds the script module and registers two helpers, one that destroys an object by id and one
 * that logs a string. The handlers are loaded into the engine's Lua state before the characters
 * that name them are spawned. Ids are saved as plain numbers, since the objects themselves are
 * gone when the results are compared.
 */
#include <gmock/gmock.h>

#include <lua.hpp>

#include "engine/core/Engine.h"
#include "game/character/Character.h"
#include "game/character/CharacterHookPack.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/player/PlayStats.h"
#include "tests/TestWorld.h"

using testing::ElementsAre;

namespace GAME {

class CharacterHookPackTest : public testing::Test {
protected:
    CharacterHookPackTest() {
        world.Record("mind", {{"Class", "ControllerCombat"}});
        LuaGlue::BindModule();
        lua_State* const lua = gEngine->GetLuaState();
        lua_register(lua, "destroy", [](lua_State* state) {
            ObjectManager::DestroyObject(static_cast<unsigned>(lua_tonumber(state, 1)));
            return 0;
        });
        lua_register(lua, "note", [](lua_State* state) {
            s_notes.push_back(lua_tostring(state, 1));
            return 0;
        });
        // The list is static because a lambda without captures, which Lua needs, can't reach the
        // fixture. It therefore outlives a test and has to be emptied here.
        s_notes.clear();
    }

    // A failed ASSERT_EQ returns from Run only, so the calling test goes on after a broken script.
    static void Run(const char* script) { ASSERT_EQ(luaL_dostring(gEngine->GetLuaState(), script), 0); }
    Character& Spawn(const std::string& record) {
        Character& character = world.Spawn<Character>(record);
        ControllerCombat& mind = world.Make<ControllerCombat>("mind");
        mind.AttachParent(character.GetObjectId());
        character.SetControllerId(mind.GetObjectId());
        return character;
    }

    inline static std::vector<std::string> s_notes;
    TestWorld world;
};

TEST_F(CharacterHookPackTest, ScriptsHearOfADeathAndMayTakeAwayBothSides) {
    Run(R"(function fall(dead, killer) note('fall ' .. dead .. ' ' .. killer) destroy(dead) end
           function triumph(killer, dead) note('triumph ' .. killer .. ' ' .. dead) destroy(killer) end)");
    // The wolf names its handler in its own record, the hunter through a separate hooks record, so
    // both routes are covered.
    world.Record("wolf", {{"Class", "Character"}, {"characterLife", 10}, {"onDie", "fall"}});
    world.Record("hunter", {{"Class", "Character"}, {"characterLife", 10}, {"characterHooks", "hunter hooks"}});
    world.Record("hunter hooks", {{"onKillFoe", "triumph"}});
    const unsigned hunter = Spawn("hunter").GetObjectId();
    Character& wolf = Spawn("wolf");
    // Taken now, because the reference to the wolf dangles once its script has destroyed it.
    const unsigned id = wolf.GetObjectId();
    world.Frame();

    wolf.SetLastAttackerId(hunter);
    wolf.SubtractLife(50, {PlayStatsDamageType::kCombatAttribute}, false, false);
    world.Frames(3);
    const std::string ids = std::to_string(id), killerId = std::to_string(hunter);
    EXPECT_THAT(s_notes, ElementsAre("fall " + ids + " " + killerId, "triumph " + killerId + " " + ids));
    EXPECT_EQ(ObjectManager::GetObject(id), nullptr);
    EXPECT_EQ(ObjectManager::GetObject(hunter), nullptr);
}

}  // namespace GAME
