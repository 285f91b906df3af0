#pragma once

#include <map>

#include "engine/network/NetworkSession.h"
#include "game/network/CarriedItemsReporter.h"

namespace GAME {

class PlayerPositionUpdatePacket;
class PostPetSpawnPacket;
class WorldInitPacket;
class WorldVec3;

// The game's half of joining, playing and leaving. Owned by the game engine, known to the connection manager.
class GameSession final : public NetworkSession {
public:
    // By the host, in every role, once the main player exists: without it nobody is in the player lists. In a network
    // game the player is made after StartServer, or after the server's welcome, so that its id names this machine.
    void EnterGame(Entity& player);

    // In each frame, and before each command of the main player: the other machines hear what it carries now.
    void ReportCarriedItems();

    // On a server: where the players are.
    void SendPositions();              // each second
    void NoteJump(unsigned objectId);  // it was teleported, warped or respawned
    void NoteReportedPlace(unsigned playerId, const WorldVec3&);

    // On a client: what the server tells.
    void AnnouncePlayer();  // all that stands around it has arrived
    void TakeWorldState(const WorldInitPacket&);
    void TakePositions(const PlayerPositionUpdatePacket&);
    void TakePet(const PostPetSpawnPacket&);
    void WarpPlayer(const WorldVec3& place);

    bool AllowCommand(ActorConfigCommand&) override;
    void Welcomed(const std::string& worldFile) override;
    void HostEntered(int host) override;
    void FirstEntitiesSent(int host) override;
    void RefreshEntity(Entity&, NetPacketInBuffer&) override;
    void ViewChanged(const std::vector<unsigned>& regions) override;
    void EntitiesAnswered(const std::vector<unsigned>& made, const std::vector<unsigned>& refused) override;
    void HostLost(int host) override;
    void ServerLost(const std::string& reason) override;
    void RoleChanged() override;

private:
    CarriedItemsReporter m_carriedItems;
    // Players whose last heartbeat names the place before a jump, and how many heartbeats have done so since.
    std::map<unsigned, int> m_staleReports;
};

}  // namespace GAME
