#pragma once

#include <gtest/gtest.h>

#include <lua.hpp>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/BinaryStream.h"
#include "engine/scripting/LuaFunction.h"
#include "game/core/GameEngine.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

namespace GAME {

// What quest and conversation files hold, field by field: File(0, uint8_t{1}, "name").
class File {
public:
    template <class... Fields>
    explicit File(const Fields&... fields) {
        Add(fields...);
    }
    template <class... Fields>
    File& Add(const Fields&... fields) {
        (Write(fields), ...);
        return *this;
    }
    BinaryReader Open() const { return {m_writer.GetData().data(), m_writer.GetData().size()}; }

private:
    void Write(int value) { m_writer.WriteInt32(value); }
    void Write(unsigned value) { m_writer.WriteUInt32(value); }
    void Write(float value) { m_writer.WriteFloat(value); }
    void Write(uint8_t value) { m_writer.WriteByte(value); }
    void Write(const char* text) { m_writer.WriteString(text); }

    BinaryWriter m_writer;
};

// Flags are bytes.
constexpr uint8_t kYes = 1, kNo = 0;

// A main player to whom quests happen, and scripts.
class ScriptableTest : public testing::Test {
protected:
    explicit ScriptableTest(const TestWorld::Settings& settings = {}) : world(settings) {
        LuaGlue::BindModule();
        world.Record("levels", {{"experienceEquation", "charLevel * 100"}, {"maxLevel", 10}});
        world.Record("hero", {{"Class", "Player"}, {"levelFileName", "levels"}, {"characterLife", 50}});
    }

    Player& SpawnMainPlayer() {
        Player& player = world.Spawn<Player>("hero");
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId());
        return player;
    }
    static void Run(const char* script) { ASSERT_EQ(luaL_dostring(gEngine->GetLuaState(), script), 0); }

    TestWorld world;
};

}  // namespace GAME
