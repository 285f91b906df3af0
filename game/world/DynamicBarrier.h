#pragma once

#include "game/monsters/AmbientCharacter.h"

namespace GAME {

// Its foes among the monsters must destroy it before they go on; players can walk through it. Attacking it causes no
// anger.
class DynamicBarrier : public AmbientCharacter {
    GAME_CLASS(DynamicBarrier)
public:
    DynamicBarrier() { ++s_count; }
    ~DynamicBarrier() override { --s_count; }
    void Load(const LoadTable&) override;

    static bool IsThereAny() { return s_count > 0; }  // lets pursuers skip the search for barriers

private:
    static int s_count;
};

}  // namespace GAME
