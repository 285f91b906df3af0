#include "game/network/packets/InspectionPackets.h"

#include <utility>

#include "engine/objects/ObjectManager.h"
#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipManager.h"
#include "game/items/Item.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"

namespace GAME {

void InspectHelperPacket::SyphonData() {
    using enum EquipLocations;
    // The hands, and behind the second set of weapons the rest of the body, in the order of the records. Rings take the
    // next place that is free.
    constexpr std::pair<EquipLocations, int> kPlaces[] = {
        {LeftHand, 0}, {RightHand, 1}, {Head, 4},   {Chest, 5},     {Legs, 6},   {Feet, 7},       {Neck, 8},
        {Finger, 9},   {Finger, 10},   {Hands, 11}, {Artifact, 12}, {Waist, 13}, {Shoulders, 14}, {Medal, 15}};
    constexpr int kAlternateHands = 2;  // places further on

    const Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    m_playerId = player->GetObjectId();
    m_equipAlternate = player->GetAlternateConfig();
    m_equipment = {};
    for (const EquipManagerContainer& worn : player->GetCombatManager().GetAttachedItems()) {
        const Item* item = ObjectManager::GetObject<Item>(worn.itemId);
        for (const auto& [location, place] : kPlaces) {
            const bool isInAlternateHand = m_equipAlternate && (location == LeftHand || location == RightHand);
            ItemReplicaInfo& record = m_equipment[isInAlternateHand ? place + kAlternateHands : place];
            if (!item || location != worn.location || !record.baseName.empty()) continue;
            item->GetItemReplicaInfo(record);
            break;
        }
    }

    const PlayStats& stats = player->GetPlayStats();
    m_greatestMonsterName = stats.GetGreatestMonsterKilledName();
    m_greatestMonsterLevel = stats.GetGreatestMonsterKilledLevel();
    m_numberKilled = static_cast<float>(stats.GetNumberOfMonsterKills());
    m_greatestDamageInflicted = stats.GetGreatestDamageInflicted();
    m_numberDeaths = static_cast<float>(stats.GetNumberOfDeaths());
    const unsigned minutes = stats.GetPlayTimeInMinutes();
    m_playDays = minutes / (24 * 60);
    m_playHours = minutes / 60 % 24;
    m_playMinutes = minutes % 60;
}

}  // namespace GAME
