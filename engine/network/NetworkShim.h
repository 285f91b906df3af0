#pragma once

namespace GAME {

class Actor;
class ActorConfigCommand;
class CharacterAction;
class Entity;

// Decides for each command and action whether it counts on this machine and who else hears of it. Game code never asks
// "am I the one who decides": several machines play the same scene and each would enqueue the same command, but only
// the one of the machine that controls the actor counts. Owned by the engine.
class NetworkShim {
public:
    // From a controller, just before it runs the action itself. Never keeps, runs or deletes it.
    void HandleAction(CharacterAction* action);

    // From the actor's queue, which keeps the command.
    void RunCommand(Actor& actor, ActorConfigCommand& command);

    // Shows an entity to the clients in this frame, whatever it answers to ShouldServerSpawn.
    void SpawnOnClients(Entity* entity);
};

}  // namespace GAME
