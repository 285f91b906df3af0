/*
 * Plays items that are used up or cast a skill through a simulated world, and checks what they do
 * to the hero, the bags, the notices and the tooltips. A case writes its records first, because
 * items are built from them by name, then makes, gives or drops items, runs frames so that pickups
 * and casts take effect, and reads the results. The main player is the measure for automatic
 * pickup, notices, lessons and gold; other players appear as a contrast. The record field var1 has
 * two meanings here: an amount in gold, and the id of the dropper in a potion.
 */
#include "engine/effects/EffectEntity.h"
#include "engine/world/World.h"
#include "game/items/consumables/OneShot.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/FixedItemContainer.h"
#include "tests/items/HeroFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// The four records written here are shared by the cases, which add or replace records for their
// own needs before they make an item from them.
struct OneShotTest : HeroFixture {
    OneShotTest() {
        Record("draught", "OneShot_PotionHealth",
               {{"bonusLifePoints", 200}, {"useDelayTime", 1.5f}, {"useSound", "chime"}});
        Record("tonic", "OneShot_PotionMana", {{"bonusManaPoints", 30}});
        Record("coins", "OneShot_Gold", {{"bonusGoldPoints", 5}});
        Record("bread", "OneShot_Food", {{"bonusLifePoints", 40}});
    }

    void Wound(float life) {
        // Life is taken away as a negative bonus. It is booked as Unknown, apart from the Potion
        // type whose gain a case reads back, and the frame afterwards lets the loss settle before
        // an item is used.
        hero->TakeBonus({.bonusLifePoints = -life}, true, PlayStatsLifeType::Unknown);
        world.Frame();
    }
    float GetStatistic(const char* name) const {
        // Starts at -1 so that an expected count of 0 has to come from the statistics and can't be
        // the initial value.
        float value = -1;
        hero->GetPlayStats().ResolveEquationVariable(name, value);
        return value;
    }
};

TEST_F(OneShotTest, APotionIsTakenInPassingAndHeals) {
    // The reference is taken before anything drops and read much later, so it shows the notices
    // that arrive in between.
    const std::vector<GameEvent_FloatingText>& notices = world.Capture<GameEvent_FloatingText>();
    Wound(500);
    auto& draught = Drop<OneShot>({.baseName = "draught", .stackSize = 2}, 3);
    // Fourteen frames of 50 ms and one of 49 make 749 ms, when the item still can't be taken in
    // passing. One more millisecond makes 750, and it can. A change to the frame lengths here has
    // to keep that sum.
    world.Frames(14, 50);
    world.Frame(49);
    EXPECT_FALSE(draught.CanAutoPickup());
    world.Frame(1);
    EXPECT_TRUE(draught.CanAutoPickup());
    // Nobody asks for the pickup: these frames alone have to move the whole stack of two from the
    // ground into the bags.
    world.Frames(6);
    ASSERT_EQ(CountCarried("draught"), 2);
    EXPECT_THAT(GetLyingItems(), IsEmpty());
    ASSERT_EQ(notices.size(), 1u);
    EXPECT_EQ(notices[0].text, L"tagHUD_PotionHealth");
    EXPECT_EQ(notices[0].styleName, "red");
    EXPECT_EQ(notices[0].objectId, hero->GetObjectId());
    EXPECT_EQ(notices[0].kind, 28);

    Use(draught);
    // The record gives the delay in seconds and the bags count in milliseconds, so 1.5 becomes
    // 1500. The margin allows for time that passes during the use.
    EXPECT_NEAR(GetBags().GetCurrentCooldown("draught"), 1500, 50);
    // This use falls within the delay of the first and has to be refused without cost. So one of
    // two draughts is left, the sound is heard once, and life is 1000 - 500 + 200 = 700 instead of
    // 900.
    Use(draught);
    EXPECT_EQ(CountCarried("draught"), 1) << "the second has to wait";
    EXPECT_NEAR(hero->GetCurrentLife(), 700, 1);
    EXPECT_NEAR(hero->GetPlayStats().GetLifeGained(PlayStatsLifeType::Potion), 200, 1);
    EXPECT_EQ(GetStatistic("healthPotionsUsed"), 1);
    EXPECT_EQ(GetStatistic("manaPotionsUsed"), 0);
    EXPECT_TRUE(gGameEngine->GetTutorialProgress().potionUsed);
    EXPECT_EQ(CountHeard("chime"), 1);
}

