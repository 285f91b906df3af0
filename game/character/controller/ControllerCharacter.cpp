/*
 * Extends the frame update with position reports, a regular refresh of attributes and the change
 * between two weapon sets, and sends the character's equipment, inventory, attribute and town
 * orders as commands under its id. A weapon change is a wish in m_wantsAlternate that is tried in
 * each update until the character may change. Some methods also alter the character here before
 * they send: an added item enters the inventory, a modifier point is spent or returned. A dropped
 * item is copied into the world first, and only then is its removal ordered.
 */
#include "game/character/controller/ControllerCharacter.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "engine/core/Engine.h"
#include "engine/core/Footprint.h"
#include "engine/network/ConnectionManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/network/GameSession.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/network/commands/CraftingCommands.h"
#include "game/network/commands/ItemCommands.h"
#include "game/network/packets/SendPacket.h"
#include "game/network/packets/WorldPackets.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(ControllerCharacter, ControllerBaseCharacter)

void ControllerCharacter::InitialUpdate() {
    ControllerBaseCharacter::InitialUpdate();
    // Starts from the set in use, so that the first update has no change to make.
    m_wantsAlternate = m_equipment.GetIsAlternate();
}

void ControllerCharacter::Update(int elapsedMs) {
    // Runs first because it makes the initial update, which sets the wish that SwitchWeapons
    // relies on.
    ControllerBaseCharacter::Update(elapsedMs);
    SendPositionUpdate(elapsedMs);
    m_refreshMs -= elapsedMs;
    if (m_refreshMs < 1) {
        // Restarts at the full period and forgets the overshoot: with 5 ms left, a frame of 16 ms
        // gives -11, and the next refresh still comes a whole period later. A long frame refreshes
        // once.
        m_refreshMs = kRefreshMs;
        m_equipment.AttributesHaveChanged();
    }
    SwitchWeapons();
}

void ControllerCharacter::SwitchWeapons() {
    // A change that isn't allowed yet is simply tried again in the next update. The wish is
    // checked first, which spares gathering the active skills when there is nothing to change.
    if (WantsOtherWeapons() && MayChangeWeapons()) m_equipment.SetAlternateEquipment(m_wantsAlternate);
}

void ControllerCharacter::AddToFootprint(Footprint& footprint) const {
    ControllerBaseCharacter::AddToFootprint(footprint);
    footprint.Add(&m_equipment, kCacheLine);
    footprint.AddMembers(m_refreshMs, m_wantsAlternate);
}

// Weapons can't change during an attack or after a warm-up: the skill must strike with the weapons that it began with.
bool ControllerCharacter::MayChangeWeapons() const {
    const Character* character = GetCharacter();
    if (!character || character->GetActionState() == ActionState::Attack) return false;
    std::vector<unsigned> skills;
    character->GetSkillManager().GetActiveSkillList(skills);
    return std::ranges::none_of(skills, [](unsigned id) {
        const auto* skill = ObjectManager::GetObject<Skill>(id);
        return skill && skill->GetWarmUpWasActive();
    });
}

void ControllerCharacter::AllowDualWieldWeapons(bool allow) {
    m_equipment.SetAllowDualWeapons(allow ? EquipmentHandTypes::All : EquipmentHandTypes::None);
}

void ControllerCharacter::SendEquipAttachAction(unsigned itemId, EquipLocations location) {
    // IsChangingEquipment compares this stamp with the clock, so it has to be set by each method
    // that attaches or detaches.
    m_equippedAt = gEngine->GetGameTime();
    SendCommand<AttachItemConfigCmd>(GetParentId(), itemId, location);
}
void ControllerCharacter::SendEquipDetachAction(unsigned itemId) {
    m_equippedAt = gEngine->GetGameTime();
    SendCommand<DetachItemConfigCmd>(GetParentId(), itemId);
}
// True while the clock still shows the time of the last attach or detach order. Nothing has to
// reset it: the next step of game time ends it.
bool ControllerCharacter::IsChangingEquipment() const { return m_equippedAt == gEngine->GetGameTime(); }

