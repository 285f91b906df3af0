/*
 * Runs a merchant's market from both ends, the server's stock and sales and the client's shelves,
 * and checks stock, prices, refunds, refusals and faction tiers. A test describes a shop by its
 * record, lets OpenShop spawn the merchant and run frames until goods are on the shelves, then
 * deals by record name. The helpers act on the shop opened last, through m_merchant and m_id.
 * Messages from the server or from other players are fed straight into m_network. Goods arrive one
 * after the other over several frames, so a test that changes the stock must run frames before it
 * looks at the shelves.
 */
#include <functional>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Random.h"
#include "engine/world/World.h"
#include "game/character/CharacterBio.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/GameText.h"
#include "game/inventory/trade/MarketClient.h"
#include "game/items/ItemRelic.h"
#include "game/monsters/npc/ServiceNpcs.h"
#include "tests/inventory/trade/TradeFixture.h"
#include "tests/support/RelatedSeeds.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;
using Status = MarketItemStatus;
using Tab = Market_TypeEnum;

constexpr unsigned kGuest = 0x20000005;

class MarketTest : public TradeFixture {
protected:
    // A merchant whose shelves are full. Unless the record says otherwise, it keeps its stock for an hour.
    void OpenShop(Entries market, const char* merchantType = "Generic") {
        // A new number for each call lets one test open several shops without their records
        // colliding. Earlier merchants stay in the world, but the helpers no longer refer to them.
        const std::string name = "market" + std::to_string(++m_numShops);
        // The hour is added only if the record has no minimum of its own, so a test of renewal can
        // pass 0.5 and keep it.
        if (std::ranges::find(market, "marketRefreshTimeMin", &LoadTable::Entry::key) == market.end())
            market.emplace_back("marketRefreshTimeMin", 60);
        m_world.Record(name, LoadTable(market));
        m_world.Record(name + " keeper", {{"Class", "NpcMerchant"},
                                          {"characterLife", 10},
                                          {"myFaction", "survivors"},
                                          {"marketFileName", name},
                                          {"merchantType", merchantType}});
        m_merchant = &m_world.Spawn<NpcMerchant>(name + " keeper");
        m_id = m_merchant->GetObjectId();
        m_world.Frames(30);
    }
    void OpenArmory() {
        // Slots follow the order of the generators, not the order written here: the axe is slot 0,
        // the sword slot 1 and the herb slot 2. Tests that pass bare slot numbers count on this.
        // With these rates an item worth 1000 costs 1200 and sells for 400.
        OpenShop({{"marketSwordTable", "sword"},
                  {"marketAxeTable", "axe"},
                  {"marketPotionTable", "herb"},
                  {"marketCostAdjustment", 20},
                  {"marketDepreciation", 60}});
    }
    // A master table that picks evenly among these items.
    std::string AddLootTable(const Names& items) {
        // One table takes three records: the master leads to a level table, and that leads to the
        // weighted picks. The master's name is returned, but the level table can also be used by
        // itself under the name with " levels" appended.
        const std::string name = "table" + std::to_string(++m_numTables);
        Entries picks{{"Class", "LootItemTable_FixedWeight"}};
        for (size_t i = 1; i <= items.size(); ++i) {
            // The record's keys count from 1 and the vector from 0, hence items[i - 1].
            picks.emplace_back("lootName" + std::to_string(i), items[i - 1]);
            picks.emplace_back("lootWeight" + std::to_string(i), 10);
        }
        m_world.Record(name + " picks", LoadTable(picks));
        m_world.Record(name + " levels", {{"Class", "LevelTable"}, {"levels", 0}, {"records", name + " picks"}});
        m_world.Record(name, {{"Class", "LootMasterTable"}, {"lootName1", name + " levels"}, {"lootWeight1", 1}});
        return name;
    }
    Names AddSwords(int count) {
        Names names;
        for (int i = 0; i < count; ++i)
            AddGoods(names.emplace_back("sword" + std::to_string(i)), "WeaponMelee_Sword", 1);
        return names;
    }

    MarketClient& GetMarket() const { return *gGameEngine->GetClientServices()->GetMarketClient(m_id); }
    const InventorySack& GetShelf(Tab tab) const { return *gGameEngine->GetMarketInventorySack(m_id, tab); }
    // Record and seed of each.
    std::vector<std::pair<std::string, unsigned>> GetMakes(Tab tab) const {
        std::vector<std::pair<std::string, unsigned>> makes;
        // The result keeps the order of the sack. Some tests read it as slot order, for example
        // when they mark slot 1 as sold and then look at first[1].
        for (const auto& [itemId, place] : GetShelf(tab).GetInventory()) {
            const ItemReplicaInfo& record = ObjectManager::GetObject<Item>(itemId)->GetRecord();
            makes.emplace_back(record.baseName, record.seed);
        }
        return makes;
    }
    unsigned FindOffer(const std::string& record) const {
        // BuyBack is searched last, so a piece the merchant has bought is found by its record only
        // if no other shelf offers the same. Tests that want the second-hand piece take the first
        // item of that sack instead. The result is 0 if nothing matches.
        for (const Tab tab : {Tab::Armor, Tab::Melee, Tab::Ranged, Tab::Misc, Tab::BuyBack}) {
            for (const auto& [itemId, place] : GetShelf(tab).GetInventory()) {
                if (ObjectManager::GetObject<Item>(itemId)->GetObjectName() == record) return itemId;
            }
        }
        return 0;
    }
    Status GetStatus(const std::string& record) const {
        return gGameEngine->GetMarketItemStatus(m_id, FindOffer(record));
    }
    bool Buy(const std::string& record) { return gGameEngine->PlayerPurchaseRequest(m_id, FindOffer(record)); }
    bool Sell(const std::string& record) {
        const unsigned itemId = FindOwn(record);
        // A refused sale leaves the item with the player. After an accepted one the helper removes
        // it, so that a later FindOwn can't return the piece already sold.
        if (!gGameEngine->PlayerSaleRequest(m_id, itemId, false)) return false;
        TakeAway(itemId);
        return true;
    }
    std::string GetBuyText(unsigned itemId) const {
        std::vector<GameTextLine> lines;
        gGameEngine->CreateUIPlayerBuyText(m_id, itemId, lines);
        return ToUtf8(lines.at(0).text);
    }
    std::string GetSellText(const std::string& record) const {
        std::vector<GameTextLine> lines;
        gGameEngine->CreateUIPlayerSellText(m_id, FindOwn(record), lines);
        return ToUtf8(lines.at(0).text);
    }

