#pragma once

#include "engine/network/PacketFields.h"

namespace GAME {

// Somebody was put elsewhere. Other machines move their copy there.
class UpdatePositionPacket final : public FieldPacket<UpdatePositionPacket> {
public:
    UpdatePositionPacket() : FieldPacket(PACKET_TYPE{159}) {}

    template <class Visitor>
    void Fields(Visitor& v) {
        v("Originator ID: ", m_hostId);
        v("Entity ID: ", m_entityId);
        v(nullptr, m_coords);
    }

    int m_hostId = 0;  // of the sender
    unsigned m_entityId = 0;
    WorldCoords m_coords;
};

}  // namespace GAME
