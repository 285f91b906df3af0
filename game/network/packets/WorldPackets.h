#pragma once

#include <algorithm>
#include <map>

#include "engine/data/TriggerToken.h"
#include "game/core/GameTypes.h"
#include "game/core/rules/PetBonuses.h"
#include "game/network/packets/MessagePacket.h"
#include "game/network/packets/TokenFields.h"

// How players come into the world of a network game, and where everybody is.

namespace GAME {

// --- Joining ---------------------------------------------------------------------------------------------------------

// The world state that a joining client can't get from its entities.
class WorldInitPacket final : public MessagePacket<WorldInitPacket, 26> {
public:
    void Fields(auto& v) {
        v("Time (24hr): ", m_time);
        v.Note("Number of Pet Bonuses: ", static_cast<int>(m_petBonuses.size()));
        VisitList(v, m_petBonuses, 9, [&v](PetBonuses::Entry& bonus) {
            v("   Bonus Name:  ", bonus.record);
            v("   Bonus Level: ", bonus.level);
            v("   Bonus Owner: ", bonus.owner);
        });
        v(nullptr, m_completedQuests);
        v(nullptr, m_completedBlockerTasks);
        v(nullptr, m_balanceLevel);
        v(nullptr, m_difficultyRamp);

        std::vector<std::pair<unsigned, std::vector<TriggerToken>>> players(m_tokens.begin(), m_tokens.end());
        VisitList(v, players, 8, [&v](auto& player) {
            v(nullptr, player.first);
            VisitTokens(v, player.second);
        });
        m_tokens.clear();
        for (auto& [playerId, tokens] : players) m_tokens[playerId] = std::move(tokens);
    }

    float m_time = 0;  // time of day
    std::vector<PetBonuses::Entry> m_petBonuses;
    std::vector<unsigned> m_completedQuests;  // completed by the server, and so blocked for the joining player
    std::vector<unsigned> m_completedBlockerTasks;
    int m_balanceLevel = 0;
    int m_difficultyRamp = 0;
    std::map<unsigned, std::vector<TriggerToken>> m_tokens;  // quest tokens by player
};

// Carries the player entity with its data.
class SpawnPlayerPacket final : public MessagePacket<SpawnPlayerPacket, 31, nullptr, ObjectContainerPacket> {
public:
    SpawnPlayerPacket() {
        m_player.MarkForReplication(true);
        m_placement = kPlayer;
    }

    void Fields(auto& v) {
        v("Player Object Id: ", m_player);
        v("Camera Rotation: ", m_cameraYaw);
        v(nullptr, m_cameraDistance);
    }

    SmartObjectId m_player{this};
    float m_cameraYaw = 0, m_cameraDistance = 0;
};

// All entities around a client's player have been sent.
class ServerSpawnCompletePacket final : public MessagePacket<ServerSpawnCompletePacket, 35> {
public:
    void Fields(auto&) {}
    std::string GetPacketDescription(bool) override {
        return "ServerSpawnCompletePacket is atomic, containing no member elements";
    }
};

// Which of the entities sent to a client were created, and which refused.
class AckEntityPacket final : public MessagePacket<AckEntityPacket, 36> {
public:
    auto Arguments() { return std::tie(m_entityIds); }

    void Fields(auto& v) {
        v.Heading("Acked Entities: ");
        v("Entity IDs: ", m_entityIds);
    }

    std::vector<unsigned> m_entityIds;
};

class NackEntityPacket final : public MessagePacket<NackEntityPacket, 37> {
public:
    auto Arguments() { return std::tie(m_entityIds); }

    void Fields(auto& v) {
        v.Heading("Nacked Entities: ");
        v("Entity IDs: ", m_entityIds);
    }

    std::vector<unsigned> m_entityIds;
};

// --- Positions -------------------------------------------------------------------------------------------------------

// Moves a client's own player to another position.
class WarpEntityPacket final : public MessagePacket<WarpEntityPacket, 38> {
public:
    void Fields(auto& v) { v("Warp Point: ", m_place); }

    WorldVec3 m_place;
};

// The regions that a client has loaded, so that it is sent the entities there.
class FrustumUpdatePacket final : public MessagePacket<FrustumUpdatePacket, 21> {
public:
    auto Arguments() { return std::tie(m_hostId, m_position, m_rotation, m_zoom, m_regionIds); }

