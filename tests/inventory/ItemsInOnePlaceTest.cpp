// No item is ever lost or doubled, and gold is paid exactly once: a player does thousands of random things, several in
// a frame, and after each frame everything is counted. A new way to move items joins as a row of `kOperations`.
#include <algorithm>
#include <iterator>
#include <map>
#include <optional>
#include <random>
#include <ranges>
#include <set>

#include "engine/core/Engine.h"
#include "engine/data/CheckedStream.h"
#include "engine/world/World.h"
#include "game/core/DialogManager.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/trade/MarketClient.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/ItemTransmuter.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/monsters/npc/ServiceNpcs.h"
#include "game/network/ServicesModules.h"
#include "game/network/commands/CraftingCommands.h"
#include "game/player/PlayStats.h"
#include "tests/inventory/cursors/CursorFixture.h"

namespace GAME {
namespace {

// By record. Relics count their pieces and piles of gold their coins; every transmuter is a "mirror". No entry is 0.
class Units {
public:
    // An entry that reaches 0 is erased. Check compares whole maps, and an entry of 0 on one side
    // would differ from none on the other, although both mean the same.
    void Add(const std::string& record, int count) {
        if ((m_counts[record] += count) == 0) m_counts.erase(record);
    }
    // Counts the whole stack, then what is built into a piece of equipment. Two relics of 3 pieces
    // in a stack give 6, and a helm with a relic of 2 pieces and an enchantment gives 1 helm, 2
    // pieces and 1 enchantment. A sign of -1 takes exactly the same away.
    void Add(const Item& item, int sign = 1) {
        const ItemReplicaInfo& record = item.GetRecord();  // as a save or a copy would have it
        const auto* relic = DynamicCast<ItemRelic>(&item);
        const unsigned perUnit = relic ? relic->GetRelicLevel() : record.baseName == "gold" ? record.var1 : 1;
        Add(DynamicCast<ItemTransmuter>(&item) ? "mirror" : item.GetObjectName(),
            sign * static_cast<int>(item.GetStackSize() * perUnit));
        // The fields below count as contents for equipment alone. For a pile of gold, var1 has
        // already been used as the number of coins.
        if (!DynamicCast<ItemEquipment>(&item)) return;
        if (!record.relicName.empty()) Add(record.relicName, sign * static_cast<int>(record.var1));
        if (!record.enchantmentName.empty()) Add(record.enchantmentName, sign);
        if (!record.transmuteName.empty()) Add("mirror", sign);
    }
    void Add(const Units& other) {
        for (const auto& [record, count] : other.m_counts) Add(record, count);
    }
    int Get(const std::string& record) const { return m_counts.contains(record) ? m_counts.at(record) : 0; }
    const std::map<std::string, int>& GetAll() const { return m_counts; }

private:
    std::map<std::string, int> m_counts;
};

// What lasts from one engine to the next.
struct Career {
    // The generator lives on through all sessions of a career, so one seed determines the whole
    // course of play and a failure can be repeated.
    std::mt19937 chance;
    Units expected;  // what was made, less what was given away for good
    std::optional<CheckedWriter> character = {}, transferStash = {};  // none before the first save
};

// One run of the game, from loading the character to saving it. Nothing in it is replaced by a double.
class PlaySession : public CursorFixture {
public:
    // The weight is relative to the sum of all weights, so a new row makes every other one a
    // little rarer.
    struct Operation {
        const char* name;
        int weight;
        void (PlaySession::*run)();
    };
    static const std::vector<Operation> kOperations;

    // The expected units are held by reference, so what this session makes or gives away still
    // holds for the session that loads its save.
    explicit PlaySession(Career& career) : m_career(career), m_expected(career.expected) {
        RecordItem("ring", "ArmorJewelry_Ring", {{"itemCost", 10}});
        RecordItem("helm", "ArmorProtective_Head", {{"itemCost", 10}});
        RecordItem("idol", "ItemArtifact", {{"artifactBitmap", "small.tex"}, {"itemCost", 10}});
        RecordItem("tonic", "OneShot_Potion", {{"bonusAttributePoints", 1}, {"itemCost", 10}});
        RecordItem("reward", "OneShot_InstantReward", {{"bonusSkillPoints", 1}});
        RecordItem("bag", "OneShot_Sack");
        RecordItem("gold", "OneShot_Gold");
        RecordItem("varnish", "ItemEnchantment", {{"head", true}, {"itemCost", 10}});
        world.Record("golden.msh", {});
        RecordItem("crown", "ArmorProtective_Head", {{"mesh", "golden.msh"}, {"itemCost", 30}});
        // Two records, but Units counts both as "mirror", so a transmuter may change from one to
        // the other without upsetting the sum.
        RecordItem("mirror", "ItemTransmuter", {{"fullBitmap", "small.tex"}, {"transmuteDbr", "crown"}});
        RecordItem("empty mirror", "ItemTransmuter", {{"emptyBitmap", "small.tex"}, {"fullBitmap", "small.tex"}});
        // Even numbers don't stack and odd ones stack up to 5, so notes are read both singly and
        // out of a stack.
        for (unsigned i = 0; i < kNumNotes; ++i)
            RecordItem(GetNote(i), "ItemNote", {{"noteBitmap", "small.tex"}, {"maxStackSize", i % 2 == 0 ? 1 : 5}});
        world.Record("market", {{"marketRefreshTimeMin", 60},
                                {"marketHeadTable", {"helm", "crown"}},
                                {"marketRingTable", "ring"},
                                {"marketPotionTable", {"tonic", "varnish"}},
                                {"marketDepreciation", 30}});
        world.Record("merchant", {{"Class", "NpcMerchant"}, {"characterLife", 10}, {"marketFileName", "market"}});
        m_merchantId = world.Spawn<NpcMerchant>("merchant").GetObjectId();
        // Three cells make an offer run out of room soon.
        for (TradeState* side : {&m_trade.GetMyTradeState(), &m_trade.GetHisTradeState()})
            side->GetInventorySack().SetGridSize(3, 1);
        // The first session of a career has nothing to load. The records above must exist by now,
        // because loading creates items from them.
        if (career.character) Load();
        Settle();
    }
    ~PlaySession() override {
        // The session is built by hand and not run by the test framework, so nobody else calls
        // this.
        TearDown();
        for (const unsigned itemId : GetLyingIds()) ObjectManager::DestroyObject(itemId);
    }

