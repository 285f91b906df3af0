#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"
#include "engine/network/NetworkSession.h"
#include "game/network/CarriedItemsReporter.h"
#include "game/network/MakingAllowance.h"
#include "game/network/PositionReporter.h"

namespace GAME {

class PostPetSpawnPacket;
class WorldInitPacket;
struct PlayerNetHeartbeatInfo;

// The game's half of joining, playing and leaving. Owned by the game engine, known to the connection manager.
class GameSession final : public NetworkSession {
public:
    // Called by the host in every role once the main player exists; until then the player lists are empty. In a network
    // game, create the player after StartServer or after the server's welcome, so that its id belongs to this machine.
    void EnterGame(Entity& player);

    // Called every frame and before each command of the main player: tells the other machines what that player now
    // carries.
    void ReportCarriedItems();
    void ReportDrop(unsigned itemId);  // of the main player, before the message that drops the item

    // Called each second: tells the other machines what quests and kills have made of the main player's standings.
    void ReportStandings();

    PositionReporter& GetPositions() { return m_positions; }

    // On a server: what a client has dropped and still lies there is limited, because every machine has to update it.
    // The oldest goes first, so that players can always hand something over.
    void NoteDroppedItem(int host, unsigned itemId);
    // The same for what a client's skills have summoned, whose corpses may stay for good. The oldest corpse goes first.
    void NoteSummoned(unsigned petId);
    MakingAllowance& GetAllowance() { return m_allowance; }  // of the clients

    // On every machine: raises a player's copy to the level that the player's own machine reports.
    void TakeLevel(const PlayerNetHeartbeatInfo&);

    // On a client: messages from the server.
    void AnnouncePlayer();  // once the entities around the player have arrived
    void TakeWorldState(const WorldInitPacket&);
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
    void KeepDroppedItems(int host);  // of who leaves
    void AddSummoned(int host, unsigned petId);

    CarriedItemsReporter m_carriedItems;
    PositionReporter m_positions;
    std::string m_reportedStandings;  // as `FactionPack::SerializeToString` writes them
    MakingAllowance m_allowance;
    std::map<int, std::deque<unsigned>> m_droppedItems, m_summoned;  // by host; under 0 what leavers have summoned
    std::vector<std::deque<unsigned>> m_leftItems;  // what each leaver has dropped and still lies there
};

}  // namespace GAME
