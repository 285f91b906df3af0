/*
 * Spells out the messages by which a player takes up and leaves an NPC, a shrine or a container,
 * along with the cleansing, proxy and reward messages of shrines. All of them rest on the same
 * pair of ids, player and target. Packets with more to say visit the pair first and then their own
 * members, so the front of the layout is the same throughout. Each final class ties its number to
 * one NetworkCalls method.
 */
#pragma once

#include "game/network/packets/BonusFields.h"
#include "game/network/packets/MessagePacket.h"

// NPCs, shrines and containers serve one player at a time. A client sends a request, gets a response (without a target
// if refused), and reports when it is done.

namespace GAME {

class EngagementPacket : public NetPacket {
public:
    using NetPacket::NetPacket;
    // Both ids are unsigned, so the compiler would not notice if they were swapped.
    auto Arguments() { return std::tie(m_playerId, m_targetId); }

    void Fields(auto& v) {
        v("Parent Id: ", m_playerId);
        v("Target Id: ", m_targetId);
    }

    unsigned m_playerId = 0, m_targetId = 0;
};

class NpcEngagementPacket : public EngagementPacket {
public:
    using EngagementPacket::EngagementPacket;
    auto Arguments() { return std::tie(m_playerId, m_targetId, m_first, m_second); }

    void Fields(auto& v) {
        // Visits the pair through the base, which keeps it in front of the two flags.
        EngagementPacket::Fields(v);
        v(nullptr, m_first);
        v(nullptr, m_second);
    }

    bool m_first = false, m_second = false;  // handed on to the NPC
};

// Request and response share the layout with the flags, so the answer can hand them back; leaving
// the NPC takes the plain pair.
class EngageNpcRequestPacket final
    : public MessagePacket<EngageNpcRequestPacket, 64, &NetworkCalls::EngageNpcRequest, NpcEngagementPacket> {};
class EngageNpcResponsePacket final
    : public MessagePacket<EngageNpcResponsePacket, 65, &NetworkCalls::EngageNpcResponse, NpcEngagementPacket> {};
class DisengageNpcPacket final
    : public MessagePacket<DisengageNpcPacket, 66, &NetworkCalls::DisengageNpc, EngagementPacket> {};

class EngageShrineRequestPacket final
    : public MessagePacket<EngageShrineRequestPacket, 67, &NetworkCalls::EngageShrineRequest, EngagementPacket> {};

class EngageShrineResponsePacket final
    : public MessagePacket<EngageShrineResponsePacket, 68, &NetworkCalls::EngageShrineResponse, EngagementPacket> {
public:
    // Only shrines give a reason with their answer. The code does not decide the outcome: since 0
    // can also mean that no reason was given, a refusal shows in the target, not here.
    auto Arguments() { return std::tie(m_playerId, m_targetId, m_errorCode); }

    void Fields(auto& v) {
        EngagementPacket::Fields(v);
        v("Error Code: ", m_errorCode);
    }

    unsigned m_errorCode = 0;  // 0: no error, or no reason given
};

class DisengageShrinePacket final
    : public MessagePacket<DisengageShrinePacket, 69, &NetworkCalls::DisengageShrine, EngagementPacket> {};
// Number 70 is skipped because CleanseShrineConfigCmdPacket has it.
class CleanseShrinePacket final
    : public MessagePacket<CleanseShrinePacket, 71, &NetworkCalls::HandleCleanseShrine, EngagementPacket> {};
class StartShrineProxyPacket final
    : public MessagePacket<StartShrineProxyPacket, 72, &NetworkCalls::HandleStartShrineProxy, EngagementPacket> {};

class ShrineRewardPacket final
    : public MessagePacket<ShrineRewardPacket, 73, &NetworkCalls::HandleShrineReward, EngagementPacket> {
public:
    auto Arguments() { return std::tie(m_playerId, m_targetId, m_reward); }

    void Fields(auto& v) {
        EngagementPacket::Fields(v);
        // Nothing comes between the two halves in this packet, but both calls are needed to send
        // the whole bonus.
        VisitBonusPoints(v, m_reward);
        VisitBonusRest(v, m_reward);
        // Neither half covers the recipient, so it is visited separately, at the end.
        v(nullptr, m_reward.recipientId);
    }

    Bonus m_reward;
};

// All three container messages use the plain pair, with neither flags nor an error code.
class EngageContainerRequestPacket final
    : public MessagePacket<EngageContainerRequestPacket, 74, &NetworkCalls::EngageContainerRequest, EngagementPacket> {
};
class EngageContainerResponsePacket final
    : public MessagePacket<EngageContainerResponsePacket, 75, &NetworkCalls::EngageContainerResponse,
                           EngagementPacket> {};
class DisengageContainerPacket final
    : public MessagePacket<DisengageContainerPacket, 76, &NetworkCalls::DisengageContainer, EngagementPacket> {};

}  // namespace GAME
