#pragma once

#include <map>
#include <vector>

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
    void Attach(EquipmentInfo&, EquipLocations);
    void Detach(EquipmentInfo&);
    void Refresh(EquipmentInfo&, EquipLocations, bool mayTakeEffect);  // attaches or detaches the item as needed
    void RenewTotals() const;  // call this and EndTrials before all slots are refreshed
    void EndTrials();
    void ForgetTrials() { m_trials.clear(); }  // call when the player has chosen other equipment

    // Re-creates a saved item and gives it to the character. Null if the record is empty or invalid.
    Item* Restore(const EquippedItemRecord&, EquipmentInfo&) const;

    bool ignoresRequirements = false;
    EquipmentHandTypes dualWieldTypes = EquipmentHandTypes::None;  // left-hand types that skills allow

private:
    using Abilities = std::vector<float>;  // all values that the requirements of items are compared with
    Abilities GetAbilities() const;

    unsigned m_characterId = 0;
    ControllerCharacter* m_controller = nullptr;

    // An item can lower an ability that it or another item requires, and would then go on and off forever. So every
    // item that is attached is on trial until all worn items meet their requirements. One that comes off before that is
    // attached again only once the character's abilities differ from those at the start of its trial, which are kept
    // here.
    std::map<unsigned, Abilities> m_trials;
    bool m_isChanging = false;  // something was attached or detached since the last check
};

}  // namespace GAME
