/*
 * Holds the data of commands that release a pet or send an ally to attack or move. Arguments()
 * gives access to the command's own values, while Fields() also visits the m_parent from the base,
 * ahead of them. The two ally requests share the requester through a common base and differ in
 * what they aim at: an object id or a point.
 */
#pragma once

#include "game/network/packets/CommandPacket.h"

// The packets of PetCommands.h.

namespace GAME {

class ReleasePetConfigCmdPacket final : public CommandPacket<ReleasePetConfigCmdPacket, 125> {
public:
    auto Arguments() { return std::tie(m_petId); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Pet ID: ", m_petId);
    }

    unsigned m_petId = 0;
};

// The actor is the pet.
class AllyRequestCmdPacket : public ConfigCmdPacket {
public:
    using ConfigCmdPacket::ConfigCmdPacket;

    // Only the member is shared: this class has no Arguments() or Fields(), so a derived request
    // must list the requester in both.
    SmartObjectId m_requester{this};
};

class RequestAllyAttackConfigCmdPacket final
    : public CommandPacket<RequestAllyAttackConfigCmdPacket, 167, AllyRequestCmdPacket> {
public:
    auto Arguments() { return std::tie(m_requester, m_targetId); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Requester ID: ", m_requester);
        v("Target ID: ", m_targetId);
    }

    unsigned m_targetId = 0;
};

class RequestAllyMoveConfigCmdPacket final
    : public CommandPacket<RequestAllyMoveConfigCmdPacket, 168, AllyRequestCmdPacket> {
public:
    auto Arguments() { return std::tie(m_requester, m_destination); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Requester ID: ", m_requester);
        v("Target point: ", m_destination);
    }

    WorldVec3 m_destination;
};

}  // namespace GAME
