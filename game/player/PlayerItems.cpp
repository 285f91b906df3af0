// What a player is given, where it goes, and the player's own stash.
#include <cstdint>

#include "engine/core/Engine.h"
#include "engine/data/Text.h"
#include "engine/graphics/SkeletalPose.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterHookPack.h"
#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/StashRules.h"
#include "game/items/Item.h"
#include "game/player/PlayerParts.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

// --- Receiving items -------------------------------------------------------------------------------------------------

// `place` is the controller's function that finds room for the item, by its id. Returns whether it found any.
bool Player::ReceiveItem(Item* item, auto place) {
    if (!item || item->IsRemovalPending()) return false;
    const unsigned itemId = item->GetObjectId();
    // An item that is already worn is not added to the inventory a second time.
    if (!GetCombatManager().GetEquipManager().HasItem(itemId)) GetInventory().AddItemToInventory(itemId, false);
    item->SetPose({});
    auto* controller = GetControllerAs<ControllerPlayer>();
    // Without a controller the item stays in the inventory, but the result is still false.
    if (!controller) return false;
    if ((controller->*place)(itemId)) {
        GetHookPack().ExecuteObjectHook(CharacterHookPack::kOnAddItem, itemId);
        RequestSave();
        return true;
    }
    // The controller may have used the item up, so its id is looked up again and `item` is not
    // touched after the call. Only an item that still exists is kept aside with a warning.
    if (ObjectManager::GetObject(itemId)) {
        controller->GetInventoryCtrl().KeepForNow(itemId);
        controller->GetInventoryCtrl().WarnOfMissingRoom();
    }
    return false;
}

void Player::GiveItemToCharacter(Item* item, bool quiet) {
    // ReceiveItem has to stand first in the condition: behind `!quiet` it would be skipped for
    // quiet gifts, and the item would never arrive.
    if (ReceiveItem(item, &ControllerPlayer::GiveItemToPlayer) && !quiet) m_parts->voice.Play(PlayerSound::PickUp);
}
// The save follows even if no room was found, unlike the one in ReceiveItem, which needs success.
void Player::GiveArtifactToCharacter(Item* item) {
    ReceiveItem(item, &ControllerPlayer::GiveArtifactToPlayer);
    ForceSave();  // the reagents may have come from the transfer stash, which is only written with the character
}
// The result can be dropped here and in the functions below, because ReceiveItem itself keeps an
// item without room and warns the player.
void Player::GiveRecoveredItemToCharacter(Item* item) {
    ReceiveItem(item, &ControllerPlayer::GiveRecoveredItemToPlayer);
}
void Player::GiveDismantledItemToCharacter(Item* item) {
    ReceiveItem(item, &ControllerPlayer::GiveDismantledItemToPlayer);
}
void Player::GiveDismantledBonusItemToCharacter(Item* item) {
    ReceiveItem(item, &ControllerPlayer::GiveDismantledBonusItemToPlayer);
}
void Player::GiveTinkeredItemToCharacter(Item* item) { ReceiveItem(item, &ControllerPlayer::GiveTinkeredItemToPlayer); }

// Both the equipment and the bags are told, since the caller gives only an id and not where the
// item was.
void Player::NotifyControllerItemRemovedFromInventory(unsigned itemId, bool wholeStack) {
    auto* controller = GetControllerAs<ControllerPlayer>();
    if (!controller) return;
    controller->GetEquipmentCtrl().RemoveItem(itemId);
    controller->GetInventoryCtrl().RemoveItem(itemId, wholeStack);
    RequestSave();
}

void Player::NotifyControllerItemNotUsed(unsigned itemId) {
    if (auto* controller = GetControllerAs<ControllerPlayer>()) controller->GetInventoryCtrl().ReturnUnusedItem(itemId);
}

bool Player::IsInventorySpaceAvailable(const Item* item) const {
    auto* controller = GetControllerAs<ControllerPlayer>();
    return controller && controller->GetInventoryCtrl().IsSpaceAvailable(item);
}

// False without a controller or an item, so a caller cannot tell these cases from an occupied
// slot.
bool Player::CanItemBeAutoEquipped(const Item* item) const {
    auto* controller = GetControllerAs<ControllerPlayer>();
    return controller && item && controller->GetEquipmentCtrl().IsEquipSlotEmpty(item->GetObjectId());
}

// --- A new character -------------------------------------------------------------------------------------------------

namespace {

// FNV-1a over the name's 16-bit units, the low byte first.
unsigned HashPlayerName(const std::wstring& name) {
    uint32_t hash = 0x811C9DC5;
    // Each unit takes two rounds: the letter A, 0x0041, adds 0x41 and then 0x00. The
    // multiplication wraps at 32 bits, as the hash requires, and an empty name gives the starting
    // value.
    const auto add = [&hash](unsigned byte) { hash = (hash ^ (byte & 0xFF)) * 16777619; };
    for (const char16_t unit : ToUtf16(name)) add(unit), add(unit >> 8);
    return hash;
}

}  // namespace

