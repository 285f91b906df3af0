#include "game/player/StashFiller.h"

#include <string>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/objects/ObjectManager.h"
#include "game/inventory/InventorySack.h"
#include "game/inventory/StashRules.h"
#include "game/items/Item.h"

namespace GAME {

void StashFiller::AddEntry(const ItemReplicaInfo& info, const Vec2& position, uint32_t addedToStack) {
    Item* item = Item::CreateItem(info);
    if (!item) return;
    unsigned rest = 0;
    if (addedToStack > 0 && !item->IsStackFull()) item->IncrementStack(addedToStack, rest);
    if (!IsPlaceUsable(position, *item) || !m_stash.AddItem(position, item, /*silent=*/true)) PlaceAnywhere(*item);
    Split(info, rest);
}

void StashFiller::Finish() {
    for (const unsigned itemId : std::exchange(m_furtherStacks, {})) {
        if (Item* item = ObjectManager::GetObject<Item>(itemId)) PlaceAnywhere(*item);
    }
    if (m_numLeftOut > 0) {
        gEngine->Log(kLogInvalid, "The stash of a save holds stacks too large to be split: %s units are left out.",
                     std::to_string(m_numLeftOut).c_str());
    }
}

// A new player's stash has no size until the host gives it one, which may be any up to the largest.
bool StashFiller::IsPlaceUsable(const Vec2& position, const Item& item) const {
    if (m_stash.GetGridWidth() > 0 && m_stash.GetGridHeight() > 0) return m_stash.IsPlaceFree(position, item);
    const Vec2 cell = m_stash.PixelsToGrid(position);
    const auto isCell = [](float index) { return index >= 0 && index < kMostCells; };
    return isCell(cell.x) && isCell(cell.y) && !m_stash.OverlapsOthers(position, item);
}

void StashFiller::Split(const ItemReplicaInfo& info, unsigned rest) {
    while (rest > 0 && m_furtherStacks.size() < kMostFurtherStacks) {
        Item* further = Item::CreateItem(info);
        if (!further) break;
        m_furtherStacks.push_back(further->GetObjectId());
        const unsigned others = rest - 1;  // the new item already counts as one
        if (others == 0 || !further->IncrementStack(others, rest)) rest = others;
    }
    m_numLeftOut += rest;
}

// A failed search has tried every cell, so no further search is made.
void StashFiller::PlaceAnywhere(Item& item) {
    const size_t numItems = m_stash.GetInventory().size() + 1, cost = numItems * numItems;
    if (item.GetBitmap() && cost <= m_searchBudget) {
        m_searchBudget -= cost;
        if (PutIntoStash(m_stash, item, /*silent=*/true))
            return ObjectManager::DestroyObject(&item);  // the stash has a copy
        m_searchBudget = 0;
    }
    m_unplacedItems.push_back(item.GetObjectId());
}

}  // namespace GAME
