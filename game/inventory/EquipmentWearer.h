#pragma once

#include "game/inventory/EquipmentTypes.h"
#include "game/items/ItemReplicaInfo.h"

namespace GAME {

class Character;
class ControllerCharacter;
class Item;

// A slot for one item. An item that is in the slot but not attached has no effect.
struct EquipmentInfo {
    unsigned itemId = 0;
    bool attached = false;
};

// The saved form of an EquipmentInfo. An empty base name means an empty slot.
struct EquippedItemRecord {
    explicit EquippedItemRecord(const EquipmentInfo& = {});

    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);
    void StreamEquippedItem(IOStream*);

    ItemReplicaInfo info;
    bool itemAttached = false;
};

// The character that equipment is checked against and attached to. `EquipmentCtrl` shares it with its weapon sets.
class EquipmentWearer {
public:
    void SetParent(const Character*);
    void SetController(ControllerCharacter* controller) { m_controller = controller; }
    Character* GetCharacter() const;  // null when it is gone

    bool AreRequirementsMet(const Item*) const;  // false for null

    // Attaching and detaching take effect when the character next runs its commands.
    void Attach(EquipmentInfo&, EquipLocations) const;
    void Detach(EquipmentInfo&) const;
    void Refresh(EquipmentInfo&, EquipLocations, bool mayCount) const;  // attaches or detaches the item as needed

    // Re-creates a saved item and gives it to the character. Null if the record is empty or invalid.
    Item* Restore(const EquippedItemRecord&, EquipmentInfo&) const;

    bool ignoresRequirements = false;
    EquipmentHandTypes dualWieldTypes = EquipmentHandTypes::None;  // left-hand types that skills allow

private:
    unsigned m_characterId = 0;
    ControllerCharacter* m_controller = nullptr;
};

}  // namespace GAME
