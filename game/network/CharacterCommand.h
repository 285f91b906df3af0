#pragma once

#include "game/character/Character.h"
#include "game/network/ActorCommand.h"

namespace GAME {

// Calls one operation of a character.
template <auto Operation>
class CharacterCommand : public ActorCommand<Operation> {
public:
    using ActorCommand<Operation>::ActorCommand;
};

}  // namespace GAME
