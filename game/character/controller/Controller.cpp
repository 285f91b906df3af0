/*
 * Stores the character's id before the hook that may need it.
 */
#include "game/character/controller/Controller.h"

namespace GAME {

REGISTER_CLASS(Controller, Object)

void Controller::AttachParent(unsigned characterId) {
    m_parentId = characterId;
    PostParentAttached();
}

}  // namespace GAME
