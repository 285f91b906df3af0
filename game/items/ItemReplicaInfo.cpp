/*
 * Turns the values that define an item into save blocks, named streams, level state and network
 * packets, and back again. VisitSaved and VisitParts each hold one field list as a template, and
 * the writing and reading methods pass their own visitor to it, so both directions walk the same
 * order. Saves and level state share VisitSaved, while packets use VisitParts and start with a bit
 * mask that tells the reader which parts follow. A new field has to be added to each list that
 * should carry it, and to GetMake if it should count for equality.
 */
#include "game/items/ItemReplicaInfo.h"

#include <cstdint>
#include <tuple>

#include "engine/data/BinaryStream.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/data/SavedFields.h"
#include "engine/network/PacketFields.h"

namespace GAME {

namespace {

// The tuple holds references, so comparing copies no strings. Motion, owner and stack size count
// too: two items that differ only in having stacks of 3 and 5 are unequal.
auto GetMake(const ItemReplicaInfo& info) {
    return std::tie(info.baseName, info.prefixName, info.suffixName, info.modifierName, info.transmuteName, info.seed,
                    info.relicName, info.relicBonus, info.relicSeed, info.enchantmentName, info.enchantmentLevel,
                    info.enchantmentSeed, info.var1, info.motion, info.ownerId, info.stackSize);
}

// The saved fields in order, which differs between versions. The level state uses the current version.
template <class Info, class Visit>
void VisitSaved(Info& info, unsigned version, Visit visit) {
    visit(info.baseName, info.prefixName, info.suffixName);
    // The oldest layout has the relic fields before the seed and no modifier, transmute,
    // enchantment or stack size. The return ends the visit here, so those fields keep the values
    // they had before reading.
    if (version < 2) return visit(info.relicName, info.relicBonus, info.seed, info.relicSeed, info.var1);
    visit(info.modifierName);
    if (version >= 3) visit(info.transmuteName);
    visit(info.seed, info.relicName, info.relicBonus, info.relicSeed, info.enchantmentName, info.enchantmentLevel,
          info.enchantmentSeed, info.var1);
    // A version 3 block ends before this field, so a newly made info that is read from one keeps
    // its default stack size of 1.
    if (version >= 4) visit(info.stackSize);
}

// Flags for the parts that a packet contains.
enum Part : uint16_t {
    kBaseName = 0x0001,
    kPrefix = 0x0002,
    kSuffix = 0x0004,
    kModifier = 0x0008,
    kSeed = 0x0010,
    kRelic = 0x0020,
    kEnchantment = 0x0040,
    kVar1 = 0x0080,
    kMotion = 0x0100,
    kOwner = 0x0200,
    kVisiblePlayer = 0x0400,
    // The bit values are part of the packet format and don't follow the wire order: this part
    // travels between the modifier and the seed.
    kTransmute = 0x0800,
    kStackSize = 0x1000,
};

// The parts and their fields, in wire order.
template <class Info, class Visit>
void VisitParts(Info& info, Visit visit) {
    visit(kBaseName, info.baseName);
    visit(kPrefix, info.prefixName);
    visit(kSuffix, info.suffixName);
    visit(kModifier, info.modifierName);
    visit(kTransmute, info.transmuteName);
    visit(kSeed, info.seed);
    // The fields of one part travel together: if one of the three is set, all three are sent.
    visit(kRelic, info.relicName, info.relicBonus, info.relicSeed);
    visit(kEnchantment, info.enchantmentName, info.enchantmentLevel, info.enchantmentSeed);
    visit(kVar1, info.var1);
    visit(kMotion, info.motion);
    visit(kOwner, info.ownerId);
    visit(kVisiblePlayer, info.visiblePlayerId);
    visit(kStackSize, info.stackSize);
}

// An empty or zero value can be left out of a packet because the reader sets missing parts to that
// same value.
bool IsPresent(const std::string& name) { return !name.empty(); }
bool IsPresent(unsigned number) { return number != 0; }
bool IsPresent(const Vec3& vector) { return vector.LengthSquared() > 0; }

void Add(NetPacketOutBuffer& out, const std::string& name) { out.AddFileName(name); }
void Add(NetPacketOutBuffer& out, const unsigned& number) { out.AddBytes4(&number); }
void Add(NetPacketOutBuffer& out, const Vec3& vector) { out.AddBytes12(&vector); }

void Take(NetPacketInBuffer& in, std::string& name) { in.Remove(name); }
void Take(NetPacketInBuffer& in, unsigned& number) { number = in.Take<unsigned>(); }
void Take(NetPacketInBuffer& in, Vec3& vector) { FieldReader{in}(nullptr, vector); }

}  // namespace

bool ItemReplicaInfo::operator==(const ItemReplicaInfo& other) const { return GetMake(*this) == GetMake(other); }

void ItemReplicaInfo::WriteProperties(CheckedWriter& writer) const { VisitSaved(*this, kSaveVersion, SaveTo(writer)); }

void ItemReplicaInfo::ReadProperties(CheckedReader& reader, unsigned version) {
    VisitSaved(*this, version, LoadFrom(reader));
}

// Fields are identified by name here. Transmute, enchantment, owner, motion and stack size have no
// entry, so loading leaves them as they were.
void ItemReplicaInfo::StreamProperties(IOStream* stream, unsigned version) {
    stream->Begin();
    stream->Stream("baseName", baseName);
    stream->Stream("prefixName", prefixName);
    stream->Stream("suffixName", suffixName);
    if (version > 7) stream->Stream("modifierName", modifierName);
    stream->Stream("relicName", relicName);
    stream->Stream("relicBonus", relicBonus);
    stream->Stream("seed", seed);
    stream->Stream("relicSeed", relicSeed);
    stream->Stream("var1", var1);
    stream->End();
}

void ItemReplicaInfo::SaveState(BinaryWriter& writer) const {
    writer.WriteUInt32(itemId);
    VisitSaved(*this, kSaveVersion, SaveTo(writer));
    writer.WriteVec3(motion);
    writer.WriteUInt32(ownerId);
}

// Must mirror SaveState step by step. No version is stored with the data, so it has to come from
// the current layout. The visible player isn't part of it.
void ItemReplicaInfo::RestoreState(BinaryReader& reader) {
    itemId = reader.ReadUInt32();
    VisitSaved(*this, kSaveVersion, LoadFrom(reader));
    motion = reader.ReadVec3();
    ownerId = reader.ReadUInt32();
}

// The mask is built in a first pass because it precedes the fields. An item with just a base name,
// a seed and a stack size of 1 gives 0x0001 + 0x0010 + 0x1000 = 0x1011, or 0x1010 without the base
// name.
void ItemReplicaInfo::WriteReplicationData(NetPacketOutBuffer& out, bool withBaseName) const {
    uint16_t parts = 0;
    VisitParts(*this, [&](Part part, const auto&... fields) {
        if ((IsPresent(fields) || ...)) parts |= part;
    });
    if (!withBaseName) parts &= ~kBaseName;

    out.AddBytes4(&itemId);
    out.AddBytes2(&parts);
    VisitParts(*this, [&](Part part, const auto&... fields) {
        if (parts & part) (Add(out, fields), ...);
    });
}

void ItemReplicaInfo::ReadReplicationData(NetPacketInBuffer& in, bool withBaseName) {
    itemId = in.Take<unsigned>();
    const uint16_t parts = in.Take<uint16_t>();
    VisitParts(*this, [&](Part part, auto&... fields) {
        // Leaves the base name that the receiver already has. Its bit is clear in such a packet,
        // so the reset below would otherwise empty it.
        if (part == kBaseName && !withBaseName) return;
        // Missing parts are reset so that a reused info keeps nothing stale. The stack size then
        // becomes 0, not its default of 1, which is right because the sender omits it only when it
        // is 0.
        if (parts & part)
            (Take(in, fields), ...);
        else
            ((fields = {}), ...);
    });
}

}  // namespace GAME
