/*
 * Defines the commands that change one character, and SendCommand, which looks the character up by
 * id and queues a new command on it. Most of the classes only bind a member function of Character
 * to the CharacterCommand template and inherit its constructors. The ones built directly on
 * ActorConfigCommand keep their own arguments, mark themselves as networked in the constructor and
 * hand out no packet. A command holds the id of its character and not a pointer.
 */
#pragma once

#include <string>

#include "game/network/CharacterCommand.h"

// Changes of a character that every machine makes once.

namespace GAME {

// Nothing when the character is gone.
template <class Command, class... Arguments>
void SendCommand(unsigned characterId, const Arguments&... arguments) {
    // The command's constructor must take the character id first and the other arguments in the
    // order given here. SendCommand<IncrementBaseLifeConfigCmd>(7, 25) builds
    // IncrementBaseLifeConfigCmd(7, 25). The two quest commands that take their tag first don't
    // fit this order and have to be created directly.
    auto* character = ObjectManager::GetObject<Character>(characterId);
    // Without a character the command isn't even constructed, and the caller isn't told. The new
    // command is handed over as a raw pointer and not deleted here, so whoever takes it from the
    // queue has to free it.
    if (character) character->Enqueue(new Command(characterId, arguments...));
}

// --- Base attributes, by the steps of the character's level record ---------------------------------------------------

class IncrementBaseStrengthConfigCmd final : public CharacterCommand<&Character::IncrementBaseStrength> {
public:
    using CharacterCommand::CharacterCommand;
};
class DecrementBaseStrengthConfigCmd final : public CharacterCommand<&Character::DecrementBaseStrength> {
public:
    using CharacterCommand::CharacterCommand;
};
class IncrementBaseDexterityConfigCmd final : public CharacterCommand<&Character::IncrementBaseDexterity> {
public:
    using CharacterCommand::CharacterCommand;
};
class DecrementBaseDexterityConfigCmd final : public CharacterCommand<&Character::DecrementBaseDexterity> {
public:
    using CharacterCommand::CharacterCommand;
};
class IncrementBaseIntelligenceConfigCmd final : public CharacterCommand<&Character::IncrementBaseIntelligence> {
public:
    using CharacterCommand::CharacterCommand;
};
class DecrementBaseIntelligenceConfigCmd final : public CharacterCommand<&Character::DecrementBaseIntelligence> {
public:
    using CharacterCommand::CharacterCommand;
};
// Life and mana go down through a method bound on its own, while their increments further down go
// through IncrementCommand and can also carry an amount.
class DecrementBaseLifeConfigCmd final : public CharacterCommand<&Character::DecrementBaseLife> {
public:
    using CharacterCommand::CharacterCommand;
};
class DecrementBaseManaConfigCmd final : public CharacterCommand<&Character::DecrementBaseMana> {
public:
    using CharacterCommand::CharacterCommand;
};

// By an amount, or by one step when that is 0.
template <void (Character::*ByStep)(), void (Character::*ByAmount)(int)>
class IncrementCommand : public ActorConfigCommand {
public:
    // The amount may be left out. With (7, 25) Execute calls ByAmount(25); with (7) or (7, 0) it
    // calls ByStep. An amount of 0 therefore can't be used to ask for no change, and a negative
    // amount goes to ByAmount as it is.
    explicit IncrementCommand(unsigned characterId, int amount = 0)
        : ActorConfigCommand(characterId), m_amount(amount) {
        // Set while the command is being built, so it already holds when SendCommand passes the
        // command to Enqueue.
        SetNetworked(true);
    }

