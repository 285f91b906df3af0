#pragma once

#include "engine/objects/ObjectManager.h"
#include "game/player/controller/ControllerAIStateBase.h"

namespace GAME {

// Base of the states of a controller class `C` that drives characters of class `A`.
template <class C, class A>
class ControllerAIStateT : public ControllerAIStateBase {
public:
    explicit ControllerAIStateT(C* controller) : ControllerAIStateBase(*controller) {}

protected:
    C* GetController() const { return static_cast<C*>(&m_controller); }
    A* GetCharacter() const { return ObjectManager::GetObject<A>(m_controller.GetParentId()); }  // null when it is gone
};

}  // namespace GAME