TEST_F(OneShotTest, OnlyTheMainPlayerGetsNoticesAndLessons) {
    const std::vector<GameEvent_FloatingText>& notices = world.Capture<GameEvent_FloatingText>();
    Player& other = SpawnPlayer();
    Item& tonic = Make({.baseName = "tonic"});
    // The other player both picks up and uses the potion, so each of the two ways to a notice or a
    // lesson is tried before the list is checked.
    tonic.OnPickup(&other);
    tonic.Use(&other);
    EXPECT_THAT(notices, IsEmpty());
    EXPECT_FALSE(gGameEngine->GetTutorialProgress().potionUsed);

    // The same item now goes to the main player. Exactly one notice proves that this pickup gives
    // one and that the earlier pickup and use gave none.
    tonic.OnPickup(hero);
    ASSERT_EQ(notices.size(), 1u);
    EXPECT_EQ(notices[0].text, L"tagHUD_PotionEnergy");
    EXPECT_EQ(notices[0].styleName, "blue");
}

TEST_F(OneShotTest, WhatThePlayerDropsStaysOnTheGround) {
    GetController().SendDropItemRandom(Give({.baseName = "draught"}).GetObjectId());
    // For a potion var1 names the player who dropped it. This one names somebody else, so the hero
    // may take it, while the draught that the hero dropped himself has to stay.
    Drop({.baseName = "tonic", .var1 = SpawnPlayer().GetObjectId()}, 1);
    world.Frames(100);
    ASSERT_EQ(GetLyingItems().size(), 1u);
    // The distance is below 4, the pickup radius of a draught, so it isn't distance that keeps the
    // potion on the ground.
    EXPECT_LT(World::GetDistance(GetLyingItems()[0]->GetCoords(), hero->GetCoords()), 4);
    EXPECT_EQ(CountCarried("draught"), 0);
    EXPECT_EQ(CountCarried("tonic"), 1) << "another player dropped it";
}

TEST_F(OneShotTest, EachKindIsTakenFromItsOwnDistance) {
    Record("scroll", "OneShot_Scroll");
    Record("brew", "OneShot_Potion");
    Record("stone", "QuestItem", {{"maxStackSize", 1}});
    // Each row holds the expected radius with room in the bags and with full bags. Potions lose
    // theirs when there is no room, whereas coins and bread keep it, as they are spent on pickup
    // and need no cell. A radius of 0 means that the kind is never taken in passing.
    const struct {
        const char* record;
        float radius, withFullBags;
    } kinds[] = {{"draught", 4, 0}, {"tonic", 4, 0},  {"coins", 4, 4},
                 {"bread", 1, 1},   {"scroll", 0, 0}, {"brew", 0, 0}};
    std::vector<const OneShot*> items;
    // Ten units away is beyond the largest radius of 4, so the items stay on the ground while the
    // checks run.
    for (const auto& kind : kinds) items.push_back(&Drop<OneShot>({.baseName = kind.record}, 10));
    // Lets the wait after a drop run out, so that below CanAutoPickup depends on the radius alone.
    world.Frames(40);
    for (size_t i = 0; i < items.size(); ++i) {
        EXPECT_EQ(items[i]->GetAutoPickupRadius(), kinds[i].radius) << kinds[i].record;
        EXPECT_EQ(items[i]->CanAutoPickup(), kinds[i].radius > 0) << kinds[i].record;
    }

    // A stone has a stack size of 1, so the six can't share a place, and together they leave no
    // room in the bags.
    for (int cell = 0; cell < 6; ++cell) Give({.baseName = "stone"});
    for (size_t i = 0; i < items.size(); ++i)
        EXPECT_EQ(items[i]->GetAutoPickupRadius(), kinds[i].withFullBags) << kinds[i].record;
    // Coins that are reserved for player 777 have no radius for the hero, and coins reserved for
    // the hero have the usual 4. The bags are still full here, which doesn't matter to gold.
    EXPECT_EQ(Make<OneShot>({.baseName = "coins", .visiblePlayerId = 777}).GetAutoPickupRadius(), 0);
    EXPECT_EQ(Make<OneShot>({.baseName = "coins", .visiblePlayerId = hero->GetObjectId()}).GetAutoPickupRadius(), 4);

    // The items outlive the hero, and without a main player to measure from they must answer 0 and
    // false instead of reaching for one.
    ObjectManager::DestroyObject(hero);
    for (const OneShot* item : items) {
        EXPECT_EQ(item->GetAutoPickupRadius(), 0);
        EXPECT_FALSE(item->CanAutoPickup());
    }
}

