#pragma once

#include "engine/world/Actor.h"

namespace GAME {

// A placed thing that characters walk up to and use.
class FixedActor : public Actor {
    GAME_CLASS(FixedActor)
public:
    virtual WorldVec3 GetMoveToPoint(unsigned /*characterId*/) const { return GetCoords(); }  // from which it is used
    virtual void RequestToUse(unsigned /*characterId*/) {}
};

class FixedItem : public FixedActor {
    GAME_CLASS(FixedItem)
};

// A boat of the level, or a player's riftgate, which the game engine makes and knows.
class FixedItemTeleport : public FixedItem {
    GAME_CLASS(FixedItemTeleport)
};

// Where a player died. The game engine makes it; it dissolves once the engine has forgotten it.
class FixedItemGravestone : public FixedItem {
    GAME_CLASS(FixedItemGravestone)
public:
    void SetOwner(unsigned playerId) { m_owner = playerId; }

private:
    unsigned m_owner = 0;
};

// A chest that one player at a time talks to.
class FixedItemBlastContainer : public FixedItem {
    GAME_CLASS(FixedItemBlastContainer)
public:
    void Converse(unsigned /*playerId*/) {}  // opens it for the player
};

}  // namespace GAME
