#include "game/network/GameSession.h"

#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/world/Entity.h"
#include "game/core/GameEngine.h"
#include "game/network/PlayerManagerClient.h"

namespace GAME {

void GameSession::EnterGame(Entity& player) {
    ConnectionManager& connections = *gEngine->GetNetworkConnectionManager();
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId());
    connections.SetLocalPlayer(player.GetObjectId());
    if (connections.IsClient()) connections.EnterWorld(player);
}

void GameSession::HostLost(int host) { gGameEngine->RemovePlayerFromGame(host); }

}  // namespace GAME
