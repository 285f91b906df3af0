/*
 * Checks whether item commands still make sense, then applies them to the local objects. Commands
 * hold ids instead of pointers, so Grant and Execute each look their objects up again and cope
 * with missing ones. Grant has to come before Execute: for a pickup it also sets a flag that
 * Execute demands.
 */
#include "game/network/commands/ItemCommands.h"

#include "engine/core/Engine.h"
#include "engine/world/World.h"
#include "game/core/GameTypes.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/player/Player.h"

namespace GAME {

bool CharPickUpConfigCmd::Grant() const {
    const auto [itemId] = m_arguments;
    auto* item = ObjectManager::GetObject<Item>(itemId);
    // An item that has left the world can't be granted again on the host, so a second player's
    // request fails once the first has been executed. A client skips this test, because the host
    // has already decided.
    if (!item || (!item->IsInWorld() && !gEngine->IsNetworkClient())) return false;
    // Visible player 0 means that anyone may take the item. With 7, a request by actor 9 is
    // refused.
    if (item->GetVisiblePlayer() != 0 && item->GetVisiblePlayer() != GetActorId()) return false;
    item->SetPickupOk(true);
    return true;
}

void CharPickUpConfigCmd::Execute() {
    const auto [itemId] = m_arguments;
    auto* item = ObjectManager::GetObject<Item>(itemId);
    auto* player = ObjectManager::GetObject<Player>(GetActorId());
    // The player may just have left this machine's levels, and the item has left the world.
    if (!player && gEngine->IsNetworkClient()) return ObjectManager::DestroyObject(item);
    if (!item || !player) return;
    // This exit and the next two leave the item where it is and don't clear its pickup flag.
    if (item->CannotPickUpMultiple() && player->HasItem(item->GetObjectName())) return;
    if (item->GetItemClassification() == ItemClassification::Broken) return;
    // Only the machine's own player needs the flag from Grant; for other players' characters the
    // pickup goes ahead without it.
    if (player->IsMainPlayer() && !item->IsPickupOk()) return;

    item->OnPickup(player);
    gEngine->GetWorld()->RemoveEntity(item);
    player->GiveItemToCharacter(item, /*quiet=*/false);
    // The flag is good for one pickup; the next needs a new Grant.
    item->SetPickupOk(false);
    // True only on the server, for a player of another machine. AddInventoryItemConfigCmd::Execute
    // clears the mark.
    item->SetOnItsWay(gEngine->IsNetworkServer() && !player->IsMainPlayer());
}

bool UseItemConfigCmd::Grant() const {
    const unsigned itemId = std::get<unsigned>(m_arguments);
    const Item* item = GetLiveItem(itemId);
    if (!item) return false;
    auto* player = ObjectManager::GetObject<Player>(GetActorId());
    if (!player || !player->IsMainPlayer()) return true;
    // A dead player fails before the item is asked. The value of consumed is not used here.
    if (bool consumed = false; player->IsAlive() && item->AllowUse(consumed)) return true;
    player->NotifyControllerItemNotUsed(itemId);
    return false;
}

UseItemOnConfigCmd::UseItemOnConfigCmd(unsigned characterId, unsigned itemId, const ItemReplicaInfo& record,
                                       unsigned targetId, ItemSource source, unsigned reservedId)
    : PackedCommand(characterId, itemId, record, targetId, source, reservedId),
      m_wasItemHere(ObjectManager::GetObject<Item>(itemId) != nullptr) {}

// An item that was never here passes, since Execute can create it from the record; one that was
// here and is gone is refused. A target that doesn't exist here passes too, and only one awaiting
// removal is refused.
bool UseItemOnConfigCmd::Grant() const {
    const auto& [itemId, record, targetId, source, reservedId] = m_arguments;
    const auto* target = ObjectManager::GetObject<Item>(targetId);
    return (!m_wasItemHere || GetLiveItem(itemId)) && !(target && target->IsRemovalPending());
}

void UseItemOnConfigCmd::Execute() {
    auto* character = ObjectManager::GetObject<Character>(GetActorId());
    if (!character) return;
    const auto& [itemId, record, targetId, source, reservedId] = m_arguments;
    if (ObjectManager::GetObject<Item>(itemId)) return character->UseItemOn(itemId, targetId, source, reservedId);

    Item* item = Item::CreateItem(record);
    if (!item) return gEngine->Log(kLogInfo, "UseItemOnConfigCmd tried to use unknown item!");
    character->UseItemOn(item->GetObjectId(), targetId, ItemSource::MadeForTheUse, reservedId);
    // The rest of the item is in a stash on the user's machine; here it would have no owner.
    if (item->GetParentItem() == 0) ObjectManager::DestroyObject(item);
}

bool AddInventoryItemConfigCmd::Grant() const { return GetLiveItem(std::get<0>(m_arguments)) != nullptr; }

void AddInventoryItemConfigCmd::Execute() {
    const auto [itemId] = m_arguments;
    if (auto* character = ObjectManager::GetObject<Character>(GetActorId()))
        character->GetInventory().AddItemToInventory(itemId, /*quiet=*/false);
    // Looked up after the item has been added, so that no pointer is kept across that call. The
    // mark is cleared even if the character doesn't exist here.
    if (Item* item = GetLiveItem(itemId)) item->SetOnItsWay(false);
}

NetPacket* AddInventoryItemConfigCmd::GetNetPacket() {
    Packet* packet = Pack();
    // The info is read when the packet is built, so it includes changes made since the command was
    // created. If the item is gone, the packet keeps what Pack put in.
    if (const auto* item = ObjectManager::GetObject<Item>(packet->m_item.itemId))
        item->GetItemReplicaInfo(packet->m_item);
    return packet;
}

void RemoveInventoryItemConfigCmd::Execute() {
    auto* character = ObjectManager::GetObject<Character>(GetActorId());
    if (!character) return;
    const auto [itemId] = m_arguments;
    if (ObjectManager::GetObject<Item>(itemId)) {
        // Detaching moves a worn item into the inventory, so it must come before the removal from
        // there. The item is destroyed last, while the calls before it still need its id.
        character->DetachItemAction(itemId);
        character->GetInventory().RemoveItemFromInventory(itemId);
        character->NotifyControllerItemRemovedFromInventory(itemId, true);
    }
    ObjectManager::DestroyObject(itemId);
}

}  // namespace GAME
