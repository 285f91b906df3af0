/*
 * Checks formulas: items that teach the main player a recipe, count the reagents the hero holds,
 * and make preview items of what they need and produce. The fixture's "plan" turns scrap plus salt
 * or sand into an orb, and most tests start from it or from a one-off draft record. Reagent tests
 * first put items into the hero's bags or stashes and then ask the formula how many crafts they
 * allow. Preview items are made on demand and belong to the formula, and making them can lower a
 * recorded quantity, so the order of calls matters in some tests.
 */
#include "game/inventory/InventorySack.h"
#include "game/items/ItemRelic.h"
#include "game/items/artifacts/ItemArtifactFormula.h"
#include "game/world/FixedItemContainer.h"
#include "tests/items/HeroFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;

struct ItemArtifactFormulaTest : HeroFixture {
    ItemArtifactFormulaTest() {
        Record("orb", "ItemArtifact");
        Record("scrap", "QuestItem");
        Record("salt", "OneShot");
        Record("sand", "OneShot");
        Record("claw", "ItemRelic", {{"completedRelicLevel", 3}});
        // Either of the two names fills the reagent1 slot. Its quantity is 3 in the record, but
        // the tests below see 1 in use, so the sums there divide salt and sand by 1 and scrap by
        // 2.
        Record("plan", "ItemArtifactFormula",
               {{"artifactName", "orb"},
                {"artifactCreationCost", "100"},
                {"reagentBaseBaseName", "scrap"},
                {"reagentBaseQuantity", 2},
                {"reagent1BaseName", {"salt", "sand"}},
                {"reagent1Quantity", 3}});
    }

    ItemArtifactFormula& MakePlan(unsigned seed = 0) {
        return Make<ItemArtifactFormula>({.baseName = "plan", .seed = seed});
    }
    // Gives each draft a record name of its own, draft1 and then draft2, so several drafts with
    // different entries can live side by side in one test. The counter also tells which draft
    // failed in a loop.
    ItemArtifactFormula& Write(Entries entries) {
        const std::string name = "draft" + std::to_string(++numDrafts);
        Record(name, "ItemArtifactFormula", std::move(entries));
        return Make<ItemArtifactFormula>({.baseName = name});
    }

    int numDrafts = 0;
};

TEST_F(ItemArtifactFormulaTest, ItIsLearnedOnceAndKnownAfterARestart) {
    world.Text("tagFormulaLearn01", L"You can make %s");
    MakePlan().Use(&SpawnPlayer());
    EXPECT_EQ(gGameEngine->IsItemInFormulas("plan"), 0u) << "only the main player learns";
    // The seed is chosen here so that it can be recognised in the artifact info after the restart.
    Use(Give({.baseName = "plan", .seed = 42}));
    EXPECT_EQ(CountCarried("plan"), 0);
    // A second copy used by the same hero must change nothing: one chime and one cinematic text
    // are expected over all the uses so far.
    MakePlan().Use(hero);
    EXPECT_EQ(CountHeard("chime"), 1);
    ASSERT_EQ(gEngine->GetCinematicTexts().size(), 1u);
    const CinematicText shown = gEngine->GetCinematicTexts().front();
    EXPECT_EQ(shown.title, L"tagFormulaLearned");
    EXPECT_EQ(shown.text, L"You can make ^corb");
    EXPECT_EQ(shown.type, CinematicTextType::Formula);

    gGameEngine->ExitPlayingMode();
    // The list has to be empty in between. Otherwise the formula found below could be a leftover
    // in memory instead of one loaded again for the new player.
    ASSERT_EQ(gGameEngine->IsItemInFormulas("plan"), 0u);
    Play(SpawnPlayer());
    gGameEngine->EnableGameEngine();
    const auto* learned = ObjectManager::GetObject<ItemArtifactFormula>(gGameEngine->IsItemInFormulas("plan"));
    ASSERT_NE(learned, nullptr);
    // Two fields are filled beforehand to show what GetArtifactInfo touches: prefixName survives,
    // relicBonus is emptied, and base name and seed come from the formula.
    ItemReplicaInfo info{.prefixName = "kept", .relicBonus = "cleared"};
    learned->GetArtifactInfo(info);
    EXPECT_EQ(info, (ItemReplicaInfo{.baseName = "orb", .prefixName = "kept", .seed = 42}));
    EXPECT_EQ(info.itemId, learned->GetArtifact());

    // A formula that is already known is refused and therefore stays in the bag.
    Use(Give({.baseName = "plan"}));
    EXPECT_EQ(CountCarried("plan"), 1);
    // A known formula lying on the ground is hidden once a frame has run.
    const Item& lying = Drop({.baseName = "plan"}, 10);
    world.Frame();
    EXPECT_FALSE(lying.IsVisible());
}

