#pragma once

#include "engine/objects/ObjectManager.h"
#include "game/character/controller/ControllerAIStateBase.h"

namespace GAME {

// Base of the states of a controller class `C` that drives characters of class `A`. Families of states put what they
// share into a `Base` of their own.
template <class C, class A, class Base = ControllerAIStateBase>
class ControllerAIStateT : public Base {
public:
    explicit ControllerAIStateT(C* controller) : Base(*controller) {}

protected:
    C* GetController() const { return static_cast<C*>(&this->m_controller); }
    A* GetCharacter() const {  // null when it is gone
        return ObjectManager::GetObject<A>(this->m_controller.GetParentId());
    }
};

}  // namespace GAME
