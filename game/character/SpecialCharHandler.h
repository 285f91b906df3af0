#pragma once

namespace GAME {

class Character;
class Name;
class PhysicsSystem2;

// Something special that one kind of character does besides everything else. The character owns its handlers.
class SpecialCharHandler {
public:
    virtual ~SpecialCharHandler() = default;
    virtual void Update(Character&, int elapsedMs) = 0;
    virtual void AnimationCallback(Character&, const Name& event) = 0;
    virtual void PhysicsStep(Character&, PhysicsSystem2&) = 0;  // of its ragdoll
};

}  // namespace GAME
