/*
 * Checks how a player's bags take, stack, use, move and save items. A test makes items with Give
 * or Make, acts on the bags and then looks at stack sizes or at the list from GetPlaces, which
 * turns a sack into records, sizes and cells that can be compared at once. Uses are not carried
 * out but noted in hands, as pairs of an item and whether it was the last one. Saves are written
 * to memory and read into the bags of another player, so that the first one's bags stay as the
 * measure.
 */
#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "game/character/CharacterBio.h"
#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/items/consumables/OneShot.h"
#include "tests/inventory/InventoryFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;

class PlayerInventoryCtrlTest : public InventoryFixture {
protected:
    // Draught and elixir share a class and with it a waiting time, while the scroll has its own.
    // The delay is given in seconds but counted in milliseconds: 2 here is a cooldown of 2000
    // later.
    PlayerInventoryCtrlTest() {
        const auto potion = [this](const char* name, const char* kind, float life, float seconds) {
            world.Record(
                name, {{"Class", kind}, {"bitmap", "small.tex"}, {"bonusLifePoints", life}, {"useDelayTime", seconds}});
        };
        potion("draught", "OneShot_PotionHealth", 100, 2);
        potion("elixir", "OneShot_PotionHealth", 300, 4);
        potion("scroll", "OneShot_Scroll", 0, 1);
    }

    // Planks come in full stacks of 5, so that none can join another and each needs room. The loop
    // ends with the first plank refused, which stays outside the bag.
    void Fill(int sack) {
        while (bags->AddItemToSack(Make("plank", 5).GetObjectId(), sack, false)) {
        }
    }
    // An item that no longer exists counts as 0, so tests can ask about one that may have gone
    // into another stack.
    static unsigned GetStack(unsigned itemId) {
        const Item* item = ObjectManager::GetObject<Item>(itemId);
        return item ? item->GetStackSize() : 0;
    }
    // Record, stack size and cell.
    using Place = std::tuple<std::string, unsigned, float, float>;
    // Rectangles are in pixels, and dividing by 32 gives cells: x 32, y 0 becomes cell 1, 0. Each
    // id in the sack must still belong to a living object, as its name is read without a check.
    static std::vector<Place> GetPlaces(const PlayerInventoryCtrl& of, int sack) {
        std::vector<Place> places;
        for (const auto& [itemId, rect] : of.GetInventoryInSack(sack))
            places.emplace_back(ObjectManager::GetObject(itemId)->GetObjectName(), GetStack(itemId), rect.x / 32,
                                rect.y / 32);
        return places;
    }
    // Before version 4 an item had no stack size.
    static void WriteItem(CheckedWriter& writer, const char* record, unsigned version) {
        // The present format is left to the item's own writer. The old one is spelled out as the
        // record's name followed by twelve zeros, which serve for numbers and empty texts alike.
        if (version >= 4) return ItemReplicaInfo{.baseName = record}.WriteProperties(writer);
        constexpr int kNumFurtherFields = 12;  // an empty text is written as the number 0
        writer.WriteString(record);
        for (int i = 0; i < kNumFurtherFields; ++i) writer.WriteUInt32(0);
    }
    // A second player, into whose bags things are read.
    PlayerInventoryCtrl& MakeOther() {
        // Another player is spawned at each call, so two copies read in one test do not share
        // bags.
        Player& other = SpawnPlayer();
        return other.GetControllerAs<ControllerPlayer>()->GetInventoryCtrl();
    }
};

// The stacks hold 5. Of the second 4 herbs, 2 fill up the first stack and 2 take a cell of their
// own; the single third herb then makes that 3.
TEST_F(PlayerInventoryCtrlTest, NewThingsGoOntoStacksBeforeTheyTakeRoom) {
    const unsigned first = Give("herb", 3).GetObjectId();
    const unsigned second = Give("herb", 4).GetObjectId();
    const unsigned third = Give("herb", 1).GetObjectId();
    EXPECT_EQ(GetStack(first), 5u);
    EXPECT_EQ(GetStack(second), 3u) << "what was too much for the first stack, and the third";
    // The herb that was used up is looked for after two frames, which leaves time for its object
    // to be destroyed.
    world.Frames(2);
    EXPECT_FALSE(ObjectManager::GetObject(third));
    EXPECT_EQ(CountCarried(), 2u);
    // Adding an item to the bags it lies in succeeds, but must not pour the stack onto itself.
    EXPECT_TRUE(bags->AddItem(first, true)) << "it is there already";
    EXPECT_EQ(GetStack(first), 5u);
}