    // The names of what was done, for the message of a failure.
    std::string PlayFrame() {
        const std::string names = Act();
        Settle();
        return names;
    }

    // Every item is in one place, and the units add up.
    void Check() {
        // Compares two views of what the player has: the places it lies in and the list of what is
        // carried or worn. Multisets keep duplicates visible. An id that is carried twice but lies
        // in one place is left over once in `waiting`, and then fails the check for a count of 1
        // further down.
        std::multiset<unsigned> ids = GetOwnIds();
        std::multiset<unsigned> carried(player->GetInventory().GetInventoryItems().begin(),
                                        player->GetInventory().GetInventoryItems().end());
        for (const unsigned itemId : player->GetAttachedItems()) carried.insert(itemId);
        std::multiset<unsigned> waiting;  // what was on the cursor when it ended
        std::ranges::set_difference(carried, ids, std::inserter(waiting, waiting.end()));
        // Bags take such items back by themselves as soon as they fit, so an attempt that succeeds
        // now means that this was missed.
        for (const unsigned itemId : waiting) EXPECT_FALSE(bags->AddItem(itemId, /*anySack=*/true)) << "there is room";
        // After this, the comparison can still fail for what lies in a place but isn't carried.
        ids.merge(waiting);
        EXPECT_EQ(carried, ids) << "what is carried or worn lies in a bag, in a slot or on the cursor, or has no room";

        // Stashed and offered items and those on the ground are not carried, so they join after
        // the comparison.
        AddIds(player->GetPrivateStash(), ids);
        for (const auto& sack : gGameEngine->GetTransferSacks()) AddIds(*sack, ids);
        AddIds(m_trade.GetMyTradeState().GetInventorySack(), ids);
        for (const unsigned itemId : GetLyingIds()) ids.insert(itemId);

        Units units = CountEffects();
        for (const unsigned itemId : ids) {
            const Item* item = Find(itemId);
            // This leaves Check at once, and the caller then sees the failure and stops the run.
            ASSERT_NE(item, nullptr) << "a dead id takes a place";
            EXPECT_EQ(ids.count(itemId), 1u) << item->GetObjectName();
            EXPECT_GT(item->GetStackSize(), 0u) << item->GetObjectName();
            units.Add(*item);
        }
        EXPECT_EQ(units.GetAll(), m_expected.GetAll());
        // The bags keep a total of their own for potions, which must agree with a fresh count.
        EXPECT_EQ(bags->GetTotalPotions("tonic"), CountInBags("tonic"));
    }

    // At any moment: an item may be on the cursor or on offer, and commands may wait. What lies on the ground stays
    // behind. Returns what was done last.
    std::string Save() {
        // There is no Settle after these actions, so the save meets commands that still wait.
        const std::string names = Act();
        // Taken off while the items still exist. The next session loads only the two files, and
        // the ground is in neither.
        for (const unsigned itemId : GetLyingIds()) m_expected.Add(*Find(itemId), -1);
        if (Toss()) cursor.reset();  // some hosts end it as they save
        // Both files are written in the same moment, without a frame between them. An item that
        // moved from one to the other in between would be in both or in none.
        player->SaveNewFormatData(m_career.character.emplace());
        gGameEngine->WritePlayerTransfer(m_career.transferStash.emplace());
        cursor.reset();
        m_trade.ShutDown();
        return names;
    }

private:
    static constexpr unsigned kNumNotes = 40;
    static constexpr unsigned kPartner = 0x20000005;
    static constexpr Slot kSlots[] = {Slot::Head,     Slot::Finger1,   Slot::Finger2,
                                      Slot::Artifact, Slot::HandRight, Slot::HandLeft};

