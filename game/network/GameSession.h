#pragma once

#include "engine/network/NetworkSession.h"

namespace GAME {

class PlayerPositionUpdatePacket;
class WorldInitPacket;
class WorldVec3;

// The game's half of joining, playing and leaving. Owned by the game engine, known to the connection manager.
class GameSession final : public NetworkSession {
public:
    // By the host, in every role, once the main player exists: without it nobody is in the player lists.
    void EnterGame(Entity& player);
    void SendPositions();  // server, each second: where every player stands

    // On a client: what the server tells.
    void TakeWorldState(const WorldInitPacket&);
    void TakePositions(const PlayerPositionUpdatePacket&);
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
};

}  // namespace GAME
