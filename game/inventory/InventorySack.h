#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "engine/geometry/Geometry.h"

namespace GAME {

class ControllerPlayer;
class Item;
class Player;

// A grid bag, as the inventory window shows it: item ids, each with the rectangle of its bitmap in pixels. Bags,
// stashes, trade areas and merchants' shelves are sacks. The sack's owner decides whether a removed item is destroyed,
// and keeps the character's Inventory up to date.
class InventorySack {
public:
    InventorySack() = default;
    InventorySack(const InventorySack&) = default;
    InventorySack& operator=(const InventorySack&) = default;
    virtual ~InventorySack() = default;

    // --- The grid ----------------------------------------------------------------------------------------------------
    void SetDims(int pixelWidth, int pixelHeight, bool searchVertical);  // columns first or rows first
    void SetGridSize(unsigned columns, unsigned rows) { m_gridWidth = columns, m_gridHeight = rows; }
    unsigned GetGridWidth() const { return m_gridWidth; }
    unsigned GetGridHeight() const { return m_gridHeight; }
    unsigned GetCellWidth() const { return static_cast<unsigned>(m_cellWidth); }
    unsigned GetCellHeight() const { return static_cast<unsigned>(m_cellHeight); }
    Vec2 GridToPixels(const Vec2& cells) const { return {cells.x * m_cellWidth, cells.y * m_cellHeight}; }
    Vec2 PixelsToGrid(const Vec2& pixels) const { return {pixels.x / m_cellWidth, pixels.y / m_cellHeight}; }
    void AlignRect(Rect&) const;  // clamps it to the grid and snaps it to cells
    bool IsInside(const Rect&) const;

    // --- Adding and removing items -----------------------------------------------------------------------------------
    // An id that is already there keeps its position. Unless `silent`, the item's drop sound plays.
    bool AddItem(const Vec2& position, Item*, bool silent);  // ignores overlaps; false: the item has no bitmap
    bool AddItem(Item*, bool findPosition, bool silent);     // at the first free position, or without a position
    Vec2 AddItemAndReturnPoint(Item*);                       // at the first free position; (-1, -1): no room
    bool StackItem(Item&);             // merges it into stacks of its record; true if all fit, else it keeps the rest
    bool RemoveItem(unsigned itemId);  // false: it wasn't there
    bool ReplaceItem(unsigned oldId, unsigned newId);
    void RemoveAllItems() { m_placements.clear(); }
    void DestroyAllItems();

    // --- Queries -----------------------------------------------------------------------------------------------------
    const std::map<unsigned, Rect>& GetInventory() const { return m_placements; }
    std::map<unsigned, Rect>& GetInventory() { return m_placements; }
    static bool IsPlace(const Rect&);  // false for the rectangle of an item added without a position
    bool ContainsItem(unsigned itemId) const { return m_placements.contains(itemId); }
    bool ContainsItem(const std::string& record) const;
    unsigned GetFirstItem() const { return m_placements.empty() ? 0 : m_placements.begin()->first; }  // the smallest id
    unsigned GetNotFullItem(const std::string& record) const;  // a stack with room, 0: none
    int GetItemCount(const std::string& record, const std::vector<std::string>& prefixes,
                     const std::vector<std::string>& suffixes, std::vector<unsigned>& foundIds, bool onlyComplete,
                     bool ignoreAffixes) const;   // stack sizes added up
    Vec2 GetItemPosition(unsigned itemId) const;  // pixels; (0, 0) when it isn't there
    unsigned GetItemUnderPoint(const Vec2&) const;
    Rect GetRectUnderPoint(const Vec2&) const;  // the cell; below the grid when the point is outside
    bool IsPlaceFree(const Vec2& position, const Item&) const;
    bool OverlapsOthers(const Vec2& position, const Item&) const;  // doesn't check the grid's bounds
    // With `avoidReserved`, the position found by the last search counts as taken, to test whether two items fit
    // together.
    bool IsSpaceForItem(const Item*, bool avoidReserved) const;
    // For an item dropped with its centre on the point: its placement, and the items that overlap that.
    void GetConflicts(const Vec2& point, const Item*, std::vector<Rect>& conflicts, Rect& placement) const;

    // --- The whole sack ----------------------------------------------------------------------------------------------
    // `mode` bits: 1 fills row by row instead of column by column, 2 starts with the small items. On false nothing has
    // moved.
    bool Sort(unsigned mode);
    bool ArrangeUnpositionedItems();  // false: some items found no room and were removed
    void CompleteRelics(Player*);     // combines relic pieces, then stacks the complete relics
    // These empty the sack. DeleteAndCreateAllItemsFor re-creates the items for the main player at once, without a
    // command that the end of the game could prevent. Items without room in the bags wait for it.
    void TakeAllItems(ControllerPlayer*);
    void DeleteAndCreateAllItemsFor(ControllerPlayer*);
    void GiveAllItems(ControllerPlayer*);  // equips them or puts them into the bags; drops the rest

    // For the interface: the sack holds an item that the player hasn't seen yet.
    bool IsItemAddedWhileNotTheCurrentlySelectedInventoryTab() const { return m_hasUnseenItem; }
    void SetItemAddedWhileNotTheCurrentlySelectedInventoryTab(bool added) { m_hasUnseenItem = added; }

protected:
    // The searches move the rectangle to the first free position, and reserve it.
    bool FindNextPosition(const Item*, Rect&, bool avoidReserved) const;
    bool SearchHorizantal(Rect& rect, bool avoidReserved) const { return Search(rect, Order::ByRows, avoidReserved); }
    bool SearchVertical(Rect& rect, bool avoidReserved) const { return Search(rect, Order::ByColumns, avoidReserved); }
    bool IsConflict(const Rect&, bool avoidReserved) const;

private:
    enum class Order { ByRows, ByColumns };

    bool GetFootprint(const Item&, Rect&) const;  // false: the item has no bitmap
    bool Search(Rect&, Order, bool avoidReserved) const;

    bool m_hasUnseenItem = false;
    float m_cellWidth = 32, m_cellHeight = 32;  // pixels
    unsigned m_gridWidth = 0, m_gridHeight = 0;
    bool m_searchVertical = false;
    std::map<unsigned, Rect> m_placements;
    mutable Rect m_reservedRect;  // what the last search has found
};

// InventorySack::CompleteRelics across several sacks of one player.
void CompleteRelics(std::span<InventorySack* const>, Player&);

}  // namespace GAME