// The player starts with one sack, so five bags are used to reach six. The selection stays at 1
// instead of following the newest sack, and a seventh bag is destroyed without effect.
TEST_F(PlayerInventoryCtrlTest, ABagFoundMakesRoomUntilThereAreSix) {
    for (unsigned number = 2; number <= 6; ++number) {
        Give("bag");
        EXPECT_EQ(bags->GetNumberOfSacks(), number);
    }
    EXPECT_EQ(bags->GetSelectedSackNumber(), 1u);
    EXPECT_EQ(hands->used.size(), 5u);
    const unsigned superfluous = Give("bag").GetObjectId();
    world.Frames(2);
    EXPECT_EQ(bags->GetNumberOfSacks(), 6u);
    EXPECT_FALSE(ObjectManager::GetObject(superfluous));
}

// The first bag has room for two planks, the others for one.
TEST_F(PlayerInventoryCtrlTest, AFullFirstBagSendsThingsToTheSelectedOneAndThenToOthers) {
    // Sacks are numbered from 0, so there are now 0, 1 and 2, with 2 selected. Two planks fill
    // sack 0, the third goes to sack 2 and the fourth to sack 1. Sack 1 alone is marked, because
    // the player is not looking at it.
    Give("bag");
    Give("bag");
    bags->SetSelectedSackNumber(2);
    for (int i = 0; i < 2; ++i) Give("plank", 5);
    const unsigned selected = Give("plank", 5).GetObjectId(), other = Give("plank", 5).GetObjectId();
    EXPECT_TRUE(bags->GetSack(2)->ContainsItem(selected));
    EXPECT_FALSE(bags->IsItemAddedWhileNotTheCurrentlySelectedInventoryTab(2));
    EXPECT_TRUE(bags->GetSack(1)->ContainsItem(other));
    EXPECT_TRUE(bags->IsItemAddedWhileNotTheCurrentlySelectedInventoryTab(1));
    // With four full stacks in place a fifth has nowhere to go, and the question about space has
    // to agree with the attempt to add.
    const Item& none = Make("plank", 5);
    EXPECT_FALSE(bags->IsSpaceAvailable(&none));
    EXPECT_FALSE(bags->AddItem(none.GetObjectId(), true));
}

TEST_F(PlayerInventoryCtrlTest, APieceOfARelicHasNoRoomOnAStackOfWholeOnes) {
    world.Record("claw", {{"Class", "ItemRelic"},
                          {"relicBitmap", "small.tex"},
                          {"shardBitmap", "small.tex"},
                          {"completedRelicLevel", 2}});
    // Level 2 equals completedRelicLevel, so this relic is whole; the one made without var1 is a
    // mere piece.
    Item& whole = *Item::CreateItem({.baseName = "claw", .var1 = 2});
    EXPECT_TRUE(bags->AddItem(whole.GetObjectId(), true));
    // Planks and then a full stack of herbs use up the free cells. After that, room can come from
    // joining a stack alone, which is open to a whole relic but not to a piece.
    Fill(0);
    Give("herb", 5);
    Item& piece = *Item::CreateItem({.baseName = "claw"});
    EXPECT_FALSE(bags->AddItem(piece.GetObjectId(), true));
    EXPECT_FALSE(bags->IsSpaceAvailable(&piece));
    EXPECT_TRUE(bags->IsSpaceAvailable(&whole));
    for (const Item* relic : {&whole, &piece}) ObjectManager::DestroyObject(relic->GetObjectId());
}

// The result tells whether the item has left the bag: false while 2 of the 3 herbs remain, true
// when the rest goes at once.
TEST_F(PlayerInventoryCtrlTest, TakesOneOrAllOfAStack) {
    const unsigned herbs = Give("herb", 3).GetObjectId();
    EXPECT_FALSE(bags->RemoveItem(herbs, false));
    EXPECT_EQ(GetStack(herbs), 2u);
    EXPECT_TRUE(bags->RemoveItem(herbs, true));
    EXPECT_THAT(bags->GetInventoryInSack(0), IsEmpty());
}

// An elixir would bring the four lives to 1150, 800, 500 and 1250. It is chosen for the first two,
// which lie between 800 and 1200; otherwise the draught is taken, even at 200, where neither
// potion gets that far.
TEST_F(PlayerInventoryCtrlTest, DrinksWhatFitsBest) {
    struct Case {
        float life;
        const char* expected;
    };
    const unsigned draught = Give("draught", 2).GetObjectId(), elixir = Give("elixir", 2).GetObjectId();
    for (const auto& [life, expected] : {Case{850, "elixir"}, {500, "elixir"}, {200, "draught"}, {950, "draught"}}) {
        hands->used.clear();
        // A hundred seconds outlast both delays. Without this the second case would be refused,
        // since the potions wait for each other.
        bags->Update(100000);
        player->GetBio().SetCurrentLife(life);
        EXPECT_TRUE(bags->UsePotionOfType(SLOT_TYPE::HealthPotion, 0.8f, 1.2f)) << life;
        const unsigned potion = expected == std::string("elixir") ? elixir : draught;
        EXPECT_THAT(hands->used, ElementsAre(Pair(potion, false))) << life;
    }
}

