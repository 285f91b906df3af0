/*
 * Gives a packet a view of its own id members, so that it can be asked which objects a host needs
 * or lacks, and encodes the part that character actions share. The members register themselves
 * while the packet is constructed; later queries find them through their offsets and read whatever
 * ids they hold by then.
 */
#include "engine/network/Packets.h"

#include "engine/network/ConnectionManager.h"
#include "engine/network/EntityReplicator.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/network/PacketFields.h"

namespace GAME {

ObjectInteractionPacket::ObjectInteractionPacket(PACKET_TYPE type) : NetPacket(type) {}

// A member 48 bytes into the packet is stored as 48, so a copy at another address finds its own
// member and not that of the original.
void ObjectInteractionPacket::Register(const void* member, bool isList, bool nullable) {
    const auto distance = static_cast<const char*>(member) - reinterpret_cast<const char*>(this);
    m_members.push_back({static_cast<int>(distance), isList, nullable});
}

// `T` has to fit the member's isList flag, as the cast checks nothing.
template <class T>
const T& ObjectInteractionPacket::At(const Member& member) const {
    return *reinterpret_cast<const T*>(reinterpret_cast<const char*>(this) + member.offset);
}

// Ids of 0 pass without a visit. The result is false as soon as one visit returns false, and true
// if there is nothing to visit.
template <class Visit>
bool ObjectInteractionPacket::AllIds(bool withNullable, Visit visit) const {
    const auto passes = [&](const SmartObjectId& id) { return id.GetId() == 0 || visit(id.GetId()); };
    for (const Member& member : m_members) {
        if (member.nullable && !withNullable) continue;
        if (!member.isList) {
            if (!passes(At<SmartObjectId>(member))) return false;
            continue;
        }
        const auto& list = At<SmartObjectIdList>(member);
        for (unsigned i = 0; i < list.Size(); ++i) {
            if (!passes(list[i])) return false;
        }
    }
    return true;
}

bool ObjectInteractionPacket::CheckObjects(int host) {
    const EntityReplicator& replicator = GetConnections().GetReplicator();
    return AllIds(/*withNullable=*/false, [&](unsigned id) { return replicator.HasObject(host, id); });
}

// The visit returns true even for a missing object, so that the walk covers all members. An id
// that occurs twice is listed twice.
std::vector<unsigned> ObjectInteractionPacket::GetIdsUnknownTo(int host) const {
    const EntityReplicator& replicator = GetConnections().GetReplicator();
    std::vector<unsigned> ids;
    AllIds(/*withNullable=*/true, [&](unsigned id) {
        if (!replicator.HasObject(host, id)) ids.push_back(id);
        return true;
    });
    return ids;
}

std::vector<unsigned> ObjectInteractionPacket::GetRequiredIds() const {
    std::vector<unsigned> ids;
    AllIds(/*withNullable=*/false, [&](unsigned id) { return ids.push_back(id), true; });
    return ids;
}

// The first marked id wins; entries of lists aren't looked at.
unsigned ObjectInteractionPacket::GetReplicatedId() const {
    for (const Member& member : m_members) {
        if (!member.isList && At<SmartObjectId>(member).IsMarkedForReplication())
            return At<SmartObjectId>(member).GetId();
    }
    return 0;
}

unsigned ObjectInteractionPacket::GetRegisteredId(unsigned index) const {
    for (const Member& member : m_members) {
        // The index counts down only at single ids. With members id, list, id and index 1, the
        // first id lowers it to 0, the list is skipped, and the second id is returned.
        if (!member.isList && index-- == 0) return At<SmartObjectId>(member).GetId();
    }
    return 0;
}

CharacterActionPacket::CharacterActionPacket(PACKET_TYPE type) : ObjectInteractionPacket(type) {}

// The flag tells the receiver whether the pre-move follows, so an action without one costs no
// bytes for its fields. Both sides must keep the same order.
unsigned CharacterActionPacket::PrepareOutBuffer() {
    NetPacketOutBuffer buffer(this);
    buffer.Add(&m_hasPreMove);
    if (m_hasPreMove) {
        buffer.Add(&m_preMoveDestination);
        buffer.AddBytes4(&m_preMoveTarget);
        buffer.AddBytes4(&m_preMoveSkill);
        buffer.AddBytes4(&m_preMoveSpeed);
    }
    Serialize(buffer);
    return buffer.Done(false);
}

// Mirrors PrepareOutBuffer. Without a pre-move its fields keep the values they had.
void CharacterActionPacket::CopyInbound(unsigned char* data, int size) {
    NetPacketInBuffer buffer(GetHeader(), data, size);
    buffer.Remove(&m_hasPreMove);
    if (m_hasPreMove) {
        buffer.Remove(&m_preMoveDestination);
        m_preMoveTarget = buffer.Take<unsigned>();
        m_preMoveSkill = buffer.Take<unsigned>();
        FieldReader{buffer}(nullptr, m_preMoveSpeed);
    }
    Deserialize(buffer);
}

}  // namespace GAME
