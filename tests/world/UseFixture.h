#pragma once

#include <gmock/gmock.h>

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/graphics/GraphicsAnim.h"
#include "engine/network/ConnectionManager.h"
#include "engine/sound/SoundManager.h"
#include "engine/world/Actor.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

namespace GAME {

// A main player three metres in front of what stands in the middle, and clips of a second for it.
class UseFixture : public testing::Test {
protected:
    explicit UseFixture(const TestWorld::Settings& settings = {}, std::vector<LoadTable::Entry> player = {})
        : m_world(settings) {
        for (const char* clip : {"open.anm", "close.anm", "idle.anm"}) m_world.Record(clip, {{"length", 30}});
        m_world.Record("wall.msh", {{"boxExtents", {1, 1, 1}}, {"hitBones", {""}}, {"hitExtents", {3, 1, 0.25f}}});
        player.insert(player.end(), {{"Class", "Player"}, {"characterLife", 100}, {"actorRadius", 0.5f}});
        m_world.Record("player", LoadTable(player));
        m_player = &SpawnPlayer({0, 0, 3});
        m_player->SetIsControllingCharacter(true);
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(GetPlayerId());
        gEngine->GetNetworkConnectionManager()->SetLocalPlayer(GetPlayerId());
        m_world.Frame();
    }

    Player& SpawnPlayer(const Vec3& offset) { return m_world.Spawn<Player>("player", TestWorld::kMiddle + offset); }
    unsigned GetPlayerId() const { return m_player->GetObjectId(); }

    // Of a record of its own, past its first update.
    template <class T>
    T& Place(std::vector<LoadTable::Entry> record = {}, const Vec3& offset = {}) {
        T& actor = m_world.Spawn<T>(Write<T>(std::move(record)), TestWorld::kMiddle + offset);
        m_world.Frame();
        return actor;
    }
    template <class T>
    std::string Write(std::vector<LoadTable::Entry> record) {
        const std::string name = "thing" + std::to_string(++m_numRecords);
        record.emplace_back("Class", T::GetStaticClassInfo()->GetName());
        m_world.Record(name, LoadTable(record));
        return name;
    }

    // The player leaves the level and returns to it, three times: what is lost on the way may show only at a later
    // visit. Every reference to something in the level, the player apart, is void afterwards.
    void ReloadLevel() {
        for (int visit = 0; visit < 3; ++visit) {
            gEngine->GetWorld()->UnloadLevel(&m_world.GetRegion());
            m_world.Frame();
            gEngine->GetWorld()->LoadLevel(&m_world.GetRegion());
            m_world.Frame();
        }
    }
    // The actor as it comes back from that. One that doesn't ends the test.
    template <class T>
    T& Reload(const T& actor) {
        const unsigned id = actor.GetObjectId();
        ReloadLevel();
        T* restored = ObjectManager::GetObject<T>(id);
        if (!restored) throw std::runtime_error("it didn't come back with its level");
        return *restored;
    }

    // Metres in front of the middle; below 0: behind it.
    void StandAt(float z) {
        m_player->SetCoords(WorldCoords(m_world.At(TestWorld::kMiddle.x, TestWorld::kMiddle.z + z)));
    }
    void Seconds(float seconds) { m_world.Frames(static_cast<int>(seconds * 1000 / TestWorld::kFrameMs)); }
    static int CountVoices(const std::string& record) {
        return static_cast<int>(std::ranges::count(gEngine->GetSoundManager()->GetVoices(), record, &Voice::record));
    }

    TestWorld m_world;
    Player* m_player = nullptr;

private:
    int m_numRecords = 0;
};

}  // namespace GAME
