#pragma once

#include "engine/objects/Object.h"

namespace GAME {

// Drives one character: it decides what the character does and issues the character actions. Made from a record,
// destroyed with its character, which is looked up by id at each use.
class Controller : public Object {
    GAME_CLASS(Controller)
public:
    virtual void AttachParent(unsigned characterId);
    virtual void PostParentAttached() {}

    unsigned GetParentId() const { return m_parentId; }

private:
    unsigned m_parentId = 0;
};

}  // namespace GAME
