// How the player's bags are saved and read back.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "engine/core/Numbers.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/CountLimits.h"
#include "engine/data/IOStream.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/consumables/OneShot.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

// An item of a bag and its cell.
struct PlayerInventoryCtrl::BagRecord {
    // A missing place survives the file, because -1 is written as 4294967295 and cast back to -1
    // on reading.
    static constexpr int kNowhere = -1;

    // One missing coordinate is enough to make the item homeless. Cells count from 0, so -1 can't
    // be a real one.
    bool HasPlace() const { return x != kNowhere && y != kNowhere; }

    ItemReplicaInfo info;
    int x = kNowhere, y = kNowhere;
};

// Items on the cursor, in use, without room, taken off in this frame, or on offer in a trade. An additional bag that is
// in use isn't among them, because the player already has its room.
std::vector<unsigned> PlayerInventoryCtrl::GetItemsInNoBag() const {
    // Without a player there is nothing to own, so the list is empty and the bags alone are saved.
    const Player* player = GetParent();
    if (!player) return {};
    std::vector<unsigned> owned = player->GetInventory().GetInventoryItems();
    for (const unsigned itemId : player->GetAttachedItems()) Mark(owned, itemId);
    // What has a place in a bag or in the equipment is dropped here, or it would be written twice.
    std::erase_if(owned, [this](unsigned itemId) {
        return ContainsItem(itemId) || m_controller->GetEquipmentCtrl().ContainsItem(itemId) ||
               (IsMarked(m_itemsInUse, itemId) && ObjectManager::GetObject<OneShot_Sack>(itemId));
    });
    // The trade state is that of this machine's own player, so other players' lists end here.
    // Offered items are added after the filter and therefore aren't tested by it.
    if (!player->IsMainPlayer()) return owned;
    for (const auto& [itemId, rect] :
         gGameEngine->GetTradeManager()->GetMyTradeState().GetInventorySack().GetInventory())
        Mark(owned, itemId);
    return owned;
}

// Items that are in no bag are written with the first one.
std::vector<PlayerInventoryCtrl::BagRecord> PlayerInventoryCtrl::GetRecords(const InventorySack& sack) const {
    std::vector<BagRecord> records;
    // The returned pointer goes into `records`, so it holds only until the next call, which may
    // move the vector's elements. Items that are no longer live give null and leave no record.
    const auto add = [&records](unsigned itemId) -> BagRecord* {
        const Item* item = GetLiveItem(itemId);
        if (!item) return nullptr;
        BagRecord& record = records.emplace_back();
        item->GetItemReplicaInfo(record.info);
        // The object's id isn't saved. Reading creates a new object, and Restoration::Add takes
        // the id from that one.
        record.info.itemId = 0;
        return &record;
    };
    for (const auto& [itemId, rect] : sack.GetInventory()) {
        BagRecord* record = add(itemId);
        // An item whose rectangle is no place keeps its record, but with kNowhere, so reading
        // looks for room for it.
        if (!record || !InventorySack::IsPlace(rect)) continue;
        const Vec2 cell = sack.PixelsToGrid({rect.x, rect.y});
        // Rounds to the nearest cell, since the division of pixels can end just below a whole
        // number: 2.9998 gives 3, where truncation would give 2.
        record->x = ToInt(std::floor(cell.x + 0.5f));
        record->y = ToInt(std::floor(cell.y + 0.5f));
    }
    // Only the first bag takes these extras, so that each is saved once, however many bags there
    // are. Their x and y stay kNowhere.
    if (&sack == m_sacks.front().get()) {
        std::ranges::for_each(GetItemsInNoBag(), add);
        // Gold that is still awaited is written as a pile without a place. Restoration pays it out
        // before it looks at places.
        for (const ItemReplicaInfo& pile : m_awaitedGold) records.push_back({.info = pile});
    }
    return records;
}

// Puts saved items back into the bags. Items without a valid position are placed after all bags are filled.
class PlayerInventoryCtrl::Restoration {
public:
    // Old saves and the property stream store a stack as one item with a position, followed by the other units without
    // one.
    Restoration(PlayerInventoryCtrl& bags, bool joinsStacks)
        : m_bags(bags), m_player(bags.GetParent()), m_joinsStacks(joinsStacks) {}

