/*
 * Checks trades between the main player and partners who exist here as ids. Calls on m_trade are
 * what the main player does, calls on m_others are what arrives from the partners, and m_line
 * writes down what goes out to them. TakeSent empties that record, so an expectation covers the
 * messages since the last one. Most of the longer cases start from Bargain and end in
 * ExpectIdleWith, which checks that the manager is free again and that goods, gold and the number
 * of objects add up.
 */
#include <functional>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/world/World.h"
#include "game/core/GameUIInterface.h"
#include "game/inventory/trade/TradeManager.h"
#include "tests/inventory/trade/TradeFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

// Bert and Cora play on other machines. The test speaks for them, and hears what is sent to them.
class TradeManagerTest : public TradeFixture {
protected:
    static constexpr unsigned kBert = 0x20000005, kCora = 0x30000005, kBertsItem = 0x20000100;

    // Stands in for the connection. Messages are noted as receiver and content, in the order they
    // are sent, while the sender is left out.
    struct Line : GameEngineInboundInterface {
        void TradeInitiate(unsigned, unsigned to) override { Note("initiate", to); }
        void TradeCancel(unsigned, unsigned to) override { Note("cancel", to); }
        void TradeFinalize(unsigned, unsigned to) override { Note("accept", to); }
        void TradeAddItem(unsigned, unsigned to, const Vec2& cell, const ItemReplicaInfo& item) override {
            // The cell is counted in cells, not pixels: the second place in a row is noted as 1.
            // The row itself isn't noted.
            Note(item.baseName + " at " + std::to_string(static_cast<int>(cell.x)), to);
        }
        void TradeRemoveItem(unsigned, unsigned to, unsigned) override { Note("remove", to); }
        void TradeSetGoldAmount(unsigned, unsigned to, unsigned gold) override { Note(std::to_string(gold), to); }
        void DisplayMessageRemote(unsigned to, unsigned, bool, const std::string& tag) override { Note(tag, to); }
        void Note(const std::string& what, unsigned to) { sent.push_back((to == kBert ? "Bert: " : "Cora: ") + what); }
        Names sent;
    };

    TradeManagerTest() {
        // One row of 64 / 32 = 2 cells for each side, so a third item of one cell finds no room.
        for (TradeState* side : {&m_trade.GetMyTradeState(), &m_trade.GetHisTradeState()})
            side->GetInventorySack().SetDims(64, 32, false);
        std::vector<PlayerNetBasicInfo> players(3);
        players[0].heartbeat.playerId = m_me;
        players[1].heartbeat.playerId = kBert;
        players[2].heartbeat.playerId = kCora;
        gGameEngine->GetPlayerManagerClient()->HandlePlayerUpdate(players);
        Give("herb", 3);
        Give("leaf");
        // The baseline for ExpectIdleWith is two items, the herbs and the leaf. It must be counted
        // after both are given and before a trade makes copies.
        m_numObjects = ObjectManager::GetNumObjects();
        // Set last, so that nothing from the setup gets into the notes.
        gGameEngine->SetNetworkInterface(&m_line);
    }
    // m_line dies with this object while the world of the base class lives on, so the engine has
    // to let go of it first.
    ~TradeManagerTest() override { gGameEngine->SetAsNetworkStub(); }