    // What the server would say, and what the player of another machine asks of it.
    void Restock(unsigned seed, const std::vector<unsigned>& sold = {}, int frames = 30) {
        // The level stays at 1, so between two calls the seed alone decides whether the stock is a
        // new one. With few frames the goods are still arriving when the test goes on.
        m_network.S2C_MarketUpdate(m_id, std::string(GetMarket().GetMarketFileName()), 1, seed, sold);
        m_world.Frames(frames);
    }
    void GuestBuys(unsigned slot) {
        // Level and seed are read from the client's market at this moment, which makes this a
        // request for the current stock. A request with an outdated seed takes no slot.
        m_network.C2S_MarketPurchaseRequest(m_id, GetMarket().GetMerchantLevel(), GetMarket().GetStockSeed(), slot,
                                            kGuest);
    }
    void SellBack(unsigned slot, unsigned playerId) {
        m_network.C2S_MarketSellBack(m_id, GetMarket().GetMerchantLevel(), GetMarket().GetStockSeed(), slot, playerId);
    }
    void SetStanding(float value) { m_player->GetFactionPack().SetValue(m_merchant->GetFaction(), value); }

    // The reference is bound when the fixture is built, so it keeps naming the direct interface
    // after SetNetworkInterface has put another one in place. Messages sent through it are
    // therefore not held up by a test's own line.
    GameEngineNetworkInterface& m_network = *gGameEngine->GetInboundNetworkInterface();
    NpcMerchant* m_merchant = nullptr;
    unsigned m_id = 0;

private:
    int m_numShops = 0, m_numTables = 0;
};

// --- The stock -------------------------------------------------------------------------------------------------------

TEST_F(MarketTest, GeneratorsDrawInTheirOrderAlsoWithNothingToSell) {
    const Names order = {"Static",    "Axe",      "Mace",   "Spear", "Staff",  "Sword",  "Dagger", "Scepter",
                         "Ranged1h",  "Ranged2h", "Hands",  "Chest", "Feet",   "Head",   "Legs",   "Waist",
                         "Shoulders", "Shield",   "Potion", "Ring",  "Amulet", "Scroll", "Medal"};
    Entries market;
    std::vector<std::pair<std::string, unsigned>> expected;
    // The expected seeds are drawn here from the same seed that Restock gets below, so both
    // sequences must run in step.
    RandomUniform generator(77);
    for (const std::string& goods : order) {
        // Every kind of goods draws a count, even without a table, and then a seed for its item.
        // Static takes a count and a seed, Axe the same, Mace a count only, and Spear goes on from
        // there. Skipping the draw for Mace would shift the seeds of all kinds after it.
        generator.Next();  // the count
        if (goods == "Mace") continue;
        AddGoods("a " + goods, "OneShot", 1);
        market.emplace_back("market" + goods + "Table", "a " + goods);
        expected.emplace_back("a " + goods, generator.GenerateSeed());
    }
    OpenShop(market);
    Restock(77);
    EXPECT_THAT(GetMakes(Tab::Misc), testing::UnorderedElementsAreArray(expected));
    for (const std::string& goods : order) {
        if (goods == "Mace") continue;
        // One coin pays for exactly one item of price 1, and the forced refresh puts a full stock
        // on the shelves for the next purchase.
        m_player->SetCurrentMoney(1);
        gGameEngine->ForceMarketRefresh(m_id);
        m_world.Frames(30);
        ASSERT_TRUE(Buy("a " + goods));
        // Goods from the static and potion tables stay on sale after a purchase, while the slots
        // of the other kinds are used up.
        EXPECT_EQ(GetStatus("a " + goods), goods == "Static" || goods == "Potion" ? Status::Available : Status::Sold);
        TakeAway(FindOwn("a " + goods));
    }
}

TEST_F(MarketTest, NoTwoGoodsOfAShelfAreRolledAlike) {
    OpenShop({{"marketSwordTable", AddLootTable(AddSwords(40))}, {"marketNumSwordMin", 30}, {"marketNumSwordMax", 30}});
    std::vector<unsigned> seeds;
    for (const auto& [name, seed] : GetMakes(Tab::Melee)) seeds.push_back(seed);
    // The lower bound keeps the test meaningful: on a nearly empty shelf, finding no related seeds
    // would prove nothing.
    EXPECT_GT(seeds.size(), 20u);
    EXPECT_EQ(CountRelated(seeds), 0);
}

