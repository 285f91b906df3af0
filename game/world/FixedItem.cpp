#include "game/world/FixedItem.h"

namespace GAME {

REGISTER_CLASS(FixedActor, Actor)
REGISTER_CLASS(FixedItem, FixedActor)
REGISTER_CLASS(FixedItemTeleport, FixedItem)
REGISTER_CLASS(FixedItemGravestone, FixedItem)
REGISTER_CLASS(FixedItemBlastContainer, FixedItem)

}  // namespace GAME
