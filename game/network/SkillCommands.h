#pragma once

#include <string>

#include "game/network/CharacterCommand.h"
#include "game/skills/SkillTypes.h"

// What a character's skills do on every machine. Skills are named by their reference numbers.

namespace GAME {

// Whom a skill has reached. The first hit of a use pays for it.
class SkillTargetResultConfigCmd final : public CharacterCommand<&Character::SkillTargetResult> {
public:
    using CharacterCommand::CharacterCommand;
};

// The id is reserved: the projectile has it on every machine.
class CreateProjectileConfigCmd final : public CharacterCommand<&Character::CreateProjectile> {
public:
    using CharacterCommand::CharacterCommand;
};

class SpawnObjectConfigCmd final : public CharacterCommand<&Character::SkillSpawnObject> {
public:
    using CharacterCommand::CharacterCommand;
};

class SkillStateUpdateConfigCmd final : public CharacterCommand<&Character::SkillStateUpdateCommand> {
public:
    using CharacterCommand::CharacterCommand;
};

class SkillActiveStateUpdateConfigCmd final : public CharacterCommand<&Character::SkillActiveStateUpdateCommand> {
public:
    using CharacterCommand::CharacterCommand;
};

// Puts a buff on the character in place of the one of that name; with level 0 it only takes it off.
class CreateRemoveSkillBuffConfigCmd final : public CharacterCommand<&Character::CreateRemoveSkillBuff> {
public:
    CreateRemoveSkillBuffConfigCmd(unsigned characterId, const SkillBuffTransfer& buff, bool networked)
        : CharacterCommand(characterId, buff) {
        SetNetworked(networked);
    }
};

// Has a skill act at once, without an action. The callback point is where on its character it begins.
class ActivateSkillConfigCmd final : public CharacterCommand<&Character::ActivateSkill> {
public:
    ActivateSkillConfigCmd(unsigned characterId, unsigned skillReference, unsigned targetId, const WorldVec3& target,
                           const std::string& callbackPoint)
        : CharacterCommand(characterId, skillReference, Name::Create(callbackPoint), targetId, target) {}
};

// Which skill a pet casts by itself: one of its owner, who is the actor. Reference 0: none.
class AttachPetAutocastConfigCmd final : public CharacterCommand<&Character::AttachPetAutocast> {
public:
    using CharacterCommand::CharacterCommand;
};

}  // namespace GAME
