#include "game/items/ItemNote.h"

namespace GAME {

REGISTER_CLASS(ItemNote, Item)

}  // namespace GAME
