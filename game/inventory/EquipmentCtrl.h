#pragma once

#include <string>

#include "game/inventory/EquipmentTypes.h"

namespace GAME {

class CheckedReader;
class CheckedWriter;

// Decides what of a character's equipment is worn and counts. Owned by its controller.
class EquipmentCtrl {
public:
    bool GetIsAlternate() const { return m_isAlternate; }  // the second set of weapons is in hand
    void SetAlternateEquipment(bool alternate) { m_isAlternate = alternate; }
    void SetIgnoreRequirements(bool ignore) { m_ignoresRequirements = ignore; }
    void AttributesHaveChanged() {}  // what is worn may count now, or no longer

    bool AutoInsertItem(unsigned /*itemId*/) { return false; }  // true: it is worn now
    bool RemoveItem(unsigned /*itemId*/) { return false; }
    bool IsEquipSlotEmpty(unsigned /*itemId*/) const { return false; }  // in which the item could be worn
    void WriteProperties(CheckedWriter&) const {}
    void ReadProperties(CheckedReader&, unsigned /*version*/) {}

    void SetAllowDualWeapons(EquipmentHandTypes types) { m_dualWeapons = types; }
    EquipmentHandTypes GetDualWeapons() const { return m_dualWeapons; }  // that skills allow in both hands

    // Where an item, or the one that holds a relic, is worn. The flag tells whether that is in the second set of
    // weapons.
    EquipmentCtrlLocation GetEquippedLocation(unsigned /*itemId*/, bool& inAlternateSet) const {
        inAlternateSet = false;
        return EquipmentCtrlLocation::None;
    }
    static std::string GetEquipmentLocationTag(EquipmentCtrlLocation);

private:
    bool m_isAlternate = false;
    [[maybe_unused]] bool m_ignoresRequirements = false;
    EquipmentHandTypes m_dualWeapons = EquipmentHandTypes::None;
};

}  // namespace GAME
