/*
 * Checks items that are used on other items: relics that grow piece by piece, enchantments,
 * transmuters that carry looks, and usable items that may be endless. A source is used on a
 * target, which takes over pieces, bonuses or looks, and the source shrinks or is used up. The
 * result and `consumed` tell whether the source is used up, not whether the use had an effect: a
 * relic may hand over some pieces and still give false. In a relic's replica info, var1 is its
 * number of pieces.
 */
#include <gmock/gmock.h>

#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "game/character/Character.h"
#include "game/foundation/GameText.h"
#include "game/inventory/Inventory.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/ItemTransmuter.h"
#include "game/items/consumables/ItemUsableSkill.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/TestWorld.h"
#include "tests/items/MakeItem.h"

namespace GAME {
namespace {

struct SocketedItemTest : testing::Test {
    // These records name no stack size of their own, so the game's limit of 20 lets them stack.
    SocketedItemTest() : world({.gameEngine = {{"itemMaxStackSize", 20}}}) {
        world.Record("hero", {{"Class", "Character"}, {"characterLife", 10}});
        world.Record("ring", {{"Class", "ArmorJewelry_Ring"}});
        world.Record("amulet", {{"Class", "ArmorJewelry_Amulet"}});
        // Complete with five pieces. The price list has only four entries, and skill and strength
        // bonuses are there for the tests with a wearer.
        world.Record("claw", {{"Class", "ItemRelic"},
                              {"completedRelicLevel", 5},
                              {"ring", true},
                              {"itemCost", {10, 20, 40, 80}},
                              {"characterStrength", {1, 2, 3, 4, 5}},
                              {"augmentSkillName1", "strike"},
                              {"augmentSkillLevel1", 2}});
        world.Record("oil", {{"Class", "ItemEnchantment"}, {"ring", true}});
    }

    template <class T = ItemRelic>
    T& Make(const ItemReplicaInfo& info) {
        return MakeItem<T>(world, info);
    }