TEST_F(MarketTest, OneSeedAndLevelGiveTheSameShelves) {
    OpenShop({{"marketSwordTable", AddLootTable(AddSwords(20))}, {"marketNumSwordMin", 3}, {"marketNumSwordMax", 8}});
    Restock(5);
    const auto first = GetMakes(Tab::Melee);
    EXPECT_THAT(first, SizeIs(testing::AllOf(testing::Ge(3), testing::Le(8))));
    // The count is taken with one complete stock on display. When the same stock is back after an
    // interrupted one, an equal count shows that no item was left behind.
    const unsigned numObjects = ObjectManager::GetNumObjects();
    Restock(6, {}, 1);  // its other records still wait when the next stock comes
    // One frame brings one item. The rest of stock 6 must be dropped when stock 5 returns, or it
    // would turn up among the swords compared below.
    EXPECT_THAT(GetMakes(Tab::Melee), SizeIs(1));
    Restock(5, {1});
    EXPECT_EQ(GetMakes(Tab::Melee), first);
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects);
    EXPECT_EQ(GetStatus(first[1].first), Status::Sold);

    const unsigned onDisplay = FindOffer(first[0].first);
    // Level and seed are unchanged, so the items keep their ids and only the list of sold slots is
    // replaced: slot 0 becomes sold and slot 1, missing from the new list, is on sale again. Slot
    // 99 lies beyond the at most 8 offers and has no effect.
    Restock(5, {0, 99});
    EXPECT_EQ(FindOffer(first[0].first), onDisplay) << "the same stock isn't rolled again";
    EXPECT_EQ(GetStatus(first[0].first), Status::Sold);
    EXPECT_EQ(GetStatus(first[1].first), Status::Available);
}

