/*
 * Compares the revisions of a player's items with those last reported, and sends commands for the
 * differences. Begin takes the starting revisions without sending anything, so it has to run
 * before the first Report, which then updates them as it sends. ReportDrop makes a full report
 * before it looks at its one item. FindCarriedLooks shares none of this state and only searches
 * the player's items.
 */
#include "game/network/CarriedItemsReporter.h"

#include <memory>
#include <utility>
#include <vector>

#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/combat/CombatManager.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/network/commands/ItemCommands.h"
#include "game/player/Player.h"

namespace GAME {
namespace {

// The change has already been made on this machine, so the command is only sent.
void SendToOtherMachines(ActorConfigCommand&& command) {
    const std::unique_ptr<NetPacket> packet(command.GetNetPacket());
    GetConnections().Send(packet.get());
}

bool CarriesOrWears(const Player& player, unsigned itemId) {
    return player.GetInventory().IsItemInInventory(itemId) ||
           player.GetCombatManager().GetEquipManager().HasItem(itemId);
}

}  // namespace

void CarriedItemsReporter::Begin(const Player& player) {
    m_changeCount = Item::GetChangeCount();
    m_reported.clear();
    for (const std::vector<unsigned>& itemIds :
         {player.GetInventory().GetInventoryItems(), player.GetAttachedItems()}) {
        for (const unsigned itemId : itemIds) {
            if (const Item* item = GetLiveItem(itemId)) m_reported[itemId] = item->GetRecordRevision();
        }
    }
}

void CarriedItemsReporter::Report(const Player& player) {
    const unsigned changeCount = Item::GetChangeCount();
    // The exchange stores the new count as it hands back the old one, so a second call without a
    // change in between ends here.
    if (std::exchange(m_changeCount, changeCount) == changeCount) return;
    ReportLosses(player);
    for (const unsigned itemId : player.GetInventory().GetInventoryItems()) {
        const Item* item = GetLiveItem(itemId);
        if (!item) continue;
        // A new entry starts at revision 0, which the item may have too, so isNew is needed
        // besides the comparison. With 3 recorded and 4 on the item, the item is sent again and 4
        // is stored.
        const auto [reported, isNew] = m_reported.try_emplace(itemId);
        if (!isNew && reported->second == item->GetRecordRevision()) continue;
        reported->second = item->GetRecordRevision();
        SendToOtherMachines(AddInventoryItemConfigCmd(player.GetObjectId(), itemId));
    }
}

// An item that is dropped straight from a stash was never carried, so the other machines don't know it yet.
void CarriedItemsReporter::ReportDrop(const Player& player, unsigned itemId) {
    Report(player);
    if (!m_reported.contains(itemId)) SendToOtherMachines(AddInventoryItemConfigCmd(player.GetObjectId(), itemId));
}

std::string FindCarriedLooks(const Player& player, const ItemReplicaInfo& dropped) {
    std::vector<unsigned> itemIds = player.GetInventory().GetInventoryItems();
    for (const unsigned itemId : player.GetAttachedItems()) itemIds.push_back(itemId);
    for (const unsigned itemId : itemIds) {
        const auto* item = ObjectManager::GetObject<Item>(itemId);
        if (!item || item->GetObjectName() != dropped.baseName) continue;
        ItemReplicaInfo info;
        item->GetItemReplicaInfo(info);
        // The looks are taken out, and motion and owner copied from the dropped item, so that
        // these three can't make the comparison below fail.
        const std::string looks = std::exchange(info.transmuteName, {});
        info.motion = dropped.motion;
        info.ownerId = dropped.ownerId;
        if (!looks.empty() && info == dropped) return looks;
    }
    return {};
}

// No report is needed for an item whose removal command is pending, or that was socketed in equipment that the other
// machines have.
void CarriedItemsReporter::ReportLosses(const Player& player) {
    // An entry is erased even if no removal is sent, so each loss is handled once. An id that is
    // live again later counts as new.
    std::erase_if(m_reported, [&](const auto& reported) {
        const unsigned itemId = reported.first;
        if (GetLiveItem(itemId)) return false;
        const auto* item = ObjectManager::GetObject<Item>(itemId);
        const bool isFollowed = item && (item->IsRemovalPending() || CarriesOrWears(player, item->GetParentItem()));
        if (!isFollowed) SendToOtherMachines(RemoveInventoryItemConfigCmd(player.GetObjectId(), itemId));
        return true;
    });
}

}  // namespace GAME
