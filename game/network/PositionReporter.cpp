#include "game/network/PositionReporter.h"

#include <algorithm>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/EntityReplicator.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/CharacterMovementManager.h"
#include "game/core/GameEngine.h"
#include "game/network/PlayerManagerServer.h"
#include "game/network/packets/SendPacket.h"
#include "game/network/packets/WorldPackets.h"
#include "game/player/Player.h"

namespace GAME {
namespace {

constexpr float kSlight = 0.5f, kFarOff = 10;  // metres
constexpr int kReportsOfRest = 3;              // of the same place: the character stands still

bool IsWithin(float metres, const WorldVec3& a, const WorldVec3& b) {
    return World::GetDistanceSquared(a, b) <= metres * metres;
}

}  // namespace

void PositionReporter::Report() {
    PlayerPositionUpdatePacket packet;
    for (const unsigned id : GetNextToReport()) {
        const auto* character = ObjectManager::GetObject<Character>(id);
        if (!character || !character->IsInWorld() || !character->IsAlive()) continue;
        packet.m_playerIds.push_back(id);
        packet.m_positions.push_back(character->GetCoords());
    }
    for (const PlayerNetBasicInfo& info : gGameEngine->GetPlayerManagerServer()->GetPlayerList()) {
        const Player* player = ObjectManager::GetObject<Player>(info.heartbeat.playerId);
        if (!player || player->IsTeleporting() || m_staleReports.contains(info.heartbeat.playerId)) continue;
        packet.m_playerIds.push_back(info.heartbeat.playerId);
        packet.m_positions.push_back(info.heartbeat.position);
    }
    Take(packet);
    GetConnections().SendToClients(&packet);
}

// A few characters at a time, each in as many reports as it takes to see that it stands still.
std::span<const unsigned> PositionReporter::GetNextToReport() {
    constexpr size_t kMostAtOnce = 50;
    if (m_numReports++ % kReportsOfRest == 0) {
        m_toReport.resize(m_toReport.size() - std::min(m_toReport.size(), kMostAtOnce));
        if (m_toReport.empty()) {
            m_toReport = GetConnections().GetReplicator().GetKnownToClients();
            std::erase_if(m_toReport, [](unsigned id) {
                const auto* character = ObjectManager::GetObject<Character>(id);
                return !character || DynamicCast<Player>(character);
            });
        }
    }
    return std::span(m_toReport).last(std::min(m_toReport.size(), kMostAtOnce));
}

// A player's own machine tells the others where that player is. All else jumps or falls on the server alone.
void PositionReporter::NoteJump(unsigned objectId) {
    if (GetConnections().GetHostOfPlayer(objectId) >= 0) {
        m_staleReports[objectId] = 0;
        return;
    }
    const auto* entity = ObjectManager::GetObject<Entity>(objectId);
    if (!entity || !GetConnections().GetReplicator().IsKnownToAnyClient(objectId)) return;
    SendToClients<UpdatePositionPacket>(GetConnections().GetLocalHostID(), objectId, entity->GetCoords());
}

// The server moves a client's player before that client does, so one more heartbeat may have the old position.
void PositionReporter::NoteReport(unsigned playerId, const WorldVec3& place) {
    const auto stale = m_staleReports.find(playerId);
    if (stale == m_staleReports.end()) return;
    const Player* player = ObjectManager::GetObject<Player>(playerId);
    if (!player || IsWithin(kFarOff, player->GetCoords(), place) || ++stale->second > 1) m_staleReports.erase(stale);
}

void PositionReporter::NoteTeleport(unsigned playerId, const WorldVec3& from, const WorldVec3& to) {
    if (GetConnections().GetHostOfPlayer(playerId) >= 0) m_teleports[playerId] = {from, to, GetGameTime()};
}

bool PositionReporter::IsFromBeforeTeleport(unsigned playerId, const WorldVec3& place) const {
    constexpr int kLongestWayMs = 3000;
    const auto found = m_teleports.find(playerId);
    if (found == m_teleports.end() || GetGameTimeSince(found->second.atMs) > kLongestWayMs) return false;
    return World::GetDistance(place, found->second.from) < World::GetDistance(place, found->second.to);
}

// True once character and copy have stayed in their places for several reports: one report may be a second old.
bool PositionReporter::Rest::Note(const WorldVec3& newReport, const WorldVec3& newPlace) {
    constexpr float kSamePlace = 0.1f;
    const bool isSame = IsWithin(kSamePlace, newReport, report) && IsWithin(kSamePlace, newPlace, place);
    report = newReport;
    place = newPlace;
    numReports = isSame ? numReports + 1 : 1;
    return numReports >= kReportsOfRest;
}

// Copies move on their own, and are corrected when they stand still elsewhere than the original does. Those of players
// are also corrected when they have drifted far; others begin each of their moves where the server tells.
void PositionReporter::Take(const PlayerPositionUpdatePacket& packet) {
    std::map<unsigned, Rest> previous = std::exchange(m_rests, {});
    for (size_t i = 0; i < std::min(packet.m_playerIds.size(), packet.m_positions.size()); ++i) {
        const unsigned id = packet.m_playerIds[i];
        const WorldVec3& place = packet.m_positions[i];
        Character* copy = ObjectManager::GetObject<Character>(id);
        if (!copy || id == gGameEngine->GetPlayerId() || !place.GetRegion()) continue;
        const bool standsStill = (m_rests[id] = previous[id]).Note(place, copy->GetCoords());
        if (!standsStill && !DynamicCast<Player>(copy)) continue;
        if (IsWithin(standsStill ? kSlight : kFarOff, copy->GetCoords(), place) || copy->IsTeleporting()) continue;
        const bool isNear = IsWithin(kFarOff, copy->GetCoords(), place);
        if (!isNear || !copy->GetMovementManager().CorrectCopy(place)) copy->SetPathPosition(place);
    }
}

}  // namespace GAME
