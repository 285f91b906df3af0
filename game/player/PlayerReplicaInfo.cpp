/*
 * Turns a player's replica into a packet and back by means of a single list of fields. Write and
 * Read differ only in the visitor they create; Visit then names the fields in packet order, and
 * the visitor copies each one out of the struct or into it. Sender and receiver therefore share
 * one layout, and adding, removing or moving a field changes the format for both. Values that
 * steer the reading, such as the moving flag and the numbered base names, come ahead of the data
 * that depends on them.
 */
#include "game/player/PlayerReplicaInfo.h"

#include <algorithm>
#include <array>
#include <cstdint>

#include "engine/core/Numbers.h"
#include "game/character/Character.h"
#include "game/network/ReplicaFields.h"

namespace GAME {

namespace {

// The fewest bytes that an item of each list takes, with empty texts and lists. They bound the counts that are read.
constexpr unsigned kSmallestDamage = 12;
constexpr unsigned kSmallestFixedDamage = 8;
constexpr unsigned kSmallestSkill = 25;
// Four skills of 25 bytes, the buff itself and its modifiers, plus 13 bytes for the remaining
// fields, make 113. A field added to VisitSkill or VisitBuff changes these sums.
constexpr unsigned kSmallestBuff = 4 * kSmallestSkill + 13;
constexpr unsigned kSmallestTransfer = 38;
constexpr unsigned kSmallestBaseName = 5;
constexpr unsigned kSmallestCarriedItem = 10;

// Life, mana and attributes are whole numbers that are sent as floats.
void VisitAsFloat(auto& v, unsigned& number) {
    // A float holds whole numbers exactly up to 16777216; 16777217 would arrive as 16777216. The
    // rounded number is also stored back when writing.
    float value = static_cast<float>(number);
    v(nullptr, value);
    number = ToUnsigned(value);
}

void VisitSkill(auto& v, SkillReplica& skill) {
    // The fillers take up space in the packet between the real fields. They are sent as zeros, and
    // what is received in them is dropped.
    std::array<uint8_t, 3> stateFiller{};
    std::array<uint8_t, 2> activeFiller{};
    v(nullptr, skill.recordName);
    v(nullptr, skill.state.level);
    v(nullptr, skill.state.enabled);
    v(nullptr, stateFiller);
    v(nullptr, skill.state.devotionLevel);
    v(nullptr, skill.state.devotionExperience);
    v(nullptr, skill.activeState.subLevel);
    v(nullptr, skill.activeState.active);
    v(nullptr, skill.activeState.transition);
    v(nullptr, activeFiller);
}

void VisitBuff(auto& v, SkillBuffReplica& buff) {
    VisitSkill(v, buff.buff);
    // No count precedes the modifiers, so both sides must have the same number of them.
    for (SkillReplica& modifier : buff.modifiers) VisitSkill(v, modifier);
    v(nullptr, buff.casterId);
    v(nullptr, buff.timeToLive);
    v(nullptr, buff.parentSkillName);
    v(nullptr, buff.seed);
}

void VisitTransfer(auto& v, SkillBuffTransfer& transfer) {
    v(nullptr, transfer.buffName);
    v(nullptr, transfer.level);
    v(nullptr, transfer.devotionLevel);
    for (SkillNameAndLevel& modifier : transfer.modifiers) {
        v(nullptr, modifier.name);
        v(nullptr, modifier.level);
    }
    v(nullptr, transfer.timeToLive);
    v(nullptr, transfer.casterId);
    v(nullptr, transfer.aura);
    v(nullptr, transfer.parentSkillName);
    v(nullptr, transfer.seed);
}

// Base names come first, each once; the items refer to them by number.
struct NumberedName {
    std::string name;
    unsigned number = 0;
};

// Numbers follow the first appearance: items with the base names A, B, A give A the number 0 and B
// the number 1, and the third item refers to 0 again.
std::vector<NumberedName> NumberBaseNames(const std::vector<InventoryReplica>& inventory) {
    std::vector<NumberedName> names;
    for (const InventoryReplica& carried : inventory) {
        if (std::ranges::find(names, carried.item.baseName, &NumberedName::name) == names.end())
            names.push_back({carried.item.baseName, static_cast<unsigned>(names.size())});
    }
    return names;
}

void VisitInventory(auto& v, std::vector<InventoryReplica>& inventory) {
    // When reading into a fresh replica the inventory is empty, so this table starts empty and is
    // filled from the packet.
    std::vector<NumberedName> names = NumberBaseNames(inventory);
    VisitList(v, names, kSmallestBaseName, [&v](NumberedName& name) {
        v(nullptr, name.name);
        v(nullptr, name.number);
    });
    VisitList(v, inventory, kSmallestCarriedItem, [&](InventoryReplica& carried) {
        const auto known = std::ranges::find(names, carried.item.baseName, &NumberedName::name);
        // Matters for writing. When reading, the number from the packet replaces it two lines
        // below.
        unsigned number = known == names.end() ? 0 : known->number;
        v(nullptr, carried.location);
        v(nullptr, number);
        v.Replica(carried.item, false);
        // When writing, this finds the item's own name again. When reading, it turns the number
        // back into a name; a number that isn't in the table gives an empty name.
        const auto name = std::ranges::find(names, number, &NumberedName::number);
        carried.item.baseName = name == names.end() ? std::string() : name->name;
    });
}

}  // namespace

bool PlayerReplicaInfo::IsMoving() const {
    return actionState == static_cast<int>(ActionState::Move) || actionState == static_cast<int>(ActionState::Walk);
}

void PlayerReplicaInfo::Visit(auto& v) {
    const auto visitSkill = [&v](SkillReplica& skill) { VisitSkill(v, skill); };
    const auto visitDamage = [&v]<class Damage>(Damage& damage) { v.Member(damage, &Damage::Write, &Damage::Read); };

    v(nullptr, name);
    v(nullptr, coords);
    VisitAsFloat(v, bio.life);
    VisitAsFloat(v, bio.mana);
    v(nullptr, bio.changed);
    for (unsigned* attribute :
         {&bio.baseLife, &bio.baseMana, &bio.strength, &bio.dexterity, &bio.intelligence, &bio.constitution})
        VisitAsFloat(v, *attribute);
    v.Member(factions, &FactionPack::WriteReplicationData, &FactionPack::ReadReplicationData);
    v(nullptr, level);
    v(nullptr, isHardcore);
    v(nullptr, experience);
    v(nullptr, money);
    v(nullptr, texture);
    VisitList(v, durationDamages, kSmallestDamage, visitDamage);
    VisitList(v, fixedDamages, kSmallestFixedDamage, visitDamage);
    VisitList(v, skills, kSmallestSkill, visitSkill);
    VisitList(v, buffs, kSmallestBuff, [&v](SkillBuffReplica& buff) { VisitBuff(v, buff); });
    VisitList(v, skillServices, kSmallestTransfer, [&v](SkillBuffTransfer& transfer) { VisitTransfer(v, transfer); });
    VisitInventory(v, inventory);
    VisitList(v, itemSkills, kSmallestSkill, visitSkill);

    // When reading, this first value is overwritten by the packet's flag. That flag, not the
    // action state, decides whether the last three fields follow.
    bool isMoving = IsMoving();
    v(nullptr, actionState);
    v(nullptr, isMoving);
    if (!isMoving) return;
    v(nullptr, moveTarget);
    v(nullptr, attackTargetId);
    v(nullptr, attackSkillId);
}

void PlayerReplicaInfo::Write(NetPacketOutBuffer& buffer) {
    ReplicaWriter writer(buffer);
    Visit(writer);
}

void PlayerReplicaInfo::Read(NetPacketInBuffer& buffer) {
    // Problems show up in the buffer, not in a return value. The caller has to ask HasFailed
    // before using the replica.
    ReplicaReader reader(buffer);
    Visit(reader);
}

}  // namespace GAME