// --- Inventory -------------------------------------------------------------------------------------------------------

void ControllerCharacter::PickupItem(unsigned itemId) { SendCommand<CharPickUpConfigCmd>(GetParentId(), itemId); }

// The item is the character's at once, so that no save misses it. The command tells the other machines.
void ControllerCharacter::SendAddItemToInventory(unsigned itemId) {
    Character* character = GetCharacter();
    if (!character || itemId == 0) return;
    character->GetInventory().AddItemToInventory(itemId, /*quiet=*/false);
    SendCommand<AddInventoryItemConfigCmd>(GetParentId(), itemId);
}
void ControllerCharacter::SendRemoveItemFromInventory(unsigned itemId) {
    if (itemId == 0 || !GetCharacter()) return;
    // The mark is set at once, while the removal itself is left to the command. Until then
    // SendDropItemRandom refuses the item, so it can't be dropped twice.
    if (auto* item = ObjectManager::GetObject<Item>(itemId)) item->SetRemovalPending();
    SendCommand<RemoveInventoryItemConfigCmd>(GetParentId(), itemId);
}

// Drops a copy of the item and destroys the original. The character keeps the item if there is no server to drop it.
void ControllerCharacter::SendDropItemRandom(unsigned itemId) {
    constexpr float kMotion = 1.5f;
    Character* character = GetCharacter();
    auto* item = ObjectManager::GetObject<Item>(itemId);
    if (!character || itemId == 0 || (item && item->IsRemovalPending())) return;
    const ConnectionManager& connections = GetConnections();
    if (connections.IsClient() && !connections.IsHostConnected(ConnectionManager::kServerHost)) return;
    // A random level direction with a fixed length: a fraction of 0.25 gives a quarter turn and a
    // motion of about (0, 0, 1.5).
    const float angle = RandomFraction() * 2 * std::numbers::pi_v<float>;
    const Vec3 motion = Vec3{std::cos(angle), 0, std::sin(angle)} * kMotion;
    if (item) item->OnDropped(character);
    if (auto* player = DynamicCast<Player>(character); player && connections.IsNetworkEnabled()) {
        gGameEngine->GetSession()->ReportDrop(itemId);
        player->ForceSave();  // a save with the item would double it
    }
    const Coords chest{.origin = character->GetCenterOfMass()};
    // The centre of mass serves as an offset in the character's own frame, so the copy appears at
    // its body and not at its origin.
    gGameEngine->CreateItemCopy(character->GetCoords() * chest, itemId, motion);
    // Last, because the copy is made from the original's id.
    SendRemoveItemFromInventory(itemId);
}

Item* ControllerCharacter::CreateItemInInventory(const std::string& record) {
    Character* character = GetCharacter();
    // Without a character no object is made, so none is left without an owner. Null also comes
    // back if the record yields no item. No command is sent.
    Item* item = character ? ObjectManager::CreateObjectFromFile<Item>(record) : nullptr;
    if (item) character->GetInventory().AddItemToInventory(item->GetObjectId(), false);
    return item;
}

// --- Attributes ------------------------------------------------------------------------------------------------------

void ControllerCharacter::SpendModifierPoint() {
    Character* character = GetCharacter();
    // The count is unsigned, so taking one from 0 would wrap round to the largest value.
    if (character && character->GetModifierPoints() > 0)
        character->SetModifierPoints(character->GetModifierPoints() - 1);
}

void ControllerCharacter::ReturnModifierPoint() {
    Character* character = GetCharacter();
    if (character && character->GetModifierPoints() < std::numeric_limits<unsigned>::max())
        character->SetModifierPoints(character->GetModifierPoints() + 1);
}