    // With `wearsIt` the item is equipped briefly, so that the player registers the skills that it grants.
    void Add(InventorySack& sack, const BagRecord& record, const Vec2& position, bool wearsIt) {
        // Creates the item and finds its place: its cell, the preceding stack, or the homeless
        // list that Finish works through. The caller has already read the whole record, so giving
        // up here doesn't disturb the reading of the next.
        Item* item = m_player ? Item::CreateItem(record.info) : nullptr;
        if (!item) return;
        if (const auto* gold = DynamicCast<OneShot_Gold>(item)) return TakeGold(*gold);
        const unsigned itemId = item->GetObjectId();
        // The player owns the item before it has a place. GetItemsInNoBag starts from this
        // inventory, so an item that never finds room is still in the next save.
        m_player->GetInventory().AddItemToInventory(itemId, true);
        if (!record.HasPlace()) {
            // For a stack of 5, the first record has a cell and the next four have none. Each of
            // these adds 1 to the stack and disappears; one that can't join becomes an item of its
            // own.
            if (!m_joinsStacks || !JoinStack(*item)) m_homeless.push_back(itemId);
            return;
        }
        // `at` is reached only after AddItem has succeeded, so the entry exists. An item that was
        // accepted but sticks out of the bag is taken out again and treated like one whose cell
        // was occupied.
        if (!sack.AddItem(position, item, true) || !sack.IsInside(sack.GetInventory().at(itemId))) {
            sack.RemoveItem(itemId);
            m_homeless.push_back(itemId);
            return;
        }
        // Set only for items that got their cell, so that the units that follow look for this
        // stack.
        m_stackId = itemId;
        m_bags.NotePlaced(sack, *item);
        // Potions are never equipped here, even with `wearsIt`.
        if (!wearsIt || DynamicCast<OneShot_Potion>(item)) return;
        m_player->AttachItemAction(itemId, EquipLocations::Waist);
        m_worn.push_back(itemId);
    }

    void Finish() {
        // This must wait until the last bag is read, or a homeless item could occupy a cell that a
        // later record claims. Ids whose object has gone in the meantime are skipped.
        for (const unsigned itemId : m_homeless) {
            if (ObjectManager::GetObject<Item>(itemId) && !m_bags.AddItem(itemId, true))
                m_bags.KeepUntilThereIsRoom(itemId);
        }
        // Without a player, Add returns before it fills this list, so `m_player` isn't used when
        // it is null.
        for (const unsigned itemId : m_worn) m_player->DetachItemAction(itemId);
    }

private:
    // A pile that was being picked up during the save. This game's server knows nothing of it, so it is paid out here.
    void TakeGold(const OneShot_Gold& pile) {
        // The product is formed in 64 bits and then capped: 3,000,000 times a stack of 1,000 would
        // be 3,000,000,000 and pays 2,147,483,647. A stack size of 0 counts as 1.
        const uint64_t amount = uint64_t{pile.GetRecord().var1} * std::max(pile.GetStackSize(), 1u);
        m_player->AddMoney(static_cast<unsigned>(std::min<uint64_t>(amount, std::numeric_limits<int>::max())));
        ObjectManager::DestroyObject(pile.GetObjectId());
    }

    // Adds one unit to the stack that was placed last, if it has the same record and isn't full.
    // Incomplete items don't join. On false nothing is removed, and Add keeps the item as
    // homeless.
    bool JoinStack(const Item& item) {
        Item* stack = FindItemOfRecord(m_stackId, item.GetObjectName());
        unsigned rest = 0;
        if (!stack || !item.IsComplete() || stack->IsStackFull() || !stack->IncrementStack(1, rest)) return false;
        // The unit now counts in the stack, so its own object must leave the player's inventory,
        // where Add has entered it.
        m_bags.m_controller->SendRemoveItemFromInventory(item.GetObjectId());
        return true;
    }

    PlayerInventoryCtrl& m_bags;
    Player* m_player;
    bool m_joinsStacks;
    // The item placed last, 0 before the first. It isn't reset between bags.
    unsigned m_stackId = 0;
    std::vector<unsigned> m_homeless, m_worn;
};

// --- The player's file -----------------------------------------------------------------------------------------------

void PlayerInventoryCtrl::WriteProperties(CheckedWriter& writer) const {
    // ReadProperties expects these three in the same order, before the first bag.
    for (const unsigned number : {GetNumberOfSacks(), m_focusSack, m_selectedSack}) writer.WriteUInt32(number);
    for (const auto& sack : m_sacks) {
        const std::vector<BagRecord> records = GetRecords(*sack);
        writer.BeginBlock(0);
        writer.WriteBool(sack->IsItemAddedWhileNotTheCurrentlySelectedInventoryTab());
        writer.WriteUInt32(static_cast<uint32_t>(records.size()));
        for (const BagRecord& record : records) {
            record.info.WriteProperties(writer);
            writer.WriteUInt32(static_cast<uint32_t>(record.x));
            writer.WriteUInt32(static_cast<uint32_t>(record.y));
        }
        writer.EndBlock();
    }
}

