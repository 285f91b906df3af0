#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"
#include "engine/network/NetPacket.h"
#include "engine/network/SmartObjectId.h"
#include "engine/objects/UniqueId.h"

namespace GAME {

class Entity;
class NetPacketInBuffer;
class NetPacketOutBuffer;
enum class Visibility : uint32_t;

// A packet whose SmartObjectId members are registered with it.
class ObjectInteractionPacket : public NetPacket {
public:
    explicit ObjectInteractionPacket(PACKET_TYPE type);

    bool CheckObjects(int host) override;  // true if the host has every object that isn't nullable

    // The ids (not the lists) in order of construction; 0 past the last. The first id of a command or action packet is
    // its actor.
    unsigned GetRegisteredId(unsigned index) const;
    std::vector<unsigned> GetRequiredIds() const;           // all that are neither 0 nor nullable, those of lists too
    std::vector<unsigned> GetIdsUnknownTo(int host) const;  // of all that aren't 0, the nullable ones too

protected:
    unsigned GetReplicatedId() const;  // the one that is marked for replication; 0: none

private:
    friend class SmartObjectId;
    friend class SmartObjectIdList;

    // A member's offset from the start of the packet, which stays valid in a copy.
    struct Member {
        int offset;
        bool isList;
        bool nullable;
    };
    void Register(const void* member, bool isList, bool nullable);
    template <class T>
    const T& At(const Member&) const;
    template <class Visit>
    bool AllIds(bool withNullable, Visit) const;  // stops when `Visit` returns false

    std::vector<Member> m_members;
};

// A packet that carries a whole entity: the one whose id is marked for replication. The body holds only the packet's
// own fields; the entity follows it.
class ObjectContainerPacket : public ObjectInteractionPacket {
public:
    enum Placement { kWithoutPlace = 0, kInWorld = 1, kPlayer = 2 };

    explicit ObjectContainerPacket(PACKET_TYPE type);

    std::span<unsigned char> PrepareObjectBuffer() override;
    void CopyInboundObject(std::span<unsigned char>) override;
    void FinishObjectProcessing() override;  // creates the entity, or refreshes the existing one

    // For the sender.
    void LeaveOutPlace() { m_placement = kWithoutPlace; }
    void ShowObject() { m_isShown = true; }  // the copy is visible, although the entity is hidden for a moment

    // For the receiver.
    unsigned GetObjectId() const { return GetReplicatedId(); }
    const std::string& GetObjectRecord() const { return m_record; }
    bool BringsPlayer() const { return m_placement == kPlayer; }
    const WorldCoords& GetObjectCoords() const { return m_coords; }
    void MoveObject(const WorldCoords& coords) { m_coords = coords, m_wasMoved = true; }  // call before it is created
    bool WasObjectMoved() const { return m_wasMoved; }
    bool HasObjectArrived() const { return m_hasArrived; }  // after FinishObjectProcessing

protected:
    int m_placement = kWithoutPlace;

private:
    bool MakeEntity();
    bool RefreshEntity(Entity&);
    bool ReadEntityData(auto read);

    std::string m_record;
    WorldCoords m_coords;
    Visibility m_visibility{};
    bool m_isObstacle = false;
    Vec3 m_scale;
    UniqueId m_uniqueId;
    std::vector<unsigned char> m_objectBytes;  // sender: the whole encoded entity. Receiver: its replication data
    bool m_isShown = false, m_wasMoved = false, m_hasArrived = false;
};

// One character action. Its pre-move (the walk to the target) is encoded before the action's own fields.
class CharacterActionPacket : public ObjectInteractionPacket {
public:
    explicit CharacterActionPacket(PACKET_TYPE type);

    unsigned PrepareOutBuffer() override;
    void CopyInbound(unsigned char* data, int size) override;
    virtual void Serialize(NetPacketOutBuffer&) {}
    virtual void Deserialize(NetPacketInBuffer&) {}

    bool m_hasPreMove = false;  // set by CharacterAction::LoadPreMoveData, with the four below
    WorldVec3 m_preMoveDestination;
    unsigned m_preMoveTarget = 0;
    unsigned m_preMoveSkill = 0;
    float m_preMoveSpeed = 0;
};

}  // namespace GAME