TEST_F(OneShotTest, TheGoldOfAChestPaysExactlyItsPiles) {
    // The amount of 1001 doesn't divide by the three piles, as 3 * 333 = 999, so a pile that is
    // rounded by itself would lose or add gold and show in the total.
    world.Record("hoard", {{"goldAmountEquation", "1001"},
                           {"goldValueMax", 5000},
                           {"goldSplitMin", 3},
                           {"goldSplitMax", 3},
                           {"goldSplitSizeMin", 100},
                           {"goldActors", "coins"}});
    // A loot table without entries, so that whatever the chest drops comes from its gold
    // generator.
    world.Record("no items", {});
    world.Record("chest", {{"Class", "FixedItemContainer"},
                           {"lootTable", "no items"},
                           {"goldGenerator", "hoard"},
                           {"goldGeneratorChance", 100}});
    auto& chest = world.Spawn<FixedItemContainer>("chest", TestWorld::kMiddle + Vec3{1, 0, 0});
    world.Frame();
    chest.RequestToUse(hero->GetObjectId());
    // Long enough for the chest to open, the piles to fall one after the other and the hero to
    // collect them in passing. The checks then expect nothing on the ground and no coins in the
    // bags, only money.
    world.Frames(250);
    EXPECT_EQ(hero->GetCurrentMoney(), 1001u);
    EXPECT_THAT(GetLyingItems(), IsEmpty());
    EXPECT_EQ(CountCarried("coins"), 0);
}

TEST_F(OneShotTest, GoldKeepsItsAmountExactly) {
    // 16,777,217 is 2^24 + 1, the first whole number that a float can't hold, so an amount that
    // passes through a float comes back changed. 4,000,000,001 fits the unsigned record but not
    // the signed bonus, which stops at 2,000,000,000.
    const struct {
        unsigned amount;
        int bonus;
    } piles[] = {{0, 0}, {250, 250}, {16'777'217, 16'777'217}, {4'000'000'001, 2'000'000'000}};
    for (const auto& [amount, bonus] : piles) {
        auto& coins = Make<OneShot_Gold>({.baseName = "coins", .var1 = amount});
        // A drop notes the dropper in var1 for other kinds. Gold keeps its amount there, so the
        // drop must leave the field alone.
        coins.OnDropped(hero);
        EXPECT_EQ(coins.GetRecord().var1, amount);
        EXPECT_EQ(coins.GetBonus().bonusGoldPoints, bonus);
    }

    auto& coins = Make<OneShot_Gold>({.baseName = "coins"});
    // The record's field is unsigned, so a negative value has to become 0 before it is stored, or
    // it would wrap to a huge amount.
    coins.SetGoldValue(-3);
    EXPECT_EQ(coins.GetRecord().var1, 0u);
    // The fraction is cut off and not rounded: 12.9 is stored as 12, which the tooltip then shows
    // before the name.
    coins.SetGoldValue(12.9f);
    world.Text("tagMoneyFormat", L"%d %s ");
    EXPECT_THAT(GetTooltip(coins), ElementsAre("9 12 coins"));

    // The amount is chosen to equal the hero's own id. If var1 were read as the dropper, the coins
    // would stay on the ground like the hero's own draught; read as an amount, they pay exactly
    // that number.
    Drop({.baseName = "coins", .var1 = hero->GetObjectId()}, 1);
    world.Frames(50);
    EXPECT_EQ(hero->GetCurrentMoney(), hero->GetObjectId()) << "an amount is nobody's id";
}

TEST_F(OneShotTest, GoldPaysOnlyOnTheMachineOfItsUser) {
    Player& other = SpawnPlayer();
    Make({.baseName = "coins", .var1 = 9}).Use(&other);
    world.Frames(2);
    // Both purses are added up, because the gold must go neither to the user, who isn't the main
    // player, nor to the hero by mistake.
    EXPECT_EQ(other.GetCurrentMoney() + hero->GetCurrentMoney(), 0u);
}

