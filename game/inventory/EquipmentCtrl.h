#pragma once

#include "game/inventory/EquipmentTypes.h"

namespace GAME {

// Decides what of a character's equipment is worn and counts. Owned by its controller.
class EquipmentCtrl {
public:
    void SetAllowDualWeapons(EquipmentHandTypes types) { m_dualWeapons = types; }
    EquipmentHandTypes GetDualWeapons() const { return m_dualWeapons; }  // that skills allow in both hands

private:
    EquipmentHandTypes m_dualWeapons = EquipmentHandTypes::None;
};

}  // namespace GAME
