/*
 * Turns records into packet data and back: the type, the attacker for damage over time only, then
 * the groups, with a count before each level. Write and Read must handle the same fields in the
 * same order, because the data carries no tags and a mismatch would shift everything after it.
 */
#include "game/combat/duration/DurationDamageReplication.h"

#include "engine/network/NetPacketBuffers.h"

namespace GAME {

namespace {

constexpr unsigned kWordSize = 4;
// Five fields of four bytes make 20; this has to change along with the fields in WriteGroups and
// ReadGroups.
constexpr unsigned kInfoSize = 5 * kWordSize;

void WriteGroups(NetPacketOutBuffer& buffer, const DurationDamageGroups& groups) {
    buffer.AddCount(groups.size());
    for (const std::vector<DurationDamageInfo>& group : groups) {
        buffer.AddCount(group.size());
        for (const DurationDamageInfo& info : group) {
            buffer.AddBytes4(&info.effective);
            buffer.AddBytes4(&info.base);
            buffer.AddBytes4(&info.duration);
            buffer.AddBytes4(&info.sourceId);
            buffer.AddBytes4(&info.skillId);
        }
    }
}

DurationDamageGroups ReadGroups(NetPacketInBuffer& buffer) {
    // The argument of TakeCount is the size of one element: at least a count for a group, exactly
    // kInfoSize for an info.
    DurationDamageGroups groups(buffer.TakeCount(kWordSize));
    for (std::vector<DurationDamageInfo>& group : groups) {
        group.resize(buffer.TakeCount(kInfoSize));
        for (DurationDamageInfo& info : group) {
            info.effective = buffer.Take<float>();
            info.base = buffer.Take<float>();
            info.duration = buffer.Take<float>();
            info.sourceId = buffer.Take<unsigned>();
            info.skillId = buffer.Take<unsigned>();
        }
    }
    return groups;
}

}  // namespace

void DurationDamageReplication::Write(NetPacketOutBuffer& buffer) const {
    buffer.AddBytes4(&type);
    buffer.AddBytes4(&attackerId);
    WriteGroups(buffer, groups);
}

void DurationDamageReplication::Read(NetPacketInBuffer& buffer) {
    type = buffer.Take<unsigned>();
    attackerId = buffer.Take<unsigned>();
    groups = ReadGroups(buffer);
}

void FixedDurationDamageReplication::Write(NetPacketOutBuffer& buffer) const {
    buffer.AddBytes4(&type);
    WriteGroups(buffer, groups);
}

void FixedDurationDamageReplication::Read(NetPacketInBuffer& buffer) {
    type = buffer.Take<unsigned>();
    groups = ReadGroups(buffer);
}

}  // namespace GAME
