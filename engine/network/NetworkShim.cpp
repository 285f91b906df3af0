#include "engine/network/NetworkShim.h"

#include "engine/core/Engine.h"
#include "engine/network/ActorConfigCommand.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/NetworkSession.h"

namespace GAME {

// Without other machines every actor is controlled here and nobody else needs to hear of it.

void NetworkShim::RunCommand(Actor&, ActorConfigCommand& command) {
    NetworkSession* session = gEngine->GetNetworkConnectionManager()->GetSession();
    if (!session || session->AllowCommand(command)) command.Execute();
}

void NetworkShim::HandleAction(CharacterAction*) {}
void NetworkShim::SpawnOnClients(Entity*) {}

}  // namespace GAME
