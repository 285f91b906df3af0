// Sorting a sack, and combining relics.
#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/data/Text.h"
#include "engine/objects/ObjectManager.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/InventorySack.h"
#include "game/items/ItemRelic.h"
#include "game/player/Player.h"

namespace GAME {

namespace {

// An item during sorting. Sizes and positions are in cells.
struct SortedItem {
    unsigned itemId;
    unsigned width, height;
    // Type and description keep these defaults when the item's object can't be found. The entry is
    // still sorted and placed by its size.
    int type = 0;
    std::u16string description = {};
    unsigned x = 0, y = 0;

    // Height counts first, then width, then type. Tall items are the hardest to fit in later, so
    // the largest-first order places them while the grid is still open.
    auto GetRank() const { return std::tuple(height, width, type); }
};

// Assigns positions to the items of a sack, one after the other.
class InventorySackSorter {
public:
    // Holds one flag per cell, row after row. The width is widened to size_t before multiplying,
    // so the product isn't computed in unsigned.
    InventorySackSorter(unsigned width, unsigned height)
        : m_width(width), m_height(height), m_taken(size_t{width} * height) {}

    // Puts the item at the first free position. False if there is none.
    bool Place(SortedItem& item, bool byRows) {
        // Without this check the unsigned subtractions below would wrap around for an item larger
        // than the grid.
        if (item.width > m_width || item.height > m_height) return false;
        const unsigned columns = m_width - item.width + 1, rows = m_height - item.height + 1;
        // Counts through the start cells from which the item stays inside the grid. A 2 by 3 item
        // in a grid of 10 by 8 has 9 columns and 6 rows of them; i = 10 means x = 1, y = 1 by
        // rows, and x = 1, y = 4 by columns.
        for (unsigned i = 0; i < columns * rows; ++i) {
            item.x = byRows ? i % columns : i / rows;
            item.y = byRows ? i / columns : i % rows;
            if (IsTaken(item)) continue;
            // The elements of a vector<bool> are proxies, so assigning to the copy that the lambda
            // receives still sets the flag in m_taken. IsTaken takes a plain bool instead and only
            // reads.
            ForEachCell(item, [](auto cell) { cell = true; });
            return true;
        }
        return false;
    }

private:
    void ForEachCell(const SortedItem& item, auto visit) {
        for (unsigned y = item.y; y < item.y + item.height; ++y) {
            for (unsigned x = item.x; x < item.x + item.width; ++x) visit(m_taken[size_t{y} * m_width + x]);
        }
    }
    bool IsTaken(const SortedItem& item) {
        bool isTaken = false;
        ForEachCell(item, [&isTaken](bool cell) { isTaken |= cell; });
        return isTaken;
    }

