#pragma once

#include <tuple>
#include <type_traits>

#include "engine/network/ActorConfigCommand.h"
#include "engine/objects/ObjectManager.h"

namespace GAME {

// Calls one operation of an actor, with copies of the arguments that it was built with:
//
//     class FixedItemTargetConfigCmd final : public ActorCommand<&FixedItem::UseOnTarget> {
//     public:
//         using ActorCommand::ActorCommand;  // the actor's id, then the operation's arguments
//     };
template <auto Operation>
class ActorCommand;

template <class Target, class... Parameters, void (Target::*Operation)(Parameters...)>
class ActorCommand<Operation> : public ActorConfigCommand {
public:
    explicit ActorCommand(unsigned actorId, const std::remove_cvref_t<Parameters>&... arguments)
        : ActorConfigCommand(actorId), m_arguments(arguments...) {
        SetNetworked(true);
    }

    void Execute() override {
        auto* target = ObjectManager::GetObject<Target>(GetActorId());
        if (!target) return;
        std::apply([&](const auto&... arguments) { (target->*Operation)(arguments...); }, m_arguments);
    }
    NetPacket* GetNetPacket() override { return nullptr; }

private:
    std::tuple<std::remove_cvref_t<Parameters>...> m_arguments;
};

}  // namespace GAME