    // The base class demands a body, but the session is driven from outside by PlayFrame, Check
    // and Save.
    void TestBody() override {}
    std::string Act() {
        std::string names;
        // One to three operations share a frame, so later ones act on a state whose commands
        // haven't run yet.
        for (unsigned left = 1 + Pick(3); left > 0; --left) {
            const Operation& operation = PickOperation();
            names += std::string(operation.name) + "; ";
            (this->*operation.run)();
        }
        return names;
    }
    void Settle() {
        world.Frames(3);
        // A command can send another one, and the player may have picked up gold in passing in the last frame. The dead
        // drop it again.
        for (int i = 0; i < 3; ++i) {
            gEngine->GetWorld()->RunCommands();
            bags->Update(0);
        }
        // Their commands have run, so the equipment itself now tells whether it was improved.
        m_targetIds.clear();
    }
    void Load() {
        CheckedReader character, transferStash;
        character.OpenMemory(m_career.character->GetData().data(), m_career.character->GetData().size());
        transferStash.OpenMemory(m_career.transferStash->GetData().data(), m_career.transferStash->GetData().size());
        EXPECT_TRUE(player->LoadNewFormatData(character));
        EXPECT_TRUE(gGameEngine->ReadPlayerTransfer(transferStash));
    }

    // --- Counting ----------------------------------------------------------------------------------------------------

    static std::string GetNote(unsigned number) { return "note" + std::to_string(number); }

    // A unit that was used up counts by what it did, so it must have done that exactly once.
    Units CountEffects() const {
        // This is the other half of the sum in Check. A tonic that was drunk leaves the bags and
        // adds one attribute point, so the total stays the same. If it were used up without
        // effect, or worked twice, the total would be off by one.
        Units units;
        units.Add("gold", static_cast<int>(player->GetCurrentMoney()));
        units.Add("tonic", static_cast<int>(player->GetModifierPoints()));
        units.Add("reward", static_cast<int>(player->GetSkillPoints()));
        // The player has one sack without having been given any.
        units.Add("bag", static_cast<int>(bags->GetNumberOfSacks()) - 1);
        // A note counts once however often it was read. A second copy that was used up for nothing
        // would therefore be missed.
        for (unsigned i = 0; i < kNumNotes; ++i) units.Add(GetNote(i), player->GetItemInLoreCodex(GetNote(i)) != 0);
        return units;
    }

    static void AddIds(const InventorySack& sack, std::multiset<unsigned>& ids) {
        for (const auto& [itemId, rect] : sack.GetInventory()) {
            ids.insert(itemId);
            EXPECT_TRUE(sack.IsInside(rect));
            // Each item must be found at its own corner. If another covers that cell, the lookup
            // gives the other id.
            EXPECT_EQ(sack.GetItemUnderPoint({rect.x, rect.y}), itemId) << "one lies on another";
        }
    }
    std::multiset<unsigned> GetBagIds() const {
        std::multiset<unsigned> ids;
        for (unsigned i = 0; i < bags->GetNumberOfSacks(); ++i) AddIds(*bags->GetSack(static_cast<int>(i)), ids);
        return ids;
    }
    std::multiset<unsigned> GetOwnIds() const {
        std::multiset<unsigned> ids = GetBagIds();
        for (const Slot slot : {Slot::Head, Slot::Finger1, Slot::Finger2, Slot::Artifact})
            ids.insert(equipment->GetItem(slot));
        for (const bool alternate : {false, true}) {
            const WeaponSet& hands = equipment->GetWeaponSet(alternate);
            // A set and not a multiset, so that an id in both hands is counted once. Both weapon
            // sets are searched, since the resting one holds items too.
            ids.merge(std::set{hands.GetItem_HandRight(), hands.GetItem_HandLeft()});  // an axe fills both
        }
        // Just a cursor that has taken its item out of its place counts as a place. For another
        // kind, the item must be found where it lies, or it would count twice.
        if (cursor && cursor->IsTradeCapable() && GetLiveItem(cursor->GetId())) ids.insert(cursor->GetId());
        // Empty slots and hands have put in a 0, and this removes all of them.
        ids.erase(0);
        return ids;
    }
    static std::vector<unsigned> GetLyingIds() {
        std::vector<unsigned> ids = ObjectManager::GetObjectIds();
        std::erase_if(ids, [](unsigned id) { return !Find(id) || !Find(id)->IsInWorld(); });
        // Sorted, so that the same draw picks the same item whatever order the ids come in.
        std::ranges::sort(ids);
        return ids;
    }
    int CountInBags(const std::string& record) const {
        Units units;
        for (const unsigned itemId : GetBagIds()) units.Add(*Find(itemId));
        return units.Get(record);
    }

    // --- Chance ------------------------------------------------------------------------------------------------------

