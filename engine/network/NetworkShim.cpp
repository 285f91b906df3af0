/*
 * Commands from an actor's queue and actions from a controller are routed by the role of the
 * machine. Off the network, or for a command that isn't networked, a command simply runs here. A
 * server sends a command on before it runs it; a client runs one at once only for an actor it
 * controls, and otherwise at most sends it. Whatever runs has passed AllowCommand, if there is a
 * session.
 */
#include "engine/network/NetworkShim.h"

#include <memory>

#include "engine/network/ActorConfigCommand.h"
#include "engine/network/CharacterAction.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/EntityReplicator.h"
#include "engine/network/NetworkSession.h"
#include "engine/world/Actor.h"

namespace GAME {

namespace {

// Builds the command's packet and looks up its rule. The packet is declared first because the
// initializer of the rule reads it; it is deleted together with this object.
struct OutgoingCommand {
    explicit OutgoingCommand(ActorConfigCommand& command)
        : packet(command.GetNetPacket()), rule(packet ? FindPacketRule(packet->GetHeader()->type) : nullptr) {}

    bool IsDecidedBy(Decides decides) const { return rule && rule->decides == decides; }

    std::unique_ptr<NetPacket> packet;
    const PacketRule* rule;  // null: the command can't be sent
};

bool IsAllowed(ActorConfigCommand& command) {
    NetworkSession* session = GetConnections().GetSession();
    return !session || session->AllowCommand(command);
}

void RunHere(ActorConfigCommand& command) {
    if (IsAllowed(command)) command.Execute();
}

// For a client's actor the server runs only what is decided by both. A command without a rule
// counts as decided by neither, so it is dropped for such an actor but still runs for one
// controlled here.
void RunOnServer(ActorConfigCommand& command, bool isOfClient) {
    ConnectionManager& connections = GetConnections();
    // A player's command may concern a client that doesn't see the player, but sees the item being picked up.
    const unsigned actorId = command.GetActorId();
    const bool concernsClients =
        connections.GetHostOfPlayer(actorId) >= 0 || connections.GetReplicator().IsKnownToAnyClient(actorId);
    if (!isOfClient && !concernsClients) return RunHere(command);

    const OutgoingCommand outgoing(command);
    if ((isOfClient && !outgoing.IsDecidedBy(Decides::Both)) || !IsAllowed(command)) return;
    // The packet was built before Execute and is handed over first, so whatever Execute sends
    // follows it.
    if (outgoing.rule) connections.Send(outgoing.packet.get());
    command.Execute();
}

// A client sends only what the server would accept. A command for any actor but its own player is a request, and runs
// when the server sends it back.
void RunOnClient(ActorConfigCommand& command, bool isOfOwnPlayer) {
    ConnectionManager& connections = GetConnections();
    const OutgoingCommand outgoing(command);
    // The command may name another actor than the one whose queue it was in, hence the second look
    // at the id.
    const bool runsNow = isOfOwnPlayer && !outgoing.IsDecidedBy(Decides::Server) &&
                         command.GetActorId() == connections.GetHostPlayer(connections.GetLocalHostID());
    if (runsNow && !IsAllowed(command)) return;
    const PacketRule* rule = outgoing.rule;
    // A command of the own player that fails this check isn't sent, but still runs below.
    if (rule && rule->fromClient && rule->fromClient(*outgoing.packet, connections.GetLocalHostID()))
        connections.Send(outgoing.packet.get());
    if (runsNow) command.Execute();
}

}  // namespace

void NetworkShim::RunCommand(Actor& actor, ActorConfigCommand& command) {
    const ConnectionManager& connections = GetConnections();
    if (!connections.IsNetworkEnabled() || !command.IsNetworked()) return RunHere(command);

    const bool isControlledHere = connections.IsControlledHere(actor.GetObjectId());
    if (connections.IsServer()) return RunOnServer(command, /*isOfClient=*/!isControlledHere);

    const bool isPlayer = connections.GetHostOfPlayer(actor.GetObjectId()) >= 0;
    if (isControlledHere && !isPlayer) return RunHere(command);
    // On a client, a command for another host's player ends here: it is neither run nor sent.
    if (isControlledHere || !isPlayer) RunOnClient(command, /*isOfOwnPlayer=*/isPlayer);
}

void NetworkShim::HandleAction(CharacterAction* action) {
    ConnectionManager& connections = GetConnections();
    const unsigned characterId = action->GetParentId();
    const int localHost = connections.GetLocalHostID();
    // A client reports its own player alone; any other machine reports a character it controls,
    // provided that a client knows it.
    const bool isHeardOf = connections.IsClient() ? connections.GetHostOfPlayer(characterId) == localHost
                                                  : connections.IsControlledHere(characterId) &&
                                                        connections.GetReplicator().IsKnownToAnyClient(characterId);
    if (!isHeardOf) return;
    if (const std::unique_ptr<NetPacket> packet{action->GetNetPacket()}) connections.Send(packet.get());
}

void NetworkShim::SpawnOnClients(Entity* entity) {
    if (entity) GetConnections().GetReplicator().Announce(*entity);
}

}  // namespace GAME
