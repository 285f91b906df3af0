#pragma once

#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"
#include "engine/world/Entity.h"
#include "game/character/Character.h"
#include "game/combat/duration/DurationDamageReplication.h"
#include "game/factions/FactionPack.h"
#include "game/skills/SkillTypes.h"

namespace GAME {

// What a client needs to know about a monster that comes into its view.
struct CharacterReplicaInfo {
    void Write(NetPacketOutBuffer&);
    void Read(NetPacketInBuffer&);

    LifeState lifeState{};
    Visibility visibility{};
    bool alive = false, isMoving = false, engaged = false;
    ActionState actionState{};
    float life = 0, mana = 0;
    unsigned leaderId = 0, convertLevel = 0;
    FactionPack factionPack;
    unsigned level = 0;
    unsigned numUpdates = 0;
    bool spawnAnimation = false;
    std::vector<DurationDamageReplication> damages;
    std::vector<FixedDurationDamageReplication> fixedDamages;
    std::vector<SkillReplica> skills;
    std::vector<SkillBuffReplica> buffs;
    LootStruct loot;  // only for a living monster
    std::string proxyParentName;
    unsigned proxyParentId = 0, proxyNumSiblings = 0;

    // For a monster that is moving, possibly to attack.
    WorldVec3 destination;
    unsigned targetId = 0, skillId = 0;
    float animationSpeed = 1;
    AnimationSet_Type animation{};

private:
    template <class Visitor>
    void Fields(Visitor&);
};

}  // namespace GAME
