/*
 * Carries party invitations, their answers and changes of membership, and tells of pets that leave
 * their leader. Three of the packets call an operation of the network interface with the values in
 * the order of Arguments(); the answer names no operation and needs handling of its own.
 */
#pragma once

#include "game/network/packets/MessagePacket.h"

namespace GAME {

// The answer to an invitation.
class PartyRequestResponsePacket final : public MessagePacket<PartyRequestResponsePacket, 30> {
public:
    // The recipient of the answer comes first and its sender last, with the decision between them;
    // both ids are plain unsigned values, so swapping them would go unnoticed by the compiler.
    auto Arguments() { return std::tie(m_recipientId, m_accepted, m_senderId); }

    void Fields(auto& v) {
        v("Recipient: ", m_recipientId);
        v("Accepted:  ", m_accepted);
        v("Sender:    ", m_senderId);
    }

    unsigned m_recipientId = 0;
    bool m_accepted = false;
    unsigned m_senderId = 0;
};

// A pet no longer follows its leader.
class UnJoinLeaderPacket final : public MessagePacket<UnJoinLeaderPacket, 63, &NetworkCalls::UnJoinLeader_Net> {
public:
    auto Arguments() { return std::tie(m_petId, m_revertTeam); }

    void Fields(auto& v) {
        v("Pet Id: ", m_petId);
        v("RevertTeam: ", m_revertTeam);
    }

    unsigned m_petId = 0;
    bool m_revertTeam = false;
};

class JoinPartyConfigCmdPacket final
    : public MessagePacket<JoinPartyConfigCmdPacket, 160, &NetworkCalls::AddPlayerToParty> {
public:
    // Joining and leaving share this packet: player 7 with party 3 joins the party led by 3, and
    // player 7 with party 0 leaves.
    auto Arguments() { return std::tie(m_playerId, m_party); }

    void Fields(auto& v) {
        v("Joining Player: ", m_playerId);
        v("Party: ", m_party);
    }

    unsigned m_playerId = 0;
    int m_party = 0;  // its leader; 0: the player leaves
};

class InvitePartyConfigCmdPacket final
    : public MessagePacket<InvitePartyConfigCmdPacket, 161, &NetworkCalls::InvitePlayerToParty> {
public:
    auto Arguments() { return std::tie(m_invitedId, m_party); }

    void Fields(auto& v) {
        v("Inviting Player: ", m_invitedId);
        v("Party: ", m_party);
    }

    unsigned m_invitedId = 0;
    int m_party = 0;
};

}  // namespace GAME
