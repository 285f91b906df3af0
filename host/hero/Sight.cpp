/*
 * Filters what lies around the main player, and what she owns, down to the things a scene can act
 * on. The searches in the world build on FindAll and keep its order, so the first match is the
 * nearest.
 */
#include "host/hero/Sight.h"

#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"

namespace GAME::sample {

std::vector<Monster*> FindFoes(float range) {
    std::vector<Monster*> monsters = FindAll<Monster>(range);
    std::erase_if(monsters, [](const Monster* monster) {
        return !monster->IsAlive() || !gGameEngine->GetFactionManager()->IsFoe(&GetPlayer(), monster, false);
    });
    return monsters;
}

Item* FindLoot() {
    for (Item* item : FindAll<Item>(kSightRange)) {
        // An item with visible player 0 is open to everyone; any other value must be this player's
        // id.
        const bool isHers = item->GetVisiblePlayer() == 0 || item->GetVisiblePlayer() == gGameEngine->GetPlayerId();
        if (isHers && !item->CannotPickUp()) return item;
    }
    return nullptr;
}

std::vector<Item*> GetBelongings() {
    std::vector<unsigned> ids = GetPlayer().GetAttachedItems();
    std::ranges::copy(GetPlayer().GetInventory().GetInventoryItems(), std::back_inserter(ids));
    std::vector<Item*> items;
    for (const unsigned id : ids) {
        // An id without a live item is skipped, so callers get no null pointers.
        if (Item* item = ObjectManager::GetObject<Item>(id)) items.push_back(item);
    }
    return items;
}

// Attached items come before those in the inventory, so they win when both hold the record.
Item* FindOwn(std::string_view record) {
    const std::vector<Item*> items = GetBelongings();
    const auto found = std::ranges::find(items, record, &Item::GetObjectName);
    return found == items.end() ? nullptr : *found;
}

}  // namespace GAME::sample
