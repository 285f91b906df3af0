#pragma once

#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"

// The building blocks for the rows of the packet table.

namespace GAME {

template <class Packet>
unsigned ReadId(const NetPacket& packet, unsigned Packet::*id) {
    return static_cast<const Packet&>(packet).*id;
}

// One of a packet's ids: `Id<&GiveGoldPacket::m_playerId>`.
template <auto member>
unsigned Id(const NetPacket& packet) {
    return ReadId(packet, member);
}

inline unsigned GetPlayerOf(int host) { return GetConnections().GetHostPlayer(host); }  // 0: none
inline bool IsPlayerOf(unsigned id, int host) { return id != 0 && id == GetPlayerOf(host); }

// Sender checks, which a server applies to each packet from a client. A packet without one may be sent only by the
// server.
inline bool Anyone(const NetPacket&, int) { return true; }

template <auto member>
bool Own(const NetPacket& packet, int host) {  // the packet must be about the client's own player
    return IsPlayerOf(Id<member>(packet), host);
}

// What a client sends and every machine keeps is limited, far above what players need: a joining client gets it all in
// one frame.
constexpr size_t kMaxKeptNameLength = 200;
inline bool HasShortTexts(const NetPacket& packet) { return packet.GetHeader()->longestText <= kMaxKeptNameLength; }
bool MayCarryMore(unsigned characterId);

// Whether the client's allowance covers what the server would make of its packet. A client that asks for itself, before
// it sends, keeps no account.
bool MayMake(int host, float cost);

// Whether a client's player is near enough to take or use the object.
bool IsInReach(unsigned playerId, unsigned objectId);

template <class Packet>
NetPacket* MakePacket() {
    return new Packet;
}

template <class Packet>
PACKET_TYPE GetTypeOf() {
    return Packet().GetHeader()->type;
}

}  // namespace GAME