TEST_F(ItemArtifactFormulaTest, AKnownOneIsRolledAgainInLoot) {
    world.Record("loot", {{"numSpawnMinEquation", "1"},
                          {"numSpawnMaxEquation", "1"},
                          {"loot1Chance", 100},
                          {"loot1Name1", "plan"},
                          {"loot1Weight1", 100},
                          {"loot1Name2", "salt"},
                          {"loot1Weight2", 100}});
    world.Record("chest", {{"Class", "FixedItemContainer"}, {"lootTable", "loot"}});
    const auto countPlansOf20Chests = [this] {
        // Clears what the previous round left, so that the second count does not include plans
        // from the first.
        for (Item* item : GetLyingItems()) ObjectManager::DestroyObject(item);
        for (int i = 0; i < 20; ++i) {
            auto& chest = world.Spawn<FixedItemContainer>("chest", TestWorld::kMiddle + Vec3{2, 0, 0});
            world.Frame();
            chest.RequestToUse(hero->GetObjectId());
        }
        world.Frames(40, 50);
        // Makes sure that all chests have dropped their one item; a missing drop would look like a
        // plan that was avoided.
        EXPECT_EQ(GetLyingItems().size(), 20u);
        return std::ranges::count(GetLyingItems(), "plan", &Item::GetObjectName);
    };
    // Plan and salt weigh the same, so about 10 of 20 drops should be plans, and 5 leaves room for
    // chance.
    EXPECT_GE(countPlansOf20Chests(), 5);
    MakePlan().Use(hero);
    // A single further roll would still give a plan about 5 times in 20 (1/2 * 1/2), so the limit
    // of 2 asks for more than that.
    EXPECT_LE(countPlansOf20Chests(), 2);
}

TEST_F(ItemArtifactFormulaTest, ItCountsWhatLiesInBagsAndStashes) {
    const ItemArtifactFormula& plan = MakePlan();
    std::string held = "none";
    // With no reagent held, the output string is left as it was.
    plan.GetReagent1(*hero, held);
    EXPECT_EQ(held, "none");
    EXPECT_EQ(plan.GetMaximumCraftable(hero), 0);
    EXPECT_EQ(plan.GetReagent1QuantityForFormula(), 1);

    const Item& scrap = Give({.baseName = "scrap", .stackSize = 7});
    hero->GetPrivateStash().SetGridSize(2, 2);
    ASSERT_TRUE(hero->AddItemToPrivateStash(Make({.baseName = "sand"}).GetObjectId(), /*silent=*/true));
    plan.GetReagent1(*hero, held);
    EXPECT_EQ(held, "sand");
    // The scarcest slot decides: 7 scrap / 2 = 3 crafts, but 1 sand / 1 = 1.
    EXPECT_EQ(plan.GetMaximumCraftable(hero), 1);

    const Item& salt = Make({.baseName = "salt", .stackSize = 9});
    ASSERT_TRUE(gGameEngine->AddItemToTransfer(salt.GetObjectId(), 0u, /*silent=*/true));
    plan.GetReagent1(*hero, held);
    // Both alternatives are now held, and the one named first in the record wins.
    EXPECT_EQ(held, "salt");
    EXPECT_EQ(plan.GetReagentBaseCount(*hero, false), 7);
    // Counts add up over alternatives and places: 9 salt in the transfer stash and 1 sand in the
    // private stash.
    EXPECT_EQ(plan.GetReagent1Count(*hero, false), 10);
    // Now scrap is the limit: 7 / 2 = 3, rounded down, against 10 / 1 = 10.
    EXPECT_EQ(plan.GetMaximumCraftable(hero), 3);
    EXPECT_EQ(plan.GetMaximumCraftable(nullptr), 0);

    // Destroying the object directly leaves its id behind in the bag, so the search for the claw
    // has to step over an id that resolves to nothing. The name is also matched regardless of
    // case.
    ObjectManager::DestroyObject(scrap.GetObjectId());
    const Item& claw = Give({.baseName = "claw"});
    EXPECT_EQ(plan.GetItemId(*hero, "CLAW"), claw.GetObjectId()) << "behind an id that is no item";
    // Nine salt still lie in the transfer stash, so GetItemId does not search there, unlike the
    // counts above.
    EXPECT_EQ(plan.GetItemId(*hero, "salt"), 0u);
    // The claw was given without var1 and so falls short of the completedRelicLevel of 3; an
    // incomplete relic does not count as a reagent.
    EXPECT_EQ(Write({{"reagent6BaseName", "claw"}, {"reagent6Quantity", 1}}).GetReagent6Count(*hero, false), 0)
        << "it is not complete";
}

