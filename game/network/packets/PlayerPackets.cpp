/*
 * Turns the player packets into readable text and converts class tags to short numbers and back.
 * The field lists in the header pass no labels, so the descriptions are put together here by hand:
 * a method creates a PlayerDescriber for its packet, feeds it one or more players and returns the
 * collected text. A value added to a field list doesn't appear in the text until it is added here
 * too.
 */
#include "game/network/packets/PlayerPackets.h"

#include <cstdio>
#include <cstdlib>

namespace GAME {
namespace {

constexpr std::string_view kClassTag = "tagCClass";

// Everything about a player is indented two steps.
class PlayerDescriber {
public:
    PlayerDescriber(NetPacket* packet, bool oneLine) : m_text(packet, oneLine) {}

    void StartPlayer() { m_text.Heading("Game Player", 1); }
    void operator()(const char* label, const auto& value) { m_text.Describe(label, value, 2); }
    void Vitals(const PlayerNetHeartbeatInfo& player) {
        (*this)("Health: ", player.health);
        (*this)("Maximum Health: ", player.maxHealth);
        (*this)("Mana: ", player.mana);
        (*this)("Maximum Mana: ", player.maxMana);
        (*this)("Party ID: ", player.partyId);
    }
    void Heartbeat(const PlayerNetHeartbeatInfo& player) {
        StartPlayer();
        (*this)("Player: ", player.playerId);
        Vitals(player);
        (*this)("Level: ", player.level);
    }
    // Writes no heading, so that the caller can put the name before these lines; for a list of
    // players it must call StartPlayer() first.
    void Summary(const PlayerNetBasicInfo& player) {
        (*this)("Is Male: ", player.isMale);
        (*this)("Level: ", player.heartbeat.level);
        (*this)("Player ID: ", player.heartbeat.playerId);
        Vitals(player.heartbeat);
    }
    std::string GetText() const { return m_text.GetDescription(); }

private:
    NetPacketDescriber m_text;
};

}  // namespace

int GetShortClass(const std::string& classTag) {
    // The check also makes the pointer arithmetic below valid, as the tag is then at least as long
    // as the prefix.
    if (!classTag.starts_with(kClassTag)) return 0;
    // Base 10 is given so that a leading zero doesn't mean octal: "tagCClass08" yields 8. A tag
    // without digits yields 0.
    const long number = std::strtol(classTag.c_str() + kClassTag.size(), nullptr, 10);
    // Numbers outside the range, such as 100, yield 0, and the tag is then sent in full.
    return number >= 1 && number <= 99 ? static_cast<int>(number) : 0;
}

std::string GetClassOfShort(int number) {
    char digits[8];
    // The zero padding matters for the round trip: 7 becomes "tagCClass07", while 12 stays "12".
    // The buffer has room for seven characters, more than a number from one byte needs.
    std::snprintf(digits, sizeof digits, "%02i", number);
    return std::string(kClassTag) + digits;
}

std::string AllPlayersHeartbeatPacket::GetPacketDescription(bool oneLine) {
    PlayerDescriber describer(this, oneLine);
    for (const PlayerNetHeartbeatInfo& player : m_players) describer.Heartbeat(player);
    return describer.GetText();
}

std::string SinglePlayerHeartbeatPacket::GetPacketDescription(bool oneLine) {
    PlayerDescriber describer(this, oneLine);
    describer.Heartbeat(m_player);
    return describer.GetText();
}

std::string AllPlayersBasicInfoPacket::GetPacketDescription(bool oneLine) {
    PlayerDescriber describer(this, oneLine);
    for (const PlayerNetBasicInfo& player : m_players) {
        // Separates the players in the list; the packet for a single player goes without a
        // heading.
        describer.StartPlayer();
        describer("Player: ", player.name);
        describer.Summary(player);
    }
    return describer.GetText();
}

std::string SinglePlayerBasicInfoPacket::GetPacketDescription(bool oneLine) {
    PlayerDescriber describer(this, oneLine);
    describer("Player: ", m_player.name);
    describer("Item Level: ", m_player.itemLevel);
    describer.Summary(m_player);
    return describer.GetText();
}

}  // namespace GAME
