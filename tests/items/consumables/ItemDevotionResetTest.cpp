/*
 * Checks that a devotion reset is consumed, heard and passed to the host just when the main player
 * has spent points.
 */
#include "tests/items/HeroFixture.h"

namespace GAME {
namespace {

using ItemDevotionResetTest = HeroFixture;

TEST_F(ItemDevotionResetTest, ItReachesTheInterfaceOnlyWhenPointsAreSpent) {
    Record("tonic", "ItemDevotionReset", {{"useSound", "chime"}});
    hero->AddTotalDevotionPoints(3);
    hero->SetDevotionPoints(3);
    Item& tonics = Give({.baseName = "tonic", .stackSize = 2});
    Use(tonics);
    tonics.Use(hero);
    EXPECT_EQ(CountCarried("tonic"), 2);
    EXPECT_EQ(GetTooltip(tonics).back(), "33 tagDevotionNoPointsUsed");

    // Two of three points are left, so one counts as spent; with three left the uses above were
    // refused.
    hero->SetDevotionPoints(2);
    tonics.Use(&SpawnPlayer());
    EXPECT_EQ(host.devotionResets, 0);
    Use(tonics);
    EXPECT_EQ(host.devotionResets, 1);
    EXPECT_EQ(CountHeard("chime"), 1);
    EXPECT_EQ(GetTooltip(tonics), (Lines{"8 tonic", "", "18 tagDevotionReset", "", "33 tagPotionDirections"}));
    Use(tonics);
    EXPECT_EQ(CountCarried("tonic"), 0);
}

}  // namespace
}  // namespace GAME
