#include "game/items/LootBase.h"

namespace GAME {

REGISTER_CLASS(LootBase, Object)

}  // namespace GAME
