/*
 * Builds the bytes of quest and conversation files in memory and sets up a world with a hero and
 * Lua for the tests that read them. A test lists fields in a Bytes, opens it as a BinaryReader and
 * hands that to the object under test. ScriptableTest supplies the records, and a test decides
 * itself whether and when there is a main player.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstring>
#include <lua.hpp>
#include <string>
#include <type_traits>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/BinaryStream.h"
#include "engine/scripting/LuaFunction.h"
#include "game/core/GameEngine.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

namespace GAME {

// What quest and conversation files hold, field by field: Bytes(0, uint8_t{1}, "name").
class Bytes {
public:
    template <class... Fields>
    explicit Bytes(const Fields&... fields) {
        Add(fields...);
    }
    // Fields are written from left to right, in the order the reader will ask for them.
    template <class... Fields>
    Bytes& Add(const Fields&... fields) {
        (Write(fields), ...);
        return *this;
    }
    // The reader gets a pointer into m_bytes, which a later Add may move, so add everything first.
    BinaryReader Open() const { return {m_bytes.data(), m_bytes.size(), "story"}; }
    const std::string& Get() const { return m_bytes; }

private:
    // The number goes in as it lies in memory, so its C++ type sets its width: 5 takes four bytes,
    // kYes one.
    template <class Number>
    requires std::is_arithmetic_v<Number>
    void Write(Number value) { m_bytes.append(reinterpret_cast<const char*>(&value), sizeof value); }
    // The length comes first, as an int, and no closing zero follows: "door" takes 4 + 4 bytes.
    void Write(const char* text) {
        Write(static_cast<int>(std::strlen(text)));
        m_bytes += text;
    }
    void Write(const Bytes& part) { m_bytes += part.m_bytes; }

    std::string m_bytes;
};

// Flags are bytes.
constexpr uint8_t kYes = 1, kNo = 0;

// A main player to whom quests happen, and scripts.
class ScriptableTest : public testing::Test {
protected:
    explicit ScriptableTest(const TestWorld::Settings& settings = {}) : world(settings) {
        LuaGlue::BindModule();
        // The hero's record names this one as its level file, so it is recorded before a player is
        // spawned.
        world.Record("levels", {{"experienceEquation", "charLevel * 100"}, {"maxLevel", 10}});
        world.Record("hero", {{"Class", "Player"}, {"levelFileName", "levels"}, {"characterLife", 50}});
    }

    Player& SpawnMainPlayer() {
        Player& player = world.Spawn<Player>("hero");
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId());
        return player;
    }
    // A failed assertion leaves only this function; the test itself goes on.
    static void Run(const char* script) { ASSERT_EQ(luaL_dostring(gEngine->GetLuaState(), script), 0); }

    TestWorld world;
};

}  // namespace GAME