    Names TakeSent() { return std::exchange(m_line.sent, {}); }
    void Answer(unsigned char answer) {
        EXPECT_THAT(TakeDialogs(answer), ElementsAre("tagTradeError03"));
        // The answer takes effect in Update, not when the dialog closes. A test that needs the
        // moment in between calls TakeDialogs itself.
        m_trade.Update();
    }
    void OpenTrade() {
        // An invitation sent to Bert and one received from him open the trade without a question.
        // The messages of the opening are dropped, so the tests begin with an empty record.
        m_trade.HandleInitiateTradeOutbound(kBert, true);
        m_others.TradeInitiate(kBert, m_me);
        ASSERT_TRUE(m_trade.GetIsTradeActive());
        TakeSent();
    }
    bool Offer(const std::string& record) {
        const unsigned itemId = FindOwn(record);
        // The trade holds a copy of the item. The original leaves the bag only after the offer is
        // taken, so a refused offer leaves the player's belongings alone.
        if (!m_trade.HandleAddItemOutbound({}, itemId)) return false;
        m_player->GetControllerAs<ControllerPlayer>()->SendRemoveItemFromInventory(itemId);
        RunCommands();
        return true;
    }
    // Three herbs and 300 gold against a sword and 50 gold.
    void Bargain() {
        // The main player would end with 5000 - 300 + 50 = 4750 gold. The herbs lie in cell 0 of
        // one side and the sword in cell 1 of the other.
        OpenTrade();
        ASSERT_TRUE(Offer("herb"));
        m_trade.HandleSetGoldAmountOutbound(300);
        m_others.TradeAddItem(kBert, m_me, {1, 0}, {.itemId = kBertsItem, .baseName = "sword", .seed = 9});
        m_others.TradeSetGoldAmount(kBert, m_me, 50);
        EXPECT_THAT(TakeSent(), ElementsAre("Bert: herb at 0", "Bert: 300"));
    }
    void ExpectIdleWith(const std::map<std::string, unsigned>& belongings, unsigned gold) {
        // Items on their way into or out of the bag are still waiting as commands, so these must
        // run before anything is counted.
        RunCommands();
        EXPECT_TRUE(m_trade.AbleToTrade());
        EXPECT_EQ(m_trade.GetTradePartner(), 0u);
        EXPECT_EQ(GetBelongings(), belongings);
        EXPECT_EQ(GetGold(), gold);
        EXPECT_EQ(ObjectManager::GetNumObjects(), m_numObjects) << "two items, and no copies";
    }
    void ExpectAsBefore() { ExpectIdleWith({{"herb", 3}, {"leaf", 1}}, 5000); }
    // Without a frame, in which the server would tell that the others aren't there.
    static void RunCommands() { gEngine->GetWorld()->RunCommands(); }

    // Notes what the last save holds.
    struct Host : GameUIInterface {
        // Registers itself with the engine for its own lifetime, so a test can keep it as a local
        // variable. It must be made before the save it should notice.
        explicit Host(TradeManagerTest& test) : m_test(test) { gGameEngine->SetUI(this); }
        ~Host() override { gGameEngine->SetUI(nullptr); }
        void SaveGame() override { saved = m_test.GetBelongings(); }
        std::map<std::string, unsigned> saved;

    private:
        TradeManagerTest& m_test;
    };

    // Both references are taken from the engine that the base class has set up, which is complete
    // before these members are initialised.
    TradeManager& m_trade = *gGameEngine->GetTradeManager();
    GameEngineNetworkInterface& m_others = *gGameEngine->GetInboundNetworkInterface();
    Line m_line;
    unsigned m_numObjects = 0;
};

// --- Invitations -----------------------------------------------------------------------------------------------------

TEST_F(TradeManagerTest, AnInvitationIsAskedOnceAndKeepsOthersAway) {
    // The player's own id and 0 are ignored, and Bert's second invitation adds no second dialog.
    // Cora comes while Bert's question is open and is turned away at once.
    for (const unsigned from : {m_me, 0u, kBert, kBert, kCora}) m_others.TradeInitiate(from, m_me);
    EXPECT_FALSE(m_trade.AbleToTrade());
    EXPECT_THAT(TakeSent(), ElementsAre("Cora: tagTradeError01", "Cora: cancel"));
    Answer(0);
    EXPECT_THAT(TakeSent(), ElementsAre("Bert: tagTradeError02", "Bert: cancel"));
    m_others.TradeCancel(kBert, m_me);
    EXPECT_THAT(TakeSent(), IsEmpty()) << "an echo isn't echoed";
    ExpectAsBefore();

    m_others.TradeInitiate(kBert, m_me);
    Answer(1);
    EXPECT_THAT(TakeSent(), ElementsAre("Bert: initiate"));
    EXPECT_TRUE(m_trade.GetIsTradeActive());
    EXPECT_EQ(m_trade.GetTradePartner(), kBert);
}

TEST_F(TradeManagerTest, AnInviterWhoCancelsTakesTheQuestionAlong) {
    // In the second round the yes has been given, but Update hasn't acted on it when the cancel
    // arrives. The cancel has to discard the answer as well as the dialog.
    for (const bool isAnswered : {false, true}) {
        m_others.TradeInitiate(kBert, m_me);
        if (isAnswered) TakeDialogs(1);
        m_others.TradeCancel(kBert, m_me);
        EXPECT_THAT(TakeSent(), ElementsAre("Bert: cancel"));
        EXPECT_THAT(TakeDialogs(), IsEmpty());
        EXPECT_TRUE(m_trade.AbleToTrade());
    }
    m_others.TradeInitiate(kCora, m_me);
    m_trade.Update();
    EXPECT_FALSE(m_trade.GetIsTradeActive()) << "the old yes is not for her";
}

