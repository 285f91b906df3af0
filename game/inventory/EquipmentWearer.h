#pragma once

#include "game/inventory/EquipmentTypes.h"
#include "game/items/ItemReplicaInfo.h"

namespace GAME {

class Character;
class ControllerCharacter;
class Item;

// A place for one worn thing. What lies there without being attached doesn't count.
struct EquipmentInfo {
    unsigned itemId = 0;
    bool attached = false;
};

// The same, as it is saved. Without a base name the place is empty.
struct EquippedItemRecord {
    explicit EquippedItemRecord(const EquipmentInfo& = {});

    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);
    void StreamEquippedItem(IOStream*);

    ItemReplicaInfo info;
    bool itemAttached = false;
};

// Whom a piece of equipment must suit, and who orders that it is put on. The equipment control shares it with its sets
// of weapons.
class EquipmentWearer {
public:
    void SetParent(const Character*);
    void SetController(ControllerCharacter* controller) { m_controller = controller; }
    Character* GetCharacter() const;  // null when it is gone

    bool AreRequirementsMet(const Item*) const;  // never by nothing

    // The character puts it on or takes it off as soon as it runs its commands.
    void Attach(EquipmentInfo&, EquipLocations) const;
    void Detach(EquipmentInfo&) const;
    void Refresh(EquipmentInfo&, EquipLocations, bool mayCount) const;  // puts on what counts, and takes off the rest

    // Makes a saved item, which the character carries. Null: the record is empty or makes none.
    Item* Restore(const EquippedItemRecord&, EquipmentInfo&) const;

    bool ignoresRequirements = false;
    EquipmentHandTypes dualWieldTypes = EquipmentHandTypes::None;  // of the left hand, that skills allow

private:
    unsigned m_characterId = 0;
    ControllerCharacter* m_controller = nullptr;
};

}  // namespace GAME
