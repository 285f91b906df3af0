/*
 * Defines the commands that change base attributes, end crowd control, set appearance and
 * settings, and report finished quest orders. `SendCommand` creates one and enqueues it on its
 * character. The command keeps copies of its arguments, which `Pack` puts into a packet, and
 * `Execute` looks the character up by id before it calls the operation. A command is an
 * `ActorCommand` alias or, for example where the operation is chosen at run time, a class with its
 * own `Execute`.
 */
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
    // The command is created only once the character is found, so a missing one leaves nothing to
    // free.
    auto* character = ObjectManager::GetObject<Character>(characterId);
    // Passes the id first and hands the new object over to `Enqueue`; nothing here keeps or
    // deletes it. The quest commands take their tag first, so they can't be sent through this
    // function.
    if (character) character->Enqueue(new Command(characterId, arguments...));
}

// --- Base attributes, by the steps of the character's level record ---------------------------------------------------

using IncrementBaseStrengthConfigCmd = ActorCommand<IncBaseStrengthConfigCmdPacket, &Character::IncrementBaseStrength>;
using DecrementBaseStrengthConfigCmd = ActorCommand<DecBaseStrengthConfigCmdPacket, &Character::DecrementBaseStrength>;
using IncrementBaseDexterityConfigCmd =
    ActorCommand<IncBaseDexterityConfigCmdPacket, &Character::IncrementBaseDexterity>;
using DecrementBaseDexterityConfigCmd =
    ActorCommand<DecBaseDexterityConfigCmdPacket, &Character::DecrementBaseDexterity>;
using IncrementBaseIntelligenceConfigCmd =
    ActorCommand<IncBaseIntelligenceConfigCmdPacket, &Character::IncrementBaseIntelligence>;
using DecrementBaseIntelligenceConfigCmd =
    ActorCommand<DecBaseIntelligenceConfigCmdPacket, &Character::DecrementBaseIntelligence>;
using DecrementBaseLifeConfigCmd = ActorCommand<DecBaseLifeConfigCmdPacket, &Character::DecrementBaseLife>;
using DecrementBaseManaConfigCmd = ActorCommand<DecBaseManaConfigCmdPacket, &Character::DecrementBaseMana>;

// Changes a base attribute by an amount, or by one step when the amount is 0.
template <class Packet, void (Character::*ByStep)(), void (Character::*ByAmount)(int)>
class IncrementCommand : public PackedCommand<Packet, int> {
public:
    // The same name can be passed for `ByStep` and `ByAmount`, because the type of each template
    // parameter picks its overload: `IncrementBaseLife()` or `IncrementBaseLife(int)`. The 0
    // travels in the packet as it is, so the receiver makes the same choice.
    explicit IncrementCommand(unsigned characterId, int amount = 0) : PackedCommand<Packet, int>(characterId, amount) {}

    void Execute() override {
        // `this->` is needed because the base class depends on a template parameter; without it
        // the name would not be found there.
        auto* character = ObjectManager::GetObject<Character>(this->GetActorId());
        if (!character) return;
        // An amount of 25 calls `ByAmount(25)` and -25 calls `ByAmount(-25)`, while 0 calls
        // `ByStep()`.
        if (const auto [amount] = this->m_arguments; amount != 0) {
            (character->*ByAmount)(amount);
        } else {
            (character->*ByStep)();
        }
    }
};

using IncrementBaseLifeConfigCmd =
    IncrementCommand<IncBaseLifeConfigCmdPacket, &Character::IncrementBaseLife, &Character::IncrementBaseLife>;
using IncrementBaseManaConfigCmd =
    IncrementCommand<IncBaseManaConfigCmdPacket, &Character::IncrementBaseMana, &Character::IncrementBaseMana>;

// --- The end of crowd control ----------------------------------------------------------------------------------------

using ReleaseTrapConfigCmd = ActorCommand<ReleaseTrapConfigCmdPacket, &Character::ReleaseTrap>;
using ReleaseKnockdownConfigCmd = ActorCommand<ReleaseKnockdownConfigCmdPacket, &Character::ReleaseKnockdown>;
using ReleaseImmobilizeConfigCmd = ActorCommand<ReleaseImmobilizeConfigCmdPacket, &Character::ReleaseImmobilize>;
using ReleaseStunConfigCmd = ActorCommand<ReleaseStunConfigCmdPacket, &Character::ReleaseStun>;
using ReleaseSleepConfigCmd = ActorCommand<ReleaseSleepConfigCmdPacket, &Character::ReleaseSleep>;

// --- Appearance and settings -----------------------------------------------------------------------------------------

class ShowCharacterConfigCmd final : public PackedCommand<ShowCharacterConfigCmdPacket, bool> {
public:
    ShowCharacterConfigCmd(unsigned characterId, bool visible) : PackedCommand(characterId, visible) {}
    void Execute() override;
};

using SetCausesAngerConfigCmd = ActorCommand<SetCausesAngerConfigCmdPacket, &Character::SetCausesAnger>;
using SetInvincibleConfigCmd = ActorCommand<SetInvincibleConfigCmdPacket, &Character::SetInvincible>;
using SetFactionConfigCmd = ActorCommand<SetFactionConfigCmdPacket, &Character::SetFaction>;

// Starts or stops the visual effect of a damage type on the character.
class StartStopDamageEffectConfigCmd final
    : public PackedCommand<StartStopDamageEffectConfigCmdPacket, bool, CombatAttributeType> {
public:
    // The order of `start` and `type` must match the base class's type list, the packet's
    // `Arguments()` and the unpacking in `Execute`, since values are matched by position alone.
    StartStopDamageEffectConfigCmd(unsigned characterId, bool start, CombatAttributeType type)
        : PackedCommand(characterId, start, type) {}
    void Execute() override;
};

// --- Completion of a quest's order, identified by the tag that the quest gave it -------------------------------------

class QuestMoveCompletedConfigCmd final
    : public ActorCommand<QuestMoveCompletedConfigCmdPacket, &Character::SendQuestMoveCompletedEvent> {
public:
    // The tag comes first here, while the base class expects the actor's id first. The general
    // `Unpack` for received packets passes the id first too, so this command has a specialization
    // of its own.
    QuestMoveCompletedConfigCmd(const std::string& idTag, unsigned characterId) : ActorCommand(characterId, idTag) {}
};
// Also takes the tag first and relies on its own `Unpack`; a change of the order here must be made
// there as well.
class QuestAnimationCompletedConfigCmd final
    : public ActorCommand<QuestAnimationCompletedConfigCmdPacket, &Character::SendQuestAnimationCompletedEvent> {
public:
    QuestAnimationCompletedConfigCmd(const std::string& idTag, unsigned characterId)
        : ActorCommand(characterId, idTag) {}
};

// Plays one of the sounds of the character that everybody hears.
using PlaySoundConfigCmd = ActorCommand<PlaySoundConfigCmdPacket, &Character::OnPlayNetSound>;

}  // namespace GAME
