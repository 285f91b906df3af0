/*
 * Carries out the commands that pick up, use, add and destroy items. A command holds ids, not
 * pointers, and looks up its objects when it runs, because an item or character may be missing on
 * this machine by then. Without the character nothing happens.
 */
#include "game/network/ItemCommands.h"

#include "engine/core/Engine.h"
#include "engine/world/World.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/player/Player.h"

namespace GAME {

void CharPickUpConfigCmd::Execute() {
    auto* item = ObjectManager::GetObject<Item>(m_itemId);
    auto* player = ObjectManager::GetObject<Player>(GetActorId());
    // A second item of the same name stays on the ground if the item forbids multiples.
    if (!item || !player || (item->CannotPickUpMultiple() && player->HasItem(item->GetObjectName()))) return;
    item->OnPickup(player);
    gEngine->GetWorld()->RemoveEntity(item);
    player->GiveItemToCharacter(item, false);
}

void UseItemOnConfigCmd::Execute() {
    constexpr auto kMadeForTheUse = static_cast<ItemSource>(5);
    auto* character = ObjectManager::GetObject<Character>(GetActorId());
    if (!character) return;
    if (ObjectManager::GetObject<Item>(m_itemId))
        return character->UseItemOn(m_itemId, m_targetId, m_source, m_reservedId);
    // The made item has an id of its own, so it is used under that and not under m_itemId.
    if (const Item* item = Item::CreateItem(m_record)) {
        character->UseItemOn(item->GetObjectId(), m_targetId, kMadeForTheUse, m_reservedId);
    } else {
        gEngine->Log(kLogInfo, "UseItemOnConfigCmd tried to use unknown item!");
    }
}

void AddInventoryItemConfigCmd::Execute() {
    if (auto* character = ObjectManager::GetObject<Character>(GetActorId()))
        character->GetInventory().AddItemToInventory(m_itemId, false);
}

void RemoveInventoryItemConfigCmd::Execute() {
    auto* character = ObjectManager::GetObject<Character>(GetActorId());
    if (!character) return;
    if (ObjectManager::GetObject<Item>(m_itemId)) {
        character->DetachItemAction(m_itemId);
        character->GetInventory().RemoveItemFromInventory(m_itemId);
        character->NotifyControllerItemRemovedFromInventory(m_itemId, true);
    }
    // Last, so that neither the equipment nor the inventory is left naming a destroyed item.
    ObjectManager::DestroyObject(m_itemId);
}

}  // namespace GAME