TEST_F(OneShotTest, FoodBagsAndRewardsAreUsedOnceAsThePlayerGetsThem) {
    Record("bag", "OneShot_Sack", {{"bonusAttributePoints", 1}});
    Record("reward", "OneShot_InstantReward", {{"bonusSkillPoints", 2}});
    Wound(500);
    // The points are noted beforehand, so the checks measure what the items add and don't depend
    // on what a hero starts with.
    const unsigned skillPoints = hero->GetSkillPoints(), attributePoints = hero->GetModifierPoints();
    // The items are only given and never used by hand. The frames that follow have to consume
    // them, and the empty inventory at the end shows that none is left to be used again.
    for (const char* record : {"bread", "bag", "reward"}) Give({.baseName = record});
    world.Frames(10);
    EXPECT_NEAR(hero->GetCurrentLife(), 540, 1);
    EXPECT_EQ(GetBags().GetNumberOfSacks(), 2u);
    EXPECT_EQ(hero->GetModifierPoints(), attributePoints + 1);
    EXPECT_EQ(hero->GetSkillPoints(), skillPoints + 2);
    EXPECT_THAT(hero->GetInventory().GetInventoryItems(), IsEmpty());
    // The tooltip of a stack of three is the bare name: no count, no bonus and no directions.
    EXPECT_THAT(GetTooltip(Make({.baseName = "bread", .stackSize = 3})), ElementsAre("8 bread"));
}

TEST_F(OneShotTest, ADyeGivesTheTextureOfThePlayersGender) {
    // Woad has a texture for men alone, while henna has one for each gender.
    Record("woad", "OneShot_Dye", {{"maleTexture", "blue.tex"}});
    Record("henna", "OneShot_Dye", {{"maleTexture", "brown.tex"}, {"femaleTexture", "red.tex"}});
    Item& woad = Give({.baseName = "woad"});
    EXPECT_THAT(GetTooltip(woad), ElementsAre("9 woad", "", "33 tagDyeDirections"));
    Use(woad);
    EXPECT_EQ(hero->GetPlayerTexture(), "blue.tex");
    EXPECT_EQ(CountCarried("woad"), 0);

    world.Record("heroine", {{"Class", "Player"}, {"characterGenderProfile", "Female"}});
    Player& heroine = SpawnPlayer("heroine");
    // The order matters. Henna turns the heroine red, then woad has no texture for her and must
    // leave the red in place; with woad first, the case wouldn't notice a texture that gets
    // cleared.
    for (const char* dye : {"henna", "woad"}) Make({.baseName = dye}).Use(&heroine);
    EXPECT_EQ(heroine.GetPlayerTexture(), "red.tex");
}

TEST_F(OneShotTest, AScrollCastsASkillThatItsUserHas) {
    world.Record("mend", {{"Class", "Skill_GiveBonus"}, {"skillMaxLevel", 1}, {"skillLifePercent", 10}});
    // The life bonus is there to be ignored. Would the scroll grant it, life would be 800 after
    // the first use and not 500.
    Record("scroll", "OneShot_Scroll", {{"skillName", "mend"}, {"bonusLifePoints", 300}, {"useSound", "chime"}});
    Wound(500);
    Item& scrolls = Give({.baseName = "scroll", .stackSize = 2});
    // The cast fails since the hero lacks the skill, yet the sound plays and one scroll is spent:
    // two uses empty the stack of two at the end.
    Use(scrolls);
    EXPECT_EQ(CountHeard("chime"), 1);
    EXPECT_NEAR(hero->GetCurrentLife(), 500, 1) << "it lacks the skill, and a scroll gives no bonus";
    EXPECT_TRUE(world.HasLogged("an item can't cast \"mend\""));

    unsigned masteryId = 0, parentId = 0;
    // Now the hero has the skill, so the second scroll works. Ten percent of 1000 life takes him
    // from 500 to 600 once the frames have run.
    hero->GetSkillManager().CreateAndLoadSkill("mend", 1, Skill_Operation::None, masteryId, parentId);
    Use(scrolls);
    world.Frames(5);
    EXPECT_NEAR(hero->GetCurrentLife(), 600, 1);
    EXPECT_EQ(CountCarried("scroll"), 0);
    EXPECT_TRUE(gGameEngine->GetTutorialProgress().scrollUsed);
    EXPECT_FALSE(gGameEngine->GetTutorialProgress().potionUsed);
}