TEST_F(ItemArtifactFormulaTest, SlotsOfOneNameAskForTheirSum) {
    Give({.baseName = "scrap", .stackSize = 12});
    const auto slots = [](const char* base, int baseQuantity, const char* other, int otherQuantity) {
        return Entries{{"reagentBaseBaseName", RecordValue(base)},
                       {"reagentBaseQuantity", baseQuantity},
                       {"reagent4BaseName", RecordValue(other)},
                       {"reagent4Quantity", otherQuantity}};
    };
    // Both slots draw on the same stack, so their quantities are added before dividing: 12 / (3 +
    // 1) = 3. Taken separately they would promise 4.
    EXPECT_EQ(Write(slots("scrap", 3, "scrap", 1)).GetMaximumCraftable(hero), 3);
    // A negative quantity counts as zero and must not cancel the other slot: 12 / (0 + 1) = 12.
    EXPECT_EQ(Write(slots("scrap", -1, "scrap", 1)).GetMaximumCraftable(hero), 12);
    EXPECT_EQ(Write(slots("scrap", 2, "salt", -1)).GetMaximumCraftable(hero), 6);
    // With nothing asked for there is no divisor, and the answer is 0 instead of an unlimited
    // number.
    EXPECT_EQ(Write(slots("scrap", 0, "scrap", 0)).GetMaximumCraftable(hero), 0);
    // The sum is one more than an int can hold. It must still count as unaffordable and not wrap
    // round to a negative quantity.
    EXPECT_EQ(Write(slots("scrap", std::numeric_limits<int>::max(), "scrap", 1)).GetMaximumCraftable(hero), 0);

    // Neither "lost" nor "gone" has a record. The first slot can fall back on scrap, its second
    // name, whereas the second slot has no alternative and shows a single space as name and
    // bitmap.
    const ItemArtifactFormula& nameless = Write({{"reagent1BaseName", {"lost", "scrap"}},
                                                 {"reagent1Quantity", 1},
                                                 {"reagent2BaseName", "gone"},
                                                 {"reagent2Quantity", 1}});
    EXPECT_EQ(nameless.GetReagent1Count(*hero, false), 12);
    EXPECT_EQ(nameless.GetReagent2DisplayName(/*withHint=*/false), L" ");
    EXPECT_EQ(nameless.GetReagent2BitmapName(), " ");
    EXPECT_EQ(nameless.GetMaximumCraftable(hero), 0) << "the second slot is still lacking";
}

