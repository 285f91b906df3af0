#pragma once

#include "game/monsters/AmbientCharacter.h"

namespace GAME {

// Bars the way until somebody strikes it down. Nobody hates it for that.
class DynamicBarrier : public AmbientCharacter {
    GAME_CLASS(DynamicBarrier)
public:
    void Load(const LoadTable&) override;
};

}  // namespace GAME
