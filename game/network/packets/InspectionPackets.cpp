/*
 * Fills the answer to an inspection from this machine's main player. SyphonData takes the id, has
 * FillEquipment copy the items slot by slot, and then adds the statistics. The order in which
 * FillEquipment visits the slots has to match the indices used by the getters in the header.
 */
#include "game/network/packets/InspectionPackets.h"

#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

void InspectHelperPacket::FillInfo(unsigned itemId, ItemReplicaInfo& record) {
    // Clears the record first, so that an id without an item leaves it empty, not with old data.
    record = {};
    if (const Item* item = ObjectManager::GetObject<Item>(itemId)) item->GetItemReplicaInfo(record);
}

// The inactive weapon set is read in place: switching sets would rebuild the attributes whenever a peer asks.
void InspectHelperPacket::FillEquipment(const EquipmentCtrl& equipment) {
    using enum EquipmentCtrlLocation;
    // Moves on by one record per slot: two sets of two hands take 0 to 3, the twelve locations 4
    // to 15. That fills the array exactly; a further slot would write past its end.
    auto record = m_equipment.begin();
    for (const bool alternate : {false, true}) {
        for (const Hand hand : {Hand::Left, Hand::Right})
            FillInfo(equipment.GetWeaponSet(alternate).GetItem(hand), *record++);
    }
    for (const auto location :
         {Head, Chest, Legs, Feet, Neck, Finger1, Finger2, Hands, Artifact, Waist, Shoulders, Medal})
        FillInfo(equipment.GetItem(location), *record++);
    m_equipAlternate = equipment.GetIsAlternate();
}

void InspectHelperPacket::SyphonData() {
    const Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    m_playerId = player->GetObjectId();
    // Without such a controller the equipment stays as it was, but the statistics below are still
    // filled in.
    if (auto* controller = player->GetControllerAs<ControllerPlayer>()) FillEquipment(controller->GetEquipmentCtrl());

    const PlayStats& stats = player->GetPlayStats();
    m_greatestMonsterName = stats.GetGreatestMonsterKilledName();
    m_greatestMonsterLevel = stats.GetGreatestMonsterKilledLevel();
    m_numberKilled = static_cast<float>(stats.GetNumberOfMonsterKills());
    m_greatestDamageInflicted = stats.GetGreatestDamageInflicted();
    m_numberDeaths = static_cast<float>(stats.GetNumberOfDeaths());
    const unsigned minutes = stats.GetPlayTimeInMinutes();
    // Whole days, then the hours left over, then the minutes: 3127 minutes give 2 days, 52 % 24 =
    // 4 hours and 7 minutes.
    m_playDays = minutes / (24 * 60);
    m_playHours = minutes / 60 % 24;
    m_playMinutes = minutes % 60;
}

}  // namespace GAME
