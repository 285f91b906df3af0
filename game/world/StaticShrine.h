#pragma once

#include "game/world/FixedActor.h"

namespace GAME {

// A ruined shrine. Players restore it by offerings or by defeating its guardians.
class StaticShrine : public FixedActor {
    GAME_CLASS(StaticShrine)
public:
    bool HasProxy() const { return false; }               // guardians come when it is touched
    bool IsActiveForMainPlayer() const { return false; }  // he has restored it before
    void BindToLocalPlayer() {}                           // from now on he has
    void CleanseShrine() {}                               // by the authority: rewards everybody near
    void RunProxy() {}                                    // calls the guardians
};

}  // namespace GAME
