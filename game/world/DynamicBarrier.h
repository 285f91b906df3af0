#pragma once

#include "game/monsters/AmbientCharacter.h"

namespace GAME {

// Bars the way until somebody strikes it down. Nobody hates it for that.
class DynamicBarrier : public AmbientCharacter {
    GAME_CLASS(DynamicBarrier)
public:
    DynamicBarrier() { ++s_count; }
    ~DynamicBarrier() override { --s_count; }
    void Load(const LoadTable&) override;

    static bool IsThereAny() { return s_count > 0; }  // else no pursuer has to look for one

private:
    static int s_count;
};

}  // namespace GAME
