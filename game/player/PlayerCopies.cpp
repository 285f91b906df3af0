// The copies of a player that its interface shows and calculates with. They wear copies of what the player wears.
#include <algorithm>

#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterBio.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/actions/CharacterActionHandler.h"
#include "game/character/actions/CharacterActions.h"
#include "game/combat/CombatManager.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/Inventory.h"
#include "game/items/equipment/Weapon.h"
#include "game/player/PlayStats.h"
#include "game/player/PlayerParts.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

// A figure stores an id instead of a pointer and looks it up on every call, so callers have to
// expect null.
Player* Player::GetPaperDoll() const { return ObjectManager::GetObject<Player>(m_parts->paperDoll.playerId); }
Player* Player::GetDisplayPlayer() const { return ObjectManager::GetObject<Player>(m_parts->displayPlayer.playerId); }
// The figure owns the region, so this pointer ends when the figure is created anew.
Region* Player::GetPaperDollRegion() const { return m_parts->paperDoll.region.get(); }
// Returned by value: a snapshot that does not follow later changes of equipment.
std::map<unsigned, unsigned> Player::GetPaperDollItemMap() const { return m_parts->paperDoll.items; }
std::map<unsigned, unsigned> Player::GetDisplayPlayerItemMap() const { return m_parts->displayPlayer.items; }

// --- Creating copies -------------------------------------------------------------------------------------------------

// The new copy holds the player's replica, which `PlaceCopy` applies.
Player* Player::CreateCopyFor(Region* region) const {
    Player* copy = region ? ObjectManager::CreateObjectFromFile<Player>(GetObjectName()) : nullptr;
    if (!copy) return nullptr;
    std::unique_ptr<PlayerReplicaInfo> replica = CreateReplica();
    // The ids name the player's own items. Cleared, they cannot tie the copy to those, and
    // MapWornItems later pairs the originals with the copies by location.
    for (InventoryReplica& carried : replica->inventory) carried.item.itemId = 0;
    // The copy stands at the origin of its own region, not where the player is.
    replica->coords = {region, Coords::Identity()};
    replica->actionState = static_cast<int>(ActionState::Unknown);
    copy->m_parts->replica = std::move(replica);
    return copy;
}

// The copy enters its region before the replica is applied. The equipment flag must be set before
// ApplyReplicationData, and it returns to true afterwards, whatever it was before.
void Player::PlaceCopy(Region& region, bool withEquipment) {
    region.AddEntity(this, Coords::Identity());
    SetEquipmentReplication(withEquipment);
    ApplyReplicationData();
    SetEquipmentReplication(true);
}

// Passes on this player's own equipment flag, which CreatePaperDoll sets just before it calls
// this.
Player* Player::CreateCopy() const {
    Player* copy = CreateCopyFor(GetPaperDollRegion());
    if (copy) copy->PlaceCopy(*GetPaperDollRegion(), m_replicatesEquipment);
    return copy;
}

Player* Player::DisplayPlayerCopy() const {
    Region* region = m_parts->displayPlayer.region.get();
    Player* copy = CreateCopyFor(region);
    if (!copy) return nullptr;
    // Movement is off before the copy enters the region.
    copy->GetMovementManager().DisableMovement();
    copy->PlaceCopy(*region, /*withEquipment=*/true);
    return copy;
}

Entity* Player::CreateCopy(unsigned itemId) {
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    return item ? item->CreateCopy() : nullptr;
}

// Each copy is matched only once, because two rings share one location.
void Player::MapWornItems(PlayerFigure& figure, const Player& copy) const {
    // A list of its own, because matches are struck off it. If rings 11 and 12 have the copies 21
    // and 22, then 11 takes 21, which is erased, and 12 finds 22.
    std::vector<EquipManagerContainer> copies = copy.GetCombatManager().GetEquipManager().GetAttachedItems();
    for (const EquipManagerContainer& worn : GetCombatManager().GetAttachedItems()) {
        const auto match = std::ranges::find(copies, worn.location, &EquipManagerContainer::location);
        // An item without a counterpart gets no entry, and RemoveWornItem later ignores it.
        if (match == copies.end()) continue;
        figure.items[worn.itemId] = match->itemId;
        copies.erase(match);
    }
}