TEST_F(TradeManagerTest, NobodyReplacesThePartnerOfAnOpenTrade) {
    // Cora's question stays open while the trade with Bert begins, so the yes to her comes too
    // late and is sent as a refusal.
    m_others.TradeInitiate(kCora, m_me);
    Bargain();
    Answer(1);
    EXPECT_THAT(TakeSent(), ElementsAre("Cora: tagTradeError02", "Cora: cancel"));
    // Inviting her from an open trade sends nothing. The two messages below answer her own
    // invitation.
    m_trade.HandleInitiateTradeOutbound(kCora, true);
    m_others.TradeInitiate(kCora, m_me);
    EXPECT_THAT(TakeSent(), ElementsAre("Cora: tagTradeError01", "Cora: cancel"));

    m_trade.HandleFinalizeTradeOutbound();
    // Messages count only from the partner, and the main player's own id is no exception. The
    // acceptance is given first because a change of gold or items that got through would withdraw
    // it.
    for (const unsigned stranger : {kCora, m_me}) {
        m_others.TradeSetGoldAmount(stranger, m_me, 999);
        m_others.TradeRemoveItem(stranger, m_me, kBertsItem);
        m_others.TradeFinalize(stranger, m_me);
        m_others.TradeCancel(stranger, m_me);
    }
    EXPECT_EQ(m_trade.GetTradePartner(), kBert);
    EXPECT_TRUE(m_trade.GetMyTradeState().GetFinalized());
    EXPECT_EQ(m_trade.GetHisTradeState().GetGoldAmount(), 50u);
    EXPECT_THAT(List(m_trade.GetHisTradeState().GetInventorySack()), ElementsAre("sword"));
}

// --- The exchange ----------------------------------------------------------------------------------------------------

TEST_F(TradeManagerTest, TheSecondAcceptanceExchangesOnce) {
    Bargain();
    // Cell {1, 0} of the message becomes pixel 1 * 32 = 32 in the sack.
    EXPECT_EQ(m_trade.GetHisTradeState().GetInventorySack().GetItemPosition(kBertsItem), (Vec2{32, 0}));
    m_others.TradeRemoveItem(kBert, m_me, 0);  // confirms a change that nobody has made
    m_others.TradeFinalize(kBert, m_me);
    // One acceptance moves nothing; the gold changes hands with the second.
    EXPECT_EQ(GetGold(), 5000u);
    m_trade.HandleFinalizeTradeOutbound();
    // The exchange ends with a cancel to the partner, and the trade stays active until his own
    // cancel arrives. In between, further acceptances, gold and items have no effect, or the goods
    // would change hands twice.
    EXPECT_THAT(TakeSent(), ElementsAre("Bert: accept", "Bert: cancel"));

    m_others.TradeFinalize(kBert, m_me);
    m_trade.HandleFinalizeTradeOutbound();
    m_others.TradeSetGoldAmount(kBert, m_me, 7);
    EXPECT_FALSE(Offer("leaf"));
    EXPECT_THAT(TakeSent(), IsEmpty());
    EXPECT_TRUE(m_trade.GetIsTradeActive());
    m_others.TradeCancel(kBert, m_me);
    // 5000 - 300 + 50 = 4750.
    ExpectIdleWith({{"leaf", 1}, {"sword", 1}}, 4750);
}

// Or a side that is killed would have its offer again.
TEST_F(TradeManagerTest, AnExchangeIsSavedAtOnce) {
    Bargain();
    const Host host(*this);
    m_others.TradeFinalize(kBert, m_me);
    m_trade.HandleFinalizeTradeOutbound();
    m_world.Frames(2);
    EXPECT_THAT(host.saved, ElementsAre(Pair("leaf", 1), Pair("sword", 1)));
}

