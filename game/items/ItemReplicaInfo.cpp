#include "game/items/ItemReplicaInfo.h"

#include <tuple>

namespace GAME {

bool ItemReplicaInfo::operator==(const ItemReplicaInfo& other) const {
    const auto make = [](const ItemReplicaInfo& info) {
        return std::tie(info.baseName, info.prefixName, info.suffixName, info.seed, info.modifierName, info.relicName,
                        info.relicBonus, info.relicSeed, info.enchantmentName, info.enchantmentLevel,
                        info.enchantmentSeed, info.transmuteName, info.var1, info.motion.x, info.motion.y,
                        info.motion.z, info.ownerId, info.stackSize);
    };
    return make(*this) == make(other);
}

}  // namespace GAME
