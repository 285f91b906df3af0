#include "engine/network/CharacterAction.h"

namespace GAME {

CharacterAction::~CharacterAction() = default;
void CharacterAction::ActionAborted() {}

CharacterActionPermission CharacterAction::QueryActionPermission(CharacterAction*, CharacterAction*) {
    return CharacterActionPermission::Wait;
}

}  // namespace GAME