TEST_F(TradeManagerTest, EveryChangeOfAnOfferWithdrawsBothAcceptances) {
    Bargain();
    // The changes build on each other: the leaf goes into the cell beside the herbs, and the axe
    // comes after the sword has been taken out. The three made by the main player are reported to
    // Bert, while his own aren't sent back to him.
    const std::function<void()> changes[] = {
        [&] { m_trade.HandleSetGoldAmountOutbound(1); },
        [&] { m_others.TradeSetGoldAmount(kBert, m_me, 1); },
        [&] { Offer("leaf"); },
        [&] {
            // Taking an item out of the offer doesn't destroy it. The copy is handed to the
            // player, or its units would be missing at the end.
            const unsigned copy = m_trade.GetMyTradeState().GetInventorySack().GetFirstItem();
            m_trade.HandleRemoveItemOutbound(copy);
            m_player->GiveItemToCharacter(ObjectManager::GetObject<Item>(copy), true);
        },
        [&] { m_others.TradeRemoveItem(kBert, m_me, kBertsItem); },
        [&] { m_others.TradeAddItem(kBert, m_me, {}, {.itemId = kBertsItem + 1, .baseName = "axe"}); },
    };
    for (const auto& change : changes) {
        // The flags are set directly, since two real acceptances would exchange the offers at
        // once.
        for (TradeState* side : {&m_trade.GetMyTradeState(), &m_trade.GetHisTradeState()}) side->SetFinalized(true);
        change();
        EXPECT_FALSE(m_trade.GetMyTradeState().GetFinalized() || m_trade.GetHisTradeState().GetFinalized());
    }
    EXPECT_THAT(TakeSent(), ElementsAre("Bert: 1", "Bert: leaf at 1", "Bert: remove"));
    m_others.TradeCancel(kBert, m_me);
    ExpectAsBefore();
}

TEST_F(TradeManagerTest, AnItemWithoutRoomChangesNothing) {
    Bargain();
    // Herbs and leaf fill both cells of the own side, so the pebble is one too many. The refusal
    // must leave neither a copy nor a message behind, and the acceptance stands.
    ASSERT_TRUE(Offer("leaf"));
    Give("pebble");
    m_trade.HandleFinalizeTradeOutbound();
    TakeSent();
    const unsigned numObjects = ObjectManager::GetNumObjects();
    EXPECT_FALSE(Offer("pebble"));
    EXPECT_THAT(TakeSent(), IsEmpty());
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects);
    EXPECT_TRUE(m_trade.GetMyTradeState().GetFinalized()) << "the partner still counts on it";
}