// The draught sets 2000 ms for its kind. After 1999 the elixir must still wait, though it was not
// the one drunk, and one more millisecond frees it. The scroll can be used in between.
TEST_F(PlayerInventoryCtrlTest, PotionsOfAKindWaitForEachOther) {
    Give("draught");
    Give("elixir");
    EXPECT_FALSE(bags->UsePotionOfType("draught")) << "nothing is missing";
    // Life has to be lowered first, as a healing potion is refused to somebody in full health.
    player->GetBio().SetCurrentLife(100);
    EXPECT_TRUE(bags->UsePotionOfType("draught"));
    EXPECT_TRUE(hands->used.back().second) << "it was the last one";
    EXPECT_EQ(bags->GetCurrentCooldown(SLOT_TYPE::HealthPotion), 2000);
    bags->Update(1999);
    EXPECT_FALSE(bags->UsePotionOfType("elixir"));
    Give("scroll");
    EXPECT_TRUE(bags->UsePotionOfType("scroll")) << "another kind";
    bags->Update(1);
    EXPECT_TRUE(bags->UsePotionOfType("elixir"));
}

// The count falls to 0, but the type remains known, so a potion that has run out can still be told
// from a thing that never was one, such as a herb.
TEST_F(PlayerInventoryCtrlTest, KnowsAPotionWhoseLastOneIsGone) {
    Item& draught = Give("draught", 4);
    EXPECT_EQ(bags->GetTotalPotions("draught"), 4);
    bags->RemoveItem(draught.GetObjectId(), true);
    EXPECT_EQ(bags->GetTotalPotions("draught"), 0);
    EXPECT_EQ(bags->GetPotionType("draught"), SLOT_TYPE::HealthPotion);
    EXPECT_EQ(bags->GetPotionType("herb"), SLOT_TYPE::Unknown);
    EXPECT_FALSE(bags->UsePotionOfType("draught"));
}

TEST_F(PlayerInventoryCtrlTest, IsReadBackAsItWasSaved) {
    Give("bag");
    Give("herb", 3);
    Give("draught", 2);
    // The position is in pixels, so the leaf lies at cell 1, 0 of the second sack.
    bags->AddItem(Vec2{32, 0}, Make("leaf").GetObjectId(), 1, true);
    // Focus and mark are set on purpose, so that a save that dropped them would show in the copy.
    bags->SetFocusSackNumber(1);
    bags->SetItemAddedWhileNotTheCurrentlySelectedInventoryTab(true, 1);
    const auto expectSame = [this](const PlayerInventoryCtrl& copy) {
        EXPECT_EQ(GetPlaces(copy, 0), GetPlaces(*bags, 0));
        EXPECT_EQ(copy.GetNumberOfSacks(), 2u);
        EXPECT_EQ(copy.GetFocusSackNumber(), 1u);
        EXPECT_TRUE(copy.IsItemAddedWhileNotTheCurrentlySelectedInventoryTab(1));
        EXPECT_THAT(GetPlaces(copy, 1), ElementsAre(Place("leaf", 1, 1, 0)));
        EXPECT_EQ(copy.GetTotalPotions("draught"), 2);
    };

    CheckedWriter writer;
    bags->WriteProperties(writer);
    CheckedReader reader;
    ASSERT_TRUE(reader.OpenMemory(writer.GetData().data(), writer.GetData().size()));
    PlayerInventoryCtrl& copy = MakeOther();
    copy.ReadProperties(reader, 4);
    EXPECT_FALSE(reader.HasFailed());
    expectSame(copy);

    // The same method writes and reads: a stream without text collects properties, one made from
    // text gives them back.
    PropertyStream out;
    bags->StreamProperties(&out);
    PropertyStream in(out.GetText());
    PlayerInventoryCtrl& other = MakeOther();
    other.StreamProperties(&in);
    expectSame(other);
}