    unsigned Pick(size_t count) { return static_cast<unsigned>(m_career.chance() % count); }
    bool Toss() { return Pick(2) == 0; }
    template <class Range>
    std::ranges::range_value_t<Range> PickFrom(const Range& range) {  // empty: 0
        // Callers rely on this: id 0 stands for "no item" in the operations. An empty range also
        // uses up no random number.
        if (std::ranges::empty(range)) return {};
        return *std::ranges::next(std::ranges::begin(range), Pick(std::ranges::size(range)));
    }
    const Operation& PickOperation() {
        int total = 0;
        for (const Operation& operation : kOperations) total += operation.weight;
        // The roll is below the sum of the weights, and each row takes its weight off until the
        // roll is negative. With weights 6 and 14 in front, a roll of 5 gives the first row and a
        // roll of 7 the second: 7 - 6 = 1, 1 - 14 < 0. As the roll is less than the sum, a row is
        // found every time.
        auto roll = static_cast<int>(Pick(static_cast<size_t>(total)));
        return *std::ranges::find_if(kOperations, [&](const Operation& row) { return (roll -= row.weight) < 0; });
    }
    template <class T = Item>
    unsigned PickInBags() {  // 0: there is none
        std::multiset<unsigned> ids = GetBagIds();
        // Asking for the type also drops ids whose object is gone.
        std::erase_if(ids, [](unsigned itemId) { return !ObjectManager::GetObject<T>(itemId); });
        return PickFrom(ids);
    }
    template <class Action>
    void OnceOrTwice(Action action) {
        // The repeat comes before any command has run, like a double click. The second request
        // must not use, move or pay for the item again.
        for (unsigned left = 1 + Pick(2); left > 0; --left) action();
    }

    Item& MakeSomething() {
        // A record that is listed twice is twice as likely. The item is not yet in the expected
        // units: the caller adds it.
        constexpr const char* kRecords[] = {
            "herb",    "tonic", "tonic",    "plank",    "helm",  "helm", "ring", "sword",   "axe",         "reward",
            "buckler", "note",  "fragment", "fragment", "relic", "bag",  "gold", "varnish", "empty mirror"};
        ItemReplicaInfo info{.baseName = PickFrom(kRecords)};
        if (info.baseName == "note") info.baseName = GetNote(Pick(kNumNotes));
        // Two bags and the first sack make three, which is how many sacks the operations choose
        // from.
        if (info.baseName == "bag" && m_expected.Get("bag") >= 2) info.baseName = "herb";
        if (info.baseName == "fragment") info.var1 = 1 + Pick(3);
        if (info.baseName == "gold") info.var1 = 1 + Pick(20);
        Item& item = *Item::CreateItem(info);
        // The stack is set after creation, so callers must count the finished item and not the
        // record.
        if (item.GetMaxStackSize() > 1 && info.baseName != "bag") item.SetStackSize(1 + Pick(4));
        return item;
    }

    // For operations that chance alone would seldom find an item for. 0: the bags are full.
    unsigned Provide(const std::string& record) {
        Item& item = *Item::CreateItem({.baseName = record});
        // Counted before it is put away. If the bags are full, the item is dropped but still
        // exists, and Check finds it on the ground.
        m_expected.Add(item);
        player->GetInventory().AddItemToInventory(item.GetObjectId(), /*quiet=*/true);
        PutAway(item.GetObjectId());
        return bags->ContainsItem(item.GetObjectId()) ? item.GetObjectId() : 0;
    }

    // --- The ground and quests ---------------------------------------------------------------------------------------

    void DropLoot() {
        // Keeps the ground from filling up: with five items lying there, no more loot falls.
        if (GetLyingIds().size() > 4) return;
        Item& item = MakeSomething();
        m_expected.Add(item);
        // A copy falls and the original is destroyed, so the one addition to the expected units
        // stands for the copy.
        gGameEngine->CreateItemCopy(player->GetCoords(), item.GetObjectId(), {});
        ObjectManager::DestroyObject(&item);
    }
    void PickUpFromGround() {
        const unsigned itemId = PickFrom(GetLyingIds());
        OnceOrTwice([&] { controller->PickupItem(itemId); });
    }
    void Drop() {
        const unsigned itemId = Toss() ? PickInBags() : equipment->GetItem(PickFrom(kSlots));
        OnceOrTwice([&] { controller->SendDropItemRandom(itemId); });
    }
    void GiveReward() {
        Item& item = MakeSomething();
        m_expected.Add(item);
        player->GiveItemToCharacter(&item, /*quiet=*/false);
    }
    void GiveWhatItHas() {
        // The player is given what it already has. Nothing is made, so the expected units stay as
        // they are, and a second entry for the item would show in Check.
        player->GiveItemToCharacter(Find(Toss() ? PickInBags() : equipment->GetItem(PickFrom(kSlots))), /*quiet=*/true);
    }
    void TakeForQuest() {
        constexpr const char* kRecords[] = {"herb", "tonic", "plank", "ring", "sword", "axe", "buckler", "fragment"};
        const std::string record = PickFrom(kRecords);
        const int count = static_cast<int>(1 + Pick(7));
        const bool byStack = Toss(), destroy = true;
        // One call in four goes to the private stash, one in four to the transfer stash and half
        // to the character.
        const unsigned from = Pick(4);
        const int taken = from == 0   ? player->TakeItemFromPrivateStash(record, count, byStack, !byStack, destroy)
                          : from == 1 ? gGameEngine->TakeItemFromTransfer(record, count, byStack, !byStack, destroy)
                                      : player->TakeItemFromCharacter(record, count, byStack, !byStack, destroy,
                                                                      /*inventoryOnly=*/false);
        // The count that is returned decides, not the one that was asked for, since there may be
        // fewer. Fragments taken by the stack weigh three pieces each: taking 2 removes 6 units.
        m_expected.Add(record, record == "fragment" && byStack ? -3 * taken : -taken);
    }

