/*
 * Measures how far a player is from a place, and sums up his equipment in one number.
 */
#include "game/network/PlayerNetInfo.h"

#include "engine/objects/ObjectManager.h"
#include "game/player/Player.h"

namespace GAME {

float GetDistanceToPlayer(unsigned playerId, const WorldVec3& reportedPlace, const WorldVec3& place) {
    const auto* player = ObjectManager::GetObject<Player>(playerId);
    return ((player && player->IsInWorld() ? player->GetCoords() : reportedPlace) - place).Length();
}

int PlayerNetBasicInfo::ChecksumInventory() const {
    // Unsigned, so that the sum may wrap round; an item worn twice counts twice.
    unsigned sum = 0;
    for (const GameInfoAttachedInventoryItem& item : equipment) sum += HashString(item.recordName);
    return static_cast<int>(sum);
}

}  // namespace GAME
