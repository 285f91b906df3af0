/*
 * Turns the result of a skill's attack into bytes, back into members, and into readable text. The
 * flag byte goes first, then the fixed fields, then the hit iteration and the targets if the flags
 * announce them. Reading follows the same order, so a change to the layout has to be made in both
 * directions.
 */
#include "game/network/packets/SkillCommandPackets.h"

namespace GAME {
namespace {

// Bits of the leading byte. The hit iteration and target bits announce a part that follows; the
// other three are the values themselves.
enum TargetResultFlag : uint8_t {
    kUsesWeapon = 0x01,
    kHasHitIteration = 0x02,
    kHasOneTarget = 0x04,
    kHasTargetList = 0x08,
    kFumbled = 0x10,
    kChainAttack = 0x20,
};

}  // namespace

// A melee attack on one target with hit iteration 0 gives 0x01 | 0x04 = 0x05.
uint8_t SkillTargetResultConfigCmdPacket::GetFlags() const {
    uint8_t flags = 0;
    if (m_attack.melee) flags |= kUsesWeapon;
    if (m_hitIteration != 0) flags |= kHasHitIteration;
    if (m_targets.Size() == 1) flags |= kHasOneTarget;
    if (m_targets.Size() > 1) flags |= kHasTargetList;
    if (m_attack.fumbled) flags |= kFumbled;
    if (m_attack.followUp) flags |= kChainAttack;
    return flags;
}

// Shared by writer, reader and describer, which keeps their field order the same. The melee value
// is only noted, because it travels in the flags.
void SkillTargetResultConfigCmdPacket::FixedFields(auto& v) {
    v("Parent ID: ", m_parent);
    v("Skill Number: ", m_skillReference);
    v("Seed: ", m_attack.seed);
    v("RH Weapon ID: ", m_attack.weapon1);
    v("LH Weapon ID: ", m_attack.weapon2);
    v.Note("Use weapon flag: ", m_attack.melee);
    v("Origin Coords: ", m_attack.origin);
}

unsigned SkillTargetResultConfigCmdPacket::PrepareOutBuffer() {
    NetPacketOutBuffer buffer(this);
    FieldWriter write(buffer);
    const uint8_t flags = GetFlags();
    write(nullptr, flags);
    FixedFields(write);
    // Values must fit in -128 to 127.
    if (flags & kHasHitIteration) write(nullptr, static_cast<int8_t>(m_hitIteration));
    if (flags & kHasTargetList) write(nullptr, m_targets);
    if (flags & kHasOneTarget) write(nullptr, m_targets[0]);
    return buffer.Done(false);
}

void SkillTargetResultConfigCmdPacket::CopyInbound(unsigned char* data, int size) {
    NetPacketInBuffer buffer(GetHeader(), data, size);
    FieldReader read(buffer);
    const auto flags = buffer.Take<uint8_t>();
    FixedFields(read);
    // The sender leaves out a zero, so a missing part means 0.
    m_hitIteration = flags & kHasHitIteration ? buffer.Take<int8_t>() : 0;
    if (flags & kHasTargetList) {
        read(nullptr, m_targets);
    } else if (flags & kHasOneTarget) {
        read(nullptr, m_targets.AddId());
    }
    m_attack.melee = flags & kUsesWeapon;
    m_attack.fumbled = flags & kFumbled;
    m_attack.followUp = flags & kChainAttack;
}

std::string SkillTargetResultConfigCmdPacket::GetPacketDescription(bool oneLine) {
    NetPacketDescriber describer(this, oneLine);
    FieldDescriber describe(describer);
    FixedFields(describe);
    describe("Hit Iteration: ", m_hitIteration);
    describe("FumbleOrMissed: ", m_attack.fumbled);
    describe("Chain Attack: ", m_attack.followUp);
    describe.Heading("Target IDs:");
    describe.NoteEach("Target ", m_targets.GetIdList());
    return describer.GetDescription();
}

}  // namespace GAME
