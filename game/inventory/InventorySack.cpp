#include "game/inventory/InventorySack.h"

#include <algorithm>
#include <utility>

#include "engine/core/Numbers.h"
#include "engine/data/Text.h"
#include "engine/graphics/GraphicsTexture.h"
#include "engine/objects/ObjectManager.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"

namespace GAME {

namespace {

constexpr Rect kNoPlace{-1, -1, -1, -1};

bool Overlap(const Rect& a, const Rect& b) {
    return b.x < a.x + a.width && a.x < b.x + b.width && b.y < a.y + a.height && a.y < b.y + b.height;
}

}  // namespace

void InventorySack::SetDims(int pixelWidth, int pixelHeight, bool searchVertical) {
    m_gridWidth = ToUnsigned(static_cast<float>(pixelWidth) / m_cellWidth);
    m_gridHeight = ToUnsigned(static_cast<float>(pixelHeight) / m_cellHeight);
    m_searchVertical = searchVertical;
}

bool InventorySack::AddItem(const Vec2& position, Item* item, bool silent) {
    Rect rect;
    if (!GetFootprint(*item, rect)) return false;
    rect.x = position.x;
    rect.y = position.y;
    m_placements.emplace(item->GetObjectId(), rect);
    if (!silent) item->PlayDropSound();
    return true;
}

bool InventorySack::AddItem(Item* item, bool findPosition, bool silent) {
    Rect rect = kNoPlace;
    if (findPosition && !FindNextPosition(*item, rect)) return false;
    if (!silent) item->PlayDropSound();
    m_placements.emplace(item->GetObjectId(), rect);
    return true;
}

bool InventorySack::RemoveItem(unsigned itemId) { return m_placements.erase(itemId) != 0; }

void InventorySack::DestroyAllItems() {
    for (const auto& [itemId, rect] : std::exchange(m_placements, {})) ObjectManager::DestroyObject(itemId);
}

unsigned InventorySack::GetNotFullItem(const std::string& record) const {
    for (const auto& [itemId, rect] : m_placements) {
        const Item* item = ObjectManager::GetObject<Item>(itemId);
        if (!item) return 0;
        if (PathStringEqualsNoCase(item->GetObjectName(), record) && !item->IsStackFull()) return itemId;
    }
    return 0;
}

int InventorySack::GetItemCount(const std::string& record, const std::vector<std::string>& prefixes,
                                const std::vector<std::string>& suffixes, std::vector<unsigned>& foundIds,
                                bool onlyComplete, bool ignoreAffixes) const {
    int count = 0;
    for (const auto& [itemId, rect] : m_placements) {
        const Item* item = ObjectManager::GetObject<Item>(itemId);
        if (!item || !IsItemOfMake(*item, record, prefixes, suffixes, onlyComplete, ignoreAffixes)) continue;
        foundIds.push_back(itemId);
        count += static_cast<int>(item->GetStackSize());
    }
    return count;
}

Vec2 InventorySack::GetItemPosition(unsigned itemId) const {
    const auto found = m_placements.find(itemId);
    return found == m_placements.end() ? Vec2() : Vec2{found->second.x, found->second.y};
}

bool InventorySack::IsPlaceFree(const Vec2& position, const Item& item) const {
    Rect rect;
    if (!GetFootprint(item, rect)) return false;
    rect.x = position.x;
    rect.y = position.y;
    return IsFree(rect);
}

bool InventorySack::GetFootprint(const Item& item, Rect& rect) const {
    const GraphicsTexture* picture = item.GetBitmap();
    if (!picture) return false;
    rect.width = std::max(static_cast<float>(picture->GetWidth()), m_cellWidth);
    rect.height = std::max(static_cast<float>(picture->GetHeight()), m_cellHeight);
    return true;
}

bool InventorySack::FindNextPosition(const Item& item, Rect& rect) const {
    if (!GetFootprint(item, rect)) return false;
    const unsigned lines = m_searchVertical ? m_gridWidth : m_gridHeight;
    const unsigned cellsInLine = m_searchVertical ? m_gridHeight : m_gridWidth;
    for (unsigned line = 0; line < lines; ++line) {
        for (unsigned cell = 0; cell < cellsInLine; ++cell) {
            rect.x = static_cast<float>(m_searchVertical ? line : cell) * m_cellWidth;
            rect.y = static_cast<float>(m_searchVertical ? cell : line) * m_cellHeight;
            if (IsFree(rect)) return true;
        }
    }
    return false;
}

bool InventorySack::IsFree(const Rect& rect) const {
    const bool isInside = rect.x >= 0 && rect.y >= 0 &&
                          rect.x + rect.width <= static_cast<float>(m_gridWidth) * m_cellWidth &&
                          rect.y + rect.height <= static_cast<float>(m_gridHeight) * m_cellHeight;
    return isInside &&
           std::ranges::none_of(m_placements, [&](const auto& placement) { return Overlap(placement.second, rect); });
}

}  // namespace GAME
