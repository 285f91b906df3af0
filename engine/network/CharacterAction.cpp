/*
 * Supplies the defaults for actions: by default, a new action waits.
 */
#include "engine/network/CharacterAction.h"

namespace GAME {

CharacterAction::~CharacterAction() = default;

CharacterActionPermission CharacterAction::QueryActionPermission(CharacterAction*, CharacterAction*) {
    return CharacterActionPermission::Wait;
}

}  // namespace GAME