    // Looks the character up again by its id, because it may have gone since the command was made;
    // the command then has no effect.
    void Execute() override {
        auto* character = ObjectManager::GetObject<Character>(GetActorId());
        if (!character) return;
        if (m_amount != 0) {
            (character->*ByAmount)(m_amount);
        } else {
            (character->*ByStep)();
        }
    }
    // Supplies no packet, so whoever calls this must accept null.
    NetPacket* GetNetPacket() override { return nullptr; }

private:
    // 0 selects the step, any other value is the amount itself.
    int m_amount;
};

// The two arguments look the same but name two overloads: the parameter types of the template pick
// the one without arguments for ByStep and the one that takes an int for ByAmount. Both overloads
// must stay in Character for this to compile.
class IncrementBaseLifeConfigCmd final
    : public IncrementCommand<&Character::IncrementBaseLife, &Character::IncrementBaseLife> {
public:
    using IncrementCommand::IncrementCommand;
};
// Picks its two overloads of IncrementBaseMana in the same way.
class IncrementBaseManaConfigCmd final
    : public IncrementCommand<&Character::IncrementBaseMana, &Character::IncrementBaseMana> {
public:
    using IncrementCommand::IncrementCommand;
};

// --- Let go of what held it ------------------------------------------------------------------------------------------

class ReleaseTrapConfigCmd final : public CharacterCommand<&Character::ReleaseTrap> {
public:
    using CharacterCommand::CharacterCommand;
};
class ReleaseKnockdownConfigCmd final : public CharacterCommand<&Character::ReleaseKnockdown> {
public:
    using CharacterCommand::CharacterCommand;
};
class ReleaseImmobilizeConfigCmd final : public CharacterCommand<&Character::ReleaseImmobilize> {
public:
    using CharacterCommand::CharacterCommand;
};
class ReleaseStunConfigCmd final : public CharacterCommand<&Character::ReleaseStun> {
public:
    using CharacterCommand::CharacterCommand;
};
class ReleaseSleepConfigCmd final : public CharacterCommand<&Character::ReleaseSleep> {
public:
    using CharacterCommand::CharacterCommand;
};

// --- How it is -------------------------------------------------------------------------------------------------------

class ShowCharacterConfigCmd final : public ActorConfigCommand {
public:
    // The wanted visibility is stored, since nothing happens to the character before Execute.
    ShowCharacterConfigCmd(unsigned characterId, bool visible) : ActorConfigCommand(characterId), m_visible(visible) {
        SetNetworked(true);
    }
    void Execute() override;
    NetPacket* GetNetPacket() override { return nullptr; }

private:
    bool m_visible;
};

// The value to set follows the character id in the constructor call, as with the invincible and
// faction commands below, so SendCommand can create all three.
class SetCausesAngerConfigCmd final : public CharacterCommand<&Character::SetCausesAnger> {
public:
    using CharacterCommand::CharacterCommand;
};
class SetInvincibleConfigCmd final : public CharacterCommand<&Character::SetInvincible> {
public:
    using CharacterCommand::CharacterCommand;
};
class SetFactionConfigCmd final : public CharacterCommand<&Character::SetFaction> {
public:
    using CharacterCommand::CharacterCommand;
};

// The look of a kind of damage, or of what it does to the character.
class StartStopDamageEffectConfigCmd final : public ActorConfigCommand {
public:
    // One class serves both directions: start tells whether the effect begins or ends, and type
    // tells which one. Both are kept for Execute.
    StartStopDamageEffectConfigCmd(unsigned characterId, bool start, CombatAttributeType type)
        : ActorConfigCommand(characterId), m_start(start), m_type(type) {
        SetNetworked(true);
    }
    void Execute() override;
    NetPacket* GetNetPacket() override { return nullptr; }

private:
    bool m_start;
    CombatAttributeType m_type;
};

// --- What a quest asked for is done: it knows it by the tag that it gave ---------------------------------------------

class QuestMoveCompletedConfigCmd final : public CharacterCommand<&Character::SendQuestMoveCompletedEvent> {
public:
    // The tag comes first here, but the base class wants the character id first and then the
    // argument for the bound method, so the order is turned round.
    QuestMoveCompletedConfigCmd(const std::string& idTag, unsigned characterId)
        : CharacterCommand(characterId, idTag) {}
};
class QuestAnimationCompletedConfigCmd final : public CharacterCommand<&Character::SendQuestAnimationCompletedEvent> {
public:
    // Turns the order round in the same way as the command for a move.
    QuestAnimationCompletedConfigCmd(const std::string& idTag, unsigned characterId)
        : CharacterCommand(characterId, idTag) {}
};

// Plays one of the sounds of the character that everybody hears.
class PlaySoundConfigCmd final : public CharacterCommand<&Character::OnPlayNetSound> {
public:
    using CharacterCommand::CharacterCommand;
};

}  // namespace GAME