TEST_F(ItemArtifactFormulaTest, WhatTheWindowShowsIsMadeAtFirstNeedAndGoesWithTheFormula) {
    world.Text("tagCraftingItemType01", L" (component)");
    // var1 of 3 matches completedRelicLevel, so these ten claws count as complete.
    Give({.baseName = "claw", .var1 = 3, .stackSize = 10});
    ItemArtifactFormula& draft = Write({{"artifactName", "claw"},
                                        {"forcedRelicCompletion", true},
                                        {"reagentBaseBaseName", "claw"},
                                        {"reagentBaseQuantity", 5}});
    // Asked before anything has been made: no artifact is valid yet and the reagent id is still 0.
    EXPECT_FALSE(draft.IsValidArtifact());
    EXPECT_EQ(draft.GetReagentBaseId(), 0u);
    // The first call divides by the recorded quantity, 10 / 5 = 2. The second divides by 1 and
    // gives 10, so the same question has two answers depending on whether the reagent's display
    // item exists.
    EXPECT_EQ(draft.GetMaximumCraftable(hero), 2);
    EXPECT_EQ(draft.GetMaximumCraftable(hero), 10) << "the display has lowered the quantity";
    EXPECT_EQ(draft.GetReagentBaseDisplayName(/*withHint=*/true), L"claw (component)");
    EXPECT_EQ(draft.GetReagentBaseBitmapName(), "cell.tex");

    // Braced initialisers run from left to right, so the reagent's id comes first. Asking for the
    // artifact creates it, and asking again below must return the same id instead of making
    // another.
    const unsigned ids[] = {draft.GetReagentBaseId(), draft.GetArtifact()};
    EXPECT_TRUE(draft.IsValidArtifact());
    EXPECT_EQ(draft.GetArtifact(), ids[1]);
    for (const unsigned id : ids) {
        const auto* claw = ObjectManager::GetObject<ItemRelic>(id);
        ASSERT_NE(claw, nullptr);
        EXPECT_TRUE(claw->IsComplete());
        // Both previews are complete claws, but just the reagent is in crafting display; the
        // artifact keeps its normal tooltip.
        EXPECT_EQ(claw->GetCraftingDisplay(), id == ids[0]);
    }
    // The formula owns both preview items, so destroying it must remove them from the object
    // manager as well.
    ObjectManager::DestroyObject(&draft);
    for (const unsigned id : ids) EXPECT_EQ(ObjectManager::GetObject(id), nullptr);
}

TEST_F(ItemArtifactFormulaTest, OneThatAsksForNothingOrMakesNothingIsRefused) {
    // In order: no reagent at all, a negative quantity that counts as none, a random artifact
    // without an artifactName, and an artifactName that has no record.
    const Entries drafts[] = {{{"artifactName", "orb"}},
                              {{"artifactName", "orb"}, {"reagent3Quantity", -1}},
                              {{"reagent3Quantity", 1}, {"forcedRandomArtifactName", "orb"}},
                              {{"artifactName", "nothing"}, {"reagent3Quantity", 1}}};
    bool consumed = false;
    for (const Entries& draft : drafts) EXPECT_FALSE(Write(draft).AllowUse(consumed)) << numDrafts;
    // A quantity is enough to be accepted, even though this slot names no reagent.
    EXPECT_TRUE(Write({{"artifactName", "orb"}, {"reagent3Quantity", 1}}).AllowUse(consumed));

    const ItemArtifactFormula& random = Write({{"artifactName", "table"}, {"forcedRandomArtifactName", "orb"}});
    std::string made;
    random.GetArtifactDatabase(made);
    EXPECT_EQ(made, "table");
    // The random name decides what is really made, while GetArtifactDatabase goes on reporting
    // artifactName.
    EXPECT_EQ(ObjectManager::GetObject(random.GetArtifact())->GetObjectName(), "orb");
}

