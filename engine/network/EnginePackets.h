#pragma once

#include <string>
#include <vector>

#include "engine/network/PacketFields.h"

namespace GAME {

// The packets that the engine itself needs. Their types lie below 18, where the game's begin.

// Shows an entity to a client. Game code also makes local copies with it: it writes the replication data of one entity
// into the packet and lets another read them.
class SpawnEntityPacket : public FieldPacket<SpawnEntityPacket, ObjectContainerPacket> {
public:
    explicit SpawnEntityPacket(unsigned entityId = 0) : FieldPacket(PACKET_TYPE{3}) {
        m_entity = entityId;
        m_entity.MarkForReplication(true);
        m_placement = 1;
    }

    template <class Visitor>
    void Fields(Visitor& v) {
        v("Entity: ", m_entity);
    }

    SmartObjectId m_entity{this};
};

// A line of chat. It goes to the machines of the recipients, to all without any, and back to the sender's.
class ChatPacket : public FieldPacket<ChatPacket> {
public:
    ChatPacket() : FieldPacket(PACKET_TYPE{5}) {}

    template <class Visitor>
    void Fields(Visitor& v) {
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

}  // namespace GAME
