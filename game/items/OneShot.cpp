#include "game/items/OneShot.h"

namespace GAME {

REGISTER_CLASS(OneShot, Item)

}  // namespace GAME