TEST_F(OneShotTest, AHornCastsItsSkillAsOftenAsItsUserLikes) {
    world.Record("mend", {{"Class", "Skill_GiveBonus"}, {"skillMaxLevel", 1}, {"skillLifePercent", 10}});
    Record("horn", "ItemUsableSkill", {{"skillName", "mend"}, {"useSound", "chime"}, {"infiniteUse", true}});
    unsigned masteryId = 0, parentId = 0;
    hero->GetSkillManager().CreateAndLoadSkill("mend", 1, Skill_Operation::None, masteryId, parentId);
    Wound(500);
    const Item& horn = Give({.baseName = "horn"});
    // Each use adds 100 life, so 600 and then 700 are expected. The frames between the uses let
    // the first cast finish before the next begins.
    for (int use = 1; use <= 2; ++use) {
        Use(horn);
        EXPECT_EQ(CountHeard("chime"), use);
        world.Frames(5);
        EXPECT_NEAR(hero->GetCurrentLife(), 500 + 100 * use, 1);
    }
    EXPECT_EQ(CountCarried("horn"), 1);
}

// A bolt without a projectile strikes at once.
TEST_F(OneShotTest, AScrollOfWarStrikesAFoeAndNeverItsReader) {
    // The equations are constants, so the statistics of the two fighters have no part in whether a
    // strike hits.
    world.Record("rules", {{"probabilityToHitEquation", "100"}, {"normalPTHEquation", "1"}, {"pthThreshold1", 1000}});
    world.Record("guard", {{"Class", "Player"},
                           {"levelFileName", "levels"},
                           {"characterLife", 1000},
                           {"characterMana", 1000},
                           {"combatManagerRecord", "rules"},
                           {"myFaction", "player"},
                           {"factionBeasts", -100}});
    world.Record(
        "beast",
        {{"Class", "Monster"}, {"characterLife", 1000}, {"combatManagerRecord", "rules"}, {"myFaction", "beasts"}});
    world.Record("weak", {{"Class", "SkillBuff_Debuf"}, {"skillMaxLevel", 1}, {"characterLife", -100}});
    Play(SpawnPlayer("guard"));
    // The names serve as both the class and the name of the record, so one loop covers a spell, a
    // weapon attack and a debuff.
    for (const char* skill : {"Skill_AttackSpell", "Skill_AttackWeapon", "Skill_AttackBuff"}) {
        world.Record(skill, {{"Class", skill},
                             {"skillMaxLevel", 1},
                             {"buffSkillName", "weak"},
                             {"skillActiveDuration", 1},
                             {"distanceProfile", "Maximum"},
                             {"offensiveFireMin", 50}});
        Record(std::string("scroll of ") + skill, "OneShot_Scroll", {{"skillName", skill}});
        unsigned masteryId = 0, parentId = 0;
        hero->GetSkillManager().CreateAndLoadSkill(skill, 1, Skill_Operation::None, masteryId, parentId);
        // Packs life and the number of buffs into one number, so that one comparison notices
        // damage as well as a debuff. 1000 stands for full life without buffs; 950 life with one
        // buff would give 10950.
        const auto getState = [](const Character& character) {
            return character.GetCurrentLife() +
                   static_cast<float>(character.GetSkillManager().GetBuffSkill().size()) * 10000;
        };
        // The round without a foe comes first: with nobody else to aim at, the scroll must not
        // fall back on its reader.
        for (const bool hasFoe : {false, true}) {
            const Vec3 beside = hero->GetCoords().GetRegionPosition() + Vec3{0, 0, 1};
            auto* beast = hasFoe ? &world.Spawn<Character>("beast", beside) : nullptr;
            if (beast) beast->GetSkillManager().SetAsControllingManager();
            world.Frames(2);
            Use(Give({.baseName = std::string("scroll of ") + skill}));
            world.Frames(10);
            EXPECT_EQ(getState(*hero), 1000) << skill;
            if (beast) EXPECT_NE(getState(*beast), 1000) << skill;
            // In the round without a foe this is called with null. In the other it removes the
            // beast, so that the next skill meets a fresh one at full life.
            ObjectManager::DestroyObject(beast);
        }
    }
}