    // --- Bags, slots and stashes, without the cursor -----------------------------------------------------------------

    void PutAway(unsigned itemId) {
        // What finds no room goes to the ground, so an id that is handed in here keeps a place.
        if (itemId != 0 && !bags->AddItem(itemId, /*anySack=*/true)) controller->SendDropItemRandom(itemId);
    }
    void Equip() {
        const unsigned itemId = PickInBags<ItemEquipment>();
        std::vector<unsigned> displaced;
        if (!equipment->SmartAutoInsert(itemId, displaced)) return;
        // With two items in the way, the first call has only listed them. They have to leave the
        // hands before the second call, which then must succeed without displacing anything.
        if (displaced.size() == 2) {
            for (const unsigned held : displaced) equipment->RemoveItem(held);
            std::vector<unsigned> none;
            EXPECT_TRUE(equipment->SmartAutoInsert(itemId, none));
        }
        // The new item leaves the bag first, which frees its cells for what it displaced.
        bags->RemoveItem(itemId, /*wholeStack=*/true);
        for (const unsigned held : displaced) PutAway(held);
    }
    void PlaceInHand() {
        const Slot hand = Toss() ? Slot::HandRight : Slot::HandLeft;
        // Chance seldom has a fitting weapon at hand, so half the time one is made that belongs
        // into the chosen hand.
        unsigned itemId = Toss() ? PickInBags<ItemEquipment>()
                                 : Provide(hand == Slot::HandLeft ? "buckler"
                                           : Toss()               ? "sword"
                                                                  : "axe");
        if (bool unused = false; !equipment->CanItemBePlaced(hand, itemId, unused)) return;
        bags->RemoveItem(itemId, /*wholeStack=*/true);
        // The id is overwritten with what was in the hand, and the next line puts that away. If
        // the hand was empty, the id is 0 and nothing happens.
        equipment->PlaceItem(hand, itemId);
        PutAway(itemId);
    }
    void Unequip() {
        const unsigned itemId = equipment->GetItem(PickFrom(kSlots));
        if (itemId != 0 && equipment->RemoveItem(itemId)) PutAway(itemId);
    }
    void SwapWeaponSets() { controller->SetAlternateEquipment(!controller->GetAlternateEquipment()); }
    void MoveToAnotherBag() {
        const unsigned itemId = PickInBags();
        // The player may have fewer than three sacks, so the index may name none. The item must
        // then stay where it is.
        bags->AddItemToSack(itemId, static_cast<int>(Pick(3)), /*playSound=*/false);
    }
    void Tidy() { Toss() ? bags->SortPrimarySack(Pick(4)) : bags->CompleteSackRelics(); }
    void Stash() {
        const unsigned itemId = PickInBags();
        OnceOrTwice([&] {
            const bool isStashed = Toss() ? player->AddItemToPrivateStash(itemId, /*silent=*/true)
                                          : gGameEngine->AddItemToTransfer(itemId, Pick(2), /*silent=*/true);
            // The item leaves the bags by a command, so for the rest of the frame it is in both
            // places. A second stashing in that time must be refused.
            if (isStashed) controller->SendRemoveItemFromInventory(itemId);
        });
    }

    // --- Using, dying ------------------------------------------------------------------------------------------------

    void UseFromBag() {
        const Item* item = Find(PickInBags());
        // These are the items whose use CountEffects can account for.
        if (!item || (item->GetObjectName() != "tonic" && !item->GetObjectName().starts_with("note"))) return;
        OnceOrTwice([&] { bags->UseItem(item->GetObjectId(), kBag); });
    }
    void ReadTwoCopies() {
        const std::string note = GetNote(Pick(kNumNotes));
        // Both copies exist before the first is read, because the list is filled before the loop
        // begins. Both requests then fall into one frame: one copy is learned, and the other must
        // not be lost.
        for (const unsigned itemId : {Provide(note), Provide(note)}) bags->UseItem(itemId, kBag);
    }
    void JoinPieces() {
        const unsigned piece = Provide("fragment"), target = Provide("fragment");
        OnceOrTwice([&] { controller->UseItemOn(piece, target, kBag); });
    }
    void Socket() {
        const unsigned relicId = PickInBags<ItemRelic>();
        OnceOrTwice([&] {
            // Half of the targets are relics, a quarter equipment in the bags and a quarter the
            // helm that is worn. The choice is made anew for the repeat, so one relic may be sent
            // to two targets in a frame, and may be its own target.
            const unsigned targetId = Toss()   ? PickInBags<ItemRelic>()
                                      : Toss() ? PickInBags<ItemEquipment>()
                                               : equipment->GetItem_Head();
            if (relicId != 0) controller->UseItemOn(relicId, targetId, kBag);
        });
    }
    // Only onto equipment that has none, nor is about to get one: the former would be destroyed.
    void Improve(unsigned itemId, bool (ItemEquipment::*hasOne)() const) {
        OnceOrTwice([&] {
            const unsigned targetId = Toss() ? PickInBags<ItemEquipment>() : equipment->GetItem_Head();
            const auto* target = DynamicCast<ItemEquipment>(Find(targetId));
            // Asking the equipment is not enough, as it doesn't yet know of a command that waits.
            // The set remembers the target until Settle, and a second insertion of the same id
            // fails.
            if (itemId == 0 || !target || (target->*hasOne)() || !m_targetIds.insert(targetId).second) return;
            controller->UseItemOn(itemId, targetId, kBag);
        });
    }
    void Enchant() {
        Improve(Toss() ? PickInBags<ItemEnchantment>() : Provide("varnish"), &ItemEquipment::HasEnchantment);
    }
    void Transmute() {
        Improve(Toss() ? PickInBags<ItemTransmuter>() : Provide("mirror"), &ItemEquipment::HasTransmute);
    }
    void Die() {
        Settle();  // a potion that is drunk in the moment of death is used up and gives nothing
        player->SubtractLife(5000, {PlayStatsDamageType::kCombatAttribute}, false, false);
        // Whatever the death sets off has to come to rest before another operation of this frame.
        Settle();
    }
    void Rise() {
        if (player->GetLifeState() == LifeState::Dead) controller->RespawnMe();
    }

