#pragma once

#include <tuple>
#include <type_traits>

#include "engine/network/ActorConfigCommand.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"

namespace GAME {

// Calls one operation of a character, with copies of the arguments that it was built with:
//
//     class SetFactionConfigCmd final : public CharacterCommand<&Character::SetFaction> {
//     public:
//         using CharacterCommand::CharacterCommand;  // the character's id, then the operation's arguments
//     };
template <auto Operation>
class CharacterCommand;

template <class... Parameters, void (Character::*Operation)(Parameters...)>
class CharacterCommand<Operation> : public ActorConfigCommand {
public:
    explicit CharacterCommand(unsigned characterId, const std::remove_cvref_t<Parameters>&... arguments)
        : ActorConfigCommand(characterId), m_arguments(arguments...) {
        SetNetworked(true);
    }

    void Execute() override {
        auto* character = ObjectManager::GetObject<Character>(GetActorId());
        if (!character) return;
        std::apply([&](const auto&... arguments) { (character->*Operation)(arguments...); }, m_arguments);
    }
    NetPacket* GetNetPacket() override { return nullptr; }

private:
    std::tuple<std::remove_cvref_t<Parameters>...> m_arguments;
};

}  // namespace GAME
