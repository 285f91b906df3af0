#pragma once

#include "game/items/Item.h"

namespace GAME {

// An item that is used up: potions, scrolls, gold, food.
class OneShot : public Item {
    GAME_CLASS(OneShot)
public:
    virtual bool CanAutoPickup() const { return false; }
    virtual float GetAutoPickupRadius() const { return 0; }  // metres within which a player takes it by itself
};

}  // namespace GAME