    // --- The cursor --------------------------------------------------------------------------------------------------

    static void DismissNotices() {
        // Answers plain notices until there is no dialog or one that wants an answer. A real
        // question stays for the caller.
        DialogManager& dialogs = *gGameEngine->GetDialogManager();
        while (dialogs.GetCurrentDialog() && !dialogs.GetCurrentDialog()->wantsAnswer) dialogs.Answer(kNo);
    }
    void ClickSomewhere() {
        DismissNotices();
        // All choices are drawn before it is known which of them the click will need.
        const ItemSource sack = PickFrom(kSacks);
        const auto column = static_cast<float>(Pick(3)), row = static_cast<float>(Pick(2));
        const Slot slot = PickFrom(kSlots);
        if (Pick(10) == 0) bags->SetFocusSackNumber(Pick(3));
        if (Pick(10) == 0) gGameEngine->SetCurrentTransferSackIndex(Pick(2));
        // Without a cursor in progress, a click starts one: one in six takes off what is in the
        // slot, if anything, one in six uses the item under the point, and the rest pick it up.
        if (!cursor || cursor->IsComplete()) {
            const unsigned itemId = GetSack(sack).GetItemUnderPoint({column * 32, row * 32});
            const unsigned how = Pick(6);
            if (how == 0 && equipment->GetItem(slot) != 0) return TakeOff(slot);
            if (itemId == 0) return;
            return how == 1 ? Use(sack, itemId) : PickUp(sack, itemId);
        }
        // Only relics are confirmed. A yes for an enchantment or a transmuter could destroy the
        // former one, which nothing here would take off the expected units. ImproveByCursor does
        // that.
        if (!GetQuestion().empty()) return Answer(DynamicCast<ItemRelic>(Find(cursor->GetId())) ? kYes : kNo);
        // Of 17 outcomes, 0 to 6 are single actions, 7 to 9 try the slot and 10 to 16 click into a
        // sack. Just one branch runs, so none after the reset touches the missing cursor.
        const unsigned how = Pick(17);
        if (how == 0) cursor->Escape();
        if (how == 1) cursor->QuickDropInInventory(Pick(3));
        if (how == 2) cursor->QuickDropInTransfer(Pick(3));
        if (how == 3) cursor->ActivateWorld();
        if (how == 4) cursor.reset();
        if (how == 5) cursor->PrimaryTradeActivate();
        if (how == 6) SellFromCursor();
        if (how >= 7 && how < 10) cursor->PrimaryEquipActivate(slot);
        if (how >= 10) Click(sack, column, row);
    }
    // From any sack onto the helm that is worn, in place of the enchantment or the looks that it has.
    void ImproveByCursor() {
        // The item on the cursor gets time to return to its place, so that it can be found in a
        // sack again.
        cursor.reset();
        Settle();
        DismissNotices();
        const ItemSource sack = PickFrom(kSacks);
        const auto* helm = DynamicCast<ItemEquipment>(Find(equipment->GetItem_Head()));
        for (const unsigned itemId : GetSack(sack).GetInventory() | std::views::keys) {
            const Item* item = Find(itemId);
            const bool isEnchantment = DynamicCast<ItemEnchantment>(item) != nullptr;
            if (!helm || !(isEnchantment || DynamicCast<ItemTransmuter>(item))) continue;
            Use(sack, itemId);
            if (!cursor->PrimaryEquipActivate(Slot::Head)) continue;
            const Item* former = isEnchantment ? helm->GetEnchantment() : helm->GetTransmute();
            // The id is kept and not just the pointer, because the answer may destroy the former
            // one.
            const unsigned formerId = former ? former->GetObjectId() : 0;
            Answer(kYes);  // which does nothing for a player who is dead or still rising
            // The new improvement moves from the sack into the helm and changes no sum. Just the
            // one it replaces is gone, and only if the answer took effect.
            if (formerId != 0 && !Find(formerId)) m_expected.Add(isEnchantment ? "varnish" : "mirror", -1);
            // The answer may change the sack that the loop walks through, so the loop must not go
            // on.
            return;
        }
    }

