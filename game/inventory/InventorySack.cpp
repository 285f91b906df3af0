/*
 * Keeps the items of a grid bag as a map from item id to pixel rectangle, and finds, tests and
 * frees places in it. Adding an item takes its size from its picture through GetFootprint, and the
 * searching variants then walk the grid in Search until IsInside and IsConflict accept a cell. The
 * grid has to be set first, since with no columns or rows no search succeeds. Search also keeps
 * its last result in m_reservedRect, which a later search can avoid. Methods that hand over or
 * destroy the whole content detach the map before they touch the items.
 */
#include "game/inventory/InventorySack.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Numbers.h"
#include "engine/data/Mistakes.h"
#include "engine/graphics/GraphicsTexture.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/items/Item.h"
#include "game/items/consumables/OneShot.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

namespace {

// Marks an item held without a position. Its right edge is -1 + -1 = -2, left of its own left
// edge, so it overlaps nothing inside the grid and contains no point.
constexpr Rect kNoPlace{-1, -1, -1, -1};

// The comparisons are strict, so rectangles that only share an edge don't overlap: one from 0 to
// 32 and one from 32 to 64 can lie side by side.
bool Overlap(const Rect& a, const Rect& b) {
    return b.x < a.x + a.width && a.x < b.x + b.width && b.y < a.y + a.height && a.y < b.y + b.height;
}

bool Contains(const Rect& rect, const Vec2& point) {
    return point.x >= rect.x && point.x < rect.x + rect.width && point.y >= rect.y && point.y < rect.y + rect.height;
}

}  // namespace

void InventorySack::SetDims(int pixelWidth, int pixelHeight, bool searchVertical) {
    // The grid is counted in cells, while placements stay in pixels: 320 pixels with cells of 32
    // give 10 columns.
    m_gridWidth = ToUnsigned(static_cast<float>(pixelWidth) / m_cellWidth);
    m_gridHeight = ToUnsigned(static_cast<float>(pixelHeight) / m_cellHeight);
    m_searchVertical = searchVertical;
}

void InventorySack::AlignRect(Rect& rect) const {
    const auto align = [](float& start, float size, float cellSize, unsigned numCells) {
        const float end = static_cast<float>(numCells) * cellSize;
        start = std::max(start, 0.0f);
        // With 10 columns of 32 pixels, a start of 300 and a size of 64 would end at 364, past
        // 320, so the start moves to 256. A rectangle larger than the grid gets a negative start
        // here, which IsInside then rejects.
        if (start + size > end) start = end - size;
        start = std::trunc(start / cellSize) * cellSize;
    };
    align(rect.x, rect.width, m_cellWidth, m_gridWidth);
    align(rect.y, rect.height, m_cellHeight, m_gridHeight);
}

bool InventorySack::IsInside(const Rect& rect) const {
    return rect.x >= 0 && rect.y >= 0 && rect.x + rect.width <= static_cast<float>(m_gridWidth) * m_cellWidth &&
           rect.y + rect.height <= static_cast<float>(m_gridHeight) * m_cellHeight;
}

// --- Adding and removing items ---------------------------------------------------------------------------------------

bool InventorySack::AddItem(const Vec2& position, Item* item, bool silent) {
    Rect rect;
    if (!GetFootprint(*item, rect)) return false;
    // GetFootprint sets only the width and height, so the position has to be filled in separately.
    rect.x = position.x;
    rect.y = position.y;
    m_placements.emplace(item->GetObjectId(), rect);
    if (!silent) item->PlayDropSound();
    return true;
}

bool InventorySack::AddItem(Item* item, bool findPosition, bool silent) {
    Rect rect = kNoPlace;
    // Without findPosition the item is stored as kNoPlace, and ArrangeUnpositionedItems can give
    // it a place later.
    if (findPosition && !FindNextPosition(item, rect, false)) return false;
    if (!silent) item->PlayDropSound();
    m_placements.emplace(item->GetObjectId(), rect);
    return true;
}

Vec2 InventorySack::AddItemAndReturnPoint(Item* item) {
    Rect rect;
    if (!FindNextPosition(item, rect, false)) return {kNoPlace.x, kNoPlace.y};
    m_placements.emplace(item->GetObjectId(), rect);
    return {rect.x, rect.y};
}

// Relics stack only when they are complete.
bool InventorySack::StackItem(Item& item) {
    if (!item.IsComplete()) return false;
    // Each pass looks for a stack with room again, because the one just filled no longer
    // qualifies. If the limit is 10, an item of 6 meeting stacks of 8 and 7 gives 2 to the first
    // and 3 to the second, keeps 1 and ends with false.
    while (Item* stack = ObjectManager::GetObject<Item>(GetNotFullItem(item.GetObjectName()))) {
        unsigned rest = 0;
        // An item that already lies in this sack can be found as its own target. Stopping here
        // keeps it from being added to itself.
        if (stack == &item || !stack->IncrementStack(item.GetStackSize(), rest)) return false;
        if (rest == 0) return true;
        item.SetStackSize(rest);
    }
    return false;
}

