#include "game/inventory/StashRules.h"

#include <algorithm>

#include "engine/data/Text.h"
#include "engine/objects/ObjectManager.h"
#include "game/inventory/InventorySack.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemEquipment.h"
#include "game/items/ItemRelic.h"

namespace GAME {

namespace {

bool KeepIfPlaced(Item* copy, bool isPlaced) {
    if (!isPlaced) ObjectManager::DestroyObject(copy);
    return isPlaced;
}

bool CanBeCombined(Item& item, Item& candidate) {
    bool unused = false;
    if (const auto* relic = DynamicCast<ItemRelic>(&item))
        return relic->CanRelicBeUsedOn(&candidate, true, false, unused);
    if (const auto* enchantment = DynamicCast<ItemEnchantment>(&item))
        return enchantment->CanBeUsedOn(&candidate, false, unused);
    const auto* relic = DynamicCast<ItemRelic>(&candidate);
    return relic && DynamicCast<ItemEquipment>(&item) && relic->CanRelicBeUsedOn(&item, true, false, unused);
}

}  // namespace

bool PutIntoStash(InventorySack& stash, const Vec2& position, const Item& item, bool silent) {
    Item* copy = item.CreateCopy();
    return copy && KeepIfPlaced(copy, stash.AddItem(position, copy, silent));
}

bool PutIntoStash(InventorySack& stash, Item& item, bool silent) {
    if (stash.StackItem(item)) return true;
    Item* copy = item.CreateCopy();
    return copy && KeepIfPlaced(copy, stash.AddItem(copy, true, silent));
}

int TakeFromStash(InventorySack& stash, Item& item, int count, bool byStack, bool byRelicLevel, bool destroyTaken) {
    auto* relic = DynamicCast<ItemRelic>(&item);
    const bool takesPieces = relic && byRelicLevel && !byStack;
    if (count < -1 || (relic && byStack && !byRelicLevel && !relic->IsComplete())) return 0;

    const int available = static_cast<int>(takesPieces ? relic->GetRelicLevel() : item.GetStackSize());
    const int taken = count == -1 ? available : std::min(count, available);
    const auto rest = static_cast<unsigned>(available - taken);
    if (rest == 0) {
        stash.RemoveItem(item.GetObjectId());
        if (destroyTaken) ObjectManager::DestroyObject(&item);
    } else if (takesPieces) {
        relic->SetRelicLevel(rest);
    } else if (!relic || byStack) {
        item.SetStackSize(rest);
    }
    return taken;
}

int TakeFromStash(InventorySack& stash, const std::string& record, int count, bool byStack, bool byRelicLevel,
                  bool destroyTaken) {
    int taken = 0;
    for (const auto& [itemId, rect] : std::map(stash.GetInventory())) {
        if (taken >= count) break;
        Item* item = ObjectManager::GetObject<Item>(itemId);
        if (item && PathStringEqualsNoCase(item->GetObjectName(), record))
            taken += TakeFromStash(stash, *item, count - taken, byStack, byRelicLevel, destroyTaken);
    }
    return taken;
}

void FindCompatibleInStash(const InventorySack& stash, Item& item, std::vector<unsigned>& out) {
    std::vector<unsigned> candidates;
    for (const auto& [itemId, rect] : stash.GetInventory()) candidates.push_back(itemId);
    FindCompatible(candidates, item, out);
}

void FindCompatible(const std::vector<unsigned>& candidates, Item& item, std::vector<unsigned>& out) {
    for (const unsigned itemId : candidates) {
        Item* candidate = ObjectManager::GetObject<Item>(itemId);
        if (candidate && CanBeCombined(item, *candidate)) out.push_back(itemId);
    }
}

}  // namespace GAME