    // --- Merchants, other players and craftsmen ----------------------------------------------------------------------

    MarketClient& GetMarket() const { return *gGameEngine->GetClientServices()->GetMarketClient(m_merchantId); }
    // What a sale of the item would change.
    Units GetSale(const Item& item) const {
        // The item leaves and its price comes in. An item that sells for 3 gives -1 for its record
        // and +3 gold. It is worked out before the sale, while the item and its price can still be
        // looked up.
        Units sale;
        sale.Add(item, -1);
        sale.Add("gold",
                 static_cast<int>(GetMarket().GetSellPrice(item.GetObjectId(), GetMarket().GetFactionDiscount())));
        return sale;
    }
    void Sell() {
        const Item* item = Find(PickInBags());
        if (!item) return;
        const Units sale = GetSale(*item);
        OnceOrTwice([&] {
            // The expected units change just for a sale that was accepted. If the repeat were
            // accepted too, more gold would be expected than the one item can account for.
            if (!gGameEngine->PlayerSaleRequest(m_merchantId, item->GetObjectId(), /*quiet=*/true)) return;
            m_expected.Add(sale);
            controller->SendRemoveItemFromInventory(item->GetObjectId());
        });
    }
    void SellFromCursor() {
        const Item* item = Find(cursor->GetId());
        const Units sale = item ? GetSale(*item) : Units();
        // The cursor has to know the merchant before it can sell to it.
        cursor->SetMarketId(m_merchantId);
        OnceOrTwice([&] {
            if (cursor->PrimaryMarketActivate()) m_expected.Add(sale);
        });
    }
    void Buy() {
        constexpr Market_TypeEnum kShelves[] = {Market_TypeEnum::Armor, Market_TypeEnum::Misc,
                                                Market_TypeEnum::BuyBack};
        const InventorySack& shelf = *gGameEngine->GetMarketInventorySack(m_merchantId, PickFrom(kShelves));
        const unsigned offerId = PickFrom(shelf.GetInventory() | std::views::keys);
        if (offerId == 0) return;
        // Worked out while the offer still lies on the shelf. The merchant's goods aren't part of
        // the count, so buying adds the item as if it were new and takes the price off the gold.
        Units purchase;
        purchase.Add(*Find(offerId));
        purchase.Add("gold", -static_cast<int>(GetMarket().GetBuyPrice(offerId, GetMarket().GetFactionDiscount())));
        OnceOrTwice([&] {
            if (gGameEngine->PlayerPurchaseRequest(m_merchantId, offerId)) m_expected.Add(purchase);
        });
    }
    void EndVisit() { Toss() ? gGameEngine->CloseMarket(m_merchantId) : gGameEngine->ForceMarketRefresh(m_merchantId); }

    void OfferInTrade() {
        // Both sides have to ask before a trade is active. The test plays the partner's part by
        // calling the inbound handlers itself.
        m_trade.HandleInitiateTradeOutbound(kPartner, /*asInviter=*/true);
        if (!m_trade.GetIsTradeActive()) m_trade.HandleInitiateTradeInbound(kPartner);
        m_trade.HandleSetGoldAmountOutbound(Pick(60));  // which may be spent before the exchange
        const unsigned itemId = PickInBags();
        OnceOrTwice([&] {
            // The item moves to the sack of the offer, where Check counts it, and leaves the bags
            // just if the offer took it.
            if (m_trade.HandleAddItemOutbound({}, itemId)) controller->SendRemoveItemFromInventory(itemId);
        });
    }
    void EndTrade() {
        if (m_trade.GetIsTradeActive() && Toss()) {
            m_trade.HandleAddItemInbound(kPartner, {}, {.itemId = kPartner + 1, .baseName = "herb", .stackSize = 2});
            m_trade.HandleSetGoldAmountInbound(kPartner, 25);
            m_expected.Add("herb", 2);
            // The gold that was offered may have been spent since. With 40 on offer and 10 left,
            // 10 are paid and the expected gold changes by 25 - 10 = 15.
            const unsigned paid = std::min(m_trade.GetMyTradeState().GetGoldAmount(), player->GetCurrentMoney());
            m_expected.Add("gold", 25 - static_cast<int>(paid));
            // Must come before the exchange, because afterwards the items are no longer on offer.
            for (const auto& [itemId, rect] : m_trade.GetMyTradeState().GetInventorySack().GetInventory())
                m_expected.Add(*Find(itemId), -1);
            for (int i = 0; i < 2; ++i) m_trade.HandleFinalizeTradeOutbound();  // the first may only lower the gold
            OnceOrTwice([&] { m_trade.HandleFinalizeTradeInbound(kPartner); });
        }
        // Runs after an exchange as well as without one. An offer that is still open has to come
        // back to the player in full.
        m_trade.HandleCancelTradeInbound(kPartner);
    }

