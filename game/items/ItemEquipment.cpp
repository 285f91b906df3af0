/*
 * Registers ItemEquipment under Item, and Armor under ItemEquipment.
 */
#include "game/items/ItemEquipment.h"

namespace GAME {

REGISTER_CLASS(ItemEquipment, Item)
REGISTER_CLASS(Armor, ItemEquipment)

}  // namespace GAME
