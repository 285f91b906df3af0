/*
 * Checks how a single sack lays out items in a grid of 3 by 2 cells of 32 pixels each. Items come
 * from the fixture and are put straight into a sack of the test's own, not into the player's bags.
 * The tests compare pixel rectangles or cells after adding, sorting and merging. A place of {-1,
 * -1} means that the item was refused.
 */
#include "game/inventory/InventorySack.h"
#include "game/items/ItemRelic.h"
#include "tests/inventory/InventoryFixture.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class InventorySackTest : public InventoryFixture {
protected:
    // 96 by 64 pixels make 3 columns and 2 rows. The flag chooses the direction of filling: false
    // goes along the rows, true down the columns.
    InventorySackTest() { sack.SetDims(96, 64, false); }

    Vec2 Put(const char* record) { return sack.AddItemAndReturnPoint(&Make(record)); }
    // Name and cell of each item, by id.
    std::vector<std::string> GetLayout() const {
        // Each entry is the name, then column and row: an item at {32, 32} reads "leaf 11". Going
        // by id, the entries keep their order when a sort moves the items.
        std::vector<std::string> layout;
        for (const auto& [itemId, rect] : sack.GetInventory())
            layout.push_back(ObjectManager::GetObject(itemId)->GetObjectName() + " " +
                             std::to_string(static_cast<int>(rect.x) / 32) +
                             std::to_string(static_cast<int>(rect.y) / 32));
        return layout;
    }

    InventorySack sack;
};

TEST_F(InventorySackTest, FillsAlongItsRowsOrDownItsColumns) {
    EXPECT_EQ(Put("candle"), (Vec2{0, 0}));
    EXPECT_EQ(Put("plank"), (Vec2{32, 0}));
    EXPECT_EQ(Put("herb"), (Vec2{32, 32}));
    // The candle needs two cells, one above the other. The candle, plank and herb before it took
    // five of the six.
    EXPECT_EQ(Put("candle"), (Vec2{-1, -1})) << "one cell is left";

    sack.RemoveAllItems();
    sack.SetDims(96, 64, true);
    EXPECT_EQ(Put("herb"), (Vec2{0, 0}));
    EXPECT_EQ(Put("herb"), (Vec2{0, 32}));
    EXPECT_EQ(Put("plank"), (Vec2{32, 0}));
}

TEST_F(InventorySackTest, TakesNothingWithoutAPictureAndSaysSo) {
    world.Record("ghost", {{"Class", "OneShot"}});
    EXPECT_EQ(Put("ghost"), (Vec2{-1, -1}));
    EXPECT_EQ(world.CountLogged("ghost: without a picture"), 1);

    world.Record("gold", {{"Class", "OneShot_Gold"}});
    // Gold is refused like the ghost, but without a message in the log.
    EXPECT_EQ(Put("gold"), (Vec2{-1, -1}));
    EXPECT_FALSE(world.HasLogged("gold")) << "no bag ever has to hold it";
}

TEST_F(InventorySackTest, TellsWhetherTwoThingsFitTogether) {
    Put("plank");
    Put("plank");
    const Item& candle = Make("candle");
    // The planks fill columns 0 and 1 of both rows. Column 2 has room for one candle, but not for
    // two, which is what the flag asks.
    EXPECT_TRUE(sack.IsSpaceForItem(&candle, false));
    EXPECT_FALSE(sack.IsSpaceForItem(&candle, true)) << "its place is meant for the first one";
}

TEST_F(InventorySackTest, ShowsWhatIsInTheWayOfADroppedItem) {
    Put("herb");
    Put("leaf");
    std::vector<Rect> conflicts;
    Rect placement;
    // The point lies in column 1, yet the plank starts in column 0, so the point is not taken as
    // its left edge. There it covers both the herb and the leaf.
    sack.GetConflicts({40, 10}, &Make("plank"), conflicts, placement);
    EXPECT_EQ(placement, (Rect{0, 0, 64, 32}));
    EXPECT_THAT(conflicts, ElementsAre(Rect{0, 0, 32, 32}, Rect{32, 0, 32, 32}));

    conflicts.clear();
    sack.GetConflicts({500, 500}, &Make("plank"), conflicts, placement);
    // The furthest place for a plank is 96 - 64 = 32 across and 64 - 32 = 32 down.
    EXPECT_EQ(placement, (Rect{32, 32, 64, 32})) << "pulled back into the grid";
    EXPECT_THAT(conflicts, IsEmpty());

    EXPECT_EQ(sack.GetItemUnderPoint({32, 31}), std::prev(sack.GetInventory().end())->first);
    EXPECT_EQ(sack.GetItemUnderPoint({64, 0}), 0u) << "the right edge belongs to the next cell";
    EXPECT_EQ(sack.GetRectUnderPoint({70, 40}), (Rect{64, 32, 32, 32}));
    // Outside the grid the answer is a rectangle that starts at 64, just below the last row, so it
    // matches no cell.
    EXPECT_EQ(sack.GetRectUnderPoint({-1, 0}), (Rect{0, 64, 32, 32}));
}

