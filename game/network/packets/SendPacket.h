#pragma once

#include <tuple>

#include "engine/network/ConnectionManager.h"

namespace GAME {

// Packets are sent by the values of their `Arguments`, in that order.

template <class Packet, class... Values>
Packet FillPacket(const Values&... values) {
    Packet packet;
    if constexpr (sizeof...(values) > 0) packet.Arguments() = std::tie(values...);
    return packet;
}

template <class Packet, class... Values>
void Send(const Values&... values) {  // the packet's route decides who gets it
    Packet packet = FillPacket<Packet>(values...);
    GetConnections().Send(&packet);
}

template <class Packet, class... Values>
void SendToClients(const Values&... values) {
    Packet packet = FillPacket<Packet>(values...);
    GetConnections().SendToClients(&packet);
}

template <class Packet, class... Values>
void SendToHost(int host, const Values&... values) {
    Packet packet = FillPacket<Packet>(values...);
    GetConnections().SendToHost(&packet, host);
}

}  // namespace GAME
