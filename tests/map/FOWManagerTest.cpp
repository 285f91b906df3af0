/*
 * Checks the fog of war over the map: what a visited position reveals, when the fog counts as
 * changed, and how it fares when written, read back and damaged. The fixture takes the manager
 * from the world and keeps a file path in the user folder. Simulated time matters, since a change
 * shows as dirty after a frame has run.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <functional>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/data/SaveManager.h"
#include "engine/map/FOWManager.h"
#include "engine/world/World.h"
#include "tests/TestWorld.h"

namespace GAME {

class FOWManagerTest : public testing::Test {
protected:
    TestWorld world;
    FOWManager& fog = *gEngine->GetWorld()->GetFOWManager();
    // Members are initialized in the order of their declaration, so world must stay above path,
    // which asks it for the folder.
    std::string path = world.GetUserFolder() + "/fog/map.fow";
};

TEST_F(FOWManagerTest, ShowsWhatLiesAroundThePlayersWay) {
    fog.AddVisibility(world.At(100, 100));
    EXPECT_TRUE(fog.IsExplored(world.At(125, 100)));
    // Sight reaches 25 but not 45. From 120 the spot at 145 is 25 away again, so it opens up.
    EXPECT_FALSE(fog.IsExplored(world.At(145, 100)));
    fog.AddVisibility(world.At(120, 100));
    EXPECT_TRUE(fog.IsExplored(world.At(145, 100)));
    EXPECT_FALSE(fog.IsExplored(WorldVec3()));
    fog.AddVisibility(WorldVec3());
}

TEST_F(FOWManagerTest, IsWrittenSeldomAndComesBack) {
    EXPECT_FALSE(fog.IsDirty());
    fog.AddVisibility(world.At(100, 100));
    // Seeing something new does not make the fog dirty at once; that takes a frame, here one of
    // 5000 ms.
    EXPECT_FALSE(fog.IsDirty());
    world.Frame(5000);
    EXPECT_TRUE(fog.IsDirty());
    EXPECT_TRUE(fog.Write(path, false));
    world.Frame(5000);
    fog.AddVisibility(world.At(101, 100));
    EXPECT_FALSE(fog.IsDirty()) << "nothing new was seen";

    fog.Clear();
    EXPECT_FALSE(fog.IsExplored(world.At(100, 100)));
    EXPECT_TRUE(fog.Read(path, false));
    EXPECT_TRUE(fog.IsExplored(world.At(125, 100)));
}

TEST_F(FOWManagerTest, ADamagedFileChangesNothing) {
    fog.AddVisibility(world.At(100, 100));
    ASSERT_TRUE(fog.Write(path, false));
    SaveManager& saves = *gEngine->GetSaveManager();
    std::vector<std::byte> whole;
    ASSERT_TRUE(saves.DirectRead(path, whole, false, false));
    // The fog now holds another place than the file, so a failed read that cleared or half loaded
    // it would show in the checks below.
    fog.Clear();
    fog.AddVisibility(world.At(900, 900));

    const std::pair<const char*, std::function<void(std::vector<std::byte>&)>> damages[] = {
        {"empty", [](auto& data) { data.clear(); }},
        {"another kind of file", [](auto& data) { data[0] = std::byte{'X'}; }},
        {"cut short", [](auto& data) { data.pop_back(); }},
        {"a count beyond the file", [](auto& data) { std::memset(&data[4], 0xFF, 4); }},
    };
    for (const auto& [what, damage] : damages) {
        std::vector<std::byte> data = whole;
        damage(data);
        ASSERT_TRUE(saves.DirectWrite(path, data.data(), data.size(), false, true));
        EXPECT_FALSE(fog.Read(path, false)) << what;
        EXPECT_TRUE(fog.IsExplored(world.At(900, 900))) << what;
        EXPECT_FALSE(fog.IsExplored(world.At(100, 100))) << what;
    }
    EXPECT_FALSE(fog.Read(world.GetUserFolder() + "/none", false));
}

}  // namespace GAME
