/*
 * Tests gear as it is built from records: how base, affix, relic, enchantment and pet bonus
 * combine into attributes, costs, requirements, looks and skills. The fixture owns a TestWorld
 * holding the cost equations, a ring and a hero; tests record what else they need, make an item
 * from an ItemReplicaInfo and read its state back. Records must be there before the item is made,
 * since its numbers come from them and from the seed. A second InitializeItem must start clean,
 * and what an item lends its wearer must be taken back in full. The worker test runs in a world of
 * its own.
 */
#include <gmock/gmock.h>

#include <atomic>

#include "engine/core/AsyncWorker.h"
#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "game/attributes/RacialBonus.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/core/rules/PetBonuses.h"
#include "game/foundation/GameText.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/equipment/Armor.h"
#include "game/items/equipment/EquipmentStats.h"
#include "game/items/equipment/Weapon.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/TestWorld.h"
#include "tests/items/MakeItem.h"

namespace GAME {

// A relic that makes its wearer strong.
class StrongRelic : public ItemRelic {
    GAME_CLASS(StrongRelic)
public:
    // Doesn't call the base class and ignores the relic's level, so it adds a flat 1000. That is
    // far above the ring's rolls near 100, so a sum such as 1106 tells at once that ring and relic
    // were both counted.
    void GetCharAttributes(CharAttributeAccumulator& sum) const override {
        sum.AddValue(CharAttributeType::Strength, 1000);
    }
};
REGISTER_CLASS(StrongRelic, ItemRelic)

namespace {

using testing::ElementsAre;

// Starts from an empty sum and lets only this item add to it, so the result holds the item's own
// share with its affixes and relic, and nothing from a wearer.
float GetStat(const Item& item, CharAttributeType type) {
    CharAttributeAccumulator sum;
    item.GetCharAttributes(sum);
    return sum.GetValue(type);
}

struct ItemEquipmentTest : testing::Test {
    ItemEquipmentTest() {
        // The open parenthesis keeps the weapon equation from being loaded, which
        // FormulasFillInWhatTheRecordLeavesOpen relies on. Armor has a complete equation.
        world.Record("records/game/itemcostformulas.dbr",
                     {{"armorCostEquation", "itemLevel*100 + charPrimaryAtt + petBonusCost"},
                      {"weaponCostEquation", "itemLevel * (100"}});
        world.Record("ring", {{"Class", "Armor"},
                              {"itemLevel", 5},
                              {"characterStrength", 100},
                              {"characterDexterity", 50},
                              {"defensiveFire", 40}});
        // A strength of 75 is enough for a requirement of 70, too little for 80 and just enough
        // for 75; the tests below use all three.
        world.Record("hero", {{"Class", "Character"}, {"characterLife", 10}, {"characterStrength", 75}});
    }

    ItemEquipment& Make(const ItemReplicaInfo& info) { return MakeItem<ItemEquipment>(world, info); }