bool InventorySack::RemoveItem(unsigned itemId) { return m_placements.erase(itemId) != 0; }

bool InventorySack::ReplaceItem(unsigned oldId, unsigned newId) {
    // Extracting the node keeps the old rectangle available after its id has left the map. If
    // newId is already in the sack, it keeps its own rectangle, and oldId is removed all the same.
    const auto old = m_placements.extract(oldId);
    if (!old) return false;
    m_placements.emplace(newId, old.mapped());
    return true;
}

void InventorySack::DestroyAllItems() {
    // The sack is already empty when the first object is destroyed, so a call back into it can't
    // disturb the loop.
    for (const auto& [itemId, rect] : std::exchange(m_placements, {})) ObjectManager::DestroyObject(itemId);
}

// --- Queries ---------------------------------------------------------------------------------------------------------

bool InventorySack::IsPlace(const Rect& rect) { return rect.x != kNoPlace.x || rect.y != kNoPlace.y; }

bool InventorySack::ContainsItem(const std::string& record) const {
    return std::ranges::any_of(
        m_placements, [&](const auto& placement) { return FindItemOfRecord(placement.first, record) != nullptr; });
}

unsigned InventorySack::GetNotFullItem(const std::string& record) const {
    // The map is ordered by id, so among several stacks with room the one with the smallest id is
    // returned.
    for (const auto& [itemId, rect] : m_placements) {
        const Item* item = FindItemOfRecord(itemId, record);
        if (item && !item->IsStackFull()) return itemId;
    }
    return 0;
}

int InventorySack::GetItemCount(const std::string& record, const std::vector<std::string>& prefixes,
                                const std::vector<std::string>& suffixes, std::vector<unsigned>& foundIds,
                                bool onlyComplete, bool ignoreAffixes) const {
    int count = 0;
    for (const auto& [itemId, rect] : m_placements)
        count += CountItemOfMake(itemId, record, prefixes, suffixes, foundIds, onlyComplete, ignoreAffixes);
    return count;
}

Vec2 InventorySack::GetItemPosition(unsigned itemId) const {
    const auto found = m_placements.find(itemId);
    return found == m_placements.end() ? Vec2() : Vec2{found->second.x, found->second.y};
}

unsigned InventorySack::GetItemUnderPoint(const Vec2& point) const {
    // Where placements overlap, the item with the smallest id wins, because the map is searched in
    // id order.
    const auto found =
        std::ranges::find_if(m_placements, [&](const auto& placement) { return Contains(placement.second, point); });
    return found == m_placements.end() ? 0 : found->first;
}

Rect InventorySack::GetRectUnderPoint(const Vec2& point) const {
    const Vec2 cell = PixelsToGrid(point);
    // Rounding down rather than towards zero matters left of and above the grid: x = -5 gives
    // column -1, which IsInside rejects, instead of column 0. Inside, x = 70 gives column 2 and
    // the corner 64.
    const Vec2 corner = GridToPixels({std::floor(cell.x), std::floor(cell.y)});
    const Rect rect{corner.x, corner.y, m_cellWidth, m_cellHeight};
    const float bottom = static_cast<float>(m_gridHeight) * m_cellHeight;
    return IsInside(rect) ? rect : Rect{0, bottom, m_cellWidth, m_cellHeight};
}

bool InventorySack::IsPlaceFree(const Vec2& position, const Item& item) const {
    Rect rect;
    if (!GetFootprint(item, rect)) return false;
    rect.x = position.x;
    rect.y = position.y;
    return IsInside(rect) && !IsConflict(rect, false);
}

bool InventorySack::OverlapsOthers(const Vec2& position, const Item& item) const {
    // The position is set first and survives GetFootprint, which changes only the size. An item
    // without a picture overlaps nothing.
    Rect rect{position.x, position.y};
    return GetFootprint(item, rect) && IsConflict(rect, false);
}

bool InventorySack::IsSpaceForItem(const Item* item, bool avoidReserved) const {
    Rect rect;
    // The rectangle is thrown away, but the search still records it as reserved. A following call
    // with avoidReserved depends on that.
    return FindNextPosition(item, rect, avoidReserved);
}

void InventorySack::GetConflicts(const Vec2& point, const Item* item, std::vector<Rect>& conflicts,
                                 Rect& placement) const {
    Rect rect;
    // On this return neither output is touched. Otherwise conflicts are appended, so the caller
    // has to pass an empty list to get only this item's.
    if (!item || !GetFootprint(*item, rect)) return;
    // Half a cell is added because AlignRect cuts off the fraction, so the sum rounds to the
    // nearest cell. With 32-pixel cells, a 64-pixel item centred on 115 has its corner at 83; 83 +
    // 16 = 99 snaps to 96.
    rect.x = point.x - rect.width / 2 + m_cellWidth / 2;
    rect.y = point.y - rect.height / 2 + m_cellHeight / 2;
    AlignRect(rect);
    placement = rect;
    for (const auto& [itemId, other] : m_placements) {
        if (Overlap(other, rect)) conflicts.push_back(other);
    }
}