    TestWorld world;
    // Shared by the calls of one test and not reset between them, so a later check also shows
    // whether the last call wrote to it.
    bool consumed = false;
};

TEST_F(SocketedItemTest, PiecesOfARelicAddUpUntilItIsComplete) {
    ItemRelic& target = Make({.baseName = "claw", .var1 = 3});
    ItemRelic& large = Make({.baseName = "claw", .var1 = 4});
    EXPECT_EQ(target.GetItemCost(false), 40u);
    // The target has 3 of 5 pieces and takes 2 of the 4 offered. The source keeps the other 2, so
    // it is not used up and the call gives false.
    EXPECT_FALSE(large.UseRelicOn(&target, false, consumed, nullptr, 0));
    EXPECT_FALSE(consumed);
    EXPECT_EQ(target.GetRelicLevel(), 5u);
    EXPECT_EQ(target.GetItemCost(false), 80u) << "the last price stands for all further pieces";
    EXPECT_EQ(large.GetRelicLevel(), 2u);
    EXPECT_FALSE(large.UseRelicOn(&target, false, consumed, nullptr, 0)) << "it is complete";
    EXPECT_EQ(large.GetRelicLevel(), 2u);

    // Without var1 a relic counts as one piece. It raises the other from 2 to 3 and is left with
    // none.
    ItemRelic& piece = Make({.baseName = "claw"});
    EXPECT_TRUE(piece.UseRelicOn(&large, false, consumed, nullptr, 0));
    EXPECT_TRUE(consumed);
    EXPECT_EQ(large.GetRelicLevel(), 3u);
    EXPECT_EQ(piece.GetItemCost(false), 80u) << "without any piece, too";
}

TEST_F(SocketedItemTest, ACompleteRelicGivesBackThePiecesThatItReplaces) {
    Character& hero = world.Spawn<Character>("hero");
    ItemEquipment& ring = Make<ItemEquipment>({.baseName = "ring", .relicName = "claw", .relicSeed = 7, .var1 = 2});
    ItemRelic& stack = Make({.baseName = "claw", .seed = 9, .var1 = 5, .stackSize = 3});
    // The ring's 2 pieces give way to one complete relic from the stack. They come back as an item
    // of their own, under the id that the caller passes in, and go to the hero's inventory. Two
    // relics stay in the stack, hence false.
    EXPECT_FALSE(stack.UseRelicOn(&ring, false, consumed, &hero, 77777));
    EXPECT_FALSE(consumed);
    EXPECT_TRUE(ring.GetRelic()->IsComplete());
    // The ring takes the seed of the new relic, as its bonuses now come from that one.
    EXPECT_EQ(ring.GetRecord().relicSeed, 9u);
    EXPECT_EQ(stack.GetStackSize(), 2u);
    const auto* rest = ObjectManager::GetObject<ItemRelic>(77777);
    ASSERT_NE(rest, nullptr);
    EXPECT_EQ(rest->GetRelicLevel(), 2u);
    EXPECT_EQ(rest->GetStackSize(), 1u);
    EXPECT_TRUE(hero.GetInventory().IsItemInInventory(77777));
}

TEST_F(SocketedItemTest, PiecesThatCannotComeBackStayWhereTheyAre) {
    Character& hero = world.Spawn<Character>("hero");
    ItemEquipment& ring = Make<ItemEquipment>({.baseName = "ring", .relicName = "claw", .relicSeed = 7, .var1 = 2});
    ItemRelic& stack = Make({.baseName = "claw", .seed = 9, .var1 = 5, .stackSize = 3});
    // There is no character here to receive the old pieces. In both calls nothing may change:
    // neither the ring's relic nor the size of the stack.
    stack.UseRelicOn(&ring, false, consumed, nullptr, 0);
    stack.UseRelicOn(&ring, false, consumed, &hero, hero.GetObjectId());  // the id is in use
    EXPECT_EQ(ring.GetRelic()->GetRelicLevel(), 2u);
    EXPECT_EQ(ring.GetRelic()->GetRecord().seed, 7u);
    EXPECT_EQ(stack.GetStackSize(), 3u);
}

TEST_F(SocketedItemTest, AStackOfUnfinishedRelicsShrinksWithEveryUse) {
    ItemEquipment& ring = Make<ItemEquipment>({.baseName = "ring"});
    ItemRelic& stack = Make({.baseName = "claw", .var1 = 2, .stackSize = 4});
    for (int i = 0; i < 2; ++i) stack.UseRelicOn(&ring, false, consumed, nullptr, 0);
    // A use takes one relic of 2 pieces off the stack. The ring goes from 0 to 2 to 4, and the
    // loose relic from 1 to 3. The relics left in the stack still have 2 pieces, so the count of
    // pieces belongs to the single relic.
    stack.UseRelicOn(&Make({.baseName = "claw"}), false, consumed, nullptr, 0);
    EXPECT_EQ(ring.GetRecord().var1, 4u);
    EXPECT_EQ(stack.GetStackSize(), 1u);
    EXPECT_EQ(stack.GetRelicLevel(), 2u);
}

// What was never added may not be taken away, or other items' bonuses go with it.
TEST_F(SocketedItemTest, ARelicCompletedOnItsWearerRaisesSkillsOnce) {
    world.Record("strike", {{"Class", "Skill"}, {"skillMaxLevel", 20}});
    world.Record("gloves",
                 {{"Class", "ArmorProtective_Hands"}, {"augmentSkillName1", "strike"}, {"augmentSkillLevel1", 3}});
    Character& hero = world.Spawn<Character>("hero");
    unsigned masteryId = 0, parentId = 0;
    hero.GetSkillManager().CreateAndLoadSkill("strike", 1, Skill_Operation::None, masteryId, parentId);
    const auto* strike = ObjectManager::GetObject<Skill>(hero.GetSkillManager().FindSkillId("strike"));
    ASSERT_NE(strike, nullptr);
    // The gloves raise the skill from 1 to 4 and stand for the bonuses of other items, which must
    // outlast the ring.
    Make<ItemEquipment>({.baseName = "gloves"}).AttachItem(&hero, "Hands");
    ItemEquipment& ring = Make<ItemEquipment>({.baseName = "ring", .relicName = "claw", .var1 = 4});
    ring.AttachItem(&hero, "");
    // With 4 of 5 pieces the relic does not raise the skill yet.
    EXPECT_EQ(strike->GetCurrentLevel(), 4u);
    // The fifth piece completes the relic while the ring is worn, so its 2 levels are added on the
    // spot: 4 becomes 6. Taking the ring off removes just those 2.
    Make({.baseName = "claw"}).UseRelicOn(&ring, false, consumed, &hero, 0);
    EXPECT_EQ(strike->GetCurrentLevel(), 6u);
    ring.DetachItem(&hero);
    EXPECT_EQ(strike->GetCurrentLevel(), 4u);
}

TEST_F(SocketedItemTest, ItsRecordSaysWhereItFits) {
    // One-handed and two-handed weapons have flags of their own, so "sword" does not cover
    // Sword2h, nor "axe2h" the plain axe.
    world.Record("hilt", {{"Class", "ItemCharm"}, {"sword", true}, {"axe2h", true}});
    const ItemRelic& hilt = Make({.baseName = "hilt"});
    const std::pair<const char*, bool> cases[] = {{"WeaponMelee_Sword", true},
                                                  {"WeaponMelee_Sword2h", false},
                                                  {"WeaponMelee_Axe", false},
                                                  {"WeaponMelee_Axe2h", true},
                                                  {"ArmorMisc_Clothing", false}};
    for (const auto& [kind, fits] : cases) {
        world.Record(kind, {{"Class", kind}});
        bool intoEmptySlot = false;
        EXPECT_EQ(hilt.CanRelicBeUsedOn(&world.Make<ItemEquipment>(kind), true, false, intoEmptySlot), fits) << kind;
        // None of these items has a relic yet. The slot is reported as empty even where the relic
        // does not fit.
        EXPECT_TRUE(intoEmptySlot);
    }
}

TEST_F(SocketedItemTest, OneEnchantmentOfAStackReplacesThatOfTheItem) {
    ItemEquipment& ring = Make<ItemEquipment>({.baseName = "ring", .enchantmentName = "oil", .enchantmentLevel = 1});
    const unsigned oldId = ring.GetEnchantment()->GetObjectId();
    ItemEnchantment& stack = Make<ItemEnchantment>({.baseName = "oil", .stackSize = 2});
    // The oil is for rings only; a refused use costs nothing.
    EXPECT_FALSE(stack.UseOn(&world.Make<ItemEquipment>("amulet"), false, consumed));
    EXPECT_EQ(stack.GetStackSize(), 2u);

    // One enchantment is split off the stack for the ring, and the object that was there before is
    // destroyed.
    stack.UseOn(&ring, false, consumed);
    EXPECT_FALSE(consumed);
    EXPECT_EQ(stack.GetStackSize(), 1u);
    EXPECT_EQ(ObjectManager::GetObject(oldId), nullptr);
    EXPECT_EQ(ring.GetEnchantment()->GetStackSize(), 1u);
    stack.UseOn(&ring, false, consumed);
    EXPECT_TRUE(consumed) << "the last one moves into the ring itself";
    // Being consumed does not mean that the object is gone: the ring now holds it, and the former
    // holder has to let go of it without destroying it.
    EXPECT_EQ(ring.GetEnchantment(), &stack);
}

TEST_F(SocketedItemTest, ATransmuterCarriesLooksFromOneItemToAnother) {
    for (const char* mesh : {"plain.msh", "golden.msh"}) world.Record(mesh, {});
    world.Record("sword", {{"Class", "WeaponMelee_Sword"}, {"mesh", "golden.msh"}});
    world.Record("mace", {{"Class", "WeaponMelee_Mace"}, {"mesh", "plain.msh"}});
    world.Record("great sword", {{"Class", "WeaponMelee_Sword2h"}, {"mesh", "plain.msh"}});
    world.Record("mirror", {{"Class", "ItemTransmuter"}});
    ItemTransmuter& empty = Make<ItemTransmuter>({.baseName = "mirror"});
    // The first use takes the looks of the sword. It gives false because the transmuter is now
    // filled and not used up.
    EXPECT_FALSE(empty.UseOn(&world.Make<ItemEquipment>("sword"), false, consumed));
    EXPECT_FALSE(consumed);

    ItemReplicaInfo saved;
    empty.GetItemReplicaInfo(saved);
    ItemTransmuter& mirror = Make<ItemTransmuter>(saved);
    ASSERT_TRUE(mirror.IsComplete()) << "it keeps the looks in saves";
    // The looks of a one-handed sword do not go onto a two-handed one, though its mesh differs.
    // The mace is one-handed like the sword and takes them.
    EXPECT_FALSE(mirror.UseOn(&world.Make<ItemEquipment>("great sword"), false, consumed));
    EXPECT_FALSE(mirror.UseOn(&world.Make<ItemEquipment>("sword"), false, consumed)) << "it looks like that already";
    EXPECT_FALSE(consumed);
    ItemEquipment& mace = world.Make<ItemEquipment>("mace");
    EXPECT_TRUE(mirror.UseOn(&mace, false, consumed));
    EXPECT_TRUE(consumed);
    EXPECT_EQ(mace.GetMeshInstance()->GetMesh()->GetFileName(), "golden.msh");
    ObjectManager::DestroyObject(&mirror);
    // The mace keeps the looks for itself and does not need the transmuter any longer.
    EXPECT_TRUE(mace.HasTransmute());
}

TEST_F(SocketedItemTest, AnEndlessItemIsNeverUsedUp) {
    for (const bool isInfinite : {false, true}) {
        const std::string record = isInfinite ? "horn" : "scroll";
        world.Record(record, {{"Class", "ItemUsableSkill"}, {"infiniteUse", isInfinite}});
        auto& item = world.Make<ItemUsableSkill>(record);
        EXPECT_TRUE(item.AllowUse(consumed));
        // The scroll leaves `consumed` true, so the horn's turn shows that AllowUse also writes
        // false.
        EXPECT_EQ(consumed, !isInfinite);
        // Taking one away empties the scroll's stack but does nothing to the endless horn.
        item.DecrementStack(1);
        EXPECT_EQ(item.GetStackSize(), isInfinite ? 1u : 0u);
    }
}

TEST_F(SocketedItemTest, ATooltipTellsHowManyPiecesThereAre) {
    world.Text("tagComponentNumber", L"%s %d of %d");
    world.Text("tagComponentNumberRare", L"%s %s %d of %d");
    world.Text("SimpleStringFormat", L"%s");
    world.Text("SimpleStringsFormat", L"%s %s");
    world.Text("tagComponentIncomplete", L"Part");
    world.Text("tagComponentComplete", L"Whole");
    world.Record("rare claw", {{"Class", "ItemRelic"}, {"completedRelicLevel", 2}, {"itemClassification", "Rare"}});
    const struct {
        const char* record;
        unsigned pieces;
        const wchar_t* text;
    } cases[] = {{"claw", 2, L"Part 2 of 5"},
                 {"claw", 5, L"Whole"},
                 {"rare claw", 1, L"tagRare Part 1 of 2"},
                 {"rare claw", 2, L"tagRare Whole"}};
    for (const auto& c : cases) {
        std::vector<GameTextLine> lines;
        // The line about pieces comes second, right after the name.
        Make({.baseName = c.record, .var1 = c.pieces}).GetUIDisplayText(nullptr, lines);
        ASSERT_GE(lines.size(), 2u);
        EXPECT_EQ(lines[1].text, c.text);
    }
}

}  // namespace
}  // namespace GAME