TEST_F(OneShotTest, AHornWaitsForItsSkill) {
    world.Record("mend", {{"Class", "Skill_GiveBonus"},
                          {"skillMaxLevel", 1},
                          {"skillLifePercent", 10},
                          {"skillCooldownTime", 1},
                          {"skillManaCost", 40}});
    Record("horn", "ItemUsableSkill", {{"skillName", "mend"}, {"infiniteUse", true}});
    unsigned masteryId = 0, parentId = 0;
    hero->GetSkillManager().CreateAndLoadSkill("mend", 1, Skill_Operation::None, masteryId, parentId);
    // Leaves 100 of 1000 life, so that the three rounds have room to heal and full life can't hide
    // a cast.
    Wound(900);
    const Item& horn = Give({.baseName = "horn"});
    // A round lasts 25 * 40 = 1000 ms, the cooldown of the skill, and tries the horn in every
    // frame, but at most one try may cast. Life goes from 100 to 200 and 300; the third round
    // lacks the mana and leaves it there.
    for (const float life : {200, 300, 300}) {  // there is mana for two
        for (int i = 0; i < 25; ++i) {
            GetBags().UseItem(horn.GetObjectId(), ItemSource::Inventory);
            world.Frame(40);
        }
        EXPECT_NEAR(hero->GetCurrentLife(), life, 1);
    }
}

TEST_F(OneShotTest, TheDirectionsOfAScrollFollowItsRequirements) {
    const std::pair<const char*, const char*> kinds[] = {{"OneShot_Scroll", "33 tagScrollDirections"},
                                                         {"ItemUsableSkill", "33 tagItemUseDirections"}};
    for (const auto& [kind, directions] : kinds) {
        Record(kind, kind, {{"levelRequirement", 1}});
        const std::string name = std::string("14 ") + kind;
        Item& item = Make({.baseName = kind});
        // With a reader who meets the level, the directions of the kind are shown.
        EXPECT_THAT(GetTooltip(item, hero), ElementsAre(name, "", "19 MeetsRequirement", directions));
        // Without a reader the requirement counts as failed, and an error line takes the place of
        // the directions.
        EXPECT_THAT(GetTooltip(item), ElementsAre(name, "", "19 FailsRequirement", "33 tagComponentError"));
        // On the ground the directions are left out, although the requirement is met.
        EXPECT_THAT(GetTooltip(Drop({.baseName = kind}, 10), hero), ElementsAre(name, "", "19 MeetsRequirement"));
    }
}

TEST_F(OneShotTest, APotionTellsEachPartOfItsBonus) {
    // The formats differ in the values they take: percent, points and slow percent for life,
    // percent and points for mana. The tooltip has to pick the one that fits the parts of the
    // bonus, or its numbers would land in the wrong places.
    world.Text("tagBonusLifePercentAbsPercent", L"%.0f%% + %.0f, then %.0f%%");
    world.Text("tagBonusLifePercentPercent", L"%.0f%%, then %.0f%%");
    world.Text("tagBonusLifePercentAbs", L"%.0f%% + %.0f");
    world.Text("tagBonusLifePercent", L"%.0f%%");
    world.Text("tagBonusLifeAbs", L"%.0f life");
    world.Text("tagBonusManaPercentAbs", L"%.0f%% + %.0f mana");
    world.Text("tagBonusManaPercent", L"%.0f%% mana");
    world.Text("tagBonusManaAbs", L"%.0f mana");
    world.Text("tagBonusAttribPoint", L"%d attribute");
    world.Text("tagBonusSkillPoint", L"%d skill");
    world.Text("tagBonusExperience", L"%d experience");
    world.Text("tagBonusMoney", L"%d money");
    const LoadTable::Entry percent{"bonusLifePercent", 25}, points{"bonusLifePoints", 80},
        slow{"bonusLifePercentSlow", 10}, manaPercent{"bonusManaPercent", 35}, mana{"bonusManaPoints", 9};
    // The slow percentage is told only behind an immediate one: alone it gives no line, and beside
    // mere points it is left out. The last row lists its entries in another order than its lines,
    // which shows that the order of the tooltip is fixed.
    const struct {
        Entries bonus;
        Lines lines;
    } potions[] = {
        {{}, {}},
        {{slow}, {}},
        {{percent, points, slow}, {"", "18 25% + 80, then 10%"}},
        {{percent, slow, manaPercent}, {"", "18 25%, then 10%", "18 35% mana"}},
        {{percent, points, manaPercent, mana}, {"", "18 25% + 80", "18 35% + 9 mana"}},
        {{percent, mana}, {"", "18 25%", "18 9 mana"}},
        {{points,
          slow,
          {"bonusAttributePoints", 1},
          {"bonusSkillPoints", -2},
          {"bonusExperiencePoints", 3},
          {"bonusGoldPoints", 4}},
         {"", "18 1 attribute", "18 -2 skill", "18 80 life", "18 3 experience", "18 4 money"}},
    };
    for (const auto& potion : potions) {
        Record("brew", "OneShot_Potion", potion.bonus);
        Lines expected{"8 brew"};
        expected.insert(expected.end(), potion.lines.begin(), potion.lines.end());
        // This comparison comes before the directions are appended, because a potion on the ground
        // tells its name and bonus but not how to use it.
        EXPECT_EQ(GetTooltip(Drop({.baseName = "brew"}, 10)), expected);
        expected.insert(expected.end(), {"", "33 tagPotionDirections", "33 tagCombineStacks"});
        EXPECT_EQ(GetTooltip(Make({.baseName = "brew"})), expected);
    }
    // A potion that can't be picked up in multiples loses the hint about combining stacks and
    // keeps its directions.
    Record("brew", "OneShot_Potion", {{"cannotPickUpMultiple", true}});
    EXPECT_THAT(GetTooltip(Make({.baseName = "brew"})), ElementsAre("8 brew", "", "33 tagPotionDirections"));
}

