/*
 * Carries the question about a player and the answer to it. The request holds two ids, of the
 * player to look at and of the one asking. The answer is filled by SyphonData, gets the asker's id
 * through SetRequesterId, and is read through its getters after arrival. All equipment lies in one
 * flat array without slot names, so the index alone says what a record is, and getters and filling
 * code have to agree on it.
 */
#pragma once

#include <array>

#include "game/items/ItemReplicaInfo.h"
#include "game/network/packets/MessagePacket.h"

// Packets for inspecting another player.

namespace GAME {

class EquipmentCtrl;

class InspectRequestPacket final : public MessagePacket<InspectRequestPacket, 41> {
public:
    // Two ids of the same type: swapped, they would still compile, but the wrong player would be
    // inspected.
    auto Arguments() { return std::tie(m_requestId, m_requesterId); }

    void Fields(auto& v) {
        v("requestId: ", m_requestId);
        v("requesterId: ", m_requesterId);
    }

    unsigned m_requestId = 0;  // the player to inspect
    unsigned m_requesterId = 0;
};

// The inspected player's equipment and statistics, as reported by that player's machine.
class InspectHelperPacket final : public MessagePacket<InspectHelperPacket, 40> {
public:
    void SyphonData();  // fills it from this machine's player, with both weapon sets

    unsigned GetPlayerId() const { return m_playerId; }
    unsigned GetRequesterId() const { return m_requesterId; }
    // To be called apart from SyphonData, which does not touch this id.
    void SetRequesterId(unsigned playerId) { m_requesterId = playerId; }

    const std::string& GetGreatestMonsterName() const { return m_greatestMonsterName; }
    unsigned GetGreatestMonsterLevel() const { return m_greatestMonsterLevel; }
    // A whole number held as a float, as is the number of deaths; above 16,777,216 a float can no
    // longer hold each whole number exactly.
    float GetNumberKilled() const { return m_numberKilled; }
    float GetGreatestDamageInflicted() const { return m_greatestDamageInflicted; }
    float GetNumberDeaths() const { return m_numberDeaths; }
    // Days have no upper limit here, while SyphonData keeps hours within 0 to 23 and minutes
    // within 0 to 59.
    unsigned GetPlayDays() const { return m_playDays; }
    unsigned GetPlayHours() const { return m_playHours; }
    unsigned GetPlayMinutes() const { return m_playMinutes; }

    // An empty slot gives an empty replica info.
    bool GetEquipAlternate() const { return m_equipAlternate; }  // true: the alternate weapon set is active
    // The argument picks a set, not the one in use: false gives index 0, true index 2, and the
    // right hand follows at 1 and 3. For the weapons in hand, pass GetEquipAlternate().
    const ItemReplicaInfo& GetLeftHandInfo(bool alternate) const { return m_equipment[alternate ? 2 : 0]; }
    const ItemReplicaInfo& GetRightHandInfo(bool alternate) const { return m_equipment[alternate ? 3 : 1]; }
    // From here on the index follows the list of locations in FillEquipment, from Head at 4 to
    // Medal at 15. Reordering that list without these getters would return the wrong items.
    const ItemReplicaInfo& GetHeadInfo() const { return m_equipment[4]; }
    const ItemReplicaInfo& GetChestInfo() const { return m_equipment[5]; }
    const ItemReplicaInfo& GetLegsInfo() const { return m_equipment[6]; }
    const ItemReplicaInfo& GetFeetInfo() const { return m_equipment[7]; }
    const ItemReplicaInfo& GetNeckInfo() const { return m_equipment[8]; }
    const ItemReplicaInfo& GetFinger1Info() const { return m_equipment[9]; }
    const ItemReplicaInfo& GetFinger2Info() const { return m_equipment[10]; }
    const ItemReplicaInfo& GetHandsInfo() const { return m_equipment[11]; }
    const ItemReplicaInfo& GetArtifactInfo() const { return m_equipment[12]; }
    const ItemReplicaInfo& GetWaistInfo() const { return m_equipment[13]; }
    const ItemReplicaInfo& GetShouldersInfo() const { return m_equipment[14]; }
    const ItemReplicaInfo& GetMedalInfo() const { return m_equipment[15]; }

    void Fields(auto& v) {
        v("m_playerId", m_playerId);
        v("m_requesterId", m_requesterId);
        v("m_greatestMonsterName", m_greatestMonsterName);
        v("m_greatestMonsterLevel", m_greatestMonsterLevel);
        v("m_numberKilled", m_numberKilled);
        v("m_greatestDamageInflicted", m_greatestDamageInflicted);
        v("m_numberDeaths", m_numberDeaths);
        v("m_playDays", m_playDays);
        v("m_playHours", m_playHours);
        v("m_playMinutes", m_playMinutes);
        v("m_equipAlternate", m_equipAlternate);
        // Sends all sixteen records in array order, empty ones included; no slot number goes with
        // them, so the position is all the receiver has.
        for (ItemReplicaInfo& item : m_equipment) v.Replica(item, true);
    }

private:
    // Static because it works on the given record alone.
    static void FillInfo(unsigned itemId, ItemReplicaInfo& record);
    void FillEquipment(const EquipmentCtrl&);

    unsigned m_playerId = 0, m_requesterId = 0;
    std::string m_greatestMonsterName;
    unsigned m_greatestMonsterLevel = 0;
    float m_numberKilled = 0, m_greatestDamageInflicted = 0, m_numberDeaths = 0;
    unsigned m_playDays = 0, m_playHours = 0, m_playMinutes = 0;
    bool m_equipAlternate = false;
    // Four weapons, two for each set, and twelve other slots. A new slot needs a larger array, an
    // entry in FillEquipment and a getter, and it changes the wire format.
    std::array<ItemReplicaInfo, 16> m_equipment;
};

}  // namespace GAME
