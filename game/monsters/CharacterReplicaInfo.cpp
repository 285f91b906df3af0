/*
 * Turns a monster's replica into packet bytes and back. One template, Fields, lists the members in
 * wire order, and Write and Read run it with a writer or a reader, so both directions share a
 * single layout. The life state and some booleans go first, packed in one byte, because the loot
 * and the movement at the end are present only if its bits say so.
 */
#include "game/monsters/CharacterReplicaInfo.h"

#include <algorithm>
#include <span>

#include "game/network/ReplicaFields.h"

namespace GAME {

namespace {

constexpr auto kLootIds = std::span(kLootItemIds).subspan<1>();  // all but the head's

// With a head of 10 the other ids must be 11, 12, 13 and so on, in the order of kLootIds. The
// receiver can then rebuild them from the head alone.
bool HasConsecutiveIds(const LootStruct& loot) {
    unsigned next = loot.head;
    return std::ranges::all_of(kLootIds, [&](unsigned LootStruct::*id) { return loot.*id == ++next; });
}

template <class Visitor>
void VisitSkill(Visitor& v, SkillReplica& skill) {
    constexpr unsigned kEnabled = 1, kActive = 2, kTransition = 4;
    unsigned flags = (skill.state.enabled ? kEnabled : 0) | (skill.activeState.active ? kActive : 0) |
                     (skill.activeState.transition ? kTransition : 0);
    v(nullptr, skill.recordName);
    v(nullptr, skill.state.level);
    v(nullptr, skill.state.devotionLevel);
    v(nullptr, skill.activeState.subLevel);
    v(nullptr, skill.operation);
    // A reader replaces the flags computed above with those from the packet. The assignments below
    // therefore serve both directions, and a writer just gets its own values back.
    v.Byte(flags);
    skill.state.enabled = flags & kEnabled;
    skill.activeState.active = flags & kActive;
    skill.activeState.transition = flags & kTransition;
}

}  // namespace

template <class Visitor>
void CharacterReplicaInfo::Fields(Visitor& v) {
    // kLifeState is a mask for the low three bits, so the enum has to stay below 8. Life state 2
    // of a living, moving monster gives 2 + 16 + 32 = 50.
    constexpr unsigned kLifeState = 7, kAlive = 16, kMoving = 32, kEngaged = 64, kConsecutiveLoot = 128;
    unsigned flags = (static_cast<unsigned>(lifeState) & kLifeState) | (alive ? kAlive : 0) | (isMoving ? kMoving : 0) |
                     (engaged ? kEngaged : 0) | (HasConsecutiveIds(loot) ? kConsecutiveLoot : 0);
    v.Byte(flags);
    lifeState = static_cast<LifeState>(flags & kLifeState);
    alive = flags & kAlive;
    isMoving = flags & kMoving;
    engaged = flags & kEngaged;

    const auto visitDamage = [&v]<class Damage>(Damage& damage) { v.Member(damage, &Damage::Write, &Damage::Read); };
    v(nullptr, actionState);
    v(nullptr, life);
    v(nullptr, mana);
    v(nullptr, leaderId);
    v(nullptr, convertLevel);
    v.Byte(proxyNumSiblings);
    v(nullptr, visibility);
    v(nullptr, proxyParentName);
    v(nullptr, proxyParentId);
    v(nullptr, level);
    v(nullptr, numUpdates);
    v(nullptr, spawnAnimation);
    v.Member(factionPack, &FactionPack::AddToPacket, &FactionPack::RemoveFromPacket);
    v.ShortList(damages, visitDamage);
    v.ShortList(fixedDamages, visitDamage);
    v.ShortList(skills, [&](SkillReplica& skill) { VisitSkill(v, skill); });
    v.ShortList(buffs, [&](SkillBuffReplica& buff) {
        VisitSkill(v, buff.buff);
        for (SkillReplica& modifier : buff.modifiers) VisitSkill(v, modifier);
        v(nullptr, buff.timeToLive);
    });
    if (alive) {
        v(nullptr, loot.seed);
        v(nullptr, loot.level);
        v(nullptr, loot.head);
        // This must count exactly as HasConsecutiveIds does, or both sides would disagree about
        // the ids.
        unsigned next = loot.head;
        for (unsigned LootStruct::*id : kLootIds) {
            if (flags & kConsecutiveLoot) {
                loot.*id = ++next;
            } else {
                v(nullptr, loot.*id);
            }
        }
    }
    if (isMoving) {
        v(nullptr, destination);
        v(nullptr, targetId);
        v(nullptr, skillId);
        v(nullptr, animationSpeed);
        v(nullptr, animation);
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
