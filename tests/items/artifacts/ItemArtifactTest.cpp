/*
 * Checks artifacts from creation to removal: what they roll from a seed, what they give their
 * wearer, what they cost and how their tooltip reads. The "idol" has attributes of its own and
 * draws a bonus record, "of bears" or "of owls", whose name is kept as relicBonus in the replica
 * info. That info is enough to rebuild the same item after saving, dropping or sending. Most tests
 * about wearing give the idol to the hero, who puts it on when the slot is free, and run frames
 * before comparing totals.
 */
#include <set>

#include "engine/core/Random.h"
#include "engine/network/NetPacket.h"
#include "engine/network/NetPacketBuffers.h"
#include "game/attributes/AttributePak.h"
#include "game/attributes/ConversionAttribute.h"
#include "game/attributes/RacialBonus.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/items/artifacts/ItemArtifact.h"
#include "game/items/loot/LootRandomizerTable.h"
#include "game/network/commands/CraftingCommands.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/items/HeroFixture.h"

namespace GAME {
namespace {

using testing::Contains;
using testing::ElementsAre;

struct ItemArtifactTest : HeroFixture {
    ItemArtifactTest() {
        for (const char* skill : {"strike", "ward", "roar"})
            world.Record(skill, {{"Class", "Skill"}, {"skillMaxLevel", 10}});
        // The two pet bonuses have clearly different life and price values, so a result shows
        // whether one or both were counted.
        world.Record("kennel", {{"characterLife", 100}, {"petBonusCost", 100}, {"marketAdjustmentPercent", 10}});
        world.Record("stable", {{"characterLife", 1000}, {"petBonusCost", 50}, {"marketAdjustmentPercent", 5}});
        // Shares strike, the race and a pet bonus with the idol, to show that values of both
        // records add up. The life, defense and roar skill come from this record alone.
        world.Record("of bears", {{"characterLife", 400},
                                  {"lootRandomizerJitter", 50},
                                  {"augmentSkillName1", "strike"},
                                  {"augmentSkillLevel1", 2},
                                  {"itemSkillName", "roar"},
                                  {"racialBonusRace", "Beast"},
                                  {"racialBonusPercentDamage", 5},
                                  {"racialBonusPercentDefense", 3},
                                  {"petBonusName", "stable"}});
        world.Record("of owls", {{"characterMana", 400}, {"lootRandomizerJitter", 50}});
        world.Record("bonuses", {{"Class", "LootRandomizerTable"},
                                 {"randomizerName1", "of bears"},
                                 {"randomizerWeight1", 100},
                                 {"randomizerName2", "of owls"},
                                 {"randomizerWeight2", 100}});
        Record("idol", "ItemArtifact",
               {{"characterStrength", 1000},
                {"augmentSkillName1", "strike"},
                {"augmentSkillLevel1", 1},
                {"itemSkillName", "ward"},
                {"racialBonusRace", "Beast"},
                {"racialBonusPercentDamage", 20},
                {"petBonusName", "kennel"},
                {"bonusTableName", "bonuses"},
                {"itemCost", {850, 9999}},
                {"itemCostScalePercent", 10}});
        world.Text("tagCharAttribute02", L"%+.0f strength");
        world.Text("tagCharAttribute04", L"%+.0f life");
        world.Text("tagCharAttribute05", L"%+.0f mana");
    }

