#pragma once

#include "game/world/FixedActor.h"

namespace GAME {

enum class StaticShrine_State : int { None = 0, Dormant = 1, Guarded = 2, Engaged = 4, Restoring = 5, Restored = 6 };

// A ruined shrine. Players restore it by offerings or by defeating its guardians.
class StaticShrine : public FixedActor {
    GAME_CLASS(StaticShrine)
public:
    bool HasProxy() const { return false; }               // guardians come when it is touched
    bool IsActiveForMainPlayer() const { return false; }  // he has restored it before
    void BindToLocalPlayer() {}                           // from now on he has
    void CleanseShrine() {}                               // by the authority: rewards everybody near
    void RunProxy() {}                                    // calls the guardians
    void SetShrineState(StaticShrine_State, bool /*instant*/) {}
};

}  // namespace GAME