bool InventorySack::GetFootprint(const Item& item, Rect& rect) const {
    const GraphicsTexture* picture = item.GetBitmap();
    if (!picture) {
        if (!IsUsedAtOnce(&item))
            ReportMistake(item.GetObjectName(), "without a picture, which tells its size, it fits in no bag");
        return false;
    }
    // A picture smaller than a cell still takes a whole one. Larger sizes aren't rounded up here:
    // 40 pixels stay 40, yet the item blocks two columns, since the search tries only cell
    // corners.
    rect.width = std::max(static_cast<float>(picture->GetWidth()), m_cellWidth);
    rect.height = std::max(static_cast<float>(picture->GetHeight()), m_cellHeight);
    return true;
}

bool InventorySack::FindNextPosition(const Item* item, Rect& rect, bool avoidReserved) const {
    if (!item || !GetFootprint(*item, rect)) return false;
    return m_searchVertical ? SearchVertical(rect, avoidReserved) : SearchHorizantal(rect, avoidReserved);
}

// Tries the corner of each cell as the top left corner of the rectangle, whose size must already
// be set. On failure the rectangle is left at the last cell tried, so callers use it only after
// true.
bool InventorySack::Search(Rect& rect, Order order, bool avoidReserved) const {
    const bool byColumns = order == Order::ByColumns;
    const unsigned lines = byColumns ? m_gridWidth : m_gridHeight;
    const unsigned cellsInLine = byColumns ? m_gridHeight : m_gridWidth;
    for (unsigned line = 0; line < lines; ++line) {
        for (unsigned cell = 0; cell < cellsInLine; ++cell) {
            rect.x = static_cast<float>(byColumns ? line : cell) * m_cellWidth;
            rect.y = static_cast<float>(byColumns ? cell : line) * m_cellHeight;
            if (!IsInside(rect) || IsConflict(rect, avoidReserved)) continue;
            // Written only on success, after IsConflict has compared the candidate with the
            // previous reservation.
            m_reservedRect = rect;
            return true;
        }
    }
    return false;
}

bool InventorySack::IsConflict(const Rect& rect, bool avoidReserved) const {
    if (avoidReserved && Overlap(m_reservedRect, rect)) return true;
    return std::ranges::any_of(m_placements, [&](const auto& placement) { return Overlap(placement.second, rect); });
}

// --- The whole sack --------------------------------------------------------------------------------------------------

bool InventorySack::ArrangeUnpositionedItems() {
    std::vector<unsigned> homeless;
    for (auto& [itemId, rect] : m_placements) {
        if (IsPlace(rect)) continue;
        const Item* item = ObjectManager::GetObject<Item>(itemId);
        Rect found;
        if (!item) continue;
        if (FindNextPosition(item, found, false)) {
            // Stored at once, so that the search for the next item sees this place as taken.
            rect = found;
        } else {
            // Erasing here would invalidate the loop's iterator, so the ids are collected and
            // erased afterwards. Only the entries go; the item objects are not destroyed.
            homeless.push_back(itemId);
        }
    }
    for (const unsigned itemId : homeless) m_placements.erase(itemId);
    return homeless.empty();
}

void InventorySack::TakeAllItems(ControllerPlayer* controller) {
    for (const auto& [itemId, rect] : std::exchange(m_placements, {})) controller->SendRemoveItemFromInventory(itemId);
}

void InventorySack::DeleteAndCreateAllItemsFor(ControllerPlayer*) {
    Player* player = gGameEngine->GetMainPlayer();
    // Leaving before the map is detached keeps the content when there is no main player.
    if (!player) return;
    for (const auto& [itemId, rect] : std::exchange(m_placements, {})) {
        const Item* item = GetLiveItem(itemId);
        if (!item) continue;
        // The copy is handed over before the original is destroyed, because it is made from the
        // original.
        player->GiveItemToCharacter(item->CreateCopy(), /*quiet=*/false);
        ObjectManager::DestroyObject(itemId);
    }
    auto* controller = player->GetControllerAs<ControllerPlayer>();
    // This comes after the loop because it changes only items that are already waiting for room.
    if (controller) controller->GetInventoryCtrl().KeepAllUntilThereIsRoom();
}

void InventorySack::GiveAllItems(ControllerPlayer* controller) {
    for (const auto& [itemId, rect] : std::exchange(m_placements, {})) {
        // Id 0 stands for no item and is skipped. What the player can't take is dropped instead,
        // so nothing goes back into the sack.
        if (itemId != 0 && !controller->GiveItemToPlayer(itemId)) controller->SendDropItemRandom(itemId);
    }
}

}  // namespace GAME
