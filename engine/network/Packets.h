#pragma once

#include <vector>

#include "engine/geometry/WorldPosition.h"
#include "engine/network/NetPacket.h"
#include "engine/network/SmartObjectId.h"

namespace GAME {

class NetPacketInBuffer;
class NetPacketOutBuffer;

// A packet whose SmartObjectId members are registered with it.
class ObjectInteractionPacket : public NetPacket {
public:
    explicit ObjectInteractionPacket(PACKET_TYPE type);

    bool CheckObjects(int host) override;  // that host has every object that isn't nullable

    // The single ids in the order of construction; 0 past the last. The first of a command or action packet is the
    // actor that it's about. Lists have no index here.
    unsigned GetRegisteredId(unsigned index) const;

private:
    friend class SmartObjectId;
    friend class SmartObjectIdList;

    // Where a member lies, counted from the start of the packet: still right in a copy.
    struct Member {
        int offset;
        bool isList;
        bool nullable;
    };
    void Register(const void* member, bool isList, bool nullable);
    template <class T>
    const T& At(const Member&) const;

    std::vector<Member> m_members;
};

// Brings a whole object with it, the one whose id is marked for replication. The body holds the packet's own fields
// only.
class ObjectContainerPacket : public ObjectInteractionPacket {
public:
    explicit ObjectContainerPacket(PACKET_TYPE type);

protected:
    int m_placement = 0;  // 0 without a place, 1 an entity in the world, 2 a player
};

// One character action. What the character does before it (walking there) travels in front of the action's own fields.
class CharacterActionPacket : public ObjectInteractionPacket {
public:
    explicit CharacterActionPacket(PACKET_TYPE type);

    unsigned PrepareOutBuffer() override;
    void CopyInbound(unsigned char* data, int size) override;
    virtual void Serialize(NetPacketOutBuffer&);
    virtual void Deserialize(NetPacketInBuffer&);

    bool m_hasPreMove = false;  // set by CharacterAction::LoadPreMoveData, with the four below
    WorldVec3 m_preMoveDestination;
    unsigned m_preMoveTarget = 0;
    unsigned m_preMoveSkill = 0;
    float m_preMoveSpeed = 0;
};

}  // namespace GAME
