/*
 * Covers the gravestones and personal portals that the engine keeps for players. Each is created
 * with a place, the id of its owner and an object id chosen by the test, and is afterwards asked
 * for by that object id. The owners are mere numbers here, as no player is spawned.
 */
#include <gtest/gtest.h>

#include "engine/world/Entity.h"
#include "game/core/GameEngine.h"
#include "game/world/FixedItemGravestone.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

class PlayerPlacesTest : public testing::Test {
protected:
    TestWorld m_world{
        {.gameEngine = {{"gravestoneRecord", "grave"}},
         .records = {{"grave", {{"Class", "FixedItemGravestone"}}},
                     {"records/level art/riftgates/riftgate_personal.dbr", {{"Class", "FixedItemTeleport"}}}}}};
    // Computed from m_world, so these must stay declared after it.
    const WorldCoords m_here{m_world.At(20, 30)}, m_there{m_world.At(50, 60)};
};

TEST_F(PlayerPlacesTest, APlayerHasOneGrave) {
    constexpr unsigned kAnna = 1000, kBert = 1001;
    gGameEngine->CreateGravestone(m_here, kAnna, 50);
    gGameEngine->CreateGravestone(m_here, kBert, 51);
    const Entity* grave = ObjectManager::GetObject<FixedItemGravestone>(50);
    ASSERT_NE(grave, nullptr);
    EXPECT_EQ(grave->GetCoords().GetRegionPosition(), Vec3(20, 0, 30));
    EXPECT_EQ(gGameEngine->GetGravestoneOwner(50), kAnna);

    // The owner's second grave makes her first one invalid, while 51, which belongs to the other
    // player, stays valid to the end.
    gGameEngine->CreateGravestone(m_there, kAnna, 52);
    EXPECT_FALSE(gGameEngine->ValidateGravestone(50));  // the stone sees it and vanishes by itself
    EXPECT_TRUE(gGameEngine->ValidateGravestone(52));

    gGameEngine->DestroyGravestone(52);
    EXPECT_FALSE(gGameEngine->ValidateGravestone(52));
    EXPECT_TRUE(gGameEngine->ValidateGravestone(51));
}

// Without other machines each message comes back at once.
TEST_F(PlayerPlacesTest, TellingANewcomerMakesNothingTwice) {
    gGameEngine->CreateGravestone(m_here, 1000, 50);
    gGameEngine->CreateGravestone(m_here, 1001, 51);
    gGameEngine->CreateFixedItemTeleport(m_here, 1000, 60, "tagMeadow", 0);
    // Counted before the sending, since a returning message that made a second grave or portal
    // would raise the number.
    const unsigned numObjects = ObjectManager::GetNumObjects();
    gGameEngine->SendFixedItemGravestones();
    gGameEngine->SendFixedItemTeleports(1002);
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects);

    const TeleportInfo* gate = gGameEngine->GetTeleportInfo(60);
    ASSERT_NE(gate, nullptr);
    EXPECT_EQ(gate->areaTag, "tagMeadow");
    gGameEngine->RemovePortalsFor(1000);
    EXPECT_FALSE(gGameEngine->ValidateArtifactPortal(60));
}

}  // namespace
}  // namespace GAME
