#include "game/network/PlayerNetInfo.h"

namespace GAME {

int PlayerNetBasicInfo::ChecksumInventory() const {
    unsigned sum = 0;
    for (const GameInfoAttachedInventoryItem& item : equipment) sum += HashString(item.recordName);
    return static_cast<int>(sum);
}

}  // namespace GAME