    void Fields(auto& v) {
        v("Originator Host ID: ", m_hostId);
        v("Originator position: ", m_position);
        v("Originator rotation: ", m_rotation);
        v("Originator zoom: ", m_zoom);
        v(nullptr, m_regionIds);
    }

    int m_hostId = 0;
    WorldVec3 m_position;
    float m_rotation = 0, m_zoom = 0;
    std::vector<unsigned> m_regionIds;
};

class PlayerPositionUpdatePacket final : public MessagePacket<PlayerPositionUpdatePacket, 29> {
public:
    void Fields(auto& v) {
        v.Heading("Player Positions: ");
        v(nullptr, m_playerIds);
        v(nullptr, m_positions);
        for (size_t i = 0; i < std::min(m_playerIds.size(), m_positions.size()); ++i) {
            v.Note("Player ID: ", m_playerIds[i]);
            v.Note("Player Position: ", m_positions[i]);
        }
    }

    std::vector<unsigned> m_playerIds;  // parallel to the next list
    std::vector<WorldVec3> m_positions;
};

// An object has jumped to a new position; the other machines move their copy there.
class UpdatePositionPacket final : public MessagePacket<UpdatePositionPacket, 159> {
public:
    auto Arguments() { return std::tie(m_hostId, m_entityId, m_coords); }

    void Fields(auto& v) {
        v("Originator ID: ", m_hostId);
        v("Entity ID: ", m_entityId);
        v(nullptr, m_coords);
    }

    int m_hostId = 0;  // of the sender
    unsigned m_entityId = 0;
    WorldCoords m_coords;
};

// --- Teleports and respawns ------------------------------------------------------------------------------------------

class StartTeleportPacket final : public MessagePacket<StartTeleportPacket, 52> {
public:
    auto Arguments() { return std::tie(m_hostId, m_playerId, m_x, m_y, m_z, m_cameraYaw, m_cameraDistance, m_effect); }

    void Fields(auto& v) {
        v(nullptr, m_hostId);
        v("Player Id: ", m_playerId);
        v("x: ", m_x);
        v("y: ", m_y);
        v("z: ", m_z);
        v(nullptr, m_cameraYaw);
        v(nullptr, m_cameraDistance);
        v("Effect: ", m_effect);
    }

    int m_hostId = 0;
    unsigned m_playerId = 0;
    float m_x = 0, m_y = 0, m_z = 0;  // whole numbers
    float m_cameraYaw = 0, m_cameraDistance = 0;
    TeleportEffect m_effect{};
};

class StartServerRespawnPacket final : public MessagePacket<StartServerRespawnPacket, 54> {
public:
    auto Arguments() { return std::tie(m_hostId, m_playerId, m_location, m_cameraYaw, m_cameraDistance); }

    void Fields(auto& v) {
        v(nullptr, m_hostId);
        v("Player Id: ", m_playerId);
        v("Location: ", m_location);
        v(nullptr, m_cameraYaw);
        v(nullptr, m_cameraDistance);
    }

    int m_hostId = 0;
    unsigned m_playerId = 0;
    WorldVec3 m_location;
    float m_cameraYaw = 0, m_cameraDistance = 0;
};

// A machine's progress in loading the regions around a player's destination.
class NRLoaderStatePacket final : public MessagePacket<NRLoaderStatePacket, 53> {
public:
    auto Arguments() { return std::tie(m_playerId, m_state); }

    void Fields(auto& v) {
        v("Player Id: ", m_playerId);
        v("State: ", m_state);
    }

    unsigned m_playerId = 0;
    int m_state = 0;
};

// --- Gold ------------------------------------------------------------------------------------------------------------

class GiveGoldPacket final : public MessagePacket<GiveGoldPacket, 162, &NetworkCalls::GiveGoldToPlayer> {
public:
    auto Arguments() { return std::tie(m_playerId, m_gold); }

    void Fields(auto& v) {
        v("PlayerID: ", m_playerId);
        v("GoldAmount: ", m_gold);
    }

    unsigned m_playerId = 0;
    int m_gold = 0;  // negative: taken
};

}  // namespace GAME
