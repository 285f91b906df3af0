#pragma once

#include <string>

#include "engine/network/ActorConfigCommand.h"

namespace GAME {

// Which skill a pet casts by itself: one of its owner, who is the actor. Reference 0: none.
class AttachPetAutocastConfigCmd final : public ActorConfigCommand {
public:
    AttachPetAutocastConfigCmd(unsigned ownerId, unsigned petId, unsigned skillLevel, unsigned skillReference,
                               const std::string& controller)
        : ActorConfigCommand(ownerId),
          m_petId(petId),
          m_skillReference(skillReference),
          m_skillLevel(skillLevel),
          m_controller(controller) {
        SetNetworked(true);
    }

    void Execute() override;
    NetPacket* GetNetPacket() override { return nullptr; }

private:
    unsigned m_petId;
    unsigned m_skillReference;
    unsigned m_skillLevel;
    std::string m_controller;
};

}  // namespace GAME
