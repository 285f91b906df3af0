#pragma once

#include <string>
#include <vector>

#include "game/character/Character.h"
#include "game/network/commands/ActorCommand.h"
#include "game/network/packets/SkillCommandPackets.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillTypes.h"
#include "game/skills/manager/SkillManager.h"

// What a character's skills do on every machine. Skills are named by their reference numbers.

namespace GAME {

// The targets that a skill has hit. The skill's cost is paid with the first hit of a use.
using SkillTargetResultConfigCmd = ActorCommand<SkillTargetResultConfigCmdPacket, &Character::SkillTargetResult>;

// Goes ahead of the hits of a weapon pool's shot: tells the strike which pool skill has fired it, because another may
// have drawn the strike since, and a machine may not have seen either.
class PoolOfHitConfigCmd : public PackedCommand<PoolOfHitConfigCmdPacket, unsigned, unsigned> {
public:
    PoolOfHitConfigCmd(unsigned characterId, unsigned strikeReference, unsigned poolReference)
        : PackedCommand(characterId, strikeReference, poolReference) {}
    void Execute() override;
};

// The id is reserved: the projectile has it on every machine.
using CreateProjectileConfigCmd = ActorCommand<CreateProjectileConfigCmdPacket, &Character::CreateProjectile>;

// Spawns one object at each position, with the reserved id at the same index.
class SpawnObjectConfigCmd : public PackedCommand<SpawnObjectConfigCmdPacket, unsigned, unsigned, unsigned, WorldCoords,
                                                  unsigned, std::vector<WorldCoords>, std::vector<unsigned>, unsigned> {
public:
    SpawnObjectConfigCmd(unsigned characterId, unsigned skillReference, unsigned rightWeaponId, unsigned leftWeaponId,
                         const WorldCoords& origin, unsigned targetId, const std::vector<WorldCoords>& places,
                         const std::vector<unsigned>& ids, unsigned seed)
        : PackedCommand(characterId, skillReference, rightWeaponId, leftWeaponId, origin, targetId, places, ids, seed) {
    }
    void Execute() override;
};

using SkillStateUpdateConfigCmd = ActorCommand<SkillStateUpdateConfigCmdPacket, &Character::SkillStateUpdateCommand>;

using SkillActiveStateUpdateConfigCmd =
    ActorCommand<SkillActiveStateUpdateConfigCmdPacket, &Character::SkillActiveStateUpdateCommand>;

// Puts a buff on the character, replacing one of the same name. Level 0 only removes the buff.
class CreateRemoveSkillBuffConfigCmd final
    : public PackedCommand<CreateRemoveSkillBuffConfigCmdPacket, unsigned, SkillBuffTransfer> {
public:
    using PackedCommand::PackedCommand;
    CreateRemoveSkillBuffConfigCmd(unsigned characterId, const SkillBuffTransfer& buff, bool networked);
    // The skill id is sent with the command, but is unused.
    CreateRemoveSkillBuffConfigCmd(unsigned characterId, unsigned skillId, const std::string& skillName, unsigned level,
                                   unsigned devotionLevel, const std::string& modifierName1, unsigned modifierLevel1,
                                   const std::string& modifierName2, unsigned modifierLevel2,
                                   const std::string& modifierName3, unsigned modifierLevel3, int timeToLive,
                                   unsigned casterId, bool aura, const std::string& parentSkillName, unsigned seed,
                                   bool networked);
    void Execute() override;
};

// Activates a skill at once, without an action. The callback point says where on the character it starts.
class ActivateSkillConfigCmd
    : public PackedCommand<ActivateSkillConfigCmdPacket, unsigned, unsigned, WorldVec3, std::string> {
public:
    ActivateSkillConfigCmd(unsigned characterId, unsigned skillReference, unsigned targetId, const WorldVec3& target,
                           const std::string& callbackPoint)
        : PackedCommand(characterId, skillReference, targetId, target, callbackPoint) {}
    void Execute() override;
};

// Sets which of its owner's skills a pet casts automatically. The actor is the owner. Reference 0: none.
using AttachPetAutocastConfigCmd = ActorCommand<AttachPetAutocastConfigCmdPacket, &Character::AttachPetAutocast>;

// One of these commands for a skill that the character has now. An item that is put on or taken off changes the numbers
// of other items' skills, so the number is looked up when the command runs: every machine has then seen the same
// changes. Once the skill's own item has been taken off, the command does nothing.
template <class Command>
class OfSkill final : public Command {
public:
    template <class... Arguments>
    OfSkill(unsigned characterId, const Skill& skill, const Arguments&... arguments)
        : Command(characterId, kNoSkillReference, arguments...),
          m_skillId(skill.GetObjectId()),
          m_timesTakenOff(skill.GetTimesTakenOff()) {}

    NetPacket* GetNetPacket() override { return FindNumber() ? Command::GetNetPacket() : nullptr; }
    void Execute() override {
        if (FindNumber()) Command::Execute();
    }

private:
    bool FindNumber() {
        const auto* character = ObjectManager::GetObject<Character>(this->GetActorId());
        const auto* skill = ObjectManager::GetObject<Skill>(m_skillId);
        if (!character || !skill || skill->GetTimesTakenOff() != m_timesTakenOff) return false;
        unsigned& reference = std::get<0>(this->m_arguments);
        reference = character->GetSkillManager().GetSkillReferenceNumber(m_skillId);
        return reference != kNoSkillReference;
    }

    unsigned m_skillId;
    unsigned m_timesTakenOff;
};

}  // namespace GAME
