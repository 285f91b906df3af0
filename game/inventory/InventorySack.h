#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/geometry/Geometry.h"

namespace GAME {

class Item;

// A grid bag, as the inventory window shows it: the ids of its items, each with the rectangle of its picture in pixels.
// Bags, stashes, trade areas and merchants' shelves are sacks. Whether an object is destroyed when it leaves is for the
// owner to decide.
class InventorySack {
public:
    InventorySack() = default;
    InventorySack(const InventorySack&) = default;
    InventorySack& operator=(const InventorySack&) = default;
    virtual ~InventorySack() = default;

    void SetDims(int pixelWidth, int pixelHeight, bool searchVertical);  // columns first or rows first
    void SetGridSize(unsigned columns, unsigned rows) { m_gridWidth = columns, m_gridHeight = rows; }
    unsigned GetGridWidth() const { return m_gridWidth; }
    unsigned GetGridHeight() const { return m_gridHeight; }
    Vec2 GridToPixels(const Vec2& cells) const { return {cells.x * m_cellWidth, cells.y * m_cellHeight}; }
    Vec2 PixelsToGrid(const Vec2& pixels) const { return {pixels.x / m_cellWidth, pixels.y / m_cellHeight}; }

    // An id that is there already keeps its place. Not silent: the item's drop sound.
    bool AddItem(const Vec2& position, Item*, bool silent);  // whatever lies there; false: it has no picture
    bool AddItem(Item*, bool findPosition, bool silent);     // at the first free place, or without one
    bool RemoveItem(unsigned itemId);                        // false: it wasn't there
    void DestroyAllItems();

    const std::map<unsigned, Rect>& GetInventory() const { return m_placements; }
    bool ContainsItem(unsigned itemId) const { return m_placements.contains(itemId); }
    unsigned GetNotFullItem(const std::string& record) const;  // a stack with room, 0: none
    int GetItemCount(const std::string& record, const std::vector<std::string>& prefixes,
                     const std::vector<std::string>& suffixes, std::vector<unsigned>& foundIds, bool onlyComplete,
                     bool ignoreAffixes) const;   // stack sizes added up
    Vec2 GetItemPosition(unsigned itemId) const;  // pixels; (0, 0) when it isn't there
    bool IsPlaceFree(const Vec2& position, const Item&) const;

private:
    bool GetFootprint(const Item&, Rect&) const;  // false: it has no picture
    bool FindNextPosition(const Item&, Rect&) const;
    bool IsFree(const Rect&) const;

    float m_cellWidth = 32, m_cellHeight = 32;  // pixels
    unsigned m_gridWidth = 0, m_gridHeight = 0;
    bool m_searchVertical = false;
    std::map<unsigned, Rect> m_placements;
};

}  // namespace GAME