TEST_F(TradeManagerTest, NoMoreGoldIsOfferedThanIsHeld) {
    OpenTrade();
    // The offer is cut to the 5000 held. After the first 1000 is spent, Update lowers it to 4000.
    m_trade.HandleSetGoldAmountOutbound(9000);
    m_player->SubtractMoney(1000);
    m_trade.Update();
    m_others.TradeFinalize(kBert, m_me);
    m_player->SubtractMoney(1000);
    // Accepting checks the gold again. The offer of 4000 is no longer covered, so 3000 is sent
    // instead of an acceptance, and Bert's earlier acceptance no longer counts.
    m_trade.HandleFinalizeTradeOutbound();
    EXPECT_THAT(TakeSent(), ElementsAre("Bert: 5000", "Bert: 4000", "Bert: 3000"));

    m_others.TradeSetGoldAmount(kBert, m_me, 1'999'999'000);
    m_trade.HandleFinalizeTradeOutbound();
    m_others.TradeFinalize(kBert, m_me);
    // 3000 - 3000 + 1'999'999'000. Adding first would pass through 2'000'002'000, and an amount of
    // 2'000'000'001 is already refused in AnImpossibleOfferCancelsTheTrade.
    EXPECT_EQ(GetGold(), 1'999'999'000u) << "the own gold is paid first";
}

// --- Other ends ------------------------------------------------------------------------------------------------------

TEST_F(TradeManagerTest, ACancelResetsWhenItIsEchoed) {
    Bargain();
    m_trade.HandleFinalizeTradeOutbound();
    // Cancelling only tells the partner; the offers stay in place until his cancel comes. That one
    // is answered too, hence two cancels in the record.
    m_trade.HandleCancelTradeOutbound(kBert);
    EXPECT_TRUE(m_trade.GetIsTradeActive());
    EXPECT_TRUE(m_trade.GetMyTradeState().GetFinalized()) << "the partner may have exchanged already";
    m_others.TradeCancel(kBert, m_me);
    EXPECT_THAT(TakeSent(), ElementsAre("Bert: accept", "Bert: cancel", "Bert: cancel"));
    ExpectAsBefore();
}

TEST_F(TradeManagerTest, WhoHasCancelledCannotAcceptBeforeTheEcho) {
    Bargain();
    m_others.TradeFinalize(kBert, m_me);
    m_trade.HandleCancelTradeOutbound(kBert);
    // Bert has accepted already, so an acceptance now would complete an exchange that the player
    // has just called off. It is dropped, and the bar is lifted with the reset, as the second
    // trade shows.
    m_trade.HandleFinalizeTradeOutbound();
    m_others.TradeCancel(kBert, m_me);
    EXPECT_THAT(TakeSent(), ElementsAre("Bert: cancel", "Bert: cancel"));
    ExpectAsBefore();

    OpenTrade();
    m_trade.HandleFinalizeTradeOutbound();
    EXPECT_THAT(TakeSent(), ElementsAre("Bert: accept")) << "in the next trade";
}

TEST_F(TradeManagerTest, APartnerWhoLeavesNeedsNoEcho) {
    Bargain();
    // With the partner gone no echo can come, so the trade is reset and the offer returned at
    // once.
    gGameEngine->RemovePlayerFromGame(GetHostOfObject(kBert));
    ExpectAsBefore();

    Bargain();  // with somebody whom the game no longer lists
    // Bert is no longer listed as a player, so this cancel resets directly instead of waiting for
    // him.
    m_trade.HandleCancelTradeOutbound(kBert);
    ExpectAsBefore();
}

TEST_F(TradeManagerTest, AnImpossibleOfferCancelsTheTrade) {
    // An id that is free, so those cases fail for their cell or record alone. The others use 0 and
    // the id of the player, which is already taken. The goods called air have no picture to give
    // them a size.
    constexpr unsigned kFree = kBertsItem + 1;
    AddGoods("air", "OneShot", 1, "");
    const struct {
        Vec2 cell;
        ItemReplicaInfo item;
    } offers[] = {
        {{}, {.itemId = 0, .baseName = "axe"}},
        {{}, {.itemId = m_me, .baseName = "axe"}},
        {{std::numeric_limits<float>::quiet_NaN(), 0}, {.itemId = kFree, .baseName = "axe"}},
        {{}, {.itemId = kFree, .baseName = "air"}},
        {{}, {.itemId = kFree, .baseName = "no such record"}},
    };
    for (const auto& [cell, item] : offers) {
        // A new trade in each round also shows that the failed one left nothing behind. The reset
        // comes without an echo from Bert.
        Bargain();
        m_others.TradeAddItem(kBert, m_me, cell, item);
        EXPECT_THAT(TakeSent(), ElementsAre("Bert: cancel"));
        ExpectAsBefore();
    }
    Bargain();
    // Bert names an item from the player's bag and one from the player's side of the trade.
    // Neither is his to remove, and both are still there at the end.
    m_others.TradeRemoveItem(kBert, m_me, FindOwn("leaf"));
    m_others.TradeRemoveItem(kBert, m_me, m_trade.GetMyTradeState().GetInventorySack().GetFirstItem());
    m_others.TradeSetGoldAmount(kBert, m_me, 2'000'000'001);
    EXPECT_THAT(TakeSent(), ElementsAre("Bert: cancel"));
    ExpectAsBefore();
}

TEST_F(TradeManagerTest, WhenPlayEndsTheOfferIsBackForTheLastSave) {
    // Creating an item through the network does nothing here, so an offer that relied on that way
    // back would be missing from the save.
    struct DeadLine : Line {
        void CreateItem(unsigned, const WorldCoords&, const ItemReplicaInfo&, std::wstring*) override {}
    } deadLine;
    Bargain();
    const Host host(*this);
    gGameEngine->SetNetworkInterface(&deadLine);
    // The save is made while play ends, so the offer must be back in the bag before it, with no
    // frame and no message to the partner.
    gGameEngine->ExitPlayingMode();
    EXPECT_THAT(host.saved, ElementsAre(Pair("herb", 3), Pair("leaf", 1)));
    EXPECT_THAT(deadLine.sent, IsEmpty());
    ExpectAsBefore();
}

}  // namespace
}  // namespace GAME
