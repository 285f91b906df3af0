/*
 * Sets the marker's visibility after the base class's own initial update has run.
 */
#include "game/player/PlayerSpawnPoint.h"

#include "engine/core/Engine.h"

namespace GAME {

REGISTER_CLASS(PlayerSpawnPoint, Actor)

void PlayerSpawnPoint::InitialUpdate() {
    Actor::InitialUpdate();
    SetVisibility(gEngine->IsEditor());
}

}  // namespace GAME
