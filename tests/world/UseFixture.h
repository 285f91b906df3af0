#pragma once

#include <gmock/gmock.h>

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/graphics/GraphicsAnim.h"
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

    // As it comes back with its level.
    template <class T>
    T& Reload(T& actor) {
        BinaryWriter state;
        actor.SaveState(state);
        BinaryReader reader(state.GetData().data(), state.GetData().size());
        auto* copy = ObjectManager::CreateObjectFromFile<T>(actor.GetObjectName(), 0, false);
        copy->RestoreState(reader, Entity::kBeforeLoad);
        ObjectManager::LoadObjectData(copy);
        copy->RestoreState(reader, Entity::kAfterLoad);
        EXPECT_FALSE(reader.HasFailed());
        EXPECT_EQ(reader.GetBytesLeft(), 0u);
        gEngine->GetWorld()->AddEntity(copy, actor.GetCoords(), true);
        m_reloaded.push_back(copy->GetObjectId());
        m_world.Frame();
        return *copy;
    }
    ~UseFixture() override {
        for (const unsigned id : m_reloaded) ObjectManager::DestroyObject(id);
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
    std::vector<unsigned> m_reloaded;
};

}  // namespace GAME