// Every value is read in the order in which WriteProperties wrote it. Items are created while
// reading, but the homeless ones are placed only by the final Finish.
void PlayerInventoryCtrl::ReadProperties(CheckedReader& reader, unsigned version) {
    constexpr unsigned kFirstVersionWithStacks = 4;  // stack sizes are in the items' replica info
    constexpr size_t kSmallestSack = 17, kSmallestItem = 40;
    const unsigned numSacks = reader.ReadCount(kSmallestSack);
    const unsigned focusSack = reader.ReadUInt32(), selectedSack = reader.ReadUInt32();
    // The bags must exist before one can be focused or selected, and before items are put into
    // them.
    RestoreNumberOfSacks(numSacks);
    SetFocusSackNumber(focusSack);
    SetSelectedSackNumber(selectedSack);

    // Up to version 3, units without a cell belong to the preceding stack. From version 4 on they
    // are items of their own.
    Restoration restoration(*this, version < kFirstVersionWithStacks);
    for (unsigned i = 0; i < numSacks; ++i) {
        reader.BeginBlock(0);
        // The file may have more bags than the player ends up with. The items of a surplus bag
        // aren't restored, but its block is still opened and closed, so that the next one starts
        // in the right place.
        if (i < GetNumberOfSacks()) {
            InventorySack& sack = *m_sacks[i];
            sack.SetItemAddedWhileNotTheCurrentlySelectedInventoryTab(reader.ReadBool());
            for (unsigned left = reader.ReadCount(kSmallestItem); left > 0; --left) {
                BagRecord record;
                record.info.ReadProperties(reader, version);
                record.x = static_cast<int>(reader.ReadUInt32());
                record.y = static_cast<int>(reader.ReadUInt32());
                // Stops before a half-read record becomes an item. The items read before it stay.
                if (reader.HasFailed()) break;
                const Vec2 cell{static_cast<float>(record.x), static_cast<float>(record.y)};
                restoration.Add(sack, record, sack.GridToPixels(cell), true);
            }
        }
        reader.EndBlock(false);
    }
    restoration.Finish();
}

// --- Property streams ------------------------------------------------------------------------------------------------

void PlayerInventoryCtrl::StreamProperties(IOStream* stream) {
    // Written as true, because GetRecords yields cells. If the stream says false, StreamSack takes
    // the coordinates as pixels.
    bool positionsAreCells = true;
    unsigned numSacks = GetNumberOfSacks(), focusSack = m_focusSack, selectedSack = m_selectedSack;
    stream->Begin();
    stream->Stream("itemPositionsSavedAsGridCoords", positionsAreCells);
    stream->Stream("numberOfSacks", numSacks);
    stream->Stream("currentlyFocusedSackNumber", focusSack);
    stream->Stream("currentlySelectedSackNumber", selectedSack);
    // This also runs when writing, where the three numbers are still the current ones.
    RestoreNumberOfSacks(numSacks);
    SetFocusSackNumber(focusSack);
    SetSelectedSackNumber(selectedSack);
    Restoration restoration(*this, true);
    for (unsigned i = 0; i < numSacks && i < GetNumberOfSacks(); ++i)
        StreamSack(stream, *m_sacks[i], restoration, positionsAreCells);
    restoration.Finish();
    stream->End();
}

// The stream has no stack sizes, so each further unit follows its stack as a record without a position.
std::vector<PlayerInventoryCtrl::BagRecord> PlayerInventoryCtrl::SplitIntoUnits(const std::vector<BagRecord>& stacks) {
    // Every unit becomes a full record, so the bound keeps a huge stack size from filling the
    // memory.
    constexpr CountLimit kUnitLimit{100'000, "units of a stack"};
    std::vector<BagRecord> units;
    for (const BagRecord& stack : stacks) {
        units.push_back(stack);
        const unsigned size = BoundCount(stack.info.stackSize, kUnitLimit, stack.info.baseName);
        // A stack of 5 becomes one record with its cell and four without. A size of 1 adds
        // nothing.
        if (size > 1) units.insert(units.end(), size - 1, BagRecord{.info = stack.info});
    }
    return units;
}

// One function for both directions: when writing, the values go out unchanged; when reading,
// Stream replaces them and each record goes to `restoration`.
void PlayerInventoryCtrl::StreamSack(IOStream* stream, InventorySack& sack, Restoration& restoration,
                                     bool positionsAreCells) {
    const bool isReading = stream->IsReading();
    const std::vector<BagRecord> records = isReading ? std::vector<BagRecord>() : SplitIntoUnits(GetRecords(sack));
    auto size = static_cast<unsigned>(records.size());
    bool hasUnseenItem = sack.IsItemAddedWhileNotTheCurrentlySelectedInventoryTab();
    stream->Begin();
    stream->Stream("tempBool", hasUnseenItem);
    sack.SetItemAddedWhileNotTheCurrentlySelectedInventoryTab(hasUnseenItem);
    stream->Stream("size", size);
    // When reading, the end of the stream also ends the loop, whatever size was announced.
    for (unsigned i = 0; i < size && !(isReading && stream->AtEnd()); ++i) {
        // A record to be read starts at cell 0, not at kNowhere, so it counts as homeless only if
        // the stream itself says -1.
        BagRecord record = isReading ? BagRecord{.info = {}, .x = 0, .y = 0} : records[i];
        stream->Begin();
        record.info.StreamProperties(stream, 0);
        stream->Stream("pointX", record.x);
        stream->Stream("pointY", record.y);
        stream->End();
        if (!isReading) continue;
        const Vec2 position{static_cast<float>(record.x), static_cast<float>(record.y)};
        restoration.Add(sack, record, positionsAreCells ? sack.GridToPixels(position) : position, false);
    }
    stream->End();
}

}  // namespace GAME
