#include "game/monsters/CharacterReplicaInfo.h"

#include <algorithm>
#include <span>

#include "engine/network/NetPacketBuffers.h"

namespace GAME {

namespace {

constexpr auto kLootIds = std::span(kLootItemIds).subspan<1>();  // those after the head's

bool HasConsecutiveIds(const LootStruct& loot) {
    unsigned next = loot.head;
    return std::ranges::all_of(kLootIds, [&](unsigned LootStruct::*id) { return loot.*id == ++next; });
}

// Both walk the same fields. Numbers go as they lie in memory.
class ReplicaWriter {
public:
    explicit ReplicaWriter(NetPacketOutBuffer& buffer) : m_buffer(buffer) {}

    template <class T>
    void Plain(const T& value) {
        m_buffer.AddBytes(&value, sizeof value);
    }
    void Byte(unsigned value) { m_buffer.AddByte(&value); }
    void Flag(const bool& value) { m_buffer.Add(&value); }
    void File(const std::string& name) { m_buffer.AddFileName(name); }
    void Place(const WorldVec3& place) { m_buffer.Add(&place); }
    void Factions(const FactionPack& pack) { pack.AddToPacket(m_buffer); }
    template <class T>
    void Record(const T& record) {
        record.Write(m_buffer);
    }
    // A list counts with one byte, so of a longer one only the beginning goes.
    template <class T, class Visit>
    void List(std::vector<T>& list, Visit visit) {
        const auto count = static_cast<uint8_t>(list.size());
        Byte(count);
        for (unsigned i = 0; i < count; ++i) visit(list[i]);
    }

private:
    NetPacketOutBuffer& m_buffer;
};

class ReplicaReader {
public:
    explicit ReplicaReader(NetPacketInBuffer& buffer) : m_buffer(buffer) {}

    template <class T>
    void Plain(T& value) {
        value = m_buffer.Take<T>();
    }
    void Byte(unsigned& value) { value = m_buffer.Take<uint8_t>(); }
    void Flag(bool& value) { m_buffer.Remove(&value); }
    void File(std::string& name) { m_buffer.Remove(name); }
    void Place(WorldVec3& place) { m_buffer.Remove(&place); }
    void Factions(FactionPack& pack) { pack.RemoveFromPacket(m_buffer); }
    template <class T>
    void Record(T& record) {
        record.Read(m_buffer);
    }
    template <class T, class Visit>
    void List(std::vector<T>& list, Visit visit) {
        list.resize(m_buffer.Take<uint8_t>());
        for (T& item : list) visit(item);
    }

private:
    NetPacketInBuffer& m_buffer;
};

template <class Visitor>
void VisitSkill(Visitor& v, SkillReplica& skill) {
    constexpr unsigned kEnabled = 1, kActive = 2, kTransition = 4;
    unsigned flags = (skill.state.enabled ? kEnabled : 0) | (skill.activeState.active ? kActive : 0) |
                     (skill.activeState.transition ? kTransition : 0);
    v.File(skill.recordName);
    v.Plain(skill.state.level);
    v.Plain(skill.state.devotionLevel);
    v.Plain(skill.activeState.subLevel);
    v.Plain(skill.operation);
    v.Byte(flags);
    skill.state.enabled = flags & kEnabled;
    skill.activeState.active = flags & kActive;
    skill.activeState.transition = flags & kTransition;
}

}  // namespace

template <class Visitor>
void CharacterReplicaInfo::Fields(Visitor& v) {
    constexpr unsigned kLifeState = 7, kAlive = 16, kMoving = 32, kEngaged = 64, kConsecutiveLoot = 128;
    unsigned flags = (static_cast<unsigned>(lifeState) & kLifeState) | (alive ? kAlive : 0) | (isMoving ? kMoving : 0) |
                     (engaged ? kEngaged : 0) | (HasConsecutiveIds(loot) ? kConsecutiveLoot : 0);
    v.Byte(flags);
    lifeState = static_cast<LifeState>(flags & kLifeState);
    alive = flags & kAlive;
    isMoving = flags & kMoving;
    engaged = flags & kEngaged;

    v.Plain(actionState);
    v.Plain(life);
    v.Plain(mana);
    v.Plain(leaderId);
    v.Plain(convertLevel);
    v.Byte(proxyNumSiblings);
    v.Plain(visibility);
    v.File(proxyParentName);
    v.Plain(proxyParentId);
    v.Plain(level);
    v.Plain(numUpdates);
    v.Flag(spawnAnimation);
    v.Factions(factionPack);
    v.List(damages, [&](DurationDamageReplication& damage) { v.Record(damage); });
    v.List(fixedDamages, [&](FixedDurationDamageReplication& damage) { v.Record(damage); });
    v.List(skills, [&](SkillReplica& skill) { VisitSkill(v, skill); });
    v.List(buffs, [&](SkillBuffReplica& buff) {
        VisitSkill(v, buff.buff);
        for (SkillReplica& modifier : buff.modifiers) VisitSkill(v, modifier);
        v.Plain(buff.timeToLive);
    });
    if (alive) {
        v.Plain(loot.seed);
        v.Plain(loot.level);
        v.Plain(loot.head);
        unsigned next = loot.head;
        for (unsigned LootStruct::*id : kLootIds) {
            if (flags & kConsecutiveLoot) {
                loot.*id = ++next;
            } else {
                v.Plain(loot.*id);
            }
        }
    }
    if (isMoving) {
        v.Place(destination);
        v.Plain(targetId);
        v.Plain(skillId);
        v.Plain(animationSpeed);
        v.Plain(animation);
    }
}

void CharacterReplicaInfo::Write(NetPacketOutBuffer& buffer) {
    ReplicaWriter writer(buffer);
    Fields(writer);
}
void CharacterReplicaInfo::Read(NetPacketInBuffer& buffer) {
    ReplicaReader reader(buffer);
    Fields(reader);
}

}  // namespace GAME
