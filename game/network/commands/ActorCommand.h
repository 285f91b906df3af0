#pragma once

#include <tuple>
#include <type_traits>

#include "engine/network/ActorConfigCommand.h"
#include "engine/objects/ObjectManager.h"

namespace GAME {

// A command that keeps copies of its constructor's arguments, and sends them as the `Arguments` of its packet.
template <class PacketClass, class... Values>
class PackedCommand : public ActorConfigCommand {
public:
    using Packet = PacketClass;

    explicit PackedCommand(unsigned actorId, const Values&... arguments)
        : ActorConfigCommand(actorId), m_arguments(arguments...) {
        SetNetworked(true);
    }

    NetPacket* GetNetPacket() override { return Pack(); }

protected:
    Packet* Pack() const {
        auto* packet = new Packet;
        packet->m_parent = GetActorId();
        packet->Arguments() = m_arguments;
        return packet;
    }

    std::tuple<Values...> m_arguments;
};

// A command that calls one operation of its actor. It is made from the actor's id and the operation's arguments:
//
//     using DetachItemConfigCmd = ActorCommand<DetachItemConfigCmdPacket, &Character::DetachItemAction>;
template <class Packet, auto Operation>
class ActorCommand;

template <class Packet, class Target, class... Parameters, void (Target::*Operation)(Parameters...)>
class ActorCommand<Packet, Operation> : public PackedCommand<Packet, std::remove_cvref_t<Parameters>...> {
public:
    using PackedCommand<Packet, std::remove_cvref_t<Parameters>...>::PackedCommand;

    void Execute() override {
        auto* target = ObjectManager::GetObject<Target>(this->GetActorId());
        if (!target) return;
        std::apply([&](const auto&... arguments) { (target->*Operation)(arguments...); }, this->m_arguments);
    }
};

}  // namespace GAME