TEST_F(MarketTest, CountsAndDuplicatesComeFromTheRecord) {
    const std::string swords = AddLootTable(AddSwords(20)), herbs = AddLootTable({"herb"});
    // A maximum of 2 below a minimum of 3 yields 3 offers. Nine rings drawn from a table with one
    // herb yield 1, because a repeated record is dropped, while 2 allowed duplicates make it 1 + 2
    // = 3 scrolls. In the list, the second herb and the unknown record fall away, which leaves 2.
    // A stock ends at 600 offers, however many the record asks for.
    const struct {
        const char* what;
        Entries market;
        size_t numOffers;
    } cases[] = {
        {"a maximum below the minimum",
         {{"marketAxeTable", swords}, {"marketNumAxeMin", 3}, {"marketNumAxeMax", 2}},
         3},
        {"a level table", {{"marketAxeTable", swords + " levels"}, {"marketNumAxeMin", 2}}, 2},
        {"no duplicates", {{"marketRingTable", herbs}, {"marketNumRingMin", 9}}, 1},
        {"scrolls", {{"marketScrollTable", herbs}, {"marketNumScrollMin", 9}, {"marketNumScrollDuplicates", 2}}, 3},
        {"a list", {{"marketRingTable", {"herb", "leaf", "herb", "no such record"}}}, 2},
        {"a negative count", {{"marketAxeTable", swords}, {"marketNumAxeMin", -1}}, 0},
        {"too many",
         {{"marketScrollTable", herbs}, {"marketNumScrollMin", 2'000'000'000}, {"marketNumScrollDuplicates", 5000}},
         600},
    };
    for (const auto& [what, market, numOffers] : cases) {
        OpenShop(market);
        // Goods come in one after the other, so the frames run by OpenShop are too few for 600 of
        // them.
        if (numOffers > 20) m_world.Frames(600);
        EXPECT_EQ(GetMakes(Tab::Melee).size() + GetMakes(Tab::Misc).size(), numOffers) << what;
    }
}

TEST_F(MarketTest, TheStockIsRenewedInTimeOrByForce) {
    // Half a minute as both minimum and maximum leaves no room for chance: the stock is due after
    // 30 seconds.
    OpenShop({{"marketSwordTable", "sword"}, {"marketRefreshTimeMin", 0.5}, {"marketRefreshTimeMax", 0.5}});
    const auto isRenewedBy = [&](const std::function<void()>& cause) {
        const unsigned seed = GetMarket().GetStockSeed();
        // The guest's purchase marks slot 0 as sold, so a renewal shows in two ways, by a new seed
        // and by the sword being available again. If the slot is still sold from the call before,
        // this changes nothing.
        GuestBuys(0);
        cause();
        // Two short frames let the new sword arrive without adding noticeable time to the clock
        // being tested.
        m_world.Frames(2, 1);
        EXPECT_EQ(GetStatus("sword"), GetMarket().GetStockSeed() != seed ? Status::Available : Status::Sold);
        return GetMarket().GetStockSeed() != seed;
    };
    // With frames of 1000 milliseconds, 29 of them fall short of the 30 seconds and the next one
    // reaches them.
    EXPECT_FALSE(isRenewedBy([&] { m_world.Frames(29, 1000); }));
    EXPECT_TRUE(isRenewedBy([&] { m_world.Frame(1000); }));
    EXPECT_FALSE(isRenewedBy([&] { gGameEngine->ForceMarketRefresh(m_id + 1); }));
    // The id of another object leaves this market alone, but 0 renews it without naming it.
    EXPECT_TRUE(isRenewedBy([&] { gGameEngine->ForceMarketRefresh(0); }));
    Tab tab = Tab::Melee;
    gGameEngine->OpenMarket(m_id, tab, {});
    EXPECT_FALSE(isRenewedBy([&] { m_world.Frames(60, 1000); })) << "not while the player trades";
    // The guest is added before the player's visit is closed, so there is no moment without a
    // customer in which the overdue stock could be renewed.
    m_merchant->AddSocialTarget(kGuest);
    gGameEngine->CloseMarket(m_id);
    EXPECT_FALSE(isRenewedBy([&] { m_world.Frames(60, 1000); })) << "nor while a guest does";
    EXPECT_FALSE(m_merchant->IsChatting()) << "it serves everybody";
    m_merchant->DeleteSocialTarget(kGuest);
    EXPECT_TRUE(isRenewedBy([&] { m_world.Frames(60, 1000); }));
    // The qualified call bypasses the merchant's own override, so the guest counts as a partner in
    // conversation and not as a customer. Only the timed renewal waits for that; the forced one
    // below goes through.
    m_merchant->Npc::AddSocialTarget(kGuest);
    EXPECT_FALSE(isRenewedBy([&] { m_world.Frames(60, 1000); })) << "not while the merchant talks";
    EXPECT_TRUE(isRenewedBy([&] { gGameEngine->ForceMarketRefresh(m_id); }));
}

TEST_F(MarketTest, AMarketComesAndGoesWithItsMerchant) {
    OpenArmory();
    // Slot 0 is the axe. Its sale is what the server must still know once the merchant is back.
    GuestBuys(0);
    const unsigned onDisplay = FindOffer("axe");
    gEngine->GetWorld()->RemoveEntity(m_merchant);
    EXPECT_EQ(gGameEngine->GetMarketInventorySack(m_id, Tab::Melee), nullptr);
    m_world.Frame();
    // The shelves are gone as soon as the merchant leaves the world, but the goods on them are
    // checked one frame later.
    EXPECT_EQ(ObjectManager::GetObject(onDisplay), nullptr);
    gEngine->GetWorld()->AddEntity(m_merchant, m_world.At(10, 10), false);
    m_world.Frames(5);
    EXPECT_EQ(GetStatus("axe"), Status::Sold) << "the server remembers";

    // Both requests name the player's own id. Neither may create a market on the server for
    // something that isn't a merchant.
    m_network.C2S_MarketUpdateRequest(m_me);
    m_network.C2S_MarketPurchaseRequest(m_me, 0, 0, 0, kGuest);
    EXPECT_EQ(gGameEngine->GetServerServices()->GetMarketServer(m_me), nullptr) << "that is no merchant";
    gGameEngine->ExitPlayingMode();
    EXPECT_THAT(gGameEngine->GetClientServices()->GetMarketClients(), IsEmpty());
    EXPECT_EQ(gGameEngine->GetServerServices()->GetMarketServer(m_id), nullptr);
}

TEST_F(MarketTest, ADeadMerchantMakesNoMoreDeals) {
    OpenArmory();
    Give("axe");
    m_merchant->CharacterIsDying();
    EXPECT_FALSE(Sell("axe"));
    EXPECT_FALSE(gGameEngine->GetMarketInventorySack(m_id, Tab::Melee));
}

TEST_F(MarketTest, AVisitGoesOnWhenTheMerchantStepsOverABorder) {
    OpenArmory();
    // The visit now has two things to lose: a sword that can still be refunded, and an axe of the
    // player's own in the buy-back list.
    ASSERT_TRUE(Buy("sword"));
    m_world.Frame();
    Give("axe");
    ASSERT_TRUE(Sell("axe"));
    Region* next =
        gEngine->GetWorld()->AddRegion({.id = 2, .name = "next", .offset = {5000, 0, 0}, .size = {90, 9, 90}});
    gEngine->GetWorld()->LoadLevel(next);
    // The merchant changes its region, yet unlike a removal from the world this must not end the
    // visit.
    gEngine->GetWorld()->SetCoords(m_merchant, WorldCoords(WorldVec3(next, {10, 0, 10})));
    m_world.Frame();
    ASSERT_EQ(m_merchant->GetRegion(), next);
    EXPECT_EQ(GetStatus("sword"), Status::Sold);
    EXPECT_THAT(List(GetShelf(Tab::BuyBack)), ElementsAre("axe"));
    ASSERT_TRUE(Sell("sword"));
    EXPECT_EQ(GetStatus("sword"), Status::Available) << "it is refunded";
}

TEST_F(MarketTest, AnEmptyTabGivesWayToTheFullest) {
    AddGoods("cap", "ArmorProtective_Head", 1);
    AddGoods("hat", "ArmorProtective_Head", 1);
    const auto open = [&](const Entries& market, Tab tab) {
        OpenShop(market);
        // OpenMarket takes the tab by reference and may replace it, so the lambda returns the tab
        // that was really opened.
        gGameEngine->OpenMarket(m_id, tab, {});
        return tab;
    };
    EXPECT_EQ(open({{"marketSwordTable", "sword"}, {"marketHeadTable", {"cap", "hat"}}}, Tab::Melee), Tab::Melee);
    // Ranged is empty, and Armor with two items beats Melee with one. In the next case both hold
    // one and Melee wins the tie. A market with nothing at all falls back to Misc.
    EXPECT_EQ(open({{"marketSwordTable", "sword"}, {"marketHeadTable", {"cap", "hat"}}}, Tab::Ranged), Tab::Armor);
    EXPECT_EQ(open({{"marketSwordTable", "sword"}, {"marketHeadTable", "cap"}}, Tab::BuyBack), Tab::Melee);
    EXPECT_EQ(open({}, Tab::Armor), Tab::Misc);
}

// --- Buying and selling ----------------------------------------------------------------------------------------------

TEST_F(MarketTest, ASwordIsRefundedDuringTheVisitAndBoughtBackAfterIt) {
    // With a %d in each text, one comparison checks both the kind of text and the price in it.
    for (const char* tag :
         {"MarketCostAffordable", "MarketValuePreviousTransaction", "MarketValue", "MarketCostPreviousTransaction"})
        m_world.Text(tag, FromUtf8(tag) + L" %d");
    OpenArmory();
    SetStanding(3000);
    // The sword is worth 1000. The adjustment of 20 makes that 1200, and a standing of 3000 takes
    // off a tenth, which leaves 1080.
    EXPECT_EQ(GetBuyText(FindOffer("sword")), "MarketCostAffordable 1080");
    ASSERT_TRUE(Buy("sword"));
    m_world.Frame();
    EXPECT_EQ(GetGold(), 5000u - 1080);
    EXPECT_THAT(m_player->GetAttachedItems(), ElementsAre(FindOwn("sword")));
    EXPECT_EQ(GetBuyText(FindOffer("sword")), "Sold");

    SetStanding(0);  // a kill can cost the discount
    // A refund pays back what was paid, not today's price, so the lost discount makes no
    // difference.
    EXPECT_EQ(GetSellText("sword"), "MarketValuePreviousTransaction 1080");
    ASSERT_TRUE(Sell("sword"));
    EXPECT_EQ(GetGold(), 5000u);
    EXPECT_EQ(GetStatus("sword"), Status::Available);
    SetStanding(3000);
    // A refunded sword returns to its own slot. It must not appear in the buy-back list as well,
    // or it could be bought twice.
    EXPECT_THAT(List(GetShelf(Tab::BuyBack)), IsEmpty());

    ASSERT_TRUE(Buy("sword"));
    m_world.Frame();
    // Closing the market ends the visit and with it the right to a refund. From here the sword
    // brings its depreciated value, 1000 less 60 percent, or 400.
    gGameEngine->CloseMarket(m_id);
    EXPECT_EQ(GetSellText("sword"), "MarketValue 400");
    ASSERT_TRUE(Sell("sword"));
    EXPECT_EQ(GetGold(), 5000u - 1080 + 400);
    EXPECT_EQ(GetStatus("sword"), Status::Sold);
    EXPECT_THAT(GetBelongings(), IsEmpty());

    const unsigned secondHand = GetShelf(Tab::BuyBack).GetFirstItem();
    EXPECT_EQ(GetBuyText(secondHand), "MarketCostPreviousTransaction 400");
    ASSERT_TRUE(gGameEngine->PlayerPurchaseRequest(m_id, secondHand));
    m_world.Frame();
    // The 400 received are paid back in full, so what remains spent is the first price of 1080.
    EXPECT_EQ(GetGold(), 5000u - 1080);
    EXPECT_TRUE(GetMarket().IsSameItem(FindOwn("sword"), FindOffer("sword")));
    EXPECT_THAT(List(GetShelf(Tab::BuyBack)), IsEmpty());
    EXPECT_THAT(TakeDialogs(), IsEmpty());
}

TEST_F(MarketTest, AStaticItemIsRefundedUnlessItHasBecomeAStack) {
    OpenArmory();
    ASSERT_TRUE(Buy("herb"));
    // The herb is worth 100 and costs 120 here. A single one is refunded at that price.
    EXPECT_EQ(GetGold(), 5000u - 120);
    ASSERT_TRUE(Sell("herb"));
    EXPECT_EQ(GetGold(), 5000u);
    EXPECT_THAT(List(GetShelf(Tab::BuyBack)), IsEmpty());

    // The two herbs merge into one stack, which is no longer the item that was sold. It brings 2 *
    // 40 = 80 instead of the 240 paid, and it comes back whole from the buy-back list.
    ASSERT_TRUE(Buy("herb") && Buy("herb"));
    m_world.Frame();
    EXPECT_THAT(GetBelongings(), ElementsAre(Pair("herb", 2)));
    ASSERT_TRUE(Sell("herb"));
    EXPECT_EQ(GetGold(), 5000u - 240 + 80);
    ASSERT_TRUE(gGameEngine->PlayerPurchaseRequest(m_id, GetShelf(Tab::BuyBack).GetFirstItem()));
    EXPECT_THAT(GetBelongings(), ElementsAre(Pair("herb", 2)));
}

TEST_F(MarketTest, ARingWithARelicInItIsSoldForWhatBothAreWorthAndCanBeBoughtBack) {
    AddGoods("ring", "ArmorJewelry_Ring", 100);
    m_world.Record("claw", {{"Class", "ItemRelic"}, {"ring", true}, {"itemCost", 5000}});
    // Goods from the potion table stay on sale and a ring slot is used up, so both ways of keeping
    // stock are tried. In neither may the altered ring be refunded at the 100 paid for it.
    for (const char* list : {"marketPotionTable", "marketRingTable"}) {
        m_player->SetCurrentMoney(5000);
        OpenShop({{list, "ring"}});
        ASSERT_TRUE(Buy("ring"));
        m_world.Frame();
        const unsigned ring = FindOwn("ring");
        bool isConsumed = false;
        m_world.Make<ItemRelic>("claw").UseRelicOn(ObjectManager::GetObject<Item>(ring), false, isConsumed, m_player,
                                                   0);
        ASSERT_TRUE(isConsumed);
        ASSERT_TRUE(Sell("ring"));
        // The shop has no price adjustment or depreciation, so the ring brings 100 + 5000 = 5100.
        EXPECT_EQ(GetGold(), 5000u - 100 + 5100) << list;
        ASSERT_TRUE(gGameEngine->PlayerPurchaseRequest(m_id, GetShelf(Tab::BuyBack).GetFirstItem())) << list;
        m_world.Frame();
        EXPECT_EQ(ObjectManager::GetObject<Item>(FindOwn("ring"))->GetRecord().relicName, "claw");
        TakeAway(FindOwn("ring"));
    }
}

TEST_F(MarketTest, WhatIsUsedAtOnceNeedsNoRoomButASeventhBagIsRefused) {
    for (const char* name : {"bag", "satchel"}) AddGoods(name, "OneShot_Sack", 100);
    m_world.Record("ham", {{"Class", "OneShot_Food"}, {"itemCost", 10}, {"bonusLifePoints", 30}});
    OpenShop({{"marketPotionTable", {"bag", "ham"}}, {"marketRingTable", "satchel"}});
    // The pebbles fill the bag, so an item that had to be stored would be refused. The ham passes
    // because it is eaten at once: life rises from 50 by 30 to about 80.
    for (int i = 0; i < 4; ++i) Give("pebble", 5);
    m_player->GetBio().SetCurrentLife(50);
    ASSERT_TRUE(Buy("ham"));
    m_world.Frame();
    EXPECT_NEAR(m_player->GetCurrentLife(), 80, 1);
    // The player already has one bag, and these five make six. One slot can supply them all
    // because the potion table doesn't run out.
    for (int number = 2; number <= 6; ++number) ASSERT_TRUE(Buy("bag")) << number;
    m_world.Frame();
    EXPECT_EQ(GetGold(), 5000u - 10 - 500);
    // The first purchase fails, so the second is tried too, and each shows its own dialog. A sack
    // of another record counts against the same limit.
    EXPECT_FALSE(Buy("bag") || Buy("satchel"));
    EXPECT_THAT(TakeDialogs(), ElementsAre("tagMarketError02", "tagMarketError02"));
    EXPECT_EQ(GetGold(), 5000u - 10 - 500);
}

TEST_F(MarketTest, PricesFollowTheRecordAndNeverWrap) {
    gEngine->GetGameInfo()->SetDifficulty(2);
    AddGoods("gem", "OneShot", 1000);
    const unsigned stack = Give("gem", 5), sword = Give("sword");
    // Rates of -150 and 150 stop at 0 instead of going below it. At difficulty 2 the second limit,
    // 300, applies, and it applies to each piece: the depreciated 400 is cut to 300 and five bring
    // 1500. In the last case five times the limit wouldn't fit into 32 bits, yet the price must
    // still come out as 5000.
    const struct {
        Entries market;
        unsigned buy, sellOne, sellFive;
    } cases[] = {
        {{}, 1000, 1000, 5000},
        {{{"marketCostAdjustment", -25}, {"marketDepreciation", 60}}, 751, 400, 2000},
        {{{"marketDepreciation", 60}, {"maxPlayerPurchase", {9000, 300}}}, 1000, 300, 1500},
        {{{"marketCostAdjustment", -150}, {"marketDepreciation", 150}}, 0, 0, 0},
        {{{"maxPlayerPurchase", 1'000'000'000}}, 1000, 1000, 5000},
    };
    // The binding copies the case, so a sword can be added to its record although the array is
    // const.
    for (auto [market, buy, sellOne, sellFive] : cases) {
        market.emplace_back("marketSwordTable", "sword");
        OpenShop(market);
        EXPECT_EQ(GetMarket().GetBuyPrice(FindOffer("sword"), 1), buy);
        EXPECT_EQ(GetMarket().GetSellPrice(sword, 1), sellOne);
        EXPECT_EQ(GetMarket().GetSellPrice(stack, 1), sellFive);
    }
    // The five gems would bring 5000, but the purse stops at 2'000'000'000.
    m_player->SetCurrentMoney(1'999'999'999);
    ASSERT_TRUE(Sell("gem"));
    EXPECT_EQ(GetGold(), 2'000'000'000u);
}

TEST_F(MarketTest, ARefusalShowsItsDialogAndChangesNothing) {
    OpenArmory();
    const auto expectRefusal = [&](const char* tag, const std::function<bool()>& deal) {
        // The number of objects is part of the comparison, so an item that was made for a refused
        // deal and left over would be noticed. The frame before the second look gives delayed
        // effects time to show.
        const auto before = std::tuple(GetGold(), GetBelongings(), GetStatus("sword"), ObjectManager::GetNumObjects());
        EXPECT_FALSE(deal()) << tag;
        m_world.Frame();
        EXPECT_THAT(TakeDialogs(), ElementsAre(tag));
        EXPECT_EQ(std::tuple(GetGold(), GetBelongings(), GetStatus("sword"), ObjectManager::GetNumObjects()), before);
    };
    // One coin short of the price of 1200. With exactly 1200 the same purchase succeeds at the end
    // of the test.
    m_player->SetCurrentMoney(1199);
    EXPECT_EQ(GetBuyText(FindOffer("sword")), "MarketCostTooExpensive");
    expectRefusal("tagMarketError01", [&] { return Buy("sword"); });

    m_player->SetCurrentMoney(1200);
    // The gold would do for a herb at 120, so the full bag is the only reason left to refuse it.
    for (int i = 0; i < 4; ++i) Give("pebble", 5);
    expectRefusal("tagMarketError02", [&] { return Buy("herb"); });
    EXPECT_EQ(GetSellText("pebble"), "CanNotBeSoldHere");
    expectRefusal("tagMarketError04", [&] { return Sell("pebble"); });

    GuestBuys(0);
    expectRefusal("tagMarketError03", [&] { return Buy("axe"); });
    EXPECT_TRUE(Buy("sword")) << "it needs no room in the bag, and the gold is just enough";
}

TEST_F(MarketTest, TheOldestSalesMakeRoomInTheBuyBackList) {
    m_world.Record("half.tex", {{"width", 320}, {"height", 288}});
    OpenArmory();
    for (const char* name : {"bed", "table", "cart"}) {
        // The shelf has room for two items of this size. The third sale pushes out the bed, which
        // was sold first.
        AddGoods(name, "OneShot", 10, "half.tex");
        ASSERT_TRUE(gGameEngine->PlayerSaleRequest(m_id, m_world.Make<Item>(name).GetObjectId(), true));
    }
    EXPECT_THAT(List(GetShelf(Tab::BuyBack)), ElementsAre("table", "cart"));
}

TEST_F(MarketTest, AMerchantMayLeaveAsItsGoodsArrive) {
    struct Script : EventHandlerInterface {
        // The merchant is destroyed in the middle of the purchase, while the sword is being added.
        // The deal must still be completed, gold included, without touching the merchant
        // afterwards.
        void HandleEvent(const GameEvent&) override { ObjectManager::DestroyObject(merchantId); }
        const char* GetOwnerClassName() const override { return "Script"; }
        unsigned merchantId = 0;
    } script;
    OpenArmory();
    script.merchantId = m_id;
    EventManager::Register(GameEvent_ItemAdd::kNumber, &script);
    EXPECT_TRUE(Buy("sword"));
    // The script is a local variable, so it must be unregistered before the test ends.
    EventManager::UnRegister(GameEvent_ItemAdd::kNumber, &script);
    m_world.Frame();
    EXPECT_THAT(GetBelongings(), ElementsAre(Pair("sword", 1)));
    EXPECT_EQ(GetGold(), 5000u - 1200);
    EXPECT_EQ(gGameEngine->GetServerServices()->GetMarketServer(m_id), nullptr);
}

// --- With other machines ---------------------------------------------------------------------------------------------

// Requests for stock reach the server when the test says so.
class SlowMarketTest : public MarketTest {
protected:
    // Only purchase requests are held back. The other messages use the base class and arrive at
    // once.
    struct SlowLine : GameEngineInboundInterface {
        void C2S_MarketPurchaseRequest(unsigned id, unsigned level, unsigned seed, unsigned slot,
                                       unsigned buyer) override {
            requests.push_back(
                [=, this] { GameEngineInboundInterface::C2S_MarketPurchaseRequest(id, level, seed, slot, buyer); });
        }
        std::vector<std::function<void()>> requests;
    };

    SlowMarketTest() {
        // The line is set before the shop opens, so all later purchases pass through it. The
        // destructor puts the stub back while m_line still exists.
        gGameEngine->SetNetworkInterface(&m_line);
        OpenArmory();
    }
    ~SlowMarketTest() override { gGameEngine->SetAsNetworkStub(); }
    void Deliver() {
        // The exchange empties the list before the first request runs. A request made during
        // delivery thus waits for the next call and can't disturb the loop.
        for (const auto& request : std::exchange(m_line.requests, {})) request();
        m_world.Frame();
    }

    SlowLine m_line;
};

TEST_F(SlowMarketTest, GoldForOneBuysOne) {
    // The axe leaves exactly 50. The gold is still in the purse while the request is under way,
    // but it counts as spent: neither the sword nor the herb at 120 can be paid from the rest.
    const unsigned gold = GetMarket().GetBuyPrice(FindOffer("axe"), 1) + 50;
    m_player->SetCurrentMoney(gold);
    EXPECT_TRUE(Buy("axe"));
    EXPECT_EQ(GetStatus("axe"), Status::PurchaseRequested);
    EXPECT_FALSE(Buy("axe"));
    EXPECT_FALSE(Buy("sword"));
    EXPECT_FALSE(Buy("herb"));
    EXPECT_THAT(TakeDialogs(), ElementsAre("tagMarketError03", "tagMarketError01", "tagMarketError01"));
    EXPECT_EQ(GetGold(), gold);
    Deliver();
    EXPECT_EQ(GetGold(), 50u);
    EXPECT_THAT(GetBelongings(), ElementsAre(Pair("axe", 1)));
}

TEST_F(SlowMarketTest, WhatIsNoLongerPaidForOrHasNoMoreRoomGoesBackToTheShelf) {
    EXPECT_TRUE(Buy("axe"));
    // Gold is checked again when the answer arrives. The player now has too little for the axe, so
    // nothing is taken from him and the slot is released.
    m_player->SetCurrentMoney(1000);  // he has spent the rest elsewhere
    Deliver();
    EXPECT_THAT(TakeDialogs(), ElementsAre("tagMarketError01"));
    EXPECT_EQ(GetGold(), 1000u);
    EXPECT_THAT(GetBelongings(), IsEmpty());
    EXPECT_EQ(GetStatus("axe"), Status::Available);

    for (const char* name : {"bag", "satchel"}) AddGoods(name, "OneShot_Sack", 100);
    OpenShop({{"marketRingTable", "bag"}, {"marketAmuletTable", "satchel"}});
    // With the first bag these make five, so there is room for one more. Both purchases pass the
    // check when they are asked for, but on delivery the first takes the last place and the second
    // is refused. Only one is paid: 1000 - 100 = 900.
    for (int number = 2; number <= 5; ++number) Give("bag");
    EXPECT_TRUE(Buy("bag") && Buy("satchel"));
    Deliver();
    EXPECT_THAT(TakeDialogs(), ElementsAre("tagMarketError02"));
    EXPECT_EQ(GetGold(), 900u);
}

TEST_F(SlowMarketTest, TheFirstBuyerGetsTheSlotAndAloneCanSellItBack) {
    EXPECT_TRUE(Buy("axe"));
    // The guest's request goes through m_network and overtakes the player's, which is still
    // waiting in the line.
    GuestBuys(0);
    Deliver();
    EXPECT_THAT(TakeDialogs(), ElementsAre("tagMarketError03"));
    EXPECT_EQ(GetGold(), 5000u);
    EXPECT_THAT(GetBelongings(), IsEmpty());

    // Two attempts fail first: the player didn't buy the axe, and the guest's seed belongs to
    // another stock.
    SellBack(0, m_me);
    m_network.C2S_MarketSellBack(m_id, GetMarket().GetMerchantLevel(), GetMarket().GetStockSeed() + 1, 0, kGuest);
    EXPECT_EQ(GetStatus("axe"), Status::Sold);
    SellBack(0, kGuest);
    EXPECT_EQ(GetStatus("axe"), Status::Available);
}

TEST_F(SlowMarketTest, AStaleRequestTakesNoSlotOffTheShelf) {
    const auto askForOldStock = [&](unsigned slot, unsigned playerId) {
        m_network.C2S_MarketPurchaseRequest(m_id, GetMarket().GetMerchantLevel(), 0, slot, playerId);
    };
    EXPECT_TRUE(Buy("axe"));
    // Neither the player's pending axe nor the sword on sale may change because a guest asks for
    // an old stock.
    askForOldStock(0, kGuest);
    askForOldStock(1, kGuest);
    EXPECT_EQ(GetStatus("axe"), Status::PurchaseRequested);
    EXPECT_EQ(GetStatus("sword"), Status::Available);
    EXPECT_THAT(TakeDialogs(), IsEmpty());
    // The same outdated request in the player's own name is answered with a refusal, which ends
    // his pending purchase and frees the axe.
    askForOldStock(0, m_me);
    EXPECT_EQ(GetStatus("axe"), Status::Available);
    EXPECT_THAT(TakeDialogs(), ElementsAre("tagMarketError03"));
}

// The goods come onto the shelves one after the other, while others already trade.
TEST_F(MarketTest, WhatIsSoldOrSoldBackBeforeItIsOnTheShelfIsShownSo) {
    OpenArmory();
    // With no frames run, the messages that follow concern slots whose goods aren't on the shelf
    // yet. Their status must be kept until the items arrive: slot 0 comes as sold and is then
    // freed, while slot 1 goes to the guest.
    Restock(7, /*sold=*/{0}, /*frames=*/0);
    m_network.S2C_MarketItemStatusUpdate(m_id, 0, Status::Available);
    m_network.S2C_MarketPurchaseConfirmation(m_id, 1, kGuest);
    m_world.Frames(30);
    EXPECT_EQ(GetStatus("axe"), Status::Available);
    EXPECT_EQ(GetStatus("sword"), Status::Sold);
}

TEST_F(MarketTest, AServerKnowsSixHundredSlots) {
    struct Listener : GameEngineInboundInterface {
        void S2C_MarketUpdate(unsigned, const std::string&, unsigned, unsigned,
                              const std::vector<unsigned>& slots) override {
            sold = slots;
        }
        std::vector<unsigned> sold;
    } listener;
    OpenArmory();
    // Slots run from 0 to 599, so 600 is ignored. The armory fills only three, but the server
    // notes the others without asking whether goods lie there. It reports them in ascending order,
    // not in the order of sale.
    for (const unsigned slot : {599, 600, 7}) GuestBuys(slot);
    gGameEngine->SetNetworkInterface(&listener);
    m_network.C2S_MarketUpdateRequest(m_id);
    // The stub is put back before the listener goes out of scope.
    gGameEngine->SetAsNetworkStub();
    EXPECT_THAT(listener.sold, ElementsAre(7, 599));
}

// --- Factions --------------------------------------------------------------------------------------------------------

TEST_F(MarketTest, AFactionSellsEachTierToThoseWhoHaveEarnedIt) {
    AddGoods("medal", "OneShot", 10);
    AddGoods("crown", "OneShot", 10);
    m_world.Record("friends", {{"marketWeaponTable", "sword"}});
    m_world.Record("respected", {{"marketPotionTable", "herb"}});
    m_world.Record("honored", {{"marketStaticItems", {"axe", "medal"}}});
    m_world.Record("revered", {{"marketArmorTable", "crown"}});
    // For this type of merchant the tab shows the tier and not the kind of goods, so the axe lies
    // under Armor and the herb under Ranged. The static leaf joins the lowest tier, and the pebble
    // from the ordinary axe table isn't offered.
    OpenShop({{"friendlyNormalTable", "friends"},
              {"respectedNormalTable", "respected"},
              {"honoredNormalTable", "honored"},
              {"reveredNormalTable", "revered"},
              {"marketStaticTable", "leaf"},
              {"marketAxeTable", "pebble"}},
             "Faction");
    EXPECT_THAT(List(GetShelf(Tab::Melee)), ElementsAre("sword", "leaf"));
    EXPECT_THAT(List(GetShelf(Tab::Ranged)), ElementsAre("herb"));
    EXPECT_THAT(List(GetShelf(Tab::Armor)), ElementsAre("axe", "medal"));
    EXPECT_THAT(List(GetShelf(Tab::Misc)), ElementsAre("crown"));
    Tab tab = Tab::BuyBack;
    // BuyBack is empty, while Melee and Armor hold two items each.
    gGameEngine->OpenMarket(m_id, tab, {});
    EXPECT_EQ(tab, Tab::Melee) << "the lower tier wins a tie";

    // The standing is compared without rounding: 2999.5 is too little for the honored tier and
    // 3000 is enough. The crown, one tier higher, is still refused.
    SetStanding(2999.5f);
    EXPECT_EQ(GetBuyText(FindOffer("medal")), "MarketCostReputationTooLow");
    EXPECT_FALSE(Buy("medal"));
    SetStanding(3000);
    EXPECT_FALSE(Buy("crown"));
    EXPECT_THAT(TakeDialogs(), ElementsAre("tagMarketError05", "tagMarketError05"));
    EXPECT_EQ(GetGold(), 5000u);

    EXPECT_TRUE(Buy("medal") && Buy("sword") && Buy("sword"));
    m_world.Frame();
    // At 3000 a tenth is taken off: the medal costs 9 instead of 10 and each sword 900.
    EXPECT_EQ(GetGold(), 5000u - 9 - 2 * 900);
    EXPECT_THAT(GetBelongings(), ElementsAre(Pair("medal", 1), Pair("sword", 2)));

    // With the visit over, the medal goes to the buy-back list instead of being refunded, and from
    // there it can be had without the standing its tier asks for.
    gGameEngine->CloseMarket(m_id);
    ASSERT_TRUE(Sell("medal"));
    SetStanding(0);
    EXPECT_TRUE(gGameEngine->PlayerPurchaseRequest(m_id, GetShelf(Tab::BuyBack).GetFirstItem())) << "at any standing";

    // The second stock arrives after a single frame, while goods of the first are still waiting.
    // Without dropping those, the shelf would show some items twice.
    Restock(5, {}, 1);
    Restock(6);
    EXPECT_THAT(List(GetShelf(Tab::Melee)), ElementsAre("sword", "leaf")) << "nothing waits from the stock before";
}

}  // namespace
}  // namespace GAME
