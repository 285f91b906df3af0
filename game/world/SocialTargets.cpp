/*
 * Keeps the ids of engaged players in order of arrival, without duplicates, and tells by distance
 * who is near enough. FindAbsent only reports: an id stays in the list until Remove is called for
 * it.
 */
#include "game/world/SocialTargets.h"

#include <algorithm>
#include <iterator>

#include "engine/core/Engine.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Entity.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/network/PlayerManagerClient.h"
#include "game/world/FixedActor.h"

namespace GAME {

// The reach is generous, because the server may know a guest's position only as it was a second ago.
bool SocialTargets::IsInReach(unsigned playerId, const Entity& owner) {
    constexpr float kReach = 25;
    // On a client each id counts as a guest's, on a server each id but that of its own player.
    // Otherwise nobody is a guest, and any distance will do.
    const bool isGuest =
        gEngine->IsNetworkClient() || (gEngine->IsNetworkServer() && playerId != gGameEngine->GetPlayerId());
    if (!isGuest) return true;
    const auto* player = ObjectManager::GetObject<Entity>(playerId);
    const auto* fixedActor = DynamicCast<FixedActor>(&owner);  // some can be used from farther away
    const float reach = fixedActor ? fixedActor->GetUsableRange(kReach) : kReach;
    // A guest without an object is out of reach. At exactly the reach, 25 by default, he is still
    // in.
    return player && World::GetDistance(player->GetCoords(), owner.GetCoords()) <= reach;
}

bool SocialTargets::Contains(unsigned playerId) const { return std::ranges::count(m_players, playerId) > 0; }

void SocialTargets::Add(unsigned playerId) {
    if (!Contains(playerId)) m_players.push_back(playerId);
}

std::vector<unsigned> SocialTargets::FindAbsent(const Entity& owner) const {
    std::vector<unsigned> absent;
    if (m_players.empty() || !gEngine->IsNetworkServer()) return absent;
    // The ids go into a list of their own, so the caller can call Remove while walking through it.
    std::ranges::copy_if(m_players, std::back_inserter(absent), [&owner](unsigned playerId) {
        return !gGameEngine->GetPlayerManagerClient()->IsPlayerInGame(playerId) || !IsInReach(playerId, owner);
    });
    return absent;
}

}  // namespace GAME
