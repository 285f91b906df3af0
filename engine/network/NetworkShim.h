#pragma once

namespace GAME {

class Actor;
class ActorConfigCommand;
class CharacterAction;
class Entity;

// Decides for each command and action whether it runs on this machine and to whom it is sent. Game code never has to
// check its authority: several machines simulate the same scene and each enqueues the same command, but only the
// command from the machine that controls the actor counts. Owned by the engine.
class NetworkShim {
public:
    // Called by a controller just before it runs the action. Doesn't keep, run or delete the action.
    void HandleAction(CharacterAction* action);

    // Called from the actor's command queue, which keeps ownership.
    void RunCommand(Actor& actor, ActorConfigCommand& command);

    // Sends an entity to the clients in this frame, regardless of ShouldServerSpawn.
    void SpawnOnClients(Entity* entity);
};

}  // namespace GAME
