#pragma once

#include <string>

#include "engine/geometry/Geometry.h"

namespace GAME {

// Everything that makes one item what it is. The same record and seed give the same item on every machine.
struct ItemReplicaInfo {
    unsigned itemId = 0;  // 0: a fresh one when the item is made
    std::string baseName;
    std::string prefixName;
    std::string suffixName;
    unsigned seed = 0;
    std::string modifierName;
    std::string relicName;
    std::string relicBonus;
    unsigned relicSeed = 0;
    std::string enchantmentName;
    unsigned enchantmentLevel = 0;
    unsigned enchantmentSeed = 0;
    std::string transmuteName;
    unsigned var1 = 0;  // level of the relic in it, or its own as a relic or an enchantment
    Vec3 motion;        // zero: whoever places it chooses
    unsigned ownerId = 0;
    unsigned stackSize = 1;
    unsigned visiblePlayerId = 0;  // 0: everybody

    bool operator==(const ItemReplicaInfo&) const;  // of the same make: whatever its id and who sees it
};

}  // namespace GAME
