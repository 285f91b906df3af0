#pragma once

#include <string>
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
    struct Member { int offset; bool isList; bool nullable; };
    void Register(const void* member, bool isList, bool nullable);
    template <class T> const T& At(const Member&) const;

    std::vector<Member> m_members;
};

// Also carries the object whose id is marked for replication. The object's data travel behind the body, so the body
// holds the packet's own fields only.
class ObjectContainerPacket : public ObjectInteractionPacket {
public:
    explicit ObjectContainerPacket(PACKET_TYPE type);

    void FinishObjectProcessing() override;  // makes or refreshes the object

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

// The engine's own packets. The game's numbers start at 18.
inline constexpr PACKET_TYPE kHelloPacket{0}, kWelcomePacket{1}, kGoodbyePacket{2}, kSpawnEntityPacket{3},
    kDestroyEntityPacket{4}, kChatPacket{5}, kHostLeftPacket{6};

// A line of chat. It goes to the machines of the recipients, to all without any, and back to the sender's.
class ChatPacket : public NetPacket {
public:
    ChatPacket();

    unsigned PrepareOutBuffer() override;
    void CopyInbound(unsigned char* data, int size) override;
    std::string GetPacketDescription(bool oneLine) override;

    std::wstring m_first, m_second;
    unsigned char m_chatType = 0;
    std::vector<unsigned> m_recipients;
    unsigned m_value = 0;
    unsigned m_speakerId = 0;  // 0: none
};

}  // namespace GAME
