/*
 * Checks two opposite consumables for a faction: a booster enlarges gains in standing and a
 * warrant enlarges losses. Using one ends the other, while a second of the same kind is refused
 * and kept. The tests use an item and then read its effect from how a change of 100 arrives in the
 * hero's standing.
 */
#include "game/factions/FactionPack.h"
#include "game/items/consumables/ItemFactionBooster.h"
#include "tests/items/HeroFixture.h"

namespace GAME {
namespace {

struct ItemFactionBoosterTest : HeroFixture {
    ItemFactionBoosterTest() {
        Write("mandate", "ItemFactionBooster", 1.5f);
        Write("warrant", "ItemFactionWarrant", 2);
    }
    void Write(const char* name, const char* kind, float multiplier) {
        Record(name, kind, {{"boostedFaction", "outlaws"}, {"boostedMultiplier", multiplier}, {"useSound", "chime"}});
    }

    // What becomes of a change of the hero's standing.
    float Adjust(float amount) {
        FactionPack& standings = hero->GetFactionPack();
        // Starts from 0, so the value returned is the adjusted change itself and not a running
        // sum.
        standings.SetValue(FactionType::Outlaws, 0);
        standings.AdjustValue(FactionType::Outlaws, amount, /*showMessage=*/false);
        return standings.GetValue(FactionType::Outlaws);
    }
};

TEST_F(ItemFactionBoosterTest, ABoosterAndAWarrantEndEachOther) {
    Use(Give({.baseName = "warrant"}));
    // The warrant doubles losses, -100 * 2 = -200, and leaves gains alone.
    EXPECT_EQ(Adjust(-100), -200);
    EXPECT_EQ(Adjust(100), 100);
    Use(Give({.baseName = "mandate"}));
    // The loss is back to normal, so the mandate has ended the warrant; gains now count 100 * 1.5
    // = 150.
    EXPECT_EQ(Adjust(-100), -100);
    EXPECT_EQ(Adjust(100), 150);
    Use(Give({.baseName = "warrant"}));
    EXPECT_EQ(Adjust(100), 100);
    EXPECT_EQ(CountHeard("chime"), 3);
    EXPECT_TRUE(hero->GetInventory().GetInventoryItems().empty());
}

TEST_F(ItemFactionBoosterTest, ARefusedOneIsNotUsedUp) {
    Item& mandates = Give({.baseName = "mandate", .stackSize = 2});
    mandates.Use(&SpawnPlayer());
    EXPECT_EQ(Adjust(100), 100) << "only the main player has boosts";

    Write("charter", "ItemFactionBooster", 3);
    Use(Give({.baseName = "charter"}));
    // Tries both ways of using the item, through the fixture and directly on it; neither may take
    // one off the stack.
    Use(mandates);
    mandates.Use(hero);
    EXPECT_EQ(CountCarried("mandate"), 2);
    // The charter's factor alone applies, 100 * 3 = 300, without the mandate's 1.5 on top.
    EXPECT_EQ(Adjust(100), 300);
    EXPECT_EQ(GetTooltip(mandates).back(), "33 tagFactionAlreadyBoosted");

    // The charter in force does not block a warrant, but the warrant then blocks the next one.
    Use(Give({.baseName = "warrant"}));
    EXPECT_EQ(GetTooltip(Make({.baseName = "warrant"})).back(), "33 tagFactionAlreadyNegativeBoosted");
}

TEST_F(ItemFactionBoosterTest, ItsTooltipTellsWholePercents) {
    world.Text(FactionPack::GetFactionTag(FactionType::Outlaws), L"Outlaws");
    world.Text("tagFactionBooster", L"+%d%% with %s");
    world.Text("tagFactionNegativeBooster", L"+%d%% against %s");
    EXPECT_EQ(GetTooltip(Drop({.baseName = "warrant"}, 10)), (Lines{"2 warrant", "", "18 +100% against Outlaws", ""}));

    // The percentage is rounded, since 1.3f lies just below 1.3 and cutting it off would show 29.
    // For 1.005f it rounds to 0, and for 0.5f it is negative; neither gets a line.
    const std::pair<float, const char*> boosts[] = {
        {1.5f, "18 +50% with Outlaws"}, {1.3f, "18 +30% with Outlaws"}, {1.005f, nullptr}, {0.5f, nullptr}};
    for (const auto& [multiplier, line] : boosts) {
        Write("seal", "ItemFactionBooster", multiplier);
        Lines expected{"2 seal", "", "33 tagItemUseDirections"};
        // The boost line goes in behind the name together with a blank line, so a booster without
        // one keeps just the name and the directions.
        if (line) expected.insert(expected.begin() + 1, {"", line});
        EXPECT_EQ(GetTooltip(Make({.baseName = "seal"})), expected) << multiplier;
    }
}

}  // namespace
}  // namespace GAME
