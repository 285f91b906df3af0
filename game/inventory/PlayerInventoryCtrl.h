#pragma once

#include <map>

#include "engine/geometry/Geometry.h"

namespace GAME {

class CheckedReader;
class CheckedWriter;
class Item;

// The player's bags: where in them each carried item lies. Owned by its controller.
class PlayerInventoryCtrl {
public:
    virtual ~PlayerInventoryCtrl() = default;

    void Update(int /*elapsedMs*/) {}
    bool AddItem(unsigned itemId, bool /*anySack*/) { return itemId != 0; }  // there is room for everything
    bool RemoveItem(unsigned /*itemId*/, bool /*wholeStack*/) { return false; }
    bool IsSpaceAvailable(const Item*) const { return true; }

    unsigned GetNumberOfSacks() const { return 0; }
    std::map<unsigned, Rect> GetInventoryInSack(int /*index*/) const { return {}; }

    void WriteProperties(CheckedWriter&) const {}
    void ReadProperties(CheckedReader&, unsigned /*version*/) {}
};

}  // namespace GAME
