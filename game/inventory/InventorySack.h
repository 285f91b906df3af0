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

// A grid bag, as the inventory window shows it: the ids of its items, each with the rectangle of its picture in pixels.
// Bags, stashes, trade areas and merchants' shelves are sacks. Whether an object is destroyed when it leaves is for the
// owner to decide, and so is the list of what a character carries.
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
    void AlignRect(Rect&) const;  // into the grid and onto its cells
    bool IsInside(const Rect&) const;

    // --- Items come and go -------------------------------------------------------------------------------------------
    // An id that is there already keeps its place. Not silent: the item's drop sound.
    bool AddItem(const Vec2& position, Item*, bool silent);  // whatever lies there; false: it has no picture
    bool AddItem(Item*, bool findPosition, bool silent);     // at the first free place, or without one
    Vec2 AddItemAndReturnPoint(Item*);                       // at the first free place; (-1, -1): there is none
    bool StackItem(Item&);  // onto others of its record. True: nothing is left; otherwise it keeps what didn't fit
    bool RemoveItem(unsigned itemId);  // false: it wasn't there
    bool ReplaceItem(unsigned oldId, unsigned newId);
    void RemoveAllItems() { m_placements.clear(); }
    void DestroyAllItems();

    // --- What lies where ---------------------------------------------------------------------------------------------
    const std::map<unsigned, Rect>& GetInventory() const { return m_placements; }
    std::map<unsigned, Rect>& GetInventory() { return m_placements; }
    static bool IsPlace(const Rect&);  // false for the rectangle of an item that was added without a place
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
    bool OverlapsOthers(const Vec2& position, const Item&) const;  // whether inside the grid or not
    // Avoiding what is reserved, the place that the last search found counts as taken: do two things fit together?
    bool IsSpaceForItem(const Item*, bool avoidReserved) const;
    // Where an item comes to lie that is dropped with its middle on the point, and what is in its way.
    void GetConflicts(const Vec2& point, const Item*, std::vector<Rect>& conflicts, Rect& placement) const;

    // --- The whole sack ----------------------------------------------------------------------------------------------
    // Mode: 1 fills row by row instead of column by column, 2 begins with the small things; both can be added. False:
    // nothing has moved.
    bool Sort(unsigned mode);
    bool ArrangeUnpositionedItems();  // false: some found no place, and left
    void CompleteRelics(Player*);     // puts pieces together, then stacks what is complete
    // These empty the sack. The second one has the items made anew for the main player, where messages come from.
    void TakeAllItems(ControllerPlayer*);
    void DeleteAndCreateAllItemsFor(ControllerPlayer*);
    void GiveAllItems(ControllerPlayer*);  // to wear or into the bags

    // For the interface: there is something new in it.
    bool IsItemAddedWhileNotTheCurrentlySelectedInventoryTab() const { return m_hasUnseenItem; }
    void SetItemAddedWhileNotTheCurrentlySelectedInventoryTab(bool added) { m_hasUnseenItem = added; }

protected:
    // The searches move the rectangle to the first free place, and reserve that.
    bool FindNextPosition(const Item*, Rect&, bool avoidReserved) const;
    bool SearchHorizantal(Rect& rect, bool avoidReserved) const { return Search(rect, Order::ByRows, avoidReserved); }
    bool SearchVertical(Rect& rect, bool avoidReserved) const { return Search(rect, Order::ByColumns, avoidReserved); }
    bool IsConflict(const Rect&, bool avoidReserved) const;

private:
    enum class Order { ByRows, ByColumns };

    bool GetFootprint(const Item&, Rect&) const;  // false: it has no picture
    bool Search(Rect&, Order, bool avoidReserved) const;

    bool m_hasUnseenItem = false;
    float m_cellWidth = 32, m_cellHeight = 32;  // pixels
    unsigned m_gridWidth = 0, m_gridHeight = 0;
    bool m_searchVertical = false;
    std::map<unsigned, Rect> m_placements;
    mutable Rect m_reservedRect;  // what the last search has found
};

// The same for several sacks of one player at once.
void CompleteRelics(std::span<InventorySack* const>, Player&);

}  // namespace GAME
