#pragma once

#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"
#include "game/character/CharacterBio.h"
#include "game/character/InventoryReplica.h"
#include "game/combat/duration/DurationDamageReplication.h"
#include "game/factions/FactionPack.h"
#include "game/skills/SkillTypes.h"

namespace GAME {

// A player's data as it is sent to other machines. The interface's copies are also made from it.
struct PlayerReplicaInfo {
    void Write(NetPacketOutBuffer&);
    void Read(NetPacketInBuffer&);

    bool IsMoving() const;

    std::wstring name;
    WorldCoords coords;
    CharacterBioReplicaInfo bio;
    FactionPack factions;
    unsigned level = 0;
    bool isHardcore = false;
    unsigned experience = 0;
    unsigned money = 0;
    std::string texture;
    std::vector<DurationDamageReplication> durationDamages;
    std::vector<FixedDurationDamageReplication> fixedDamages;
    std::vector<SkillReplica> skills;
    std::vector<SkillBuffReplica> buffs;
    std::vector<SkillBuffTransfer> skillServices;
    std::vector<InventoryReplica> inventory;
    std::vector<SkillReplica> itemSkills;

    int actionState = 0;
    WorldVec3 moveTarget;         // of a moving player
    unsigned attackTargetId = 0;  // of a moving player
    unsigned attackSkillId = 0;   // of a moving player

private:
    void Visit(auto& v);
};

}  // namespace GAME