    // A craftsman's window shows what there is once the commands have run, and waits for its own.
    void Craft() {
        Settle();
        std::vector<unsigned> ids;
        // Counts herbs in the stashes as well as the bags, since a craft may use both. Three idols
        // are the limit, which keeps them from crowding out everything else.
        if (m_expected.Get("idol") > 2 || player->GetItemCountInStashes("herb", {}, {}, ids, true, true) < 3) return;
        CreateArtifactConfigInfo info{};
        info.itemName = "idol";
        info.reagents[0] = {"herb", 3};
        controller->SendCreateArtifactCmd(info);
        m_expected.Add("herb", -3);
        m_expected.Add("idol", 1);
        Settle();
    }
    void RecoverRelic() {
        Settle();
        const auto* item = DynamicCast<ItemEquipment>(Find(Toss() ? PickInBags() : equipment->GetItem_Head()));
        if (!item || !item->HasRelic()) return;
        const bool keepsRelic = Toss();
        controller->SendEnchanterRecoveryCmd(item->GetObjectId(), ObjectManager::CreateObjectID(), keepsRelic,
                                             /*removeEnchantment=*/false);
        // Either the relic is kept and the equipment destroyed, or the other way round. For a helm
        // with a relic of 2 pieces and an enchantment, keeping the relic takes off the helm, 2
        // pieces and the enchantment and gives 2 pieces back. Keeping the helm takes off the 2
        // pieces, and the enchantment goes with them.
        if (keepsRelic) m_expected.Add(*item, -1);  // with all that is in it
        m_expected.Add(*item->GetRelic(), keepsRelic ? 1 : -1);
        if (!keepsRelic && item->HasEnchantment()) m_expected.Add("varnish", -1);
        // The command runs here. All that is read from the item has to be read before this, as the
        // item may then be gone.
        Settle();
    }

    Career& m_career;
    Units& m_expected;
    TradeManager& m_trade = *gGameEngine->GetTradeManager();
    unsigned m_merchantId = 0;
    std::set<unsigned> m_targetIds;  // of the enchantments and transmuters whose commands still wait
};

// The weights add up to 169, so about a quarter of all operations are clicks. Picking up, using
// and socketing come next, and what ends or disturbs a state, such as dying, is rare.
const std::vector<PlaySession::Operation> PlaySession::kOperations = {
    {"loot falls", 6, &PlaySession::DropLoot},
    {"pick up", 14, &PlaySession::PickUpFromGround},
    {"drop", 5, &PlaySession::Drop},
    {"a quest gives", 6, &PlaySession::GiveReward},
    {"give again", 2, &PlaySession::GiveWhatItHas},
    {"a quest takes", 8, &PlaySession::TakeForQuest},
    {"equip", 5, &PlaySession::Equip},
    {"place in a hand", 8, &PlaySession::PlaceInHand},
    {"unequip", 3, &PlaySession::Unequip},
    {"swap weapon sets", 2, &PlaySession::SwapWeaponSets},
    {"move to another bag", 4, &PlaySession::MoveToAnotherBag},
    {"tidy", 2, &PlaySession::Tidy},
    {"stash", 3, &PlaySession::Stash},
    {"use", 12, &PlaySession::UseFromBag},
    {"read two copies", 1, &PlaySession::ReadTwoCopies},
    {"join pieces", 1, &PlaySession::JoinPieces},
    {"socket", 10, &PlaySession::Socket},
    {"enchant", 3, &PlaySession::Enchant},
    {"transmute", 3, &PlaySession::Transmute},
    {"improve by the cursor", 3, &PlaySession::ImproveByCursor},
    {"die", 1, &PlaySession::Die},
    {"rise", 6, &PlaySession::Rise},
    {"click", 45, &PlaySession::ClickSomewhere},
    {"sell", 4, &PlaySession::Sell},
    {"buy", 4, &PlaySession::Buy},
    {"end the visit", 1, &PlaySession::EndVisit},
    {"offer in a trade", 2, &PlaySession::OfferInTrade},
    {"end the trade", 2, &PlaySession::EndTrade},
    {"craft", 1, &PlaySession::Craft},
    {"recover a relic", 2, &PlaySession::RecoverRelic},
};

// Three seeds with 8 sessions of 150 frames make 3600 frames of play. Each session ends before the
// next is built, so the career alone carries over, as between two runs of the game.
TEST(ItemsInOnePlaceTest, RandomPlayNeitherLosesNorDoublesAUnit) {
    constexpr unsigned kNumCareers = 3;
    constexpr int kNumSessions = 8, kNumFrames = 150;
    for (unsigned seed = 1; seed <= kNumCareers; ++seed) {
        Career career{std::mt19937(seed), {}};
        std::string saved;
        for (int number = 0; number < kNumSessions; ++number) {
            PlaySession session(career);
            // Frame 0 checks the loaded state before anything is done. If that fails, the fault
            // lies in the save, so the message names what was done just before it.
            std::string done = "load after " + saved;
            for (int frame = 0; frame <= kNumFrames; ++frame) {
                if (frame > 0) done = session.PlayFrame();
                session.Check();
                // Stops at the first bad frame, whose operations the message lists. Later frames
                // would only repeat the difference.
                ASSERT_FALSE(HasFailure())
                    << "seed " << seed << ", session " << number << ", frame " << frame << ": " << done;
            }
            saved = session.Save();
        }
    }
}

}  // namespace
}  // namespace GAME