    unsigned m_width, m_height;
    std::vector<bool> m_taken;
};

}  // namespace

// Plans the whole arrangement in cells first and writes it to the placements only when every item
// has a place. False means either that something didn't fit or that each item already lay where it
// belongs; callers can use both as a signal to try another mode.
bool InventorySack::Sort(unsigned mode) {
    const bool byRows = (mode & 1) != 0, smallFirst = (mode & 2) != 0;
    std::vector<SortedItem> items;
    for (const auto& [itemId, rect] : m_placements) {
        if (rect.width <= 0) continue;  // the item has no position
        // Rounded up, because a partly covered cell is blocked too: a width of 40 pixels with
        // cells of 32 takes 2 cells.
        SortedItem& entry = items.emplace_back(itemId, static_cast<unsigned>(std::ceil(rect.width / m_cellWidth)),
                                               static_cast<unsigned>(std::ceil(rect.height / m_cellHeight)));
        const Item* item = ObjectManager::GetObject<Item>(itemId);
        if (!item) continue;
        entry.type = static_cast<int>(item->GetItemType());
        entry.description = ToUtf16(item->GetGameDescription(/*noColour=*/true, /*highlight=*/false));
    }
    std::ranges::stable_sort(items, [smallFirst](const SortedItem& a, const SortedItem& b) {
        // Comparing with smallFirst turns the order round without a second comparator. If it is
        // false, a 1 by 1 item against a larger one gives true == false, so the larger one comes
        // first. Equal ranks must be handled below, or two equal items would each precede the
        // other.
        if (a.GetRank() != b.GetRank()) return (a.GetRank() < b.GetRank()) == smallFirst;
        // Descriptions run upwards in both directions of the size order. Items equal in this too
        // stay in id order, since the sort is stable.
        return a.description < b.description;
    });

    InventorySackSorter sorter(m_gridWidth, m_gridHeight);
    for (SortedItem& item : items) {
        if (!sorter.Place(item, byRows)) return false;
    }
    bool hasMoved = false;
    for (const SortedItem& item : items) {
        constexpr float kTolerance = 0.0001f;
        const Vec2 corner = GridToPixels({static_cast<float>(item.x), static_cast<float>(item.y)});
        // The id came from this map, so the lookup finds an existing entry. Only the position
        // changes, and the size in pixels stays exact.
        Rect& rect = m_placements[item.itemId];
        hasMoved |= std::abs(rect.x - corner.x) > kTolerance || std::abs(rect.y - corner.y) > kTolerance;
        rect.x = corner.x;
        rect.y = corner.y;
    }
    return hasMoved;
}

// --- Relics ----------------------------------------------------------------------------------------------------------

namespace {

// Refers to the item by id instead of by pointer, because a merge can destroy a relic that is
// still on the list.
struct StoredRelic {
    InventorySack* sack;
    unsigned itemId;
};

// Calls `give(source, target)` for each pair of relics for which `lacks` holds. When it returns true, the source is
// used up and is destroyed.
template <class Lacks, class Give>
void MergeRelics(const std::vector<StoredRelic>& relics, Player& player, Lacks lacks, Give give) {
    for (const StoredRelic& target : relics) {
        for (const StoredRelic& source : relics) {
            // Both relics are looked up again for each pair: the target may have been used up as a
            // source earlier, or completed by the previous merge, and then needs no more.
            auto* to = ObjectManager::GetObject<ItemRelic>(target.itemId);
            if (!to || !lacks(*to)) break;
            auto* from = ObjectManager::GetObject<ItemRelic>(source.itemId);
            if (!from || from == to || !lacks(*from) || !give(*from, *to)) continue;
            // The id leaves the inventory and its sack before the object is destroyed, so neither
            // is left holding the id of a destroyed item.
            player.GetInventory().RemoveItemFromInventory(source.itemId);
            source.sack->RemoveItem(source.itemId);
            ObjectManager::DestroyObject(source.itemId);
        }
    }
}

}  // namespace

void CompleteRelics(std::span<InventorySack* const> sacks, Player& player) {
    std::vector<StoredRelic> relics;
    // The relics are collected before any merge, since merging erases entries from the maps that
    // this loop walks through.
    for (InventorySack* sack : sacks) {
        for (const auto& [itemId, rect] : sack->GetInventory()) {
            if (DynamicCast<ItemRelic>(GetLiveItem(itemId))) relics.push_back({sack, itemId});
        }
    }

    bool hasSounded = false;
    const auto lacksPieces = [](const ItemRelic& relic) { return !relic.IsComplete(); };
    MergeRelics(relics, player, lacksPieces, [&](ItemRelic& from, ItemRelic& to) {
        bool consumed = false;
        if (!from.UseRelicOn(&to, false, consumed, &player, 0)) return false;
        // The sound plays for the first successful combination only, however many follow in this
        // call.
        if (!hasSounded) to.PlayCompleteSound();
        hasSounded = true;
        return true;
    });
    // Evaluated during the second run, so relics completed by the first one are stacked as well.
    const auto hasRoom = [](const ItemRelic& relic) { return relic.IsComplete() && !relic.IsStackFull(); };
    MergeRelics(relics, player, hasRoom, [](ItemRelic& from, ItemRelic& to) {
        unsigned rest = 0;
        if (!PathStringEqualsNoCase(from.GetObjectName(), to.GetObjectName())) return false;
        if (!to.IncrementStack(from.GetStackSize(), rest)) return false;
        // A partly used source stays in its sack with the rest and can still fill later targets.
        // If the limit is 10, a source of 6 and a target of 8 end as 4 and 10.
        if (rest > 0) from.SetStackSize(rest);
        return rest == 0;
    });
}

void InventorySack::CompleteRelics(Player* player) {
    InventorySack* const sacks[] = {this};
    // The qualification is needed because the member function hides the free function of the same
    // name.
    if (player) GAME::CompleteRelics(sacks, *player);
}

}  // namespace GAME
