/*
 * Starts teleports and respawns as activities, and passes the news of them between server and
 * clients. A teleport begins with the local player or with an inbound packet, and both ways meet
 * in InstallTeleportActivity, which checks it, announces it if it began here, marks the character
 * and adds the activity. The server then passes a client's teleport on to the other players. Ids
 * of running activities are kept in m_game, by character for teleports and by host for respawns,
 * so a later request can find the earlier one. The region loaders are a list of plain pointers by
 * player id, so a loader must be unregistered before it is destroyed.
 */
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"
#include "game/core/TeleportActivities.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/packets/SendPacket.h"
#include "game/network/packets/WorldPackets.h"
#include "game/player/Player.h"
#include "game/world/DynamicTeleporter.h"

namespace GAME {

namespace {

int GetLocalHost() { return GetConnections().GetLocalHostID(); }

// Turns world coordinates into a place relative to its region, then puts it on the floor. With a
// region offset of 1200, a world x of 1250 becomes 50. Where no region contains the point, the
// result has no region, and the caller has to test for that.
WorldVec3 FindPlace(float x, float y, float z) {
    Region* region = gEngine->GetWorld()->GetRegionContainingPoint(x, y, z);
    if (!region) return {};
    const IntVec3 offset = region->GetOffsetFromWorld();
    WorldVec3 place(
        region, {x - static_cast<float>(offset.x), y - static_cast<float>(offset.y), z - static_cast<float>(offset.z)});
    place.TranslateToFloor();
    return place;
}

// A player whose object doesn't exist here is passed over, and so counts as being elsewhere.
bool IsAnyPlayerIn(const Region& region) {
    return std::ranges::any_of(gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame(), [&](unsigned playerId) {
        const Player* player = ObjectManager::GetObject<Player>(playerId);
        return player && player->GetRegion() == &region;
    });
}

// A client's packet doesn't tell whether the teleporter makes its target level ready again. The client's player is
// beside it, but the copy here may still be on the way.
bool ResetsTargetLevel(unsigned playerId, TeleportEffect effect) {
    constexpr float kReach = 10;  // metres
    const Player* player = ObjectManager::GetObject<Player>(playerId);
    if (!player || effect != TeleportEffect::Teleporter) return false;
    std::vector<DynamicTeleporter*> teleporters;
    GetEntitiesInSphere(teleporters, player->GetRegion(), {player->GetCoords().GetRegionPosition(), kReach});
    // Only the nearest teleporter decides: with one at 3 metres and one at 7, the second is
    // ignored. An empty list gives end(), which is tested below before it is dereferenced.
    const auto nearest = std::ranges::min_element(teleporters, CloserToPoint{player->GetCoords()});
    return nearest != teleporters.end() && (*nearest)->ResetsTargetLevel();
}

// The camera values stay 0 when the receivers only watch the traveller and have no use for his
// view.
StartTeleportPacket MakeTeleportPacket(unsigned playerId, float x, float y, float z, TeleportEffect effect,
                                       float cameraYaw = 0, float cameraDistance = 0) {
    return FillPacket<StartTeleportPacket>(GetLocalHost(), playerId, x, y, z, cameraYaw, cameraDistance, effect);
}

// Picks one of four activities by two questions: is this machine a client, and is the character
// controlled here? On the server, for example, a client's player gets
// TeleportNonLocalServerActivity, while on a third machine he gets TeleportActivityBase.
std::unique_ptr<GameActivity> CreateTeleportActivity(unsigned characterId, const Destination& destination) {
    const bool isLocal = GetConnections().IsControlledHere(characterId);
    if (gEngine->IsNetworkClient()) {
        if (isLocal) return std::make_unique<TeleportLocalClientActivity>(characterId, destination);
        return std::make_unique<TeleportActivityBase>(characterId, destination);
    }
    if (isLocal) return std::make_unique<TeleportLocalServerActivity>(characterId, destination);
    return std::make_unique<TeleportNonLocalServerActivity>(characterId, destination);
}

}  // namespace

// --- Teleports -------------------------------------------------------------------------------------------------------

void GameEngine::InitiatePlayerTeleport(float x, float y, float z, TeleportEffect effect, bool resetTargetLevel) {
    const Player* player = GetMainPlayer();
    if (!player || !player->IsAlive()) return;
    const WorldCamera& camera = *GetCamera();
    // Passing the local host together with the local player's id is what makes
    // InstallTeleportActivity send the packet.
    InstallTeleportActivity(GetLocalHost(), GetPlayerId(), x, y, z, camera.GetCameraYaw(), camera.GetCameraDistance(),
                            effect, resetTargetLevel);
}

void GameEngine::InstallTeleportActivity(const int& hostId, unsigned characterId, float x, float y, float z,
                                         float cameraYaw, float cameraDistance, TeleportEffect effect,
                                         bool resetTargetLevel) {
    auto* character = ObjectManager::GetObject<Character>(characterId);
    if (!character) return;
    // Held by reference, so that the id stored at the end replaces the one of this character's
    // last teleport.
    unsigned& latest = m_game->teleportActivities[characterId];
    // Whoever sets out again on another machine has arrived there, even if his last journey still goes on here.
    const bool isOnlooker = gEngine->IsNetworkClient() && !GetConnections().IsControlledHere(characterId);
    GameActivity* last = isOnlooker ? m_parts->activities.GetActivity(latest) : nullptr;
    if (last) last->Abort();
    // Tested after the abort above, so that the flag is read as the abort left it. On the server,
    // and for a character controlled here, nothing is aborted and a second request during a
    // teleport is dropped.
    if (character->IsTeleporting()) return;
    const WorldVec3 place = FindPlace(x, y, z);
    // Leaves before a packet is sent or the flag is set, so there is nothing to undo.
    if (!place.GetRegion()) {
        gEngine->Log(kLogInvalid, "GameEngine: no region at teleport target (%g, %g, %g)", x, y, z);
        return;
    }

    // Only a teleport of this machine's own player that began here is announced. The inbound
    // handlers pass the other side's host, which keeps a received teleport from being sent back.
    if (hostId == GetLocalHost() && characterId == GetPlayerId()) {
        if (gEngine->IsNetworkClient())
            CtoS_StartTeleportOutbound(characterId, x, y, z, cameraYaw, cameraDistance, effect);
        else
            StoC_StartTeleportOutbound(characterId, x, y, z, cameraYaw, cameraDistance, effect);
    }
    // The traveller counts too, as he hasn't moved yet: a teleport within one region never resets
    // it. On a network client the flag has no effect.
    if (resetTargetLevel && IsServerOrSingle() && !IsAnyPlayerIn(*place.GetRegion()))
        gEngine->GetWorld()->ResetLevel(place.GetRegion());

    character->SetIsTeleporting(true);
    // A copy of the present coordinates in which only the position is replaced, so the character
    // keeps his orientation.
    WorldCoords coords = character->GetCoords();
    coords.Translation(place);
    latest = m_parts->activities.Add(CreateTeleportActivity(characterId, {coords, cameraYaw, cameraDistance}));
}

void GameEngine::CtoS_StartTeleportInbound(const int& host, unsigned playerId, float x, float y, float z,
                                           float cameraYaw, float cameraDistance, TeleportEffect effect) {
    // The teleporter is looked up while the arguments are evaluated, before the journey starts,
    // because the search is made around the player's present position.
    InstallTeleportActivity(host, playerId, x, y, z, cameraYaw, cameraDistance, effect,
                            ResetsTargetLevel(playerId, effect));
    ServerPropegateTeleport(playerId, x, y, z, effect);
}

void GameEngine::StoC_StartTeleportInbound(unsigned playerId, float x, float y, float z, float cameraYaw,
                                           float cameraDistance, TeleportEffect effect) {
    InstallTeleportActivity(ConnectionManager::kServerHost, playerId, x, y, z, cameraYaw, cameraDistance, effect,
                            false);
}

void GameEngine::CtoS_StartTeleportOutbound(unsigned playerId, float x, float y, float z, float cameraYaw,
                                            float cameraDistance, TeleportEffect effect) {
    StartTeleportPacket packet = MakeTeleportPacket(playerId, x, y, z, effect, cameraYaw, cameraDistance);
    GetConnections().Send(&packet);
}

void GameEngine::StoC_StartTeleportOutbound(unsigned playerId, float x, float y, float z, float cameraYaw,
                                            float cameraDistance, TeleportEffect effect) {
    StartTeleportPacket packet = MakeTeleportPacket(playerId, x, y, z, effect, cameraYaw, cameraDistance);
    GetConnections().SendToClients(&packet);
}

// Leaves out the traveller, who started the teleport himself, and the server's own player, whose
// machine has just installed it. If the server plays 1 and clients play 2 and 3, a teleport of 2
// is sent only to the host of 3.
void GameEngine::ServerPropegateTeleport(unsigned playerId, float x, float y, float z, TeleportEffect effect) {
    StartTeleportPacket packet = MakeTeleportPacket(playerId, x, y, z, effect);
    for (const unsigned otherId : GetPlayerManagerClient()->GetAllPlayersInGame()) {
        if (otherId == playerId || otherId == GetPlayerId()) continue;
        GetConnections().SendToHost(&packet, GetHostOfObject(otherId));
    }
}

// --- Respawning ------------------------------------------------------------------------------------------------------

unsigned GameEngine::StartRespawnForLocalPlayer(const WorldCoords& coords, float cameraYaw, float cameraDistance) {
    const Destination destination{coords, cameraYaw, cameraDistance};
    if (!gEngine->IsNetworkClient())
        return m_parts->activities.Add(std::make_unique<RespawnLocalServerActivity>(GetPlayerId(), destination));
    // A client asks the server for its part of the respawn and starts its own activity without
    // waiting for an answer. Only the position and the camera are sent.
    CtoS_InitiateServerRespawnLoaderOutbound(coords, cameraYaw, cameraDistance);
    return m_parts->activities.Add(std::make_unique<RespawnLocalClientActivity>(GetPlayerId(), destination));
}

void GameEngine::CtoS_InitiateServerRespawnLoaderOutbound(const WorldVec3& location, float cameraYaw,
                                                          float cameraDistance) {
    Send<StartServerRespawnPacket>(GetLocalHost(), GetPlayerId(), location, cameraYaw, cameraDistance);
}

void GameEngine::CtoS_StartServerRespawnInbound(const int&, unsigned playerId, const WorldVec3& location,
                                                float cameraYaw, float cameraDistance) {
    // One slot for each host, held by reference so that the new id overwrites the old. An activity
    // that is gone or ready makes room for the next.
    unsigned& respawn = m_game->respawnActivities[static_cast<size_t>(GetHostOfObject(playerId))];
    const GameActivity* running = m_parts->activities.GetActivity(respawn);
    if (running && !running->IsReady()) return;  // one at a time, however often a client asks
    // The coordinates are built from the position alone, since the packet carries no orientation.
    respawn = m_parts->activities.Add(std::make_unique<RespawnNonLocalServerActivity>(
        playerId, Destination{WorldCoords(location), cameraYaw, cameraDistance}));
}

// --- Region loaders --------------------------------------------------------------------------------------------------

void GameEngine::RegisterNRLoader(unsigned playerId, NetworkRegionLoaderBase* loader) {
    m_game->regionLoaders.emplace_back(playerId, loader);
}

// Removes by loader and not by player, so another loader of the same player stays. A loader that
// isn't in the list changes nothing.
void GameEngine::UnregisterNRLoader(NetworkRegionLoaderBase* loader) {
    std::erase_if(m_game->regionLoaders, [loader](const auto& entry) { return entry.second == loader; });
}

// Registering doesn't check for duplicates. If a player has two loaders, the one registered first
// is found until it is unregistered.
NetworkRegionLoaderBase* GameEngine::FindNRLoader(unsigned playerId) const {
    const auto found =
        std::ranges::find(m_game->regionLoaders, playerId, &std::pair<unsigned, NetworkRegionLoaderBase*>::first);
    return found == m_game->regionLoaders.end() ? nullptr : found->second;
}

void GameEngine::CtoS_HandleNRLoaderStateChangeOutbound(unsigned playerId, int state) {
    Send<NRLoaderStatePacket>(playerId, state);
}

void GameEngine::StoC_HandleNRLoaderStateChangeOutbound(unsigned playerId, int state) {
    SendToClients<NRLoaderStatePacket>(playerId, state);
}

// A state for a player without a registered loader is dropped and not kept for later, so the
// loader has to be registered before the packet arrives.
void GameEngine::CtoS_HandleNRLoaderStateChangeInbound(unsigned playerId, int state) {
    if (NetworkRegionLoaderBase* loader = FindNRLoader(playerId)) loader->SetState(state);
}

// Both directions are handled alike, because each machine looks the player up in its own list.
void GameEngine::StoC_HandleNRLoaderStateChangeInbound(unsigned playerId, int state) {
    CtoS_HandleNRLoaderStateChangeInbound(playerId, state);
}

// Works out the view on a temporary camera, so the game's own camera isn't disturbed and the view
// can be that of a player on another machine.
void GameEngine::GetFrustumForPlayer(WorldFrustum& out, const WorldVec3& position, float yaw, float distance,
                                     float pitch) const {
    WorldCamera camera;
    camera.SetTarget(position);
    camera.SetCameraYaw(yaw);
    camera.SetCameraDistance(distance);
    camera.SetCameraPitch(pitch);
    out = camera.GetFrustum();
}

}  // namespace GAME