    TestWorld world;
};

// Saves hold only the seed, so these numbers must never change. The draws after seed 12345 give +6, +2 and -4.
TEST_F(ItemEquipmentTest, RollsTheSameFromTheSameSeed) {
    const ItemEquipment& ring = Make({.baseName = "ring", .seed = 12345});
    EXPECT_EQ(GetStat(ring, CharAttributeType::Strength), 106);
    EXPECT_EQ(GetStat(ring, CharAttributeType::Dexterity), 52);
    EXPECT_THAT(ring.GetStats().defense.GetAttributes().back()->GetValueV(), ElementsAre(36));
    // The next seed must give another strength, which shows that 106 is drawn and isn't a fixed
    // result.
    EXPECT_NE(GetStat(Make({.baseName = "ring", .seed = 12346}), CharAttributeType::Strength), 106);
}

TEST_F(ItemEquipmentTest, AffixesAddToIt) {
    world.Record("quiet ring", {{"Class", "Armor"}, {"levelRequirement", 20}, {"hidePrefixName", true}});
    world.Record("mighty", {{"characterStrength", 10},
                            {"levelRequirement", 30},
                            {"itemClassification", "Rare"},
                            {"marketAdjustmentPercent", 10}});
    world.Record("of the fox",
                 {{"characterDexterity", 20}, {"levelRequirement", 25}, {"itemClassification", "Magical"}});
    const ItemEquipment& ring =
        Make({.baseName = "quiet ring", .prefixName = "mighty", .suffixName = "of the fox", .seed = 1});
    // Affix values are rolled too, so they are checked with a margin of 1. The base has no
    // attributes, so all of this comes from the affixes.
    EXPECT_NEAR(GetStat(ring, CharAttributeType::Strength), 10, 1);
    EXPECT_NEAR(GetStat(ring, CharAttributeType::Dexterity), 20, 1);
    // Requirements don't add up: of 20, 30 and 25 the highest counts. In the same way Rare wins
    // over the suffix's Magical.
    EXPECT_EQ(ring.GetLevelRequirement(), 30u);
    EXPECT_EQ(ring.GetItemClassification(), ItemClassification::Rare);
    EXPECT_EQ(
        GetStat(Make({.baseName = "quiet ring", .prefixName = "nothing", .seed = 1}), CharAttributeType::Strength), 0);
}

TEST_F(ItemEquipmentTest, ASecondRollStartsFromTheBeginning) {
    world.Record("tamer", {{"characterStrength", 5}, {"petBonusCost", 10}, {"marketAdjustmentPercent", 5}});
    world.Record("bane", {{"Class", "Armor"},
                          {"petBonusName", "tamer"},
                          {"racialBonusRace", "Undead"},
                          {"racialBonusPercentDamage", 7},
                          {"augmentAllLevel", 1}});
    ItemEquipment& bane = Make({.baseName = "bane", .seed = 1});
    // The record says "Undead" and the question "undead", so the match must not depend on case.
    // The 7 percent with 2 passed in comes to 14.
    const auto getBonus = [&bane] {
        RacialBonus_Damage bonus;
        bane.ContributeRacialBonusDamage({"undead"}, bonus, 2);
        return bonus.percent;
    };
    EXPECT_EQ(getBonus(), 14);
    // The record has no level, so only petBonusCost is left in the equation: 10 counted twice is
    // 20, and the market adjustment of 5 counted twice adds 10 percent, which makes 22.
    EXPECT_EQ(bane.GetItemCost(false), 22u) << "the pet bonus counts twice, in costs and in percent";
    // Rolls the same object again. Totals that were added to instead of reset would show as a
    // higher bonus, cost or count.
    bane.InitializeItem();
    EXPECT_EQ(getBonus(), 14);
    EXPECT_EQ(bane.GetItemCost(false), 22u);
    EXPECT_EQ(bane.GetTotalAttrCostCount(), 1);
}

TEST_F(ItemEquipmentTest, ASecondRollKeepsNothingOfTheFormerAffixes) {
    // Naming GetGlobalChance through a derived class gives a pointer to member that can be applied
    // to a plain DamageAttributeStore. This reads the item's own store where a direct call from
    // the test has no access.
    struct Store : DamageAttributeStore {
        static float GetChance(const DamageAttributeStore& store) { return (store.*&Store::GetGlobalChance)(1); }
    };
    world.Record("wild",
                 {{"itemClassification", "Broken"}, {"offensiveGlobalChance", 30}, {"retaliationGlobalChance", 40}});
    ItemEquipment& ring = Make({.baseName = "ring", .prefixName = "wild", .transmuteName = "ring"});
    // These must hold first, or the cleared values checked after the second roll would prove
    // nothing.
    ASSERT_EQ(ring.GetItemClassification(), ItemClassification::Broken);
    ASSERT_EQ(Store::GetChance(ring.GetStats().damage), 30);
    ASSERT_TRUE(ring.HasTransmute());
    ring.SetItemReplicaInfo({});
    ring.InitializeItem();
    EXPECT_EQ(ring.GetItemClassification(), ItemClassification::Common);
    EXPECT_EQ(Store::GetChance(ring.GetStats().damage), 0);
    EXPECT_EQ(Store::GetChance(ring.GetStats().retaliation), 0);
    EXPECT_FALSE(ring.HasTransmute());
}

TEST_F(ItemEquipmentTest, FormulasFillInWhatTheRecordLeavesOpen) {
    const ItemEquipment& ring = Make({.baseName = "ring", .seed = 12345});
    // What the rolled attributes are worth is read from the item, not written down here. The cost
    // is 5 * 100 plus that worth; adding 0.5 before the cut to a whole number rounds it.
    const float strengthWorth = ring.GetStats().costs.character.primaryAtt.value;
    EXPECT_GT(strengthWorth, 0);
    EXPECT_EQ(ring.GetItemCost(false), static_cast<unsigned>(500 + strengthWorth + 0.5f));

    world.Record("priced ring", {{"Class", "Armor"}, {"itemCost", 1000}, {"itemCostScalePercent", -20}});
    world.Record("fine", {{"marketAdjustmentPercent", 10}});
    // The percentages are added before they are applied: -20 and 10 make -10, so 1000 becomes 900.
    // One after the other they would give 880.
    EXPECT_EQ(Make({.baseName = "priced ring", .prefixName = "fine"}).GetItemCost(true), 900u);

    ItemEquipment& open = Make({.baseName = "priced ring"});
    // The equation sees the cost before its scaling: 1000 / 10 + 0.5 is 100.5, which becomes 101.
    // With the 20 percent already taken off it would be 80.5.
    open.SetStrengthEquation("itemBaseCost / 10 + 0.5");
    // This gives -5, which an unsigned requirement can't hold, so it has to end as 0.
    open.SetDexterityEquation("0 - 5");
    open.InitializeItem();
    EXPECT_EQ(open.GetStrengthRequirement(), 101u);
    EXPECT_EQ(open.GetDexterityRequirement(), 0u);

    world.Record("club", {{"Class", "Weapon"}, {"itemLevel", 5}});
    // An equation that can't be loaded leaves the cost at 0 and is logged once; the item is made
    // all the same.
    EXPECT_EQ(Make({.baseName = "club"}).GetItemCost(false), 0u);
    EXPECT_EQ(world.CountLogged("-=- Item Equation load failure : itemCostEquation "), 1);
}

TEST_F(ItemEquipmentTest, WhatOneWearsHelpsToWieldTheRest) {
    world.Record("hammer", {{"Class", "Weapon"}, {"strengthRequirement", 100}});
    world.Record("glove", {{"Class", "Armor"}, {"characterWeaponStrengthReqReduction", 20}});
    world.Record("belt", {{"Class", "Armor"}, {"characterGlobalReqReduction", 5}});
    Character& hero = world.Spawn<Character>("hero");
    const ItemEquipment& hammer = Make({.baseName = "hammer"});
    EXPECT_FALSE(hammer.AreRequirementsMet(&hero));
    // With no character to ask, the hammer's requirement counts as not met, while the glove asks
    // for nothing and passes.
    EXPECT_FALSE(hammer.AreRequirementsMet(nullptr));
    EXPECT_TRUE(Make({.baseName = "glove"}).AreRequirementsMet(nullptr));

    hero.AttachItemAction(Make({.baseName = "glove"}).GetObjectId(), EquipLocations::Hands);
    world.Frame();
    EXPECT_FALSE(hammer.AreRequirementsMet(&hero)) << "80 is still too much";
    const unsigned beltId = Make({.baseName = "belt"}).GetObjectId();
    hero.AttachItemAction(beltId, EquipLocations::Waist);
    world.Frame();
    // The reductions add up to 25, so 100 falls to 75, and matching the hero's strength is enough.
    // Taken one after the other, 20 and 5 percent would leave 76, and the hammer would stay out of
    // reach.
    EXPECT_TRUE(hammer.AreRequirementsMet(&hero));
    hero.DetachItemAction(beltId);
    world.Frame();
    EXPECT_FALSE(hammer.AreRequirementsMet(&hero));
}

TEST_F(ItemEquipmentTest, ARelicBelongsToWhatItIsSetInto) {
    world.Record("claw", {{"Class", "StrongRelic"}, {"completedRelicLevel", 3}, {"levelRequirement", 12}});
    // The ring's var1 is the relic's level, and relicSeed becomes the seed in the relic's own
    // record. No record named "sharp" exists, so the bonus adds nothing to the sums below.
    ItemEquipment& ring = Make(
        {.baseName = "ring", .seed = 12345, .relicName = "claw", .relicBonus = "sharp", .relicSeed = 4, .var1 = 2});
    ItemRelic* relic = ring.GetRelic();
    ASSERT_NE(relic, nullptr);
    EXPECT_EQ(relic->GetRelicLevel(), 2u);
    EXPECT_EQ(relic->GetRecord().seed, 4u);
    EXPECT_EQ(relic->GetParentItem(), ring.GetObjectId());
    // This is 106 of the ring and 1000 of the relic. The ring itself asks for no level, so the 12
    // is the relic's.
    EXPECT_EQ(GetStat(ring, CharAttributeType::Strength), 1106);
    EXPECT_EQ(ring.GetLevelRequirement(), 12u);

    // The level changes in the relic alone, so UpdateReplicaInfo has to copy it before the ring's
    // record shows it.
    relic->SetRelicLevel(3);
    ring.UpdateReplicaInfo();
    EXPECT_EQ(ring.GetRecord().var1, 3u);
    // Removing hands the relic back still alive and clears its fields in the ring's record. A
    // second call finds nothing and returns null.
    EXPECT_EQ(ring.RemoveRelic(), relic);
    EXPECT_EQ(ring.RemoveRelic(), nullptr);
    EXPECT_EQ(ring.GetRecord().relicName + ring.GetRecord().relicBonus, "");
    EXPECT_EQ(ring.GetRecord().var1 + ring.GetRecord().relicSeed, 0u);
    EXPECT_EQ(GetStat(ring, CharAttributeType::Strength), 106);

    const unsigned relicId = relic->GetObjectId();
    ring.AddRelic(relic);
    EXPECT_EQ(ring.GetRecord().relicName, "claw");
    // The name "ring" leads to an armor, so no relic comes of it, yet the relic held before is
    // destroyed. Its id was kept for the check because the pointer is no longer valid by then.
    ring.AddRelic("ring", "", 0, 0);
    EXPECT_FALSE(ring.HasRelic()) << "no relic";
    EXPECT_EQ(ObjectManager::GetObject(relicId), nullptr) << "what was there is gone";
    ring.AddRelic("claw", "", 1, 1);
    const unsigned lastId = ring.GetRelic()->GetObjectId();
    // The ring owns the relic set into it, so destroying the ring destroys both.
    ObjectManager::DestroyObject(&ring);
    EXPECT_EQ(ObjectManager::GetObject(lastId), nullptr);
}

TEST_F(ItemEquipmentTest, AnEnchantmentKeepsItsLevelInTheItem) {
    world.Record("oil", {{"Class", "ItemEnchantment"}, {"soulbound", true}});
    ItemEquipment& ring =
        Make({.baseName = "ring", .enchantmentName = "oil", .enchantmentLevel = 3, .enchantmentSeed = 4});
    ASSERT_TRUE(ring.HasEnchantment());
    // Nothing in the ring's record says soulbound; this comes from the oil.
    EXPECT_TRUE(ring.IsSoulbound());
    ring.UpdateReplicaInfo();
    EXPECT_EQ(ring.GetRecord().enchantmentLevel, 3u);
    EXPECT_EQ(ring.GetRecord().enchantmentSeed, 4u);
    // Level and enchantment leave the record together, and the enchantment carries its 3 along to
    // the next item that it is added to.
    ItemEnchantment* oil = ring.RemoveEnchantment();
    EXPECT_EQ(ring.GetRecord().enchantmentLevel, 0u);

    ItemEquipment& other = Make({.baseName = "ring"});
    other.AddEnchantment(oil);
    EXPECT_EQ(other.GetRecord().enchantmentName, "oil");
    EXPECT_EQ(other.GetRecord().enchantmentLevel, 3u);
}

TEST_F(ItemEquipmentTest, LooksCanBeTakenFromSomethingElse) {
    for (const char* mesh : {"plain.msh", "golden.msh"}) world.Record(mesh, {});
    world.Record("plain", {{"Class", "Armor"}, {"mesh", "plain.msh"}, {"baseTexture", "plain.tex"}});
    world.Record("golden", {{"Class", "Armor"}, {"mesh", "golden.msh"}, {"baseTexture", "golden.tex"}});
    ItemEquipment& item = Make({.baseName = "plain", .transmuteName = "golden"});
    // Asks for the mesh instance on each call instead of keeping it, since removing the transmute
    // changes what is shown.
    const auto getLooks = [&item] {
        const GraphicsMeshInstance& looks = *item.GetMeshInstance();
        return looks.GetMesh()->GetFileName() + " " + looks.GetBaseTexture();
    };
    EXPECT_EQ(getLooks(), "golden.msh golden.tex");
    EXPECT_EQ(item.GetRecord().transmuteName, "golden");
    item.RemoveTransmute();
    EXPECT_EQ(getLooks(), "plain.msh plain.tex");
    EXPECT_EQ(item.GetRecord().transmuteName, "");
    EXPECT_FALSE(item.HasTransmute());
}

TEST_F(ItemEquipmentTest, PiecesOfASetAndPetBonusesCountWhileTheyAreWorn) {
    world.Record("kings", {{"setName", "tagKings"}});
    world.Record("tamer", {{"characterStrength", 5}});
    world.Record("crown", {{"Class", "Armor"}, {"itemSetName", "kings"}, {"petBonusName", "tamer"}});
    gGameEngine->EnableGameEngine();
    Character& hero = world.Spawn<Character>("hero");
    hero.SetIsControllingCharacter(true);
    // The game engine gathers pet bonuses by the wearer's id. Each call starts an empty sum, so a
    // bonus from before can't linger in the result.
    const auto getPetStrength = [&hero] {
        CharAttributeAccumulator sum;
        gGameEngine->ContributePetBonusCharAttributes(hero.GetObjectId(), {}, sum);
        return sum.GetValue(CharAttributeType::Strength);
    };
    ItemEquipment& crown = Make({.baseName = "crown", .seed = 3});
    crown.AttachItem(&hero, "Head");
    // A set is counted under the name of its record, "kings", and not under the tag in setName.
    EXPECT_EQ(hero.GetNumberOfItemsInSet("kings"), 1);
    EXPECT_GT(getPetStrength(), 0);
    EXPECT_EQ(crown.GetCharacter(), &hero);
    EXPECT_EQ(crown.GetAttachPoint(), "Head");
    // Detaching has to undo the count in the set, the pet bonus and the link to the wearer.
    crown.DetachItem(&hero);
    EXPECT_EQ(hero.GetNumberOfItemsInSet("kings"), 0);
    EXPECT_EQ(getPetStrength(), 0);
    EXPECT_EQ(crown.GetCharacter(), nullptr);
    gGameEngine->ExitPlayingMode();
}

TEST_F(ItemEquipmentTest, SkillsGrowAndComeWithIt) {
    for (const char* skill : {"strike", "answer"}) world.Record(skill, {{"Class", "Skill"}, {"skillMaxLevel", 10}});
    world.Record(
        "gauntlet",
        {{"Class", "Armor"}, {"augmentSkillName1", "strike"}, {"augmentSkillLevel1", 2}, {"itemSkillName", "answer"}});
    SkillManager& skills = world.Spawn<Character>("hero").GetSkillManager();
    unsigned masteryId = 0, parentId = 0;
    skills.CreateAndLoadSkill("strike", 3, Skill_Operation::None, masteryId, parentId);
    const auto* strike = ObjectManager::GetObject<Skill>(skills.FindSkillId("strike"));
    ASSERT_NE(strike, nullptr);
    ItemEquipment& gauntlet = Make({.baseName = "gauntlet"});
    gauntlet.AttachItem(skills.GetParent(), "R Hand");
    // The learned 3 and the gauntlet's 2 make 5. The skill "answer" was never learned: the item
    // brings it, and it is looked up as an item skill.
    EXPECT_EQ(strike->GetCurrentLevel(), 5u);
    EXPECT_NE(skills.FindItemSkillId("answer"), 0u);
    gauntlet.DetachItem(skills.GetParent());
    world.Frames(2);
    EXPECT_EQ(strike->GetCurrentLevel(), 3u);
    EXPECT_EQ(skills.FindItemSkillId("answer"), 0u);
}

// Gives each test a hero who can learn skills and wear items in either order, as some tests depend
// on which came first.
struct WornSkillsTest : ItemEquipmentTest {
    WornSkillsTest() {
        for (const char* skill : {"strike", "answer", "echo"})
            world.Record(skill, {{"Class", "Skill"}, {"skillMaxLevel", 20}});
    }
    const Skill& Learn(const char* name) {
        unsigned masteryId = 0, parentId = 0;
        skills.CreateAndLoadSkill(name, 1, Skill_Operation::None, masteryId, parentId);
        return *ObjectManager::GetObject<Skill>(skills.FindSkillId(name));
    }
    // Attaches the item directly and not through an action of the hero, so its effects are checked
    // without running a frame.
    ItemEquipment& Wear(const ItemReplicaInfo& info) {
        ItemEquipment& item = Make(info);
        item.AttachItem(&hero, "");
        return item;
    }