// Damaged or foreign files neither lose items nor take long.
TEST_F(PlayerInventoryCtrlTest, ReadsOldAndStrangeSaves) {
    struct Record {
        const char* name;
        int x, y;
    };
    // Writes a save by hand, with positions in cells, and returns what lands in the first sack.
    // Just one block of items follows, whatever numSacks claims. A position of -1 wraps around as
    // an unsigned number and stands for no place.
    const auto read = [this](unsigned version, unsigned numSacks, std::initializer_list<Record> records) {
        CheckedWriter writer;
        for (const unsigned value : {numSacks, 0u, 9u}) writer.WriteUInt32(value);
        writer.BeginBlock(0);
        writer.WriteBool(false);
        writer.WriteUInt32(static_cast<uint32_t>(records.size()));
        for (const Record& record : records) {
            WriteItem(writer, record.name, version);
            writer.WriteUInt32(static_cast<uint32_t>(record.x));
            writer.WriteUInt32(static_cast<uint32_t>(record.y));
        }
        writer.EndBlock();
        CheckedReader reader;
        reader.OpenMemory(writer.GetData().data(), writer.GetData().size());
        PlayerInventoryCtrl& copy = MakeOther();
        copy.ReadProperties(reader, version);
        return GetPlaces(copy, 0);
    };
    // The herb keeps its cell. Column 500 is outside the bag and -1 is no place, so both leaves
    // look for room; the first gets 0, 0 and the second joins it.
    EXPECT_THAT(read(4, 1, {{"herb", 1, 0}, {"leaf", 500, 0}, {"leaf", -1, -1}}),
                UnorderedElementsAre(Place("herb", 1, 1, 0), Place("leaf", 2, 0, 0)))
        << "what lies nowhere finds a place";
    EXPECT_THAT(read(3, 1, {{"herb", 1, 0}, {"herb", -1, -1}, {"leaf", -1, -1}}),
                UnorderedElementsAre(Place("herb", 2, 1, 0), Place("leaf", 1, 0, 0)))
        << "only a herb joins a stack of herbs";
    // Four billion still fits the 32-bit field, so the number reaches the reader as it is. It must
    // give up on it instead of making or searching that many sacks.
    EXPECT_THAT(read(4, 4000000000, {{"herb", 0, 0}}), IsEmpty());
}

// Each move has to take the item out of the sack it came from. The total of 2 at the end shows
// that the potions were not counted twice on the way.
TEST_F(PlayerInventoryCtrlTest, AnItemLiesInOneBagAtMost) {
    Give("bag");
    const unsigned draught = Give("draught", 2).GetObjectId();
    EXPECT_TRUE(bags->AddItemToSack(draught, 1, false));
    EXPECT_THAT(GetPlaces(*bags, 0), IsEmpty());
    EXPECT_TRUE(bags->AddItem(Vec2{32, 32}, draught, 0, true));
    EXPECT_THAT(GetPlaces(*bags, 0), ElementsAre(Place("draught", 2, 1, 1)));
    EXPECT_THAT(GetPlaces(*bags, 1), IsEmpty());
    EXPECT_EQ(bags->GetTotalPotions("draught"), 2);
}

TEST_F(PlayerInventoryCtrlTest, WhatHasNoPlaceIsSavedWithoutOne) {
    const auto saveAndLoad = [this](const PlayerInventoryCtrl& from) -> PlayerInventoryCtrl& {
        CheckedWriter writer;
        from.WriteProperties(writer);
        CheckedReader reader;
        reader.OpenMemory(writer.GetData().data(), writer.GetData().size());
        PlayerInventoryCtrl& copy = MakeOther();
        copy.ReadProperties(reader, 4);
        return copy;
    };
    Give("plank", 5);
    // Without a search for a position the plank belongs to the sack but has no cell. Reading the
    // save gives it the free one at 0, 1.
    bags->GetSack(0)->AddItem(&Make("plank", 5), /*findPosition=*/false, true);
    EXPECT_THAT(GetPlaces(saveAndLoad(*bags), 0), ElementsAre(Place("plank", 5, 0, 0), Place("plank", 5, 0, 1)));

    // This stack has 4 instead of 5, so that it can be recognized later. The bag has room for two
    // planks, so after loading the third is held without a cell.
    bags->GetSack(0)->AddItem(&Make("plank", 4), /*findPosition=*/false, true);
    PlayerInventoryCtrl& full = saveAndLoad(*bags);
    EXPECT_THAT(GetPlaces(full, 0), testing::SizeIs(2)) << "the third stack waits to be dropped";
    // Emptying the cells leaves the waiting stack. That it turns up at 0, 0 after another round
    // shows that saving includes what has no place.
    full.GetSack(0)->TakeAllItems(hands);
    EXPECT_THAT(GetPlaces(saveAndLoad(full), 0), ElementsAre(Place("plank", 4, 0, 0)));
}

}  // namespace
}  // namespace GAME
