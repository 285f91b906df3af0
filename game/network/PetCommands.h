#pragma once

#include "engine/geometry/WorldPosition.h"
#include "engine/network/ActorConfigCommand.h"

// What players ask of their pets.

namespace GAME {

// Lets a pet die. The actor is its master.
class ReleasePetConfigCmd final : public ActorConfigCommand {
public:
    ReleasePetConfigCmd(unsigned masterId, unsigned petId) : ActorConfigCommand(masterId), m_petId(petId) {
        SetNetworked(true);
    }
    void Execute() override;
    NetPacket* GetNetPacket() override { return nullptr; }

private:
    unsigned m_petId;
};

// The next two reach the mind of the pet, which is the actor.
class RequestAllyAttackConfigCmd final : public ActorConfigCommand {
public:
    RequestAllyAttackConfigCmd(unsigned petId, unsigned requesterId, unsigned targetId)
        : ActorConfigCommand(petId), m_requesterId(requesterId), m_targetId(targetId) {
        SetNetworked(true);
    }
    void Execute() override;
    NetPacket* GetNetPacket() override { return nullptr; }

private:
    unsigned m_requesterId, m_targetId;
};

class RequestAllyMoveConfigCmd final : public ActorConfigCommand {
public:
    RequestAllyMoveConfigCmd(unsigned petId, unsigned requesterId, const WorldVec3& destination)
        : ActorConfigCommand(petId), m_requesterId(requesterId), m_destination(destination) {
        SetNetworked(true);
    }
    void Execute() override;
    NetPacket* GetNetPacket() override { return nullptr; }

private:
    unsigned m_requesterId;
    WorldVec3 m_destination;
};

}  // namespace GAME
