#pragma once

#include "engine/world/Actor.h"

namespace GAME {

class ParametersCombat;
enum class AnimationSet_Type : int;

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
    void Load(const LoadTable&) override;
    bool IsDestroyed() const { return false; }
    bool IsBroken() const { return false; }
    AnimationSet_Type GetAttackAnimation() const { return m_attackAnimation; }  // with which players break it

private:
    AnimationSet_Type m_attackAnimation{};
};

// Barrels and pots that attacks knock about.
class PhysicsDecoration : public Actor {
    GAME_CLASS(PhysicsDecoration)
public:
    virtual bool TakeAttack(ParametersCombat&) { return false; }  // whether it was hit
};

}  // namespace GAME
