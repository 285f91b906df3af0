// Items leave a player: quests take them, and they are used up.
#include "game/character/CharacterBio.h"
#include "game/inventory/Inventory.h"
#include "game/items/ItemRelic.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/player/PlayStats.h"
#include "tests/inventory/cursors/CursorFixture.h"

namespace GAME {
namespace {

// Uses are asked for first and carried out in a later frame, so many of these tests change
// something in between, or ask twice before the frame runs.
class TakingAndUsingTest : public CursorFixture {
protected:
    // Items on the ground are in no bag that would take them along, so they are destroyed here.
    // Find gives null for ids of other objects, hence the check before the second look.
    ~TakingAndUsingTest() override {
        for (const unsigned id : ObjectManager::GetObjectIds()) {
            if (Find(id) && Find(id)->IsInWorld()) ObjectManager::DestroyObject(id);
        }
    }
    // Counts single items and not stacks, and includes relics that are still in pieces. The ids
    // are collected because the call wants a list, and are then dropped.
    int CountCarried(const std::string& record) const {
        std::vector<unsigned> ids;
        return player->GetItemCountInStashes(record, {}, {}, ids, /*onlyComplete=*/false, /*ignoreAffixes=*/true);
    }
};

TEST_F(TakingAndUsingTest, AStackThatIsTakenLeavesItsBagWhole) {
    RecordItem("draught", "OneShot_PotionHealth");
    const unsigned stack = Give("draught", 3);
    // With byStack the whole stack goes, here for a wanted number of -1, and the result is its
    // size. As destroy is false, the item lives on outside the bags, and the test has to destroy
    // it.
    EXPECT_EQ(player->TakeItemFromCharacter(stack, -1, /*byStack=*/true, /*byRelicLevel=*/false, /*destroy=*/false), 3);
    EXPECT_EQ(Show(kBag), ". . . / . . .");
    EXPECT_EQ(bags->GetTotalPotions("draught"), 0);
    EXPECT_EQ(Find(stack)->GetStackSize(), 3u);
    ObjectManager::DestroyObject(stack);
}

// A whole fragment counts as 3 pieces. Wanting 4 from a stack of three takes two relics, so 6
// pieces, and leaves one; wanting 20 takes the 9 there are. A single relic can be broken up
// instead: 1 piece is taken and its level falls from 3 to 2.
TEST_F(TakingAndUsingTest, PiecesAreTakenFromAStackOfRelicsAsWholeRelics) {
    struct Case {
        unsigned stack;
        int wanted, taken;
        unsigned stackLeft, levelLeft;
    };
    for (const ItemSource source : {kBag, kStash}) {
        for (const Case& c :
             {Case{3, 3, 3, 2, 3}, {3, 4, 6, 1, 3}, {3, 1, 3, 2, 3}, {3, 20, 9, 0, 0}, {1, 1, 1, 1, 2}}) {
            const unsigned id = Put(source, "fragment", 0, 0, c.stack);
            ObjectManager::GetObject<ItemRelic>(id)->MakeComplete();
            const bool byStack = false, byRelicLevel = true, destroy = true;
            EXPECT_EQ(source == kBag ? player->TakeItemFromCharacter(id, c.wanted, byStack, byRelicLevel, destroy)
                                     : player->TakeItemFromPrivateStash(id, c.wanted, byStack, byRelicLevel, destroy),
                      c.taken);
            const auto* left = ObjectManager::GetObject<ItemRelic>(id);
            EXPECT_EQ(left ? left->GetStackSize() : 0, c.stackLeft) << c.wanted;
            EXPECT_EQ(left ? left->GetRelicLevel() : 0, c.levelLeft) << c.wanted;
            // The next case puts its relics into the same cell, so what is left of this one has to
            // go.
            EmptySacks();
        }
    }
}

TEST_F(TakingAndUsingTest, WhatHasGoneOntoAStackOrToTheGroundCountsNoLonger) {
    const unsigned stack = Give("herb", 2), joined = Give("herb", 3);
    EXPECT_EQ(CountCarried("herb"), 5);
    // The 3 herbs are now part of the stack of 5, though their old id is still at hand. Adding or
    // taking by that id must do nothing, or they would count twice.
    EXPECT_FALSE(bags->AddItem(joined, true));
    EXPECT_EQ(player->TakeItemFromCharacter(joined, -1, /*byStack=*/true, /*byRelicLevel=*/false, /*destroy=*/true), 0);

    // Dropping the same stack twice in one frame must put 5 herbs on the ground, not 10. The herb
    // given next starts a stack of its own instead of joining the one that is leaving.
    for (int i = 0; i < 2; ++i) controller->SendDropItemRandom(stack);
    EXPECT_FALSE(player->HasItem("herb"));
    Give("herb");
    world.Frame();
    EXPECT_EQ(CountOnGround("herb"), 5);
    EXPECT_EQ(CountCarried("herb"), 1);
}

TEST_F(TakingAndUsingTest, ADeadPlayerUsesNothingAndLosesNothing) {
    RecordItem("draught", "OneShot_PotionHealth", {{"useDelayTime", 5}});
    RecordItem("dye", "OneShot_Dye");
    RecordItem("bag", "OneShot_Sack");
    RecordItem("coins", "OneShot_Gold");
    Give("draught");
    const unsigned dye = Give("dye");
    // The loss is far above the hero's 1000 life. Some frames pass until dying has become death,
    // which the assertion makes sure of.
    player->SubtractLife(5000, {PlayStatsDamageType::kCombatAttribute}, false, false);
    world.Frames(5);
    ASSERT_FALSE(player->IsAlive());

    EXPECT_FALSE(bags->UsePotionOfType("draught"));
    // A refused potion must not start the waiting time either.
    EXPECT_EQ(bags->GetCurrentCooldown("draught"), 0);
    bags->UseItem(dye, kBag);
    for (const char* gift : {"bag", "coins"})
        player->GiveItemToCharacter(Item::CreateItem({.baseName = gift, .var1 = 7}), /*quiet=*/true);
    // Capturing starts before the wait, so that a pick-up during those frames would be seen.
    const auto& pickUps = world.Capture<GameEvent_ItemAdd>();
    world.Frames(45);  // gold is taken in passing after 750 ms
    // Asked again, because a player who had come back to life during the wait would make the
    // checks below worthless.
    ASSERT_FALSE(player->IsAlive());
    // The two letters are the draught and the dye, each still in its cell.
    EXPECT_EQ(Show(kBag), "d . . / d . .");
    EXPECT_EQ(bags->GetNumberOfSacks(), 1u);
    EXPECT_EQ(CountOnGround("bag") + CountOnGround("coins"), 2);
    EXPECT_TRUE(pickUps.empty());
}

// Three kinds of use are under way when the player starts to die. The tonic must stay in the bag,
// while coins and reward, which have no place there, end up on the ground. One sum covers money,
// skill points and attribute points, as none may have been granted.
TEST_F(TakingAndUsingTest, WhoDiesBeforeAUseHasBegunLosesNothing) {
    RecordItem("coins", "OneShot_Gold");
    RecordItem("reward", "OneShot_InstantReward", {{"bonusSkillPoints", 1}});
    RecordItem("tonic", "OneShot_Potion", {{"bonusAttributePoints", 1}});
    bags->UseItem(Give("tonic"), kBag);
    for (const char* gift : {"coins", "reward"})
        player->GiveItemToCharacter(Item::CreateItem({.baseName = gift, .var1 = 7}), /*quiet=*/true);
    player->SetLifeState(LifeState::Dying);  // as a blow does in an update; the uses wait for the next frame
    world.Frames(2);
    EXPECT_EQ(player->GetCurrentMoney() + player->GetSkillPoints() + player->GetModifierPoints(), 0u);
    EXPECT_EQ(Show(kBag), "t . . / . . .");
    EXPECT_EQ(CountOnGround("coins"), 1);
    EXPECT_EQ(CountOnGround("reward"), 1);
}

TEST_F(TakingAndUsingTest, AStackThatIsUsedTwiceInAFrameIsGone) {
    RecordItem("dye", "OneShot_Dye");
    const unsigned dyes = Give("dye", 2);
    // Both uses are asked for before the frame runs. Each takes one dye, so the stack of 2 is used
    // up and its object is gone.
    for (int i = 0; i < 2; ++i) bags->UseItem(dyes, kBag);
    world.Frame();
    EXPECT_EQ(Find(dyes), nullptr);
    EXPECT_EQ(Show(kBag), ". . . / . . .");
}

TEST_F(TakingAndUsingTest, ASecondUseThatWouldDoNothingTakesNothing) {
    // Records a kind twice: first as it is, under a name ending in "stack", then with a limit of
    // one. The order counts, because the limit is added to the same list of entries.
    const auto recordTwo = [this](const std::string& name, const char* kind, std::vector<LoadTable::Entry> entries) {
        RecordItem(name + " stack", kind, entries);
        entries.emplace_back("maxStackSize", 1);
        RecordItem(name, kind, entries);
    };
    recordTwo("note", "ItemNote", {{"noteBitmap", "small.tex"}});
    recordTwo("formula", "ItemArtifactFormula",
              {{"artifactFormulaBitmapName", "small.tex"}, {"artifactName", "cap"}, {"reagentBaseQuantity", 1}});
    RecordItem("mandate", "ItemFactionBooster",
               {{"boostedFaction", "outlaws"}, {"boostedMultiplier", 2}, {"maxStackSize", 1}});
    for (const std::string record : {"note", "note stack", "formula", "formula stack", "mandate"}) {
        const bool isStack = record.ends_with("stack");
        // For a stack both uses go to one id, otherwise to two separate items. Either way the
        // first use does the work, and the second finds nothing left to gain and must leave its
        // item alone.
        const unsigned first = Give(record, isStack ? 2 : 1), second = isStack ? first : Give(record);
        for (const unsigned itemId : {first, second}) bags->UseItem(itemId, kBag);
        world.Frames(2);
        EXPECT_EQ(CountCarried(record), 1) << record;
        EXPECT_TRUE(bags->ContainsItem(second)) << record;
        EmptySacks();
    }
    gGameEngine->ExitPlayingMode();
}

TEST_F(TakingAndUsingTest, WhatIsUsedOnTwoItemsInAFrameGoesIntoTheFirst) {
    RecordItem("oil", "ItemEnchantment", {{"head", true}});
    world.Record("crown.msh", {});
    RecordItem("crown", "ArmorProtective_Head", {{"mesh", "crown.msh"}});
    RecordItem("gilding", "ItemTransmuter", {{"transmuteDbr", "crown"}, {"fullBitmap", "small.tex"}});
    // Asks for all three kinds of addition, so that one loop serves relic, oil and gilding. The id
    // must be that of a piece of equipment.
    const auto holdsSomething = [](unsigned itemId) {
        const auto& cap = *ObjectManager::GetObject<ItemEquipment>(itemId);
        return cap.HasRelic() || cap.HasEnchantment() || cap.HasTransmute();
    };
    for (const char* record : {"relic", "oil", "gilding"}) {
        const unsigned itemId = Give(record), first = Give("cap"), second = Give("cap");
        // Both targets are named before the frame runs, yet there is one item to give. The first
        // request gets it, and the second must not add anything to its cap.
        for (const unsigned target : {first, second}) controller->UseItemOn(itemId, target, kBag);
        world.Frame();
        EXPECT_TRUE(holdsSomething(first)) << record;
        EXPECT_FALSE(holdsSomething(second)) << record;
        EmptySacks();
    }

    const unsigned piece = Give("fragment"), target = Give("fragment");
    // The piece may raise the target by its own level once: 1 and 1 make 2, where counting the
    // second request as well would give 3.
    for (int i = 0; i < 2; ++i) controller->UseItemOn(piece, target, kBag);
    world.Frame();
    EXPECT_EQ(ObjectManager::GetObject<ItemRelic>(target)->GetRelicLevel(), 2u);
}

}  // namespace
}  // namespace GAME
