#pragma once

#include <string>
#include <vector>

#include "engine/network/PacketFields.h"

namespace GAME {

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
