#include "game/inventory/EquipmentWearer.h"

#include "engine/core/Numbers.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/combat/CharAttribute.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/player/controller/ControllerCharacter.h"

namespace GAME {

// --- EquippedItemRecord ----------------------------------------------------------------------------------------------

EquippedItemRecord::EquippedItemRecord(const EquipmentInfo& slot) : itemAttached(slot.attached) {
    if (const Item* item = GetLiveItem(slot.itemId)) item->GetItemReplicaInfo(info);
    info.itemId = 0;
}

void EquippedItemRecord::WriteProperties(CheckedWriter& writer) const {
    info.WriteProperties(writer);
    writer.WriteBool(itemAttached);
}

void EquippedItemRecord::ReadProperties(CheckedReader& reader, unsigned version) {
    info.ReadProperties(reader, version);
    itemAttached = reader.ReadBool();
    if (reader.HasFailed()) info.baseName.clear();
}

void EquippedItemRecord::StreamEquippedItem(IOStream* stream) {
    info.StreamProperties(stream, 0);
    stream->Stream("itemAttached", itemAttached);
}

// --- EquipmentWearer -------------------------------------------------------------------------------------------------

void EquipmentWearer::SetParent(const Character* character) {
    m_characterId = character ? character->GetObjectId() : 0;
}

Character* EquipmentWearer::GetCharacter() const { return ObjectManager::GetObject<Character>(m_characterId); }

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

void EquipmentWearer::Attach(EquipmentInfo& slot, EquipLocations location) const {
    slot.attached = true;
    if (m_controller) m_controller->SendEquipAttachAction(slot.itemId, location);
}

void EquipmentWearer::Detach(EquipmentInfo& slot) const {
    if (!slot.attached) return;
    slot.attached = false;
    if (m_controller && slot.itemId != 0) m_controller->SendEquipDetachAction(slot.itemId);
}

void EquipmentWearer::Refresh(EquipmentInfo& slot, EquipLocations location, bool mayCount) const {
    const Item* item = slot.itemId != 0 ? ObjectManager::GetObject<Item>(slot.itemId) : nullptr;
    if (!item) return;
    if (!mayCount || !AreRequirementsMet(item)) {
        Detach(slot);
    } else if (!slot.attached) {
        Attach(slot, location);
    }
}

Item* EquipmentWearer::Restore(const EquippedItemRecord& record, EquipmentInfo& slot) const {
    Character* character = GetCharacter();
    Item* item = character && !record.info.baseName.empty() ? Item::CreateItem(record.info) : nullptr;
    if (!item) return nullptr;
    slot = {item->GetObjectId(), record.itemAttached};
    character->GetInventory().AddItemToInventory(slot.itemId, true);
    return item;
}

}  // namespace GAME
