#pragma once

namespace GAME {

// A grid bag of items, as the inventory window shows it.
class InventorySack {
public:
    virtual ~InventorySack() = default;
};

}  // namespace GAME
