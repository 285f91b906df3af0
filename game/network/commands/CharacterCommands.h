#pragma once

#include <string>

#include "game/character/Character.h"
#include "game/network/commands/ActorCommand.h"
#include "game/network/packets/CharacterCommandPackets.h"

// Commands that change a character, applied once on every machine.

namespace GAME {

// Does nothing if the character no longer exists.
template <class Command, class... Arguments>
void SendCommand(unsigned characterId, const Arguments&... arguments) {
    auto* character = ObjectManager::GetObject<Character>(characterId);
    if (character) character->Enqueue(new Command(characterId, arguments...));
}

// --- Base attributes, by the steps of the character's level record ---------------------------------------------------

class IncrementBaseStrengthConfigCmd final
    : public ActorCommand<IncBaseStrengthConfigCmdPacket, &Character::IncrementBaseStrength> {
public:
    using ActorCommand::ActorCommand;
};
class DecrementBaseStrengthConfigCmd final
    : public ActorCommand<DecBaseStrengthConfigCmdPacket, &Character::DecrementBaseStrength> {
public:
    using ActorCommand::ActorCommand;
};
class IncrementBaseDexterityConfigCmd final
    : public ActorCommand<IncBaseDexterityConfigCmdPacket, &Character::IncrementBaseDexterity> {
public:
    using ActorCommand::ActorCommand;
};
class DecrementBaseDexterityConfigCmd final
    : public ActorCommand<DecBaseDexterityConfigCmdPacket, &Character::DecrementBaseDexterity> {
public:
    using ActorCommand::ActorCommand;
};
class IncrementBaseIntelligenceConfigCmd final
    : public ActorCommand<IncBaseIntelligenceConfigCmdPacket, &Character::IncrementBaseIntelligence> {
public:
    using ActorCommand::ActorCommand;
};
class DecrementBaseIntelligenceConfigCmd final
    : public ActorCommand<DecBaseIntelligenceConfigCmdPacket, &Character::DecrementBaseIntelligence> {
public:
    using ActorCommand::ActorCommand;
};
class DecrementBaseLifeConfigCmd final
    : public ActorCommand<DecBaseLifeConfigCmdPacket, &Character::DecrementBaseLife> {
public:
    using ActorCommand::ActorCommand;
};
class DecrementBaseManaConfigCmd final
    : public ActorCommand<DecBaseManaConfigCmdPacket, &Character::DecrementBaseMana> {
public:
    using ActorCommand::ActorCommand;
};

// Changes a base attribute by an amount, or by one step when the amount is 0.
template <class Packet, void (Character::*ByStep)(), void (Character::*ByAmount)(int)>
class IncrementCommand : public PackedCommand<Packet, int> {
public:
    explicit IncrementCommand(unsigned characterId, int amount = 0) : PackedCommand<Packet, int>(characterId, amount) {}

    void Execute() override {
        auto* character = ObjectManager::GetObject<Character>(this->GetActorId());
        if (!character) return;
        if (const auto [amount] = this->m_arguments; amount != 0) {
            (character->*ByAmount)(amount);
        } else {
            (character->*ByStep)();
        }
    }
};

class IncrementBaseLifeConfigCmd final
    : public IncrementCommand<IncBaseLifeConfigCmdPacket, &Character::IncrementBaseLife,
                              &Character::IncrementBaseLife> {
public:
    using IncrementCommand::IncrementCommand;
};
class IncrementBaseManaConfigCmd final
    : public IncrementCommand<IncBaseManaConfigCmdPacket, &Character::IncrementBaseMana,
                              &Character::IncrementBaseMana> {
public:
    using IncrementCommand::IncrementCommand;
};

// --- The end of crowd control ----------------------------------------------------------------------------------------

class ReleaseTrapConfigCmd final : public ActorCommand<ReleaseTrapConfigCmdPacket, &Character::ReleaseTrap> {
public:
    using ActorCommand::ActorCommand;
};
class ReleaseKnockdownConfigCmd final
    : public ActorCommand<ReleaseKnockdownConfigCmdPacket, &Character::ReleaseKnockdown> {
public:
    using ActorCommand::ActorCommand;
};
class ReleaseImmobilizeConfigCmd final
    : public ActorCommand<ReleaseImmobilizeConfigCmdPacket, &Character::ReleaseImmobilize> {
public:
    using ActorCommand::ActorCommand;
};
class ReleaseStunConfigCmd final : public ActorCommand<ReleaseStunConfigCmdPacket, &Character::ReleaseStun> {
public:
    using ActorCommand::ActorCommand;
};
class ReleaseSleepConfigCmd final : public ActorCommand<ReleaseSleepConfigCmdPacket, &Character::ReleaseSleep> {
public:
    using ActorCommand::ActorCommand;
};

// --- Appearance and settings -----------------------------------------------------------------------------------------

class ShowCharacterConfigCmd final : public PackedCommand<ShowCharacterConfigCmdPacket, bool> {
public:
    ShowCharacterConfigCmd(unsigned characterId, bool visible) : PackedCommand(characterId, visible) {}
    void Execute() override;
};

class SetCausesAngerConfigCmd final : public ActorCommand<SetCausesAngerConfigCmdPacket, &Character::SetCausesAnger> {
public:
    using ActorCommand::ActorCommand;
};
class SetInvincibleConfigCmd final : public ActorCommand<SetInvincibleConfigCmdPacket, &Character::SetInvincible> {
public:
    using ActorCommand::ActorCommand;
};
class SetFactionConfigCmd final : public ActorCommand<SetFactionConfigCmdPacket, &Character::SetFaction> {
public:
    using ActorCommand::ActorCommand;
};

// Starts or stops the visual effect of a damage type on the character.
class StartStopDamageEffectConfigCmd final
    : public PackedCommand<StartStopDamageEffectConfigCmdPacket, bool, CombatAttributeType> {
public:
    StartStopDamageEffectConfigCmd(unsigned characterId, bool start, CombatAttributeType type)
        : PackedCommand(characterId, start, type) {}
    void Execute() override;
};

// --- Completion of a quest's order, identified by the tag that the quest gave it -------------------------------------

class QuestMoveCompletedConfigCmd final
    : public ActorCommand<QuestMoveCompletedConfigCmdPacket, &Character::SendQuestMoveCompletedEvent> {
public:
    QuestMoveCompletedConfigCmd(const std::string& idTag, unsigned characterId) : ActorCommand(characterId, idTag) {}
};
class QuestAnimationCompletedConfigCmd final
    : public ActorCommand<QuestAnimationCompletedConfigCmdPacket, &Character::SendQuestAnimationCompletedEvent> {
public:
    QuestAnimationCompletedConfigCmd(const std::string& idTag, unsigned characterId)
        : ActorCommand(characterId, idTag) {}
};

// Plays one of the sounds of the character that everybody hears.
class PlaySoundConfigCmd final : public ActorCommand<PlaySoundConfigCmdPacket, &Character::OnPlayNetSound> {
public:
    using ActorCommand::ActorCommand;
};

}  // namespace GAME
