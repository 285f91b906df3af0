/*
 * Holds the sacks of the transfer stash, moves items in and out of them, and saves and restores
 * their contents. LoadFromRecord must run before items are added or read, since it creates the
 * sacks. Calls that name an item look for the sack holding it, and calls that name a record go
 * through all sacks in order. Read collects the whole file first and then hands each item to
 * Restore, which copes with a layout that differs from the saved one.
 */
#include "game/core/saves/TransferStash.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Numbers.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/inventory/InventorySack.h"
#include "game/inventory/StashRules.h"
#include "game/items/Item.h"

namespace GAME {

namespace {

constexpr uint32_t kStashMark = 0x464E5254;  // "TRNF"
constexpr uint32_t kStashVersion = 1;
constexpr uint32_t kStashBlock = 18, kSackBlock = 0;
constexpr int kMaxSacks = 256;  // so that a damaged record can't use up all memory

// Gives null both for an id without an item and for an item that isn't allowed in the transfer
// stash, so both AddItem overloads refuse either.
Item* GetItemForTransfer(unsigned itemId) {
    Item* item = ObjectManager::GetObject<Item>(itemId);
    return item && item->CanBePlacedInTransferStash() ? item : nullptr;
}

}  // namespace

struct TransferStash::StoredItem {
    ItemReplicaInfo info;
    unsigned sack;
    int x, y;  // cells; -1: no position
};

// InventorySack is a complete type here, which the unique pointers in m_sacks need in order to
// delete the sacks.
TransferStash::TransferStash() = default;
TransferStash::~TransferStash() = default;

void TransferStash::LoadFromRecord(const LoadTable& record) {
    // The items are destroyed while their sacks still exist, since the loop below replaces every
    // sack.
    Clear();
    // At least one sack exists after this, whatever the record says. Restore relies on that when
    // it picks the last sack.
    m_sacks.resize(static_cast<size_t>(std::clamp(record.GetInt("transferSackCount", 1), 1, kMaxSacks)));
    for (std::unique_ptr<InventorySack>& sack : m_sacks) {
        sack = std::make_unique<InventorySack>();
        sack->SetDims(record.GetInt("UITransferSackDimsX", 320), record.GetInt("UITransferSackDimsY", 320), true);
    }
    m_currentSack = 0;
}

void TransferStash::SetCurrentSackIndex(unsigned index) {
    // An index out of range is ignored and the current sack stays selected.
    if (index < m_sacks.size()) m_currentSack = index;
}

bool TransferStash::AddItem(unsigned sackIndex, const Vec2& position, unsigned itemId, bool silent) {
    InventorySack* sack = GetSack(sackIndex);
    const Item* item = GetItemForTransfer(itemId);
    return sack && item && PutIntoStash(*sack, position, *item, silent);
}

// Takes the item id first and the sack second, the reverse of the overload with a position. Both
// ids are unsigned, so the compiler won't notice swapped arguments.
bool TransferStash::AddItem(unsigned itemId, unsigned sackIndex, bool silent) {
    InventorySack* sack = GetSack(sackIndex);
    Item* item = GetItemForTransfer(itemId);
    return sack && item && PutIntoStash(*sack, *item, silent);
}

bool TransferStash::RemoveItem(unsigned itemId) {
    InventorySack* sack = FindSackWith(itemId);
    return sack && sack->RemoveItem(itemId);
}

int TransferStash::TakeItem(unsigned itemId, int count, bool byStack, bool byRelicLevel, bool destroyTaken) {
    InventorySack* sack = FindSackWith(itemId);
    Item* item = ObjectManager::GetObject<Item>(itemId);
    return sack && item ? TakeFromStash(*sack, *item, count, byStack, byRelicLevel, destroyTaken) : 0;
}

int TransferStash::TakeItem(const std::string& record, int count, bool byStack, bool byRelicLevel, bool destroyTaken) {
    int taken = 0;
    for (const auto& sack : m_sacks)
        taken += TakeFromStash(*sack, record, count - taken, byStack, byRelicLevel, destroyTaken);
    return taken;
}

int TransferStash::GetItemCount(const std::string& record, const std::vector<std::string>& prefixes,
                                const std::vector<std::string>& suffixes, std::vector<unsigned>& foundIds,
                                bool onlyComplete, bool ignoreAffixes) const {
    int count = 0;
    for (const auto& sack : m_sacks)
        count += sack->GetItemCount(record, prefixes, suffixes, foundIds, onlyComplete, ignoreAffixes);
    return count;
}

void TransferStash::GetCompatible(unsigned itemId, std::vector<unsigned>& out) const {
    Item* item = ObjectManager::GetObject<Item>(itemId);
    if (!item) return;
    for (const auto& sack : m_sacks) FindCompatibleInStash(*sack, *item, out);
}

void TransferStash::Write(CheckedWriter& writer) const {
    writer.WriteUInt32(kStashMark);
    writer.WriteUInt32(kStashVersion);
    writer.BeginBlock(kStashBlock);
    writer.WriteUInt32(ItemReplicaInfo::kSaveVersion);
    writer.WriteUInt32(static_cast<uint32_t>(m_sacks.size()));
    for (const auto& sack : m_sacks) {
        // Items that no longer exist are skipped before counting, so the count written for the
        // sack matches its entries.
        std::vector<const Item*> items;
        for (const auto& [itemId, rect] : sack->GetInventory())
            if (const Item* item = ObjectManager::GetObject<Item>(itemId)) items.push_back(item);

        writer.BeginBlock(kSackBlock);
        writer.WriteUInt32(static_cast<uint32_t>(items.size()));
        for (const Item* item : items) {
            const Rect& rect = sack->GetInventory().at(item->GetObjectId());
            // An item without a place in the sack is saved at cell -1, -1, which Read recognises
            // by the negative x.
            const Vec2 cell = InventorySack::IsPlace(rect) ? sack->PixelsToGrid({rect.x, rect.y}) : Vec2{-1, -1};
            ItemReplicaInfo info;
            item->GetItemReplicaInfo(info);
            info.WriteProperties(writer);
            // Rounds to the nearest cell, so 2.98 gives 3. Floor is needed for the missing
            // position: -1 + 0.5 = -0.5 has to become -1 again, while truncation would give 0. As
            // unsigned it is stored as 0xFFFFFFFF, and the cast in Read turns it back into -1.
            writer.WriteUInt32(static_cast<uint32_t>(ToInt(std::floor(cell.x + 0.5f))));
            writer.WriteUInt32(static_cast<uint32_t>(ToInt(std::floor(cell.y + 0.5f))));
        }
        writer.EndBlock();
    }
    writer.EndBlock();
}

bool TransferStash::Read(CheckedReader& reader) {
    if (reader.ReadUInt32() != kStashMark || reader.ReadUInt32() != kStashVersion || !reader.BeginBlock(kStashBlock))
        return false;
    const uint32_t itemVersion = reader.ReadUInt32();
    const uint32_t numSacks = reader.ReadUInt32();
    // One flat list for all sacks, in which each item remembers its sack number. Nothing is
    // created yet, so a damaged file can be refused without touching the stash.
    std::vector<StoredItem> items;
    for (uint32_t sack = 0; sack < numSacks && !reader.HasFailed(); ++sack) {
        reader.BeginBlock(kSackBlock);
        const uint32_t numItems = reader.ReadUInt32();
        for (uint32_t i = 0; i < numItems && !reader.HasFailed(); ++i) {
            StoredItem& item = items.emplace_back();
            item.info.ReadProperties(reader, itemVersion);
            item.sack = sack;
            item.x = static_cast<int>(reader.ReadUInt32());
            item.y = static_cast<int>(reader.ReadUInt32());
        }
        if (!reader.EndBlock(true)) return false;
    }
    if (!reader.EndBlock(true) || itemVersion > ItemReplicaInfo::kSaveVersion) return false;

    // Destroys the items but keeps the sacks, whose number and size come from the record and not
    // from the file.
    Clear();
    // Otherwise an item without a position could take a free cell that a later item was saved in.
    // The partition is stable, so the saved order is kept within both groups.
    std::ranges::stable_partition(items, [](const StoredItem& item) { return item.x >= 0; });  // placed ones first
    for (const StoredItem& item : items) Restore(item);
    return true;
}

// If the saved position is taken, because bitmaps or sacks have changed since, the first free one is used. Without any,
// the item stays in the stash unseen.
void TransferStash::Restore(const StoredItem& stored) {
    Item* item = Item::CreateItem(stored.info);
    if (!item) return;
    // If the file has more sacks than the stash, the last sack stands in. With 3 sacks, an item
    // from sack 5 gets sack 2 here, but the test below doesn't let it use its saved position
    // there.
    InventorySack& sack = *m_sacks[std::min<size_t>(stored.sack, m_sacks.size() - 1)];
    const Vec2 position = sack.GridToPixels({static_cast<float>(stored.x), static_cast<float>(stored.y)});
    if (stored.sack < m_sacks.size() && sack.IsPlaceFree(position, *item) && sack.AddItem(position, item, true)) return;
    // Tries the sacks from the first one on and stops at the first that accepts the item, which
    // needn't be the one it was saved in.
    const bool isPlaced = std::ranges::any_of(
        m_sacks, [item](const auto& other) { return other->AddItem(item, /*findPosition=*/true, /*silent=*/true); });
    // Write saves only what the sacks list, so an item that no sack held would be gone from the
    // next save.
    if (!isPlaced) sack.AddItem(item, /*findPosition=*/false, /*silent=*/true);
}

InventorySack* TransferStash::FindSackWith(unsigned itemId) const {
    const auto found = std::ranges::find_if(m_sacks, [itemId](const auto& sack) { return sack->ContainsItem(itemId); });
    return found == m_sacks.end() ? nullptr : found->get();
}

void TransferStash::Clear() {
    // The sacks themselves remain, with their dimensions, and can be filled again at once.
    for (const auto& sack : m_sacks) sack->DestroyAllItems();
}

}  // namespace GAME