    // The order of these two members matters: skills refers into hero, which is spawned from the
    // record that the base fixture wrote.
    Character& hero = world.Spawn<Character>("hero");
    SkillManager& skills = hero.GetSkillManager();
};

TEST_F(WornSkillsTest, ASecondRollChangesWhatTheWearerHas) {
    world.Record("old", {{"augmentSkillName1", "strike"}, {"augmentSkillLevel1", 2}, {"itemSkillName", "answer"}});
    world.Record("new", {{"augmentSkillName1", "strike"}, {"augmentSkillLevel1", 5}, {"itemSkillName", "echo"}});
    const Skill& strike = Learn("strike");
    ItemEquipment& ring = Wear({.baseName = "ring", .prefixName = "old"});
    ring.SetItemReplicaInfo({.prefixName = "new"});
    ring.InitializeItem();
    // The former 2 must be taken back before the new 5 are given: 1 + 5 is 6, while keeping both
    // would make 8.
    EXPECT_EQ(strike.GetCurrentLevel(), 6u);
    EXPECT_EQ(skills.FindItemSkillId("answer"), 0u);
    EXPECT_NE(skills.FindItemSkillId("echo"), 0u);
    // What goes is the 5 lent by the second roll, not the 2 of the first.
    ring.DetachItem(&hero);
    EXPECT_EQ(strike.GetCurrentLevel(), 1u);
}

TEST_F(WornSkillsTest, ASkillLosesOnlyWhatItWasGiven) {
    world.Record("named", {{"augmentSkillName1", "strike"}, {"augmentSkillLevel1", 2}});
    world.Record("all", {{"augmentAllLevel", 1}});
    world.Record("crown", {{"Class", "Armor"}, {"itemSetName", "named"}});
    // These are worn before the skill is learned, so none of them has raised it, be it by name,
    // for all skills or through a set.
    ItemEquipment* early[] = {&Wear({.baseName = "ring", .prefixName = "named"}),
                              &Wear({.baseName = "ring", .prefixName = "all"}), &Wear({.baseName = "crown"})};
    const Skill& strike = Learn("strike");
    Wear({.baseName = "ring", .prefixName = "named"});
    for (ItemEquipment* item : early) {
        item->DetachItem(&hero);
        // The 3 is the learned 1 and the 2 of the ring put on afterwards. An early item gave this
        // skill nothing and must take nothing; subtracting what its record says would leave 1
        // after the first.
        EXPECT_EQ(strike.GetCurrentLevel(), 3u);
    }
}

TEST_F(WornSkillsTest, ASetTakesAwayOnlyItsOwnSkills) {
    for (const std::string skill : {"answer", "echo"}) {
        // The skill stands in the set's record, not in the piece's, and wearing one piece is
        // enough to get it.
        world.Record(skill + " set", {{"itemSkillName", skill}});
        world.Record(skill + " piece", {{"Class", "Armor"}, {"itemSetName", skill + " set"}});
    }
    Wear({.baseName = "answer piece"});
    // The second set is put on and taken off at once, and the skill of the first must survive
    // that.
    Wear({.baseName = "echo piece"}).DetachItem(&hero);
    EXPECT_NE(skills.FindItemSkillId("answer"), 0u);
    EXPECT_EQ(skills.FindItemSkillId("echo"), 0u);
}

TEST_F(WornSkillsTest, AddingWhatAnItemHoldsChangesNothing) {
    world.Record("claw", {{"Class", "ItemRelic"}, {"augmentSkillName1", "strike"}, {"augmentSkillLevel1", 2}});
    const Skill& strike = Learn("strike");
    ItemEquipment& ring = Wear({.baseName = "ring", .relicName = "claw", .transmuteName = "ring"});
    // Adding a relic replaces the one held before, so the item has to recognise its own. Otherwise
    // the relic could be destroyed or counted twice, giving 5 instead of 1 + 2.
    ring.AddRelic(ring.GetRelic());
    ring.AddTransmute(ring.GetTransmute());
    EXPECT_TRUE(ring.HasTransmute());
    EXPECT_EQ(strike.GetCurrentLevel(), 3u);
    ring.DetachItem(&hero);
    EXPECT_EQ(strike.GetCurrentLevel(), 1u);
}

TEST_F(ItemEquipmentTest, ATooltipEndsWithWhatTheItemAsksFor) {
    world.Text("MeetsRequirement", L"%s %.0f");
    world.Text("FailsRequirement", L"Needs %s %.0f");
    world.Text("tagHideTooltip", L"Hide");
    world.Text("ItemAllSkillIncrement", L"+%d to all skills");
    world.Record("crown", {{"Class", "ItemEquipment"},
                           {"strengthRequirement", 70},
                           {"intelligenceRequirement", 70},
                           {"augmentAllLevel", 2}});
    const Character& hero = world.Spawn<Character>("hero");
    ItemEquipment& crown = Make({.baseName = "crown"});
    crown.ShowHideTooltip(true);
    const auto getTexts = [&] {
        std::vector<GameTextLine> lines;
        crown.GetUIDisplayText(&hero, lines);
        std::vector<std::wstring> texts;
        for (const GameTextLine& line : lines) texts.push_back(line.text);
        texts.erase(texts.begin());  // its name
        return texts;
    };
    // The hero's strength of 75 meets 70 and takes the first format. His record gives no
    // intelligence, so that line takes the second. Lines with a single space part the groups.
    EXPECT_THAT(getTexts(),
                ElementsAre(L"+2 to all skills", L" ", L"Strength 70", L"Needs Intelligence 70", L" ", L"Hide"));
    // In the crafting display the requirements drop out together with one of the blank lines,
    // while the hint stays last.
    crown.SetCraftingDisplay(true);
    EXPECT_THAT(getTexts(), ElementsAre(L"+2 to all skills", L" ", L"Hide"));
}

TEST_F(ItemEquipmentTest, TheLogTellsWhatAnItemIsWorth) {
    Make({.baseName = "ring", .seed = 12345}).DumpCostAttributes();
    // The total of 3 matches the ring's strength, dexterity and fire. Some entries are only the
    // start of a line, which leaves out numbers that depend on the roll.
    for (const char* line : {"Name: ring", "  Seed:        12345", "   primaryAtt     (", "   count           = 1",
                             "Total Attr Count 3.000000", "^bCalculated Cost: "})
        EXPECT_TRUE(world.HasLogged(line)) << line;
    EXPECT_FALSE(world.HasLogged("blockChance"));
}

// Loot is made on the worker while the game goes on and makes the same items.
TEST(LootOnTheWorker, IsTheSame) {
    TestWorld world{{.workerThread = true}};
    world.Record("records/game/itemcostformulas.dbr", {{"armorCostEquation", "itemLevel*10 + totalAttCount"}});
    world.Record("answer", {{"Class", "Skill"}, {"skillMaxLevel", 10}});
    world.Record("claw", {{"Class", "StrongRelic"}});
    world.Record("kings", {{"setName", "tagKings"}});
    for (int i = 0; i < 20; ++i) {
        world.Record("ring" + std::to_string(i), {{"Class", "Armor"},
                                                  {"itemLevel", i},
                                                  {"characterStrength", 100},
                                                  {"offensiveFireMin", 30},
                                                  {"itemSkillName", "answer"},
                                                  {"itemSetName", "kings"}});
    }
    // The same job runs on both threads, so both use seeds 1 to 200 on the same 20 records, ten
    // times each. Rolls that disturbed each other through shared state would show as different
    // strengths.
    struct MakeItems final : IAsyncJob {
        void Run() override {
            for (unsigned i = 0; i < 200; ++i) {
                const Item* item =
                    Item::CreateItem({.baseName = "ring" + std::to_string(i % 20), .seed = i + 1, .relicName = "claw"});
                ids.push_back(item->GetObjectId());
                strengths.push_back(GetStat(*item, CharAttributeType::Strength));
            }
            // Has to come last: once the waiting loop sees it, the worker no longer writes to the
            // vectors, and the atomic makes their contents visible to the reading thread.
            isDone = true;
        }
        std::vector<unsigned> ids;
        std::vector<float> strengths;
        std::atomic<bool> isDone = false;
    };
    // The worker gets a pointer to an object on this stack, so the test must not return before
    // isDone is set.
    MakeItems onWorker, here;
    gEngine->GetAsyncWorker()->AddJob(&onWorker);
    here.Run();
    while (!onWorker.isDone) world.Frame();
    EXPECT_EQ(onWorker.strengths, here.strengths);
    for (const MakeItems* made : {&onWorker, &here}) {
        for (const unsigned id : made->ids) ObjectManager::DestroyObject(id);
    }
}

}  // namespace
}  // namespace GAME