TEST_F(InventorySackTest, SortsBySizeAndName) {
    Put("leaf");
    Put("herb");
    Put("candle");
    EXPECT_TRUE(sack.Sort(0));
    // The largest comes first, then names in their order: the candle fills column 0, and herb and
    // leaf stand in column 1, one above the other.
    EXPECT_THAT(GetLayout(), ElementsAre("leaf 11", "herb 10", "candle 00"));
    EXPECT_FALSE(sack.Sort(0)) << "it is in that order";
    EXPECT_TRUE(sack.Sort(3));
    EXPECT_THAT(GetLayout(), ElementsAre("leaf 10", "herb 00", "candle 20"));
}

// A plank beside each of the candles is all that fits; small things first would leave no room.
TEST_F(InventorySackTest, StaysAsItIsWhenAnOrderDoesNotFit) {
    // These four fill all six cells, so another order has no spare cell to work with.
    Put("candle");
    Put("plank");
    Put("herb");
    Put("leaf");
    const std::vector<std::string> before = GetLayout();
    EXPECT_FALSE(sack.Sort(2));
    EXPECT_EQ(GetLayout(), before);
}

TEST_F(InventorySackTest, PutsThePiecesOfRelicsTogether) {
    world.Record("eye", {{"Class", "ItemRelic"}, {"completedRelicLevel", 3}});
    std::vector<unsigned> ids;
    // Three pieces complete an eye. The first takes one from the second, 2 + 1 = 3, which leaves
    // it 1. The second then takes the piece of the third, 1 + 1 = 2, and the third is used up and
    // destroyed.
    for (const unsigned pieces : {2, 2, 1}) {
        auto& relic = static_cast<ItemRelic&>(Make("eye"));
        relic.SetRelicLevel(pieces);
        sack.AddItem(&relic, false, true);
        ids.push_back(relic.GetObjectId());
    }
    sack.CompleteRelics(player);
    EXPECT_TRUE(ObjectManager::GetObject<ItemRelic>(ids[0])->IsComplete());
    EXPECT_EQ(ObjectManager::GetObject<ItemRelic>(ids[1])->GetRelicLevel(), 2u) << "the rest, and the last piece";
    EXPECT_FALSE(ObjectManager::GetObject(ids[2]));
    EXPECT_EQ(sack.GetInventory().size(), 2u);
}

TEST_F(InventorySackTest, StacksCompleteRelicsOfARecord) {
    world.Record("eye", {{"Class", "ItemRelic"}, {"completedRelicLevel", 1}});
    world.Record("claw", {{"Class", "ItemRelic"}, {"completedRelicLevel", 1}});
    const auto put = [this](const char* record, unsigned stack) {
        Item& relic = Make(record, stack);
        sack.AddItem(&relic, false, true);
        return relic.GetObjectId();
    };
    // The fixture sets the largest stack to 5. The first eye takes 1 from the second, which is
    // used up, and 1 from the last: 3 + 1 + 1 = 5, and 4 - 1 = 3 stay. The claw has another record
    // and keeps its stack.
    const unsigned first = put("eye", 3), claw = put("claw", 1), usedUp = put("eye", 1), last = put("eye", 4);
    sack.CompleteRelics(player);
    EXPECT_EQ(ObjectManager::GetObject<Item>(first)->GetStackSize(), 5u);
    EXPECT_EQ(ObjectManager::GetObject<Item>(last)->GetStackSize(), 3u) << "what was too much";
    EXPECT_EQ(ObjectManager::GetObject<Item>(claw)->GetStackSize(), 1u);
    EXPECT_FALSE(ObjectManager::GetObject(usedUp));
    EXPECT_FALSE(sack.ContainsItem(usedUp));
    EXPECT_EQ(CountCarried(), 3u);
}

}  // namespace
}  // namespace GAME
