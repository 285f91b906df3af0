#pragma once

#include "game/items/Item.h"

namespace GAME {

// A page of the game's lore. Who reads it has a copy in the codex.
class ItemNote : public Item {
    GAME_CLASS(ItemNote)
};

}  // namespace GAME
