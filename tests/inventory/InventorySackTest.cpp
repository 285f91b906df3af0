#include "game/inventory/InventorySack.h"
#include "game/items/ItemRelic.h"
#include "tests/inventory/InventoryFixture.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;

// A relic that has a picture and gives its pieces to others.
class TestShard : public ItemRelic {
    GAME_CLASS(TestShard)
public:
    bool UseRelicOn(Item* target, bool, bool&, Character*, unsigned) override {
        auto* relic = DynamicCast<ItemRelic>(target);
        const unsigned given = std::min(GetRelicLevel(), relic->GetCompletionLevel() - relic->GetRelicLevel());
        relic->SetRelicLevel(relic->GetRelicLevel() + given);
        SetRelicLevel(GetRelicLevel() - given);
        return GetRelicLevel() == 0;
    }
};
REGISTER_CLASS(TestShard, ItemRelic)

namespace {

class InventorySackTest : public InventoryFixture {
protected:
    InventorySackTest() { sack.SetDims(96, 64, false); }

    Vec2 Put(const char* record) { return sack.AddItemAndReturnPoint(&Make(record)); }
    // Name and cell of each item, by id.
    std::vector<std::string> GetLayout() const {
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
    EXPECT_EQ(Put("candle"), (Vec2{-1, -1})) << "one cell is left";

    sack.RemoveAllItems();
    sack.SetDims(96, 64, true);
    EXPECT_EQ(Put("herb"), (Vec2{0, 0}));
    EXPECT_EQ(Put("herb"), (Vec2{0, 32}));
    EXPECT_EQ(Put("plank"), (Vec2{32, 0}));
}

TEST_F(InventorySackTest, TellsWhetherTwoThingsFitTogether) {
    Put("plank");
    Put("plank");
    const Item& candle = Make("candle");
    EXPECT_TRUE(sack.IsSpaceForItem(&candle, false));
    EXPECT_FALSE(sack.IsSpaceForItem(&candle, true)) << "its place is meant for the first one";
}

TEST_F(InventorySackTest, ShowsWhatIsInTheWayOfADroppedItem) {
    Put("herb");
    Put("leaf");
    std::vector<Rect> conflicts;
    Rect placement;
    sack.GetConflicts({40, 10}, &Make("plank"), conflicts, placement);
    EXPECT_EQ(placement, (Rect{0, 0, 64, 32}));
    EXPECT_THAT(conflicts, ElementsAre(Rect{0, 0, 32, 32}, Rect{32, 0, 32, 32}));

    conflicts.clear();
    sack.GetConflicts({500, 500}, &Make("plank"), conflicts, placement);
    EXPECT_EQ(placement, (Rect{32, 32, 64, 32})) << "pulled back into the grid";
    EXPECT_THAT(conflicts, IsEmpty());

    EXPECT_EQ(sack.GetItemUnderPoint({32, 31}), std::prev(sack.GetInventory().end())->first);
    EXPECT_EQ(sack.GetItemUnderPoint({64, 0}), 0u) << "the right edge belongs to the next cell";
    EXPECT_EQ(sack.GetRectUnderPoint({70, 40}), (Rect{64, 32, 32, 32}));
    EXPECT_EQ(sack.GetRectUnderPoint({-1, 0}), (Rect{0, 64, 32, 32}));
}

TEST_F(InventorySackTest, SortsBySizeAndName) {
    Put("leaf");
    Put("herb");
    Put("candle");
    EXPECT_TRUE(sack.Sort(0));
    EXPECT_THAT(GetLayout(), ElementsAre("leaf 11", "herb 10", "candle 00"));
    EXPECT_FALSE(sack.Sort(0)) << "it is in that order";
    EXPECT_TRUE(sack.Sort(3));
    EXPECT_THAT(GetLayout(), ElementsAre("leaf 10", "herb 00", "candle 20"));
}

// A plank beside each of the candles is all that fits; small things first would leave no room.
TEST_F(InventorySackTest, StaysAsItIsWhenAnOrderDoesNotFit) {
    Put("candle");
    Put("plank");
    Put("herb");
    Put("leaf");
    const std::vector<std::string> before = GetLayout();
    EXPECT_FALSE(sack.Sort(2));
    EXPECT_EQ(GetLayout(), before);
}

TEST_F(InventorySackTest, PutsRelicsTogetherAndThenStacksThem) {
    world.Record("shard", {{"Class", "TestShard"}, {"completedRelicLevel", 3}});
    const auto put = [this](unsigned pieces, unsigned stack) {
        auto& relic = static_cast<ItemRelic&>(Make("shard"));
        relic.SetRelicLevel(pieces);
        relic.SetStackSize(stack);
        sack.AddItem(&relic, false, true);
        return relic.GetObjectId();
    };
    const unsigned first = put(2, 1);
    const unsigned second = put(2, 1);
    const unsigned complete = put(3, 4);
    const unsigned carried = CountCarried();
    sack.CompleteRelics(player);
    EXPECT_EQ(ObjectManager::GetObject<Item>(first)->GetStackSize(), 5u);
    EXPECT_EQ(ObjectManager::GetObject<ItemRelic>(second)->GetRelicLevel(), 1u) << "the rest";
    EXPECT_FALSE(ObjectManager::GetObject(complete));
    EXPECT_FALSE(sack.ContainsItem(complete));
    EXPECT_EQ(CountCarried(), carried - 1);
}

}  // namespace
}  // namespace GAME
