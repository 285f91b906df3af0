// How the player's bags are saved and read back.
#include <cmath>

#include "engine/core/Numbers.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/objects/ObjectManager.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/items/consumables/OneShot.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

namespace {

constexpr unsigned kFirstVersionWithStacks = 4;  // in the items' own records

// An item of a bag and its cell.
struct BagRecord {
    ItemReplicaInfo info;
    int x = 0, y = 0;

    bool HasPlace() const { return x != -1 && y != -1; }
};

std::vector<BagRecord> GetRecords(const InventorySack& sack) {
    std::vector<BagRecord> records;
    for (const auto& [itemId, rect] : sack.GetInventory()) {
        const Item* item = ObjectManager::GetObject<Item>(itemId);
        if (!item) continue;
        const Vec2 cell = sack.PixelsToGrid({rect.x, rect.y});
        BagRecord& record = records.emplace_back();
        item->GetItemReplicaInfo(record.info);
        record.info.itemId = 0;
        record.x = ToInt(std::floor(cell.x + 0.5f));
        record.y = ToInt(std::floor(cell.y + 0.5f));
    }
    return records;
}

}  // namespace

// Puts saved items back into the bags. What finds no place looks for one when all bags are complete.
class PlayerInventoryCtrl::Restoration {
public:
    // Old saves hold a stack as one item with a place and others without, which follow it.
    Restoration(PlayerInventoryCtrl& bags, bool joinsStacks)
        : m_bags(bags), m_player(bags.GetParent()), m_joinsStacks(joinsStacks) {}

    // Wearing it for a moment tells the player the skills that it grants.
    void Add(InventorySack& sack, const BagRecord& record, const Vec2& position, bool wearsIt) {
        Item* item = m_player ? Item::CreateItem(record.info) : nullptr;
        if (!item) return;
        const unsigned itemId = item->GetObjectId();
        m_player->GetInventory().AddItemToInventory(itemId, true);
        if (!record.HasPlace()) {
            if (!m_joinsStacks || !JoinStack(*item)) m_homeless.push_back(itemId);
            return;
        }
        if (!sack.AddItem(position, item, true) || !sack.IsInside(sack.GetInventory().at(itemId))) {
            sack.RemoveItem(itemId);
            m_homeless.push_back(itemId);
            return;
        }
        m_stackId = itemId;
        m_bags.AddToOneShotMap(*item);
        if (!wearsIt || DynamicCast<OneShot_Potion>(item)) return;
        m_player->AttachItemAction(itemId, EquipLocations::Waist);
        m_worn.push_back(itemId);
    }

    void Finish() {
        for (const unsigned itemId : m_homeless) {
            if (ObjectManager::GetObject<Item>(itemId) && !m_bags.AddItem(itemId, true))
                m_bags.m_homelessItems.push_back(itemId);
        }
        for (const unsigned itemId : m_worn) m_player->DetachItemAction(itemId);
    }

private:
    bool JoinStack(const Item& item) {
        Item* stack = ObjectManager::GetObject<Item>(m_stackId);
        unsigned rest = 0;
        if (!stack || stack->IsStackFull() || !stack->IncrementStack(1, rest)) return false;
        m_bags.m_controller->SendRemoveItemFromInventory(item.GetObjectId());
        return true;
    }

    PlayerInventoryCtrl& m_bags;
    Player* m_player;
    bool m_joinsStacks;
    unsigned m_stackId = 0;
    std::vector<unsigned> m_homeless, m_worn;
};

// --- The player's file -----------------------------------------------------------------------------------------------

void PlayerInventoryCtrl::WriteProperties(CheckedWriter& writer) const {
    for (const unsigned number : {GetNumberOfSacks(), m_focusSack, m_selectedSack}) writer.WriteUInt32(number);
    for (const auto& sack : m_sacks) {
        const std::vector<BagRecord> records = GetRecords(*sack);
        writer.BeginBlock(0);
        writer.WriteBool(sack->itemAddedWhileNotSelected);
        writer.WriteUInt32(static_cast<uint32_t>(records.size()));
        for (const BagRecord& record : records) {
            record.info.WriteProperties(writer);
            writer.WriteUInt32(static_cast<uint32_t>(record.x));
            writer.WriteUInt32(static_cast<uint32_t>(record.y));
        }
        writer.EndBlock();
    }
}

void PlayerInventoryCtrl::ReadProperties(CheckedReader& reader, unsigned version) {
    constexpr size_t kSmallestSack = 17, kSmallestItem = 40;
    const unsigned numSacks = reader.ReadCount(kSmallestSack);
    const unsigned focusSack = reader.ReadUInt32(), selectedSack = reader.ReadUInt32();
    while (GetNumberOfSacks() < numSacks && AddSack()) {
    }
    SetFocusSackNumber(focusSack);
    SetSelectedSackNumber(selectedSack);

    Restoration restoration(*this, version < kFirstVersionWithStacks);
    for (unsigned i = 0; i < numSacks; ++i) {
        reader.BeginBlock(0);
        if (i < GetNumberOfSacks()) {
            InventorySack& sack = *m_sacks[i];
            sack.itemAddedWhileNotSelected = reader.ReadBool();
            for (unsigned left = reader.ReadCount(kSmallestItem); left > 0; --left) {
                BagRecord record;
                record.info.ReadProperties(reader, version);
                record.x = static_cast<int>(reader.ReadUInt32());
                record.y = static_cast<int>(reader.ReadUInt32());
                if (reader.HasFailed()) break;
                const Vec2 cell{static_cast<float>(record.x), static_cast<float>(record.y)};
                restoration.Add(sack, record, sack.GridToPixels(cell), true);
            }
        }
        reader.EndBlock(false);
    }
    restoration.Finish();
}

// --- What hosts dump and load ----------------------------------------------------------------------------------------

void PlayerInventoryCtrl::StreamProperties(IOStream* stream) {
    bool positionsAreCells = true;
    unsigned numSacks = GetNumberOfSacks(), focusSack = m_focusSack, selectedSack = m_selectedSack;
    stream->Begin();
    stream->Stream("itemPositionsSavedAsGridCoords", positionsAreCells);
    stream->Stream("numberOfSacks", numSacks);
    stream->Stream("currentlyFocusedSackNumber", focusSack);
    stream->Stream("currentlySelectedSackNumber", selectedSack);
    while (GetNumberOfSacks() < numSacks && AddSack()) {
    }
    SetFocusSackNumber(focusSack);
    SetSelectedSackNumber(selectedSack);
    Restoration restoration(*this, true);
    for (unsigned i = 0; i < numSacks && i < GetNumberOfSacks(); ++i)
        StreamSack(stream, *m_sacks[i], restoration, positionsAreCells);
    restoration.Finish();
    stream->End();
}

void PlayerInventoryCtrl::StreamSack(IOStream* stream, InventorySack& sack, Restoration& restoration,
                                     bool positionsAreCells) {
    const bool isReading = stream->IsReading();
    const std::vector<BagRecord> records = isReading ? std::vector<BagRecord>() : GetRecords(sack);
    auto size = static_cast<unsigned>(records.size());
    stream->Begin();
    stream->Stream("tempBool", sack.itemAddedWhileNotSelected);
    stream->Stream("size", size);
    for (unsigned i = 0; i < size && !(isReading && stream->AtEnd()); ++i) {
        BagRecord record = isReading ? BagRecord() : records[i];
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