TEST_F(ItemArtifactFormulaTest, OneCraftMakesNoMoreThanARequestMayAskFor) {
    // Amounts are held between 0 and 1000, and a log entry appears just when the recorded value
    // had to be changed, so 0 and 1000 pass silently.
    const struct { int asked, made, failures; } cases[] = {{-1, 0, 1}, {0, 0, 0}, {1000, 1000, 0}, {1001, 1000, 1}};
    for (const auto& [asked, made, failures] : cases) {
        world.ClearLogs();
        EXPECT_EQ(Write({{"artifactCreateQuantity", asked}}).GetArtifactCreateQuantity(), made);
        EXPECT_EQ(world.CountLogged("asks for"), failures) << asked;
    }
}

TEST_F(ItemArtifactFormulaTest, ItsCostIsRoundedAndAtLeastOne) {
    hero->SetCharLevel(5);
    // Results are rounded, 12.5 to 13, and then raised to at least 1, which covers 0.3 and -7.
    // With level 5 the player equation gives 5 * 10 = 50, so the record's itemLevel of 3 adds
    // nothing. A result too large for unsigned stops at its maximum. An equation that cannot be
    // loaded costs 0, below the usual minimum, and is logged.
    const struct {
        const char* equation;
        unsigned cost;
        int failures = 0;
    } costs[] = {{"0.3", 1},       {"12.5", 13}, {"0 - 7", 1}, {"PLAYERLEVEL * 10 + itemLevel", 50},
                 {"10 ^ 20", ~0u}, {"", 0, 1},   {"1 +", 0, 1}};
    for (const auto& [equation, cost, failures] : costs) {
        world.ClearLogs();
        EXPECT_EQ(Write({{"artifactCreationCost", equation}, {"itemLevel", 3}}).GetCreationCost(hero), cost)
            << equation;
        EXPECT_EQ(world.CountLogged("Equation load failure : artifactCostEquation"), failures) << equation;
    }
    // A plain number works as an equation as well, and a constant cost needs no player.
    EXPECT_EQ(Write({{"artifactCreationCost", 250}}).GetCreationCost(nullptr), 250u);
}

TEST_F(ItemArtifactFormulaTest, ItsTooltipListsTheReagentsAndShowsWhatItMakes) {
    // The lines up to the artifact's preview are common to all three cases, so the cases differ
    // just in the closing hint. Salt is listed with 1 although the record says 3.
    const auto endingIn = [](const Lines& end) {
        Lines lines{"13 plan",
                    "",
                    "56 tagCraftingComponentRequired",
                    "57 scrap (2)",
                    "57 salt (1)",
                    "",
                    "66 tagCraftingCreate",
                    "",
                    "61 orb",
                    "63 tagDeviceTier01",
                    ""};
        lines.insert(lines.end(), end.begin(), end.end());
        return lines;
    };
    ItemArtifactFormula& plan = MakePlan();
    EXPECT_EQ(GetTooltip(plan), endingIn({"66 tagCraftingLearn"}));
    // Lying on the ground the formula gives no hint about learning, since it has to be picked up
    // first.
    EXPECT_EQ(GetTooltip(Drop({.baseName = "plan"}, 10)), endingIn({}));
    plan.Use(hero);
    EXPECT_EQ(GetTooltip(plan), endingIn({"66 tagFormulaLearn03 ~"}));
}

// Hen makes egg and egg makes hen, so a preview that showed its own artifact in turn would never
// end. The inner egg therefore stops after its heading and does not describe another hen.
TEST_F(ItemArtifactFormulaTest, FormulasThatMakeEachOtherShowOnePreview) {
    Record("hen", "ItemArtifactFormula", {{"artifactName", "egg"}, {"itemText", "henText"}});
    Record("egg", "ItemArtifactFormula", {{"artifactName", "hen"}});
    world.Text("henText", L"^rIt lays");
    const std::string needs = "56 tagCraftingComponentRequired", makes = "66 tagCraftingCreate";
    EXPECT_THAT(GetTooltip(Make({.baseName = "hen"})),
                ElementsAre("13 hen", "55 It lays ~", "", needs, "", makes, "", "13 egg", "", needs, "", makes, "",
                            "66 tagCraftingLearn"));
}

}  // namespace
}  // namespace GAME
