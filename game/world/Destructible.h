#pragma once

#include "engine/world/Actor.h"

namespace GAME {

class ParametersCombat;

// The dressing of a level.
class Decoration : public Actor {
    GAME_CLASS(Decoration)
public:
    virtual WorldVec3 GetMoveToPoint(unsigned /*characterId*/) const { return GetCoords(); }  // where to stand at it
};

// What attacks break to pieces.
class Destructible : public Decoration {
    GAME_CLASS(Destructible)
public:
    virtual bool TakeAttack(ParametersCombat&) { return false; }  // whether it was hit
    bool IsDestroyed() const { return false; }
    bool IsBroken() const { return false; }
};

// Barrels and pots that attacks knock about.
class PhysicsDecoration : public Actor {
    GAME_CLASS(PhysicsDecoration)
public:
    virtual bool TakeAttack(ParametersCombat&) { return false; }  // whether it was hit
};

}  // namespace GAME
