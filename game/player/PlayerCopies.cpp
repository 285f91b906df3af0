// The copies of a player that its interface shows and calculates with. They wear copies of what the player wears.
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterBio.h"
#include "game/character/CharacterMovementManager.h"
#include "game/combat/CombatManager.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/Inventory.h"
#include "game/items/Weapon.h"
#include "game/player/PlayerParts.h"
#include "game/player/actions/CharacterActionHandler.h"
#include "game/player/actions/CharacterActions.h"
#include "game/skills/SkillManager.h"

namespace GAME {

Player* Player::GetPaperDoll() const { return ObjectManager::GetObject<Player>(m_parts->paperDoll.playerId); }
Player* Player::GetDisplayPlayer() const { return ObjectManager::GetObject<Player>(m_parts->displayPlayer.playerId); }
Region* Player::GetPaperDollRegion() const { return m_parts->paperDoll.region.get(); }
std::map<unsigned, unsigned> Player::GetPaperDollItemMap() const { return m_parts->paperDoll.items; }
std::map<unsigned, unsigned> Player::GetDisplayPlayerItemMap() const { return m_parts->displayPlayer.items; }

// --- Making them -----------------------------------------------------------------------------------------------------

Player* Player::CreateCopy(PlayerFigure& figure, bool withEquipment) const {
    Player* copy = ObjectManager::CreateObjectFromFile<Player>(GetObjectName());
    if (!copy) return nullptr;
    std::unique_ptr<PlayerReplicaInfo> replica = CreateReplica();
    for (InventoryReplica& carried : replica->inventory) carried.item.itemId = 0;
    replica->coords = {figure.region.get(), Coords::Identity()};
    copy->m_parts->replica = std::move(replica);

    figure.region->AddEntity(copy, Coords::Identity());
    copy->SetEquipmentReplication(withEquipment);
    copy->ApplyReplicationData();
    copy->SetEquipmentReplication(true);
    figure.playerId = copy->GetObjectId();
    for (const EquipManagerContainer& worn : GetCombatManager().GetAttachedItems()) {
        const unsigned itemId = copy->GetCombatManager().GetEquipManager().GetItemId(worn.location);
        if (withEquipment) figure.items[worn.itemId] = itemId;
    }
    return copy;
}

void Player::CreatePaperDoll(bool withEquipment) {
    constexpr Vec3 kSize{20, 20, 20};
    m_parts->paperDoll = {};
    m_parts->paperDoll.region = std::make_unique<Region>(ABBox{kSize / 2, kSize / 2}, "__PaperDollRegion");
    Player* doll = CreateCopy(m_parts->paperDoll, withEquipment);
    if (!doll) return;
    int budget = CharacterActionHandler::kMaxStarts;
    doll->GetActionHandler().Execute(new LongIdleAction(doll->GetObjectId()), budget);
    doll->RemoveLight();
}

void Player::CreateDisplayPlayer() {
    m_parts->displayPlayer = {};
    m_parts->displayPlayer.region = std::make_unique<Region>(ABBox(), "__DpsPlayerRegion");
    Player* copy = CreateCopy(m_parts->displayPlayer, true);
    if (!copy) return;
    copy->GetMovementManager().DisableMovement();
    copy->SetItemSetList(GetItemSetList());
    copy->RemoveLight();
    copy->GetBio().ClearRestorationHold(*copy);
    copy->GetBio().InitialUpdate(*copy);
}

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

// --- Dressing them ---------------------------------------------------------------------------------------------------

void Player::AttachItemAction(unsigned itemId, EquipLocations location) {
    Character::AttachItemAction(itemId, location);
    SyncWornItem(m_parts->paperDoll, itemId, location);
    SyncWornItem(m_parts->displayPlayer, itemId, location);
    const auto* shield = ObjectManager::GetObject<WeaponArmor_Shield>(itemId);
    if (shield) SetShieldBlockChance(true, shield->GetShieldBlockChance());
}

void Player::DetachItemAction(unsigned itemId) {
    Character::DetachItemAction(itemId);
    RemoveWornItem(m_parts->paperDoll, itemId);
    RemoveWornItem(m_parts->displayPlayer, itemId);
    if (ObjectManager::GetObject<WeaponArmor_Shield>(itemId)) SetShieldBlockChance(false, 0);
}

void Player::SyncWornItem(PlayerFigure& figure, unsigned itemId, EquipLocations location) {
    Player* copy = ObjectManager::GetObject<Player>(figure.playerId);
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    const Item* copiedItem = copy && item ? item->CreateCopy() : nullptr;
    if (!copiedItem) return;
    figure.items[itemId] = copiedItem->GetObjectId();
    copy->AttachItemAction(copiedItem->GetObjectId(), location);
}

void Player::RemoveWornItem(PlayerFigure& figure, unsigned itemId) {
    Player* copy = ObjectManager::GetObject<Player>(figure.playerId);
    const auto copiedItem = figure.items.find(itemId);
    if (!copy || copiedItem == figure.items.end()) return;
    copy->DetachItemAction(copiedItem->second);
    copy->GetInventory().RemoveItemFromInventory(copiedItem->second);
    ObjectManager::DestroyObject(copiedItem->second);
    figure.items.erase(copiedItem);
}

}  // namespace GAME
