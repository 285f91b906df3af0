#pragma once

#include "engine/geometry/WorldPosition.h"
#include "game/network/commands/ActorCommand.h"
#include "game/network/packets/PetCommandPackets.h"

// What players ask of their pets.

namespace GAME {

// Kills a pet. The actor is the pet's master.
class ReleasePetConfigCmd final : public PackedCommand<ReleasePetConfigCmdPacket, unsigned> {
public:
    ReleasePetConfigCmd(unsigned masterId, unsigned petId) : PackedCommand(masterId, petId) {}
    void Execute() override;
};

// For these two orders the actor is the pet; they go to its controller.
class RequestAllyAttackConfigCmd final : public PackedCommand<RequestAllyAttackConfigCmdPacket, unsigned, unsigned> {
public:
    RequestAllyAttackConfigCmd(unsigned petId, unsigned requesterId, unsigned targetId)
        : PackedCommand(petId, requesterId, targetId) {}
    void Execute() override;
};

class RequestAllyMoveConfigCmd final : public PackedCommand<RequestAllyMoveConfigCmdPacket, unsigned, WorldVec3> {
public:
    RequestAllyMoveConfigCmd(unsigned petId, unsigned requesterId, const WorldVec3& destination)
        : PackedCommand(petId, requesterId, destination) {}
    void Execute() override;
};

}  // namespace GAME
