// Whenever a game ends, each thing and coin is in one player's file, or on the ground. Three players with small bags
// get, buy and trade things by chance, until one of them leaves at any moment, who may be the server's.
#include <sys/mman.h>

#include <numeric>
#include <random>

#include "engine/data/CheckedStream.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/trade/MarketTypes.h"
#include "tests/machines/Scenes.h"

namespace GAME {
namespace {

constexpr int kMessageFrames = 5;  // long enough for a message and its answer

// In coins, so that a purchase changes nothing. The digits tell what is missing.
constexpr std::pair<const char*, int> kPrices[] = {{"sword", 100}, {"ring", 100'000}, {"pelt", 10'000'000}};

// Counts the bag and what is worn, as inventoryOnly is false. A pelt, two rings, a sword and 340
// coins make 10'200'440. The ids are collected only because the call wants a place for them.
int GetWorth(const Player& player) {
    int worth = static_cast<int>(player.GetCurrentMoney());
    std::vector<unsigned> ids;
    for (const auto& [record, price] : kPrices)
        worth += price * player.GetItemCount(record, {}, {}, ids, /*onlyComplete=*/false, /*ignoreAffixes=*/true,
                                             /*inventoryOnly=*/false);
    return worth;
}

int GetWorthOnGround() {
    int worth = 0;
    // Asks every object, and most ids needn't belong to an item, hence the test for null. Things
    // in a bag or in a trade aren't in the world and are left out, so nothing is counted twice. A
    // stack counts with its full size.
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        const auto* item = ObjectManager::GetObject<Item>(id);
        for (const auto& [record, price] : kPrices) {
            if (item && item->IsInWorld() && item->GetObjectName() == record)
                worth += price * static_cast<int>(item->GetStackSize());
        }
    }
    return worth;
}

// One machine's part. All draw the same numbers, so each knows whose turn it is and what is handed out.
class Dealer {
public:
    Dealer(Machine& machine, unsigned seed) : m_machine(machine), m_chance(seed) {
        // Both sides of the trade are made narrow on every machine, so that they soon fill up and
        // offers get refused, and so that a machine has the same room for its partner's things as
        // he has himself.
        for (TradeState* side : {&m_trade.GetMyTradeState(), &m_trade.GetHisTradeState()})
            side->GetInventorySack().SetGridSize(3, 1);
    }

    // Each call moves the generator on. All machines must therefore call it equally often, and
    // never under a condition that depends on the own seat, or from then on they would disagree
    // about whose turn it is.
    int Pick(int count) { return static_cast<int>(m_chance() % static_cast<unsigned>(count)); }
    int GetHandedOut() const { return m_handedOut; }

    void Act() {
        // All three numbers are drawn before anybody asks whether it is his turn, and also when
        // the action doesn't use them.
        const int seat = 1 + Pick(3), action = Pick(12), number = Pick(1000);
        const bool isActing = m_machine.Is(seat);
        // The result is one of the two other seats, never his own: for seat 3 it is 1 + 3 % 3 = 1
        // or 1 + 4 % 3 = 2. The draw happens on every machine, as the condition on the seat is
        // inside Invite.
        if (action == 0) return Invite(seat, 1 + (seat + Pick(2)) % 3);
        if (action <= 2) return Answer(seat, action == 1);
        // Handing out, dropping, inviting and answering are called on all machines, because the
        // others have to add to the same sum or wait for as many frames. The remaining actions
        // concern only the one who acts.
        if (action == 3) HandOut(isActing, "gold", 1 + number % 50);
        if (action == 4) HandOut(isActing, kPrices[number % 3].first, kPrices[number % 3].second);
        if (action == 5 && isActing) Buy();
        if (action == 6 && isActing) m_trade.HandleSetGoldAmountOutbound(static_cast<unsigned>(number));
        if (action == 7 && isActing) TakeBack();
        if (action == 8 && isActing) PickUp();
        if (action == 9) Drop(isActing, number);
        if (action >= 10 && isActing) Offer(number);
        // From 0 to 2 frames are less than a message and its answer take, so the next action may
        // well meet one that is still under way.
        m_machine.Frames(number % 3);
    }

private:
    void Invite(int seat, int invitedSeat) {
        if (m_machine.Is(seat)) m_trade.HandleInitiateTradeOutbound(GetPlayerIdOfHost(invitedSeat), /*asInviter=*/true);
        // The first wait brings the invitation to the other machine, the second, after the dialogs
        // have been answered, brings the answer back.
        m_machine.Frames(kMessageFrames);
        DialogManager& dialogs = *gGameEngine->GetDialogManager();
        while (dialogs.GetCurrentDialog()) dialogs.Answer(1);
        m_machine.Frames(kMessageFrames);
    }
    // An acceptance that crosses a change can't be undone.
    void Answer(int seat, bool isYes) {
        m_machine.Frames(kMessageFrames);
        if (m_machine.Is(seat))
            isYes ? m_trade.HandleFinalizeTradeOutbound()
                  : m_trade.HandleCancelTradeOutbound(m_trade.GetTradePartner());
        m_machine.Frames(kMessageFrames);
    }
    void HandOut(bool isMine, const char* record, int worth) {
        // Added before the condition, so that every machine knows the whole sum and it doesn't
        // matter which of them survives to report it.
        m_handedOut += worth;
        if (!isMine) return;
        // For gold var1 has to be the number of coins, since the same number has just been added
        // to the sum.
        ItemReplicaInfo gift{.baseName = record, .var1 = static_cast<unsigned>(worth)};
        m_machine.GetPlayer().GiveItemToCharacter(Item::CreateItem(gift), /*quiet=*/true);
    }
    void Buy() const {
        const unsigned merchantId = m_machine.Find<Character>("merchant").GetObjectId();
        const auto& shelf = gGameEngine->GetMarketInventorySack(merchantId, Market_TypeEnum::Melee)->GetInventory();
        // The shelf may have been bought empty by now. Whether the player can pay or has room is
        // left to the request, and a refusal changes no sum.
        if (!shelf.empty()) gGameEngine->PlayerPurchaseRequest(merchantId, shelf.begin()->first);
    }
    void PickUp() const {
        for (const unsigned id : ObjectManager::GetObjectIds()) {
            const Item* item = GetLiveItem(id);
            // Takes the first thing it finds and stops, so there is one request for each turn.
            // Another player may have asked for the same thing shortly before.
            if (item && item->IsInWorld()) return m_machine.GetController().PickupItem(id);
        }
    }
    void Drop(bool isMine, int number) {
        if (isMine) m_machine.GetController().SendDropItemRandom(Choose(number));
        m_machine.Frames(kMessageFrames);  // what lies on the ground is gone with the server
    }
    void Offer(int number) {
        const unsigned itemId = Choose(number);
        // The order matters: the thing leaves the bag only when the trade has taken it. Without
        // the condition, a full trade would cost the player his sword.
        if (m_trade.HandleAddItemOutbound({}, itemId)) m_machine.GetController().SendRemoveItemFromInventory(itemId);
    }
    unsigned Choose(int number) const {  // 0: the player has nothing
        const Player& player = m_machine.GetPlayer();
        std::vector<unsigned> ids = player.GetInventory().GetInventoryItems();
        for (const unsigned itemId : player.GetAttachedItems()) ids.push_back(itemId);
        // An id can still be listed when its object is no longer live, so these are removed before
        // the choice. The number is then cut to the length: 500 with three things gives 500 % 3 =
        // 2, the third.
        std::erase_if(ids, [](unsigned itemId) { return !GetLiveItem(itemId); });
        return ids.empty() ? 0 : ids[static_cast<size_t>(number) % ids.size()];
    }
    void TakeBack() {
        const unsigned copyId = m_trade.GetMyTradeState().GetInventorySack().GetFirstItem();
        // Gives the thing back only if the trade has let go of it. Otherwise it would be in the
        // bag and in the offer at once.
        if (copyId != 0 && m_trade.HandleRemoveItemOutbound(copyId))
            m_machine.GetPlayer().GiveItemToCharacter(ObjectManager::GetObject<Item>(copyId), /*quiet=*/true);
    }

    Machine& m_machine;
    std::mt19937 m_chance;
    TradeManager& m_trade = *gGameEngine->GetTradeManager();
    int m_handedOut = 0;
};

using Save = std::vector<std::byte>;

// Writes into memory, not to a file, and copies the bytes, as they have to outlive the writer.
Save SavePlayer(const Machine& machine) {
    CheckedWriter writer;
    machine.GetPlayer().SaveNewFormatData(writer);
    return {writer.GetData().begin(), writer.GetData().end()};
}

// After the game.
template <class Ask>
auto AskSavedPlayer(Machine& machine, const Save& save, Ask ask) {
    // Loads the save into a new hero, asks him and destroys him again. The answer must be a value,
    // since a reference into the player would outlast him.
    CheckedReader reader;
    reader.OpenMemory(save.data(), save.size());
    Player& player = machine.Make<Player>("hero");
    player.SetIsControllingCharacter(true);
    EXPECT_TRUE(player.LoadNewFormatData(reader));
    const auto answer = ask(player);
    ObjectManager::DestroyObject(&player);
    return answer;
}

// What the machines of a game tell the test.
class SharedResult {
public:
    struct Result {
        int worth[4];  // on the ground, and by seat
        int handedOut;
    };

    // The machines are processes of their own, so ordinary memory would keep what they write from
    // the test. A shared mapping is seen by all of them. It begins as zeros, so a seat that nobody
    // took adds nothing to the sum.
    SharedResult()
        : m_memory(mmap(nullptr, sizeof(Result), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) {}
    ~SharedResult() { munmap(m_memory, sizeof(Result)); }
    // A copy would unmap the same memory a second time.
    SharedResult(const SharedResult&) = delete;
    SharedResult& operator=(const SharedResult&) = delete;

    Result* operator->() const { return static_cast<Result*>(m_memory); }
    int GetWorth() const { return std::accumulate(std::begin((*this)->worth), std::end((*this)->worth), 0); }

private:
    void* m_memory;
};

TEST(LastSaves, HoldEachThingOnceWheneverTheGameEnds) {
    const SharedResult result;
    const NetworkGame game{
        .numClients = 2, .placements = Place("merchant", 1, 24, 12), .setUpPlayer = [](Machine&, Player& player) {
            auto* controller = player.GetControllerAs<ControllerPlayer>();
            // Two cells are soon full, so that gifts, purchases and trades often meet a bag
            // without room.
            controller->GetInventoryCtrl().GetSack(0)->SetGridSize(2, 1);
        }};
    // The seed decides the whole course, and the trace names it, so a failure can be played again
    // with that seed alone.
    for (unsigned seed = 1; seed <= 20; ++seed) {
        SCOPED_TRACE(seed);
        RunMachines(game, [&, seed](Machine& machine) {
            machine.Seconds(0.5f);
            Dealer dealer(machine, seed);
            // From 10 to 49 turns. The number is drawn once, before the first of them, and like
            // every draw it is the same on all machines.
            for (int left = 10 + dealer.Pick(40); left > 0; --left) dealer.Act();
            const int leaver = 1 + dealer.Pick(3);
            // The leaver saves at once, perhaps in the middle of something. The others first get
            // the frames in which they hear of it and settle what was open with him.
            if (!machine.Is(leaver)) machine.Frames(kMessageFrames);
            if (machine.IsServer()) result->worth[0] = GetWorthOnGround();
            result->handedOut = dealer.GetHandedOut();
            // Saved before leaving and read afterwards, when the worth is that of the file and no
            // longer that of the game.
            const Save save = SavePlayer(machine);
            machine.LeaveGame();
            result->worth[machine.GetSeat()] = AskSavedPlayer(machine, save, GetWorth);
        });
        // Each of the three begins with 500 coins. If a ring and 20 coins were handed out, 1500 +
        // 100'020 = 101'520 must be found, neither less, which would be a loss, nor more, which
        // would be a second copy.
        ASSERT_EQ(result.GetWorth(), 3 * 500 + result->handedOut) << result->worth[0] << " on the ground";
    }
}

// One player accepts a sword and 120 gold for a ring, and another does so later. Around that moment one of them quits
// or is killed.
TEST(LastSaves, HoldATradeOnceWheneverOneSideGoes) {
    struct Course {
        int first, second, leaver, framesLeft;
        bool isKilled;
    };
    // Plays one course and returns what the saves hold beyond the first 500 coins of each player.
    // The 120 coins only change hands, so sword and ring must remain: 100 + 100'000.
    const auto play = [](const Course& course) {
        const SharedResult result;
        NetworkGame game{.numClients = std::max(course.first, course.second) - 1, .isPlayedTwice = false};
        game.setUpPlayer = [&course](Machine& machine, Player& player) {
            if (machine.Is(course.first)) Give(player, "sword");
            if (machine.Is(course.second)) Give(player, "ring");
        };
        RunMachines(game, [&](Machine& machine) {
            Save save;
            // Each save replaces the one before, as a file would be overwritten. The AutoSave that
            // follows makes sure that there is one, even for a player who is killed before the
            // game saves again.
            machine.whenSaving = [&] { save = SavePlayer(machine); };
            gGameEngine->AutoSave();
            OfferEverything(machine, course.first, course.second);
            TradeManager& trade = *gGameEngine->GetTradeManager();
            if (machine.Is(course.first)) {
                trade.HandleSetGoldAmountOutbound(120);
                trade.HandleFinalizeTradeOutbound();
            }
            machine.Frames(kMessageFrames);
            // The leaver stops after framesLeft frames, the others go on for 15. The second player
            // accepts after one frame, so if he is the leaver and has only one, he goes without
            // having accepted.
            for (int frame = 0; frame < (machine.Is(course.leaver) ? course.framesLeft : 15); ++frame) {
                if (machine.Is(course.second) && frame == 1) trade.HandleFinalizeTradeOutbound();
                machine.Frame();
            }
            const auto tellWorth = [&] { result->worth[machine.GetSeat()] = AskSavedPlayer(machine, save, GetWorth); };
            if (machine.Is(course.leaver) && course.isKilled) {
                // Told before the end, as nothing runs after KillProcess. His last save is all
                // that he has, while one who quits saves once more before he leaves.
                tellWorth();
                machine.KillProcess();
            }
            gGameEngine->AutoSave();
            machine.LeaveGame();
            tellWorth();
        });
        return result.GetWorth() - 500 * (game.numClients + 1);
    };
    constexpr struct {
        int first, second;
        int answerFrames;  // twice as many if a server is between them
    } kPairs[] = {{2, 3, 4}, {2, 1, 2}, {1, 2, 2}};
    for (const auto& [first, second, answerFrames] : kPairs) {
        for (const int leaver : {first, second}) {
            // Goes two frames beyond the answer, so that the departure falls before, during and
            // after the exchange. For the first pair these are 6 moments, for the others 4.
            for (int framesLeft = 1; framesLeft <= answerFrames + 2; ++framesLeft) {
                // Leaver 2 is killed at the even numbers and quits at the odd ones; for 1 and 3 it
                // is the other way round.
                const bool isKilled = (framesLeft + leaver) % 2 == 0;  // each way in every other frame: games take long
                ASSERT_EQ(play({first, second, leaver, framesLeft, isKilled}), 100'100)
                    << "machine " << leaver << " of " << first << " and " << second
                    << (isKilled ? " is killed after " : " quits after ") << framesLeft << " frames";
            }
        }
    }
}

TEST(LastSaves, ChargeEachDeathOnceHoweverEarlyItsVictimQuits) {
    RunMachines(NetworkGame{}, [](Machine& machine) {
        constexpr unsigned kExperience = 350, kPenalty = 100;
        Player& player = machine.GetPlayer();
        player.SetExperiencePoints(kExperience);
        // Far more damage than he has life, so he is dead before the first save is made.
        player.SubtractLife(100'000, {}, /*force=*/false, /*mayGib=*/false);
        std::vector<Save> saves;
        for (int frame = 0; frame < 200; ++frame) {
            // The first save comes before any frame has passed since the death, the others one
            // frame later each. So there are files from before and after the moment when the loss
            // is charged in the game.
            saves.push_back(SavePlayer(machine));
            machine.Frame();
        }
        machine.LeaveGame();
        // Each of the 200 files must load with 350 - 100 = 250 points. 350 would mean a death
        // without a price, 150 one that was charged in the game and again on loading.
        for (const Save& save : saves) {
            EXPECT_EQ(AskSavedPlayer(machine, save, [](const Player& loaded) { return loaded.GetExperiencePoints(); }),
                      kExperience - kPenalty);
        }
    });
}

}  // namespace
}  // namespace GAME