void ControllerCharacter::IncrementCharacterStrength() {
    // The point is booked here at once, while the strength itself is left to the command. The
    // other five methods for strength, dexterity and intelligence follow the same order.
    SpendModifierPoint();
    SendCommand<IncrementBaseStrengthConfigCmd>(GetParentId());
}
void ControllerCharacter::DecrementCharacterStrength() {
    ReturnModifierPoint();
    SendCommand<DecrementBaseStrengthConfigCmd>(GetParentId());
}
void ControllerCharacter::IncrementCharacterDexterity() {
    SpendModifierPoint();
    SendCommand<IncrementBaseDexterityConfigCmd>(GetParentId());
}
void ControllerCharacter::DecrementCharacterDexterity() {
    ReturnModifierPoint();
    SendCommand<DecrementBaseDexterityConfigCmd>(GetParentId());
}
void ControllerCharacter::IncrementCharacterIntelligence() {
    SpendModifierPoint();
    SendCommand<IncrementBaseIntelligenceConfigCmd>(GetParentId());
}
void ControllerCharacter::DecrementCharacterIntelligence() {
    ReturnModifierPoint();
    SendCommand<DecrementBaseIntelligenceConfigCmd>(GetParentId());
}
// Life and mana leave the modifier points untouched, and an increase sends its amount as given.
void ControllerCharacter::IncrementCharacterLife(int amount) {
    SendCommand<IncrementBaseLifeConfigCmd>(GetParentId(), amount);
}
void ControllerCharacter::DecrementCharacterLife() { SendCommand<DecrementBaseLifeConfigCmd>(GetParentId()); }
void ControllerCharacter::IncrementCharacterMana(int amount) {
    SendCommand<IncrementBaseManaConfigCmd>(GetParentId(), amount);
}
void ControllerCharacter::DecrementCharacterMana() { SendCommand<DecrementBaseManaConfigCmd>(GetParentId()); }

// --- Town services ---------------------------------------------------------------------------------------------------

void ControllerCharacter::SendCreateArtifactCmd(const CreateArtifactConfigInfo& info) {
    SendCommand<CreateArtifactConfigCmd>(GetParentId(), info);
}
void ControllerCharacter::SendEnchanterRecoveryCmd(unsigned itemId, unsigned recoveredId, bool recoverRelic,
                                                   bool removeEnchantment) {
    SendCommand<EnchanterRecoveryConfigCmd>(GetParentId(), itemId, recoveredId, recoverRelic, removeEnchantment);
}
void ControllerCharacter::SendEnchanterDismantleCmd(unsigned itemId, unsigned quantity, unsigned bonusItemId,
                                                    unsigned cost) {
    if (gEngine->IsNetworkEnabled()) {  // the host has made the two items, so no other machine knows them yet
        for (const unsigned madeId : {itemId, bonusItemId}) {
            // Skips ids without an item, such as a bonus that was not made. The items go out
            // before the command that names them.
            if (ObjectManager::GetObject<Item>(madeId)) SendAddItemToInventory(madeId);
        }
    }
    SendCommand<EnchanterDismantleConfigCmd>(GetParentId(), itemId, quantity, bonusItemId, cost);
}
void ControllerCharacter::SendEnchanterTinkerCmd(const EnchanterTinkerConfigInfo& info) {
    SendCommand<EnchanterTinkerConfigCmd>(GetParentId(), info);
}
void ControllerCharacter::SendEnchanterTinkerCmd(unsigned itemId, const std::string& bonusTable, unsigned cost) {
    SendCommand<EnchanterTinkerConfigCmd>(GetParentId(), itemId, bonusTable, cost);
}
void ControllerCharacter::SendCleanseShrineCmd(const CleanseShrineConfigInfo& info) {
    SendCommand<CleanseShrineConfigCmd>(GetParentId(), info);
}

// --- Teleports -------------------------------------------------------------------------------------------------------

void ControllerCharacter::Teleport(const WorldCoords& coords) {
    WorldVec3 place = coords;
    // A missing floor is only logged and the teleport goes on; a place without a region ends it,
    // before a packet is sent or the character moved.
    if (!place.TranslateToFloor()) gEngine->Log(kLogInvalid, "Could Not Translate To Floor");
    if (!place.GetRegion()) return;  // never teleport a character to an invalid position

    SendToClients<UpdatePositionPacket>(GetConnections().GetLocalHostID(), GetParentId(), coords);
    if (Character* character = GetCharacter()) character->SetPathPosition(place);
}

}  // namespace GAME