    // The hero's strength, life and mana.
    std::vector<float> GetTotals() {
        // A change of equipment needs frames to reach the totals, so they are never read straight
        // after it.
        world.Frames(2);
        return {hero->GetTotalCharAttribute(CharAttributeType::Strength), hero->GetLifeLimit(), hero->GetManaLimit()};
    }
    ItemArtifact* GetWorn() const {
        return ObjectManager::GetObject<ItemArtifact>(
            GetController().GetEquipmentCtrl().GetItem(EquipmentCtrlLocation::Artifact));
    }
    // Puts bare attributes through the same description as tooltips, so that their lines can be
    // looked up in one.
    static Lines DescribeAttributes(const AttributePak& attributes) {
        std::vector<GameTextLine> lines;
        attributes.GetUIDisplayText(1, GameTextClass::ItemBonuses, lines, /*strip=*/false, /*changesOnly=*/false);
        return Describe(lines);
    }
};

TEST_F(ItemArtifactTest, AttributesAndBonusEachStartFromTheSeed) {
    std::set<Lines> tooltips;
    std::set<std::string> bonuses;
    for (unsigned seed = 1; seed <= 10; ++seed) {
        auto& idol = Make<ItemArtifact>({.baseName = "idol", .seed = seed});
        const Lines tooltip = GetTooltip(idol);
        tooltips.insert(tooltip);
        bonuses.insert(idol.GetRecord().relicBonus);

        // Two generators with the same seed, one for the bonus name and one for the item's own
        // attributes. If the item drew both from a single generator, the attributes would depend
        // on how many numbers the bonus had used.
        RandomUniform forName(seed), forAttributes(seed);
        LootRandomizerTable table;
        std::string name;
        table.ManualLoad("bonuses");
        table.GetRandomizerName(name, forName);
        EXPECT_EQ(idol.GetRecord().relicBonus, name);

        AttributePak own, bonus;
        own.SetRandomGen(&forAttributes);
        own.LoadFromTable(ObjectManager::GetLoadTable("idol"), 20, 0);
        // The bonus attributes start from the seed again as well, instead of continuing from the
        // draws above.
        bonus.LoadFromDatabase(name, seed, /*randomize=*/true, 0);
        EXPECT_THAT(tooltip, Contains(DescribeAttributes(own).at(0)));
        EXPECT_THAT(tooltip, Contains(DescribeAttributes(bonus).at(0)));

        // Asks for the bonus this seed would not choose: a relicBonus that is given must be kept
        // and not rolled over.
        const std::string other = name == "of owls" ? "of bears" : "of owls";
        EXPECT_EQ(Make({.baseName = "idol", .seed = seed, .relicBonus = other}).GetRecord().relicBonus, other);
    }
    // Ten seeds give ten different tooltips, and between them both bonuses turn up.
    EXPECT_EQ(tooltips.size(), 10u);
    EXPECT_EQ(bonuses.size(), 2u);
}

TEST_F(ItemArtifactTest, ItIsTheSameAfterSavingDroppingAndSending) {
    const Lines tooltip = GetTooltip(Give({.baseName = "idol", .seed = 1234}));
    const std::vector<float> totals = GetTotals();
    world.Record("bonuses", {{"Class", "LootRandomizerTable"}});  // so a bonus that is rolled again would be lost

    // Loading replaces the objects, so from here on the idol is looked up by its slot instead of
    // through an old reference.
    SaveAndLoad();
    ASSERT_NE(GetWorn(), nullptr);
    EXPECT_EQ(GetTooltip(*GetWorn()), tooltip);
    EXPECT_EQ(GetTotals(), totals);

    // Sends the record through a packet and builds a new item from what was read. Any value that
    // shapes the tooltip and is not written would show up as a difference.
    NetPacket packet(PACKET_TYPE(33));
    NetPacketOutBuffer sent(&packet);
    GetWorn()->GetRecord().WriteReplicationData(sent, /*withBaseName=*/true);
    sent.Done();
    NetPacketInBuffer received(packet.GetHeader(), packet.GetOutBuffer(), static_cast<int>(packet.GetOutBufferSize()));
    ItemReplicaInfo info;
    info.ReadReplicationData(received, /*withBaseName=*/true);
    EXPECT_EQ(GetTooltip(Make(info)), tooltip);

    // Dropping goes through the controller's command, which is carried out in later frames.
    GetController().SendDropItemRandom(GetWorn()->GetObjectId());
    world.Frames(2);
    ASSERT_EQ(GetLyingItems().size(), 1u);
    EXPECT_EQ(GetTooltip(*GetLyingItems()[0]), tooltip);
}

TEST_F(ItemArtifactTest, WornItGivesWhatBothRecordsHaveAndTakenOffItLeavesNothing) {
    SkillManager& skills = hero->GetSkillManager();
    unsigned masteryId = 0, parentId = 0;
    // Learned at level 3, so that the levels added by the item can be told from the hero's own.
    skills.CreateAndLoadSkill("strike", 3, Skill_Operation::None, masteryId, parentId);
    const auto* strike = ObjectManager::GetObject<Skill>(skills.FindSkillId("strike"));
    world.Record("dog", {{"Class", "Pet"}, {"characterLife", 10}});
    auto& dog = world.Spawn<Character>("dog");
    dog.JoinMe(hero->GetObjectId(), -1, /*showBanner=*/false, /*suppressRegistration=*/false);
    hero->PostPetSpawn(dog.GetCoords(), dog.GetObjectId(), 0, 0);
    // Measured with the pet already present, so the later differences come from the idol alone.
    const std::vector<float> bare = GetTotals();

    Item& idol = Give({.baseName = "idol", .seed = 7, .relicBonus = "of bears"});
    const std::vector<float> worn = GetTotals();
    ASSERT_EQ(GetWorn(), &idol);
    // The idol's own strength may vary around 1000, hence the tolerance of 200. The bonus life of
    // 400 has a jitter of 50 percent and so gives at least 200.
    EXPECT_NEAR(worn[0] - bare[0], 1000, 200);
    EXPECT_GE(worn[1] - bare[1], 200);
    // 3 learned + 1 from the idol + 2 from its bonus = 6.
    EXPECT_EQ(strike->GetCurrentLevel(), 6u);
    EXPECT_NE(skills.FindItemSkillId("ward"), 0u);
    EXPECT_NE(skills.FindItemSkillId("roar"), 0u);
    world.Frames(2);
    // The idol's kennel would bring the dog to about 10 + 100 life, so more than 500 shows that
    // the bonus's stable counts too.
    EXPECT_GT(dog.GetLifeLimit(), 500);
    RacialBonus_Damage damage;
    hero->ContributeRacialBonusDamage({"Beast"}, 0, 0, damage);
    // Both records name the same race, and their damage adds up: 20 + 5 = 25. The defense of 3
    // below comes from the bonus alone.
    EXPECT_EQ(damage.percent, 25);
    RacialBonus_Defense defense;
    hero->ContributeRacialBonusDefense({"Beast"}, defense);
    EXPECT_EQ(defense.percent, 3);

    // Rolling again while worn has to take the old contribution away before adding the new one.
    // Counted twice, strike would stand at 3 + 3 + 3 = 9.
    idol.InitializeItem();
    EXPECT_EQ(GetTotals(), worn) << "a second roll adds nothing";
    EXPECT_EQ(strike->GetCurrentLevel(), 6u);
    EXPECT_EQ(skills.GetItemSkillList().size(), 2u);

    GetController().GetEquipmentCtrl().RemoveItem(idol.GetObjectId());
    // Compared exactly, with no tolerance, so even a small remainder left on the hero would fail.
    EXPECT_EQ(GetTotals(), bare);
    EXPECT_EQ(strike->GetCurrentLevel(), 3u);
    EXPECT_TRUE(skills.GetItemSkillList().empty());
    world.Frames(2);
    EXPECT_EQ(dog.GetLifeLimit(), 10);
}

TEST_F(ItemArtifactTest, RolledAgainWhileItIsWornItChangesItsWearer) {
    Item& idol = Give({.baseName = "idol", .seed = 7, .relicBonus = "of bears"});
    // "of bears" gives no mana, so this is the hero's own 100.
    EXPECT_EQ(GetTotals()[2], 100);
    // The seed stays the same, so just the bonus changes.
    idol.SetItemReplicaInfo({.seed = 7, .relicBonus = "of owls"});
    idol.InitializeItem();
    // 100 of the hero's own plus at least 200, which is 400 less its jitter of 50 percent.
    EXPECT_GE(GetTotals()[2], 300);
    EXPECT_EQ(hero->GetSkillManager().FindItemSkillId("roar"), 0u);
}

TEST_F(ItemArtifactTest, ItsPriceCountsBothPetBonusesAndItNeverStacks) {
    Item& idol = Make({.baseName = "idol", .relicBonus = "of bears", .stackSize = 3});
    // The first itemCost entry and both pet costs are added, and the percentages are summed before
    // they are applied: (850 + 100 + 50) * (1 + (10 + 10 + 5) / 100) = 1250. The stack size of 3
    // makes no difference.
    EXPECT_EQ(idol.GetItemCost(/*withStack=*/false), 1250u);
    EXPECT_EQ(idol.GetItemCost(/*withStack=*/true), 1250u);
    // A bonus without a record adds nothing, which leaves the idol's own pet bonus: (850 + 100) *
    // 1.2 = 1140.
    EXPECT_EQ(Make({.baseName = "idol", .relicBonus = "no such bonus"}).GetItemCost(false), 1140u);
    Record("debt", "ItemArtifact", {{"itemCost", -5}});
    EXPECT_EQ(Make({.baseName = "debt"}).GetItemCost(false), 0u);

    // This one takes the artifact slot, so both idols that follow land in the bag, where they
    // would have the chance to stack.
    Give({.baseName = "debt"});
    const Item& first = Give({.baseName = "idol"});
    Give({.baseName = "idol"});
    world.Frames(2);
    EXPECT_EQ(first.GetStackSize(), 1u);
    EXPECT_EQ(CountCarried("idol"), 2);
}

TEST_F(ItemArtifactTest, CraftingOneCountsUnderItsClass) {
    Record("orb", "ItemArtifact", {{"artifactClassification", "Divine"}});
    Record("salt", "OneShot");
    // All three crafts count as items, the two artifacts also as relics, and just the "Divine" one
    // as mythical.
    for (const char* record : {"idol", "orb", "salt"}) {
        GetController().SendCreateArtifactCmd(
            {.itemId = ObjectManager::CreateObjectID(), .itemQuantity = 1, .itemName = record, .seed = 3});
    }
    world.Frames(2);
    const PlayStats& statistics = hero->GetPlayStats();
    EXPECT_EQ(statistics.GetNumberOfItemsCrafted(), 3u);
    EXPECT_EQ(statistics.GetNumberOfRelicsCrafted(), 2u);
    EXPECT_EQ(statistics.GetNumberOfMythicalRelicsCrafted(), 1u);
}

TEST_F(ItemArtifactTest, ItConvertsDamageLikeOtherItems) {
    Record("prism", "ItemArtifact",
           {{"conversionInType", "Fire"}, {"conversionOutType", "Cold"}, {"conversionPercentage", 100}});
    ConversionAttributeAccumulator conversions;
    Make({.baseName = "prism"}).GetConversionAttributes(conversions);
    // The total is a fraction, so 100 percent is about 1; the lower bound leaves room for a varied
    // roll.
    EXPECT_GT(conversions.GetData().at(0).total, 0.7f);
}

TEST_F(ItemArtifactTest, ItsTooltipHasItsClassAndItsBonus) {
    world.Record("plain", {{"characterMana", 40}});
    world.Record("empty", {{"lootRandomizerJitter", 5}});
    // Rewrites the same "orb" record on each call, so an item has to be made right after its word
    // is set.
    const auto make = [this](const char* word, const char* bonus) -> ItemArtifact& {
        Record("orb", "ItemArtifact",
               {{"artifactClassification", word}, {"itemText", "round"}, {"strengthRequirement", 60}});
        return Make<ItemArtifact>({.baseName = "orb", .relicBonus = bonus});
    };
    const std::string name = "12 orb", text = "30 round ~", needs = "19 FailsRequirement";
    // A bonus that has no record, or one that holds nothing but a jitter, leaves out the bonus
    // heading as well as its lines.
    for (const char* bonus : {"", "empty", "no such bonus"})
        EXPECT_THAT(GetTooltip(make("greater", bonus), hero), ElementsAre(name, text, "63 tagDeviceTier01", "", needs));
    // The class word is matched by case: "Greater" is recognised, while "greater" above was shown
    // with the tier 01 line.
    EXPECT_EQ(make("Greater", "").GetArtifactClass(), ItemArtifact::ItemArtifactClass::Greater);

    ItemArtifact& orb = make("Divine", "plain");
    const std::string tier = "63 tagDeviceTier03", heading = "64 tagDeviceBonus";
    EXPECT_FALSE(orb.AreRequirementsMet(hero));
    orb.ShowHideTooltip(true);
    EXPECT_THAT(GetTooltip(orb, hero),
                ElementsAre(name, text, tier, "", heading, "18 +40 mana", "", needs, "", "33 tagHideTooltip"));
    // Crafting display ends the tooltip after the tier, without bonus, requirements or the hint
    // about hiding.
    orb.SetCraftingDisplay(true);
    EXPECT_THAT(GetTooltip(orb, hero), ElementsAre(name, text, tier, ""));

    // The crafting display is still switched on, yet the bound text keeps bonus and requirements.
    // The bonus attributes give way to a note that they are random, so +40 mana is not promised.
    orb.SetCraftedRandom(true);
    std::vector<GameTextLine> lines;
    orb.GetBoundUIDisplayText(hero, lines);
    EXPECT_THAT(Describe(lines), ElementsAre("61 orb", text, tier, "", heading, "18 tagCraftingRandom ~", "", needs));
}

}  // namespace
}  // namespace GAME