void Player::CreatePaperDoll(bool withEquipment) {
    constexpr Vec3 kSize{20, 20, 20};
    // Assigning an empty figure releases the old region, which owns the old doll, and clears the
    // old item map.
    PlayerFigure& figure = m_parts->paperDoll = {};
    figure.region = std::make_unique<Region>(ABBox{kSize / 2, kSize / 2}, "__PaperDollRegion");
    SetEquipmentReplication(withEquipment);
    Player* doll = CreateCopy();
    // Restored before the null check, so a failed copy does not leave the player's flag off.
    SetEquipmentReplication(true);
    if (!doll) return;
    figure.playerId = doll->GetObjectId();
    if (withEquipment) MapWornItems(figure, *doll);
    int budget = CharacterActionHandler::kMaxStarts;
    doll->GetActionHandler().Execute(new LongIdleAction(doll->GetObjectId()), budget);
    doll->RemoveLight();
}

void Player::CreateDisplayPlayer() {
    PlayerFigure& figure = m_parts->displayPlayer = {};
    figure.region = std::make_unique<Region>(ABBox(), "__DpsPlayerRegion");
    Player* copy = DisplayPlayerCopy();
    if (!copy) return;
    figure.playerId = copy->GetObjectId();
    // Without these entries, taking an item off later would not reach the copy made here.
    MapWornItems(figure, *copy);
    // Item sets and the restoration hold are dealt with before InitialUpdate; ResetDisplayPlayer
    // keeps the same order.
    copy->SetItemSetList(GetItemSetList());
    copy->RemoveLight();
    copy->GetBio().ClearRestorationHold(*copy);
    copy->GetBio().InitialUpdate(*copy);
}

// Refreshes the existing copy from a new replica instead of building another, so its id and region
// remain. Only the copy changes, which lets this be const.
void Player::ResetDisplayPlayer() const {
    Player* copy = GetDisplayPlayer();
    if (!copy) return;
    copy->m_parts->replica = CreateReplica();
    copy->UpdateReplicationData();
    copy->GetSkillManager().ResetBuffSkillCasterId();
    copy->SetItemSetList(GetItemSetList());
    copy->GetBio().ClearRestorationHold(*copy);
    copy->GetBio().InitialUpdate(*copy);
}

// --- Equipping copies ------------------------------------------------------------------------------------------------

void Player::AttachItemAction(unsigned itemId, EquipLocations location) {
    // The copies get the item through this same function. The recursion ends there, because
    // SyncWornItem finds no player for a copy without figures of its own.
    Character::AttachItemAction(itemId, location);
    SyncWornItem(m_parts->paperDoll, itemId, location);
    SyncWornItem(m_parts->displayPlayer, itemId, location);
    const auto* shield = ObjectManager::GetObject<WeaponArmor_Shield>(itemId);
    if (shield) GetPlayStats().SetShieldBlockChance(shield->GetShieldBlockChance());
}

void Player::DetachItemAction(unsigned itemId) {
    // The item has to be off before GetLeftHandShield is asked below, or the search could return
    // the very shield being removed.
    Character::DetachItemAction(itemId);
    RemoveWornItem(m_parts->paperDoll, itemId);
    RemoveWornItem(m_parts->displayPlayer, itemId);
    if (!ObjectManager::GetObject<WeaponArmor_Shield>(itemId)) return;
    // While a save is read, the shields of both weapon sets are attached, so another one may be left.
    const unsigned otherId = GetCombatManager().GetEquipManager().GetLeftHandShield();
    if (const auto* other = ObjectManager::GetObject<WeaponArmor_Shield>(otherId)) {
        GetPlayStats().SetShieldBlockChance(other->GetShieldBlockChance());
    } else {
        GetPlayStats().DisableShieldBlockChance();
    }
}

// Dresses one figure in a new copy of the item and records the pair. Nothing is recorded if the
// figure has no player or the id names no item.
void Player::SyncWornItem(PlayerFigure& figure, unsigned itemId, EquipLocations location) {
    Player* copy = ObjectManager::GetObject<Player>(figure.playerId);
    const Entity* copiedItem = copy ? CreateCopy(itemId) : nullptr;
    if (!copiedItem) return;
    figure.items[itemId] = copiedItem->GetObjectId();
    copy->AttachItemAction(copiedItem->GetObjectId(), location);
}

void Player::RemoveWornItem(PlayerFigure& figure, unsigned itemId) {
    Player* copy = ObjectManager::GetObject<Player>(figure.playerId);
    const auto copiedItem = figure.items.find(itemId);
    if (!copy || copiedItem == figure.items.end()) return;
    // The copy is taken off and out of the inventory before it is destroyed, so neither is left
    // with a dead id. The map entry goes last, as every step reads the id through it.
    copy->DetachItemAction(copiedItem->second);
    copy->GetInventory().RemoveItemFromInventory(copiedItem->second);
    ObjectManager::DestroyObject(copiedItem->second);
    figure.items.erase(copiedItem);
}

}  // namespace GAME
