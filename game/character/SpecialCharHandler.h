#pragma once

namespace GAME {

class Character;
class Name;
class PhysicsSystem2;

// Extra behaviour for one kind of character. The character owns its handlers.
class SpecialCharHandler {
public:
    virtual ~SpecialCharHandler() = default;
    virtual void Update(Character&, int elapsedMs) = 0;
    virtual void AnimationCallback(Character&, const Name& event) = 0;
    virtual void PhysicsStep(Character&, PhysicsSystem2&) = 0;  // after a step of the character's ragdoll
};

}  // namespace GAME
