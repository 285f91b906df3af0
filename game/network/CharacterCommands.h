#pragma once

#include "engine/network/ActorConfigCommand.h"

namespace GAME {

// Plays one of the sounds of a character that everybody hears.
class PlaySoundConfigCmd final : public ActorConfigCommand {
public:
    PlaySoundConfigCmd(unsigned characterId, unsigned soundIndex)
        : ActorConfigCommand(characterId), m_soundIndex(soundIndex) {}
    void Execute() override;
    NetPacket* GetNetPacket() override { return nullptr; }

private:
    unsigned m_soundIndex;
};

}  // namespace GAME
