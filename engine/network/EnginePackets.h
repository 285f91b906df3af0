#pragma once

#include <string>
#include <tuple>
#include <vector>

#include "engine/core/GameSettings.h"
#include "engine/network/PacketFields.h"

namespace GAME {

// The packets that the engine itself needs. Their types lie below 18, where the game's begin.

constexpr PACKET_TYPE kHelloPacket{0}, kWelcomePacket{1}, kGoodbyePacket{2}, kSpawnEntityPacket{3},
    kDestroyEntityPacket{4}, kChatPacket{5}, kHostLeftPacket{6}, kLevelResetPacket{7};

// Machines can play together only if this number matches. Raise it with every change to the wire format.
constexpr unsigned kProtocolNumber = 9;

// The first packet that a client sends.
class HelloPacket : public FieldPacket<HelloPacket> {
public:
    HelloPacket() : FieldPacket(kHelloPacket) {}

    void Fields(auto& v) { v("Protocol: ", m_protocol); }

    unsigned m_protocol = kProtocolNumber;
};

// The server's answer: the client's host id, and the game being played.
class WelcomePacket : public FieldPacket<WelcomePacket> {
public:
    WelcomePacket() : FieldPacket(kWelcomePacket) {}

    void Fields(auto& v) {
        v("Host: ", m_host);
        v("First object number: ", m_firstObjectNumber);
        v("Player limit: ", m_maxPlayers);
        v("World: ", m_worldFile);
        v("Difficulty: ", m_game.difficulty);
        v("Challenge: ", m_game.challenge);
        v("Game plus challenge: ", m_game.gamePlusChallengeDifficulty);
        v("Mode: ", m_game.mode);
        v("Seed: ", m_game.seed);
        v("Hardcore: ", m_game.hardcore);
        v("PvP: ", m_game.isPvP);
        v("Instanced loot: ", m_game.instancedLoot);
        v("Automatic party: ", m_game.autoParty);
    }

    int m_host = 0;
    unsigned m_firstObjectNumber = 0;  // an earlier client with this host id may have left objects behind
    int m_maxPlayers = 0;
    std::string m_worldFile;
    GameSettings m_game;
};

// The last packet that either side sends.
class GoodbyePacket : public FieldPacket<GoodbyePacket> {
public:
    explicit GoodbyePacket(const std::string& reason = "") : FieldPacket(kGoodbyePacket), m_reason(reason) {}

    void Fields(auto& v) { v("Reason: ", m_reason); }

    std::string m_reason;
};

// Spawns an entity on a client. Game code also makes local copies with it: it writes the replication data of one entity
// into the packet and lets another read them.
class SpawnEntityPacket : public FieldPacket<SpawnEntityPacket, ObjectContainerPacket> {
public:
    explicit SpawnEntityPacket(unsigned entityId = 0) : FieldPacket(kSpawnEntityPacket) {
        m_entity = entityId;
        m_entity.MarkForReplication(true);
        m_placement = kInWorld;
    }

    void Fields(auto& v) { v("Entity: ", m_entity); }

    SmartObjectId m_entity{this};
};

// Removes entities from a client: they were destroyed, or have left that client's regions.
class DestroyEntityPacket : public FieldPacket<DestroyEntityPacket> {
public:
    DestroyEntityPacket() : FieldPacket(kDestroyEntityPacket) {}

    void Fields(auto& v) { v("Entity: ", m_entityIds); }

    std::vector<unsigned> m_entityIds;
};

// The server has reset a level. Clients do the same, since part of what stands there is their own.
class LevelResetPacket : public FieldPacket<LevelResetPacket> {
public:
    explicit LevelResetPacket(unsigned regionId = 0) : FieldPacket(kLevelResetPacket), m_regionId(regionId) {}

    void Fields(auto& v) { v("Region: ", m_regionId); }

    unsigned m_regionId;
};

// A line of chat. It goes to the recipients' machines (to all machines if there are no recipients) and back to the
// sender.
class ChatPacket : public FieldPacket<ChatPacket> {
public:
    ChatPacket() : FieldPacket(kChatPacket) {}
    auto Arguments() { return std::tie(m_first, m_second, m_chatType, m_recipients, m_value); }

    void Fields(auto& v) {
        v("First text: ", m_first);
        v("Second text: ", m_second);
        v("Type: ", m_chatType);
        v("Recipient: ", m_recipients);
        v("Value: ", m_value);
        v("Speaker: ", m_speakerId);
    }

    std::wstring m_first, m_second;
    unsigned char m_chatType = 0;
    std::vector<unsigned> m_recipients;
    unsigned m_value = 0;
    unsigned m_speakerId = 0;  // 0: none
};

// Tells the clients that one of them is gone.
class HostLeftPacket : public FieldPacket<HostLeftPacket> {
public:
    explicit HostLeftPacket(int host = 0) : FieldPacket(kHostLeftPacket), m_host(host) {}

    void Fields(auto& v) { v("Host: ", m_host); }

    int m_host;
};

}  // namespace GAME
