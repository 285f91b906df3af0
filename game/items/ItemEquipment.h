#pragma once

#include "game/items/Item.h"

namespace GAME {

// Base of what a character wears or wields. It never stacks.
class ItemEquipment : public Item {
    GAME_CLASS(ItemEquipment)
public:
    bool IncrementStack(unsigned, unsigned&) override { return false; }
    bool DecrementStack(unsigned) override { return false; }
    bool IsStackFull() const override { return true; }
    unsigned GetMaxStackSize() const override { return 1; }

    virtual std::string GetAttachPoint() const { return {}; }  // of its wearer, where what it casts begins; empty: none
};

// Clothes, armour and jewellery.
class Armor : public ItemEquipment {
    GAME_CLASS(Armor)
public:
    void PlayImpactSound(const WorldVec3&) const {}
};

}  // namespace GAME
