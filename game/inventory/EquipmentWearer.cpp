/*
 * Decides which worn items take effect, and turns slots into saved records and back. Refresh
 * judges one slot and hands over to Attach or Detach, which change the slot's flag at once but
 * leave the real change to an action sent to the controller. Since the character's totals lag
 * behind those actions, the trial map and the changing flag carry state from one round to the
 * next. A round runs RenewTotals, EndTrials and then Refresh, so that items are judged by current
 * totals.
 */
#include "game/inventory/EquipmentWearer.h"

#include <algorithm>
#include <utility>

#include "engine/core/Numbers.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/character/controller/ControllerCharacter.h"
#include "game/combat/CombatManager.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"

namespace GAME {

// --- EquippedItemRecord ----------------------------------------------------------------------------------------------

EquippedItemRecord::EquippedItemRecord(const EquipmentInfo& slot) : itemAttached(slot.attached) {
    if (const Item* item = GetLiveItem(slot.itemId)) item->GetItemReplicaInfo(info);
    // Restore gives the slot the id of the item it creates, so the record keeps none.
    info.itemId = 0;
}

void EquippedItemRecord::WriteProperties(CheckedWriter& writer) const {
    info.WriteProperties(writer);
    writer.WriteBool(itemAttached);
}

// Must read in the order in which WriteProperties writes.
void EquippedItemRecord::ReadProperties(CheckedReader& reader, unsigned version) {
    info.ReadProperties(reader, version);
    itemAttached = reader.ReadBool();
    // Half-read data must not become an item: without a base name, Restore creates nothing.
    if (reader.HasFailed()) info.baseName.clear();
}

void EquippedItemRecord::StreamEquippedItem(IOStream* stream) {
    info.StreamProperties(stream, 0);
    stream->Stream("itemAttached", itemAttached);
}

// --- EquipmentWearer -------------------------------------------------------------------------------------------------

void EquipmentWearer::SetParent(const Character* character) {
    // Keeps the id instead of the pointer, so that GetCharacter looks the character up afresh each
    // time.
    m_characterId = character ? character->GetObjectId() : 0;
}

Character* EquipmentWearer::GetCharacter() const { return ObjectManager::GetObject<Character>(m_characterId); }

// The values come in the same order in each call, so EndTrials can compare two results as whole
// vectors.
EquipmentWearer::Abilities EquipmentWearer::GetAbilities() const {
    using enum CharAttributeType;
    Abilities abilities;
    const Character* character = GetCharacter();
    if (!character) return abilities;
    abilities.push_back(static_cast<float>(character->GetCharLevel()));
    for (const auto& [first, last] :
         {std::pair{Strength, Intelligence}, {WeaponStrengthReqReduction, LevelReqReduction}}) {
        for (int type = static_cast<int>(first); type <= static_cast<int>(last); ++type)
            abilities.push_back(character->GetTotalCharAttribute(static_cast<CharAttributeType>(type)));
    }
    return abilities;
}

bool EquipmentWearer::AreRequirementsMet(const Item* item) const {
    if (!item) return false;
    if (ignoresRequirements) return true;
    const Character* character = GetCharacter();
    const auto getTotal = [character](CharAttributeType type) {
        return character ? ToUnsigned(character->GetTotalCharAttribute(type)) : 0;
    };
    return item->IsItemAvailable(character, getTotal(CharAttributeType::Strength),
                                 getTotal(CharAttributeType::Dexterity), getTotal(CharAttributeType::Intelligence));
}

void EquipmentWearer::Attach(EquipmentInfo& slot, EquipLocations location) {
    slot.attached = m_isChanging = true;
    // If the requirements aren't met now, no new trial replaces an old one, which would later make
    // Refresh hold the item back.
    m_trials.erase(slot.itemId);
    if (AreRequirementsMet(ObjectManager::GetObject<Item>(slot.itemId))) m_trials[slot.itemId] = GetAbilities();
    if (m_controller) m_controller->SendEquipAttachAction(slot.itemId, location);
}

void EquipmentWearer::Detach(EquipmentInfo& slot) {
    // Returning early also keeps m_isChanging unset, so EndTrials isn't put off for nothing. The
    // trial stays, as Refresh needs it.
    if (!slot.attached) return;
    slot.attached = false;
    m_isChanging = true;
    if (m_controller && slot.itemId != 0) m_controller->SendEquipDetachAction(slot.itemId);
}

// Say an item needs 100 strength but lowers it by 10, and the character has 105. It is attached
// with 105 on record, comes off at 95, and stays off at 105 because its trial remains. At 120,
// EndTrials drops the trial and the item is attached again.
void EquipmentWearer::Refresh(EquipmentInfo& slot, EquipLocations location, bool mayTakeEffect) {
    const Item* item = slot.itemId != 0 ? ObjectManager::GetObject<Item>(slot.itemId) : nullptr;
    if (!item) return;
    if (!mayTakeEffect) m_trials.erase(slot.itemId);
    if (!mayTakeEffect || !AreRequirementsMet(item)) {
        Detach(slot);
    } else if (!slot.attached && (ignoresRequirements || !m_trials.contains(slot.itemId))) {
        Attach(slot, location);
    }
}

// With outdated totals, an item whose requirements are met only with the help of a skill would come off for a moment
// whenever the skills have changed.
void EquipmentWearer::RenewTotals() const {
    Character* character = ignoresRequirements ? nullptr : GetCharacter();
    if (character && character->GetBio().IsRebuildDue()) character->GetBio().Update(*character, 0);
}

void EquipmentWearer::EndTrials() {
    const Character* character = m_trials.empty() ? nullptr : GetCharacter();
    // The exchange comes first so that the flag is cleared whichever condition returns. After a
    // change one call is skipped, as the totals may not show it yet.
    if (std::exchange(m_isChanging, false) || !character || character->GetBio().IsRebuildDue()) return;
    const EquipManager& worn = character->GetCombatManager().GetEquipManager();
    const auto canStay = [this](const EquipManagerContainer& container) {
        const Item* item = ObjectManager::GetObject<Item>(container.itemId);
        return !item || AreRequirementsMet(item);
    };
    if (!std::ranges::all_of(worn.GetAttachedItems(), canStay)) return;
    // Reached only if the attached items can all stay. Those have passed; an item that came off is
    // freed by a difference in a single value.
    std::erase_if(m_trials, [&, now = GetAbilities()](const auto& trial) {
        return worn.HasItem(trial.first) || trial.second != now;
    });
}

Item* EquipmentWearer::Restore(const EquippedItemRecord& record, EquipmentInfo& slot) const {
    Character* character = GetCharacter();
    Item* item = character && !record.info.baseName.empty() ? Item::CreateItem(record.info) : nullptr;
    if (!item) return nullptr;
    // The slot is written only on success. The saved flag is copied without sending an attach
    // action.
    slot = {item->GetObjectId(), record.itemAttached};
    character->GetInventory().AddItemToInventory(slot.itemId, true);
    return item;
}

}  // namespace GAME