void Player::GiveInitialEquipment() {
    // Happens before the controller check, so a player without a controller gets a save id too. An
    // existing id is never replaced.
    if (m_uniqueSaveId.IsZero()) m_uniqueSaveId = UniqueId::Generate();
    auto* controller = GetControllerAs<ControllerPlayer>();
    if (!controller) return;
    // The hash depends on the name alone, so the same name at the same level reserves with the
    // same arguments.
    ReserveLoot(HashPlayerName(m_name), static_cast<unsigned short>(GetCharLevel()));
    // Goes straight to the controller instead of through ReceiveItem, so starting items trigger no
    // hook, no save and no warning about room.
    RollLoot([this, controller](Item& item, EquipLocations) {
        GetInventory().AddItemToInventory(item.GetObjectId(), true);
        controller->GiveItemToPlayer(item.GetObjectId());
    });
    controller->GetEquipmentCtrl().AttributesHaveChanged();
}

// --- The stash -------------------------------------------------------------------------------------------------------

InventorySack& Player::GetPrivateStash() { return m_parts->stash; }
const InventorySack& Player::GetPrivateStash() const { return m_parts->stash; }

// This overload puts the item at a given position, while the next one leaves the position to
// PutIntoStash. Both return false if the id names no item.
bool Player::AddItemToPrivateStash(const Vec2& position, unsigned itemId, bool silent) {
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    return item && PutIntoStash(m_parts->stash, position, *item, silent);
}
bool Player::AddItemToPrivateStash(unsigned itemId, bool silent) {
    Item* item = ObjectManager::GetObject<Item>(itemId);
    return item && PutIntoStash(m_parts->stash, *item, silent);
}
bool Player::RemoveItemFromPrivateStash(unsigned itemId) { return m_parts->stash.RemoveItem(itemId); }

// An id that names no item takes nothing and gives 0. The overload below selects by record and
// needs no existing item.
int Player::TakeItemFromPrivateStash(unsigned itemId, int count, bool byStack, bool byRelicLevel, bool destroyTaken) {
    Item* item = ObjectManager::GetObject<Item>(itemId);
    return item ? TakeFromStash(m_parts->stash, *item, count, byStack, byRelicLevel, destroyTaken) : 0;
}
int Player::TakeItemFromPrivateStash(const std::string& record, int count, bool byStack, bool byRelicLevel,
                                     bool destroyTaken) {
    return TakeFromStash(m_parts->stash, record, count, byStack, byRelicLevel, destroyTaken);
}

void Player::GetCompatibleStash(unsigned itemId, std::vector<unsigned>& out) const {
    if (Item* item = ObjectManager::GetObject<Item>(itemId)) FindCompatibleInStash(m_parts->stash, *item, out);
}

// Gathers ids from the bags, the worn equipment and the private stash into one list. The transfer
// stash belongs to the game engine and is searched for the main player only.
void Player::GetCompatibleItems(unsigned itemId, std::vector<unsigned>& out) const {
    GetInventory().GetCompatible(itemId, out);
    GetCombatManager().GetEquipManager().GetCompatible(itemId, out);
    if (IsMainPlayer()) gGameEngine->GetCompatibleTransfer(itemId, out);
    GetCompatibleStash(itemId, out);
}

int Player::GetItemCountInStashes(const std::string& record, const std::vector<std::string>& prefixes,
                                  const std::vector<std::string>& suffixes, std::vector<unsigned>& ids,
                                  bool onlyComplete, bool ignoreAffixes) const {
    // Bags and private stash are both counted, and each call also receives `ids`. C++ does not fix
    // which operand of the sum runs first, so do not rely on the order of the ids.
    int count = GetInventory().GetItemCount(record, prefixes, suffixes, ids, onlyComplete, ignoreAffixes) +
                m_parts->stash.GetItemCount(record, prefixes, suffixes, ids, onlyComplete, ignoreAffixes);
    if (IsMainPlayer())
        count += gGameEngine->GetTransferItemCount(record, prefixes, suffixes, ids, onlyComplete, ignoreAffixes);
    return count;
}

void Player::DropWhatFoundNoPlace() {
    // Checked before the list is emptied, so that without a controller the items stay listed for a
    // later call.
    auto* controller = GetControllerAs<ControllerCharacter>();
    if (!controller) return;
    // The exchange empties the member before the first drop, so no item is dropped twice, and one
    // added meanwhile waits in the new list. The loop keeps the old list alive until it ends.
    for (const unsigned itemId : std::exchange(m_parts->unplacedItems, {})) controller->SendDropItemRandom(itemId);
}

void Player::LogInventory() const {
    Character::LogInventory();
    const auto* controller = GetControllerAs<ControllerPlayer>();
    if (!controller) return;
    const PlayerInventoryCtrl& bags = controller->GetInventoryCtrl();
    gEngine->Log(kLogInfo, "--- Player Inventory has %u sacks", bags.GetNumberOfSacks());
    for (unsigned i = 0; i < bags.GetNumberOfSacks(); ++i) {
        std::vector<unsigned> items;
        for (const auto& [itemId, rect] : bags.GetInventoryInSack(static_cast<int>(i))) items.push_back(itemId);
        // Sacks are counted from 1 in the log but from 0 in the code: index 0 is written as sack
        // 1.
        gEngine->Log(kLogInfo, "> Sack %u contains %u items", i + 1, static_cast<unsigned>(items.size()));
        LogItems(items);
    }
}

}  // namespace GAME