TEST_F(OneShotTest, ADelayIsNeverNegativeAndNeverWraps) {
    // Half a millisecond is cut to 0, and a negative delay becomes 0 as well. 1e12 seconds would
    // be 1e15 ms, far beyond an int, so the result stops at 2^30 - 1.
    const std::pair<float, int> delays[] = {{1.5f, 1500}, {0.0005f, 0}, {-2, 0}, {1e12f, (1 << 30) - 1}};
    for (const auto& [seconds, ms] : delays) {
        Record("brew", "OneShot_Potion", {{"useDelayTime", seconds}});
        EXPECT_EQ(Make<OneShot>({.baseName = "brew"}).GetUseDelayTime(), ms) << seconds;
    }
}

TEST_F(OneShotTest, ItGlowsOnTheGroundAndLeavesAPuffThatEnds) {
    for (const char* effect : {"glow", "puff"}) world.Record(effect, {{"Class", "EffectEntity"}});
    Record("woad", "OneShot_Dye", {{"loopingEffect", "glow"}, {"pickupEffect", "puff"}});
    // Looks around the spot where the item is dropped, not around the hero, since the puff stays
    // behind when the item has gone to the bags.
    const auto getLooseEffects = [this] {
        std::vector<EffectEntity*> effects;
        GetEntitiesInSphere(effects, &world.GetRegion(), {TestWorld::kMiddle + Vec3{10, 0, 0}, 3});
        return effects;
    };
    Item& woad = Drop({.baseName = "woad"}, 10);
    world.Frames(150);
    // Read before the removal, so that the item can be put back at the very same place.
    const WorldCoords place = woad.GetCoords();
    // Leaving and entering the world again must not attach a second glow to the one that the item
    // has.
    gEngine->GetWorld()->RemoveEntity(&woad);
    gEngine->GetWorld()->AddEntity(&woad, place, true);
    world.Frame();
    ASSERT_EQ(woad.GetNumAttachedEntities(), 1u) << "although it entered the world twice";
    EXPECT_TRUE(DynamicCast<EffectEntity>(woad.GetAttachedEntity(0))->IsEmitting());

    GetController().PickupItem(woad.GetObjectId());
    world.Frames(2);
    ASSERT_EQ(getLooseEffects().size(), 1u);
    EXPECT_EQ(getLooseEffects()[0]->GetObjectName(), "puff");
    // Nobody removes the puff: it has to end by itself within these frames, or each pickup would
    // leave an effect in the world.
    world.Frames(110);
    EXPECT_THAT(getLooseEffects(), IsEmpty());
}

}  // namespace
}  // namespace GAME
