/*
 * Defines four packets about players: a heartbeat with changing values and a fuller summary, each
 * in a version for one player and one for a list. The single versions visit plain values, while
 * the list versions save space with one-byte counts, levels and class numbers. The same Fields()
 * serves for writing and reading: the helpers work out a short form, let the visitor use or
 * replace it, and store the result back into the player. The order of the visits is therefore the
 * layout on both sides, and it differs between the single and list versions.
 */
#pragma once

#include <algorithm>

#include "game/network/PlayerNetInfo.h"
#include "game/network/packets/MessagePacket.h"

// What machines tell each other of the players: a player's own machine tells the server, the server tells everybody.

namespace GAME {

class AllPlayersHeartbeatPacket final
    : public MessagePacket<AllPlayersHeartbeatPacket, 22, &NetworkCalls::StoC_AllPlayersHeartbeat> {
public:
    auto Arguments() { return std::tie(m_players); }
    // Only declared here because the body needs the helpers further down. As a template, it has to
    // be defined in this header.
    void Fields(auto& v);
    std::string GetPacketDescription(bool oneLine) override;

    std::vector<PlayerNetHeartbeatInfo> m_players;
};

class SinglePlayerHeartbeatPacket final
    : public MessagePacket<SinglePlayerHeartbeatPacket, 23, &NetworkCalls::CtoS_SinglePlayerHeartbeat> {
public:
    auto Arguments() { return std::tie(m_player); }
    void Fields(auto& v);
    std::string GetPacketDescription(bool oneLine) override;

    PlayerNetHeartbeatInfo m_player;
};

class AllPlayersBasicInfoPacket final
    : public MessagePacket<AllPlayersBasicInfoPacket, 24, &NetworkCalls::StoC_AllPlayersUpdate> {
public:
    auto Arguments() { return std::tie(m_players); }
    void Fields(auto& v);
    std::string GetPacketDescription(bool oneLine) override;

    std::vector<PlayerNetBasicInfo> m_players;
};

// Announces a player. The server determines the equipment itself; appearance, factions, quests and language aren't
// sent.
class SinglePlayerBasicInfoPacket final
    : public MessagePacket<SinglePlayerBasicInfoPacket, 25, &NetworkCalls::CtoS_AddNewPlayer> {
public:
    auto Arguments() { return std::tie(m_player); }
    void Fields(auto& v);
    std::string GetPacketDescription(bool oneLine) override;

    PlayerNetBasicInfo m_player;
};

// --- Shared field lists ----------------------------------------------------------------------------------------------

void VisitVitals(auto& v, PlayerNetHeartbeatInfo& player) {
    // The ids of the player and the party frame the health and mana values. All four packets begin
    // a player with this block.
    v(nullptr, player.playerId);
    v(nullptr, player.health);
    v(nullptr, player.maxHealth);
    v(nullptr, player.mana);
    v(nullptr, player.maxMana);
    v(nullptr, player.partyId);
}

// The count is one byte, so at most 255 items are sent.
template <class Visitor, class T, class VisitItem>
void VisitShortList(Visitor& v, std::vector<T>& list, VisitItem visitItem) {
    // The limit must come before the cast: 300 items give 255, whereas the cast alone would give
    // 44.
    auto count = static_cast<unsigned char>(std::min<size_t>(list.size(), 255));
    v(nullptr, count);
    // When reading, the visitor has just replaced the count, and this makes room for the items to
    // be filled in. When writing, it shortens the packet's own list to what is sent: of 300 items,
    // the last 45 are dropped.
    list.resize(count);
    for (T& item : list) visitItem(item);
}

// Which short forms a summary uses. In a full summary the first flag means male.
enum PlayerInfoFlag : unsigned char { kIsMale = 1, kLevelIsByte = 2, kClassIsByte = 4 };

int GetShortClass(const std::string& classTag);  // the tag's trailing number, 1 to 99; 0: no short form
std::string GetClassOfShort(int number);

// The class number is always restored with two digits, however many it had.
unsigned char VisitLevelAndClass(auto& v, PlayerNetHeartbeatInfo& player, unsigned char flags) {
    // Casting keeps the low byte, so comparing it with the level shows whether it fits: 85 stays
    // 85 and takes the short form, 300 becomes 44 and doesn't.
    auto level = static_cast<unsigned char>(player.level);
    auto number = static_cast<unsigned char>(GetShortClass(player.classTag));
    if (level == player.level) flags |= kLevelIsByte;
    if (number != 0) flags |= kClassIsByte;

    // A reading visitor overwrites the flags computed above, which came from a player not yet
    // filled in. The branches below must therefore test the flags only after this call. A male
    // player of level 85 with class number 7 has 1 + 2 + 4 = 7.
    v(nullptr, flags);
    if (flags & kLevelIsByte) {
        v(nullptr, level);
        // Has an effect only when reading; when writing, both values are already equal.
        player.level = level;
    } else {
        v(nullptr, player.level);
    }
    if (flags & kClassIsByte) {
        v(nullptr, number);
        player.classTag = GetClassOfShort(number);
    } else {
        v(nullptr, player.classTag);
    }
    // Returned so that the caller can pick up a flag of its own that was read along with the
    // others.
    return flags;
}

void AllPlayersHeartbeatPacket::Fields(auto& v) {
    VisitShortList(v, m_players, [&v](PlayerNetHeartbeatInfo& player) {
        VisitVitals(v, player);
        v(nullptr, player.areaNameTag);
        // A heartbeat has no use for the sex, so no flag is passed in and the result is ignored.
        VisitLevelAndClass(v, player, 0);
        v(nullptr, player.position);
        VisitShortList(v, player.statusSkills, [&v](std::string& skill) { v(nullptr, skill); });
    });
}

void SinglePlayerHeartbeatPacket::Fields(auto& v) {
    VisitVitals(v, m_player);
    // Level, tag and skills are visited in full here, and the level precedes the area. This layout
    // can't be read with the list version's code.
    v(nullptr, m_player.level);
    v(nullptr, m_player.areaNameTag);
    v(nullptr, m_player.classTag);
    v(nullptr, m_player.position);
    v(nullptr, m_player.statusSkills);
}

void AllPlayersBasicInfoPacket::Fields(auto& v) {
    VisitShortList(v, m_players, [&v](PlayerNetBasicInfo& player) {
        VisitVitals(v, player.heartbeat);
        v(nullptr, player.name);
        // The sex shares the flag byte: it goes in as bit 1, and the same bit of the returned
        // flags is stored back, which sets it when reading and leaves it unchanged when writing.
        player.isMale = VisitLevelAndClass(v, player.heartbeat, player.isMale ? kIsMale : 0) & kIsMale;
        v(nullptr, player.heartbeat.position);
        VisitShortList(v, player.heartbeat.statusSkills, [&v](std::string& skill) { v(nullptr, skill); });
        v(nullptr, player.playerTexture);
        v(nullptr, player.factionData);
        v(nullptr, player.activeQuests);
        v(nullptr, player.itemLevel);
        v(nullptr, player.language);
        v(nullptr, player.heartbeat.areaNameTag);
        // The worn items are a short list nested in that of the players, with its own one-byte
        // count and three values per item.
        VisitShortList(v, player.equipment, [&v](GameInfoAttachedInventoryItem& item) {
            v(nullptr, item.itemId);
            v(nullptr, item.recordName);
            v(nullptr, item.equipLocation);
        });
    });
}

void SinglePlayerBasicInfoPacket::Fields(auto& v) {
    VisitVitals(v, m_player.heartbeat);
    v(nullptr, m_player.name);
    v(nullptr, m_player.itemLevel);
    v(nullptr, m_player.isMale);
    v(nullptr, m_player.heartbeat.level);
    v(nullptr, m_player.heartbeat.classTag);
    v(nullptr, m_player.heartbeat.position);
    v(nullptr, m_player.heartbeat.areaNameTag);
    v(nullptr, m_player.heartbeat.statusSkills);
}

}  // namespace GAME
