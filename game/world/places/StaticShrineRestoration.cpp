// How players find, engage and restore a shrine.
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/LevelState.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/items/loot/LootDropPlace.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerManagerServer.h"
#include "game/network/commands/FixedItemCommands.h"
#include "game/player/Player.h"
#include "game/world/places/StaticShrine.h"
#include "game/world/spawning/Proxy.h"

namespace GAME {
namespace {

// A dying guardian already counts as fallen, so the victory doesn't wait for its death to finish.
// Every other life state counts as alive, also that of a guardian which is still spawning.
bool IsAliveOrSpawning(const Monster& monster) {
    return monster.GetLifeState() != LifeState::Dying && monster.GetLifeState() != LifeState::Dead;
}

}  // namespace

void StaticShrine::UpdateSelf(int elapsedMs) {
    if (m_isDisabled) return;
    FixedActor::UpdateSelf(elapsedMs);
    Discover();
    if (gGameEngine->GetPlayerManagerServer()) {
        // A locked shrine would ignore the report, and without a player in range nobody would be rewarded.
        const bool isWaiting = m_state == StaticShrine_State::Guarded && !m_areGuardiansReported && !m_isLocked;
        // AllKilled() stands before the distance test because it also records the guardians that
        // it sees dead. Deaths are thus noted while everybody is out of range, and the report
        // waits until somebody comes back.
        if (isWaiting && AllKilled() && !AreAllPlayersAway()) {
            m_areGuardiansReported = true;
            gGameEngine->GetNetworkInterface()->HandleCleanseShrine(gGameEngine->GetPlayerId(), GetObjectId());
        }
        // Only the machine with the server's player manager updates the loot, since CleanseShrine
        // drops it only there.
        m_loot.Update(elapsedMs);
    }
    UpdateSocialTargetList();
}

// --- The main player's record of the shrine --------------------------------------------------------------------------

void StaticShrine::Discover() const {
    constexpr float kDiscoveryDistance = 50;
    constexpr unsigned kShrineTutorial = 56;
    Player* player = gGameEngine->GetMainPlayer();
    if (!player || World::GetDistance(player->GetCoords(), GetCoords()) > kDiscoveryDistance) return;
    gGameEngine->UnlockTutorialPage(kShrineTutorial, true);
    // This runs on every update while the player is near; the test keeps a known id from being
    // added each time.
    if (HasUniqueID() && !player->IsDiscoveredShrineUIDKnown(GetUniqueID()))
        player->AddDiscoveredShrineUID(GetUniqueID());
}

// Asks the player's own record and not m_state, so it can be true while the shrine is still
// dormant in this world. Without a unique id it is false for everybody, as there is nothing to
// look up.
bool StaticShrine::IsActiveForMainPlayer() const {
    const Player* player = gGameEngine->GetMainPlayer();
    return player && HasUniqueID() && player->IsShrineUIDKnown(GetUniqueID());
}

void StaticShrine::BindToLocalPlayer() {
    constexpr unsigned kDevotionTutorial = 58;
    Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    // Must come before AddShrineUID: the list is empty only as long as the player has no restored
    // shrine on record.
    if (player->GetShrineUIDs().empty()) gGameEngine->UnlockTutorialPage(kDevotionTutorial, true);
    if (HasUniqueID() && !IsActiveForMainPlayer()) player->AddShrineUID(GetUniqueID());
}

// --- Engagement -----------------------------------------------------------------------------------------------------

void StaticShrine::RequestToUse(unsigned playerId) {
    if (m_isDisabled || !gGameEngine->GetMainPlayer() || playerId != gGameEngine->GetPlayerId()) return;
    if (!HasUniqueID()) {
        gEngine->Log(kLogFailure, "StaticShrine '%s' (%u) has no UniqueID assigned!", GetObjectName().c_str(),
                     GetObjectId());
    } else if (!IsActiveForMainPlayer()) {
        gGameEngine->GetNetworkInterface()->EngageShrineRequest(playerId, GetObjectId());
    } else {
        // The player's record and the host's world can differ. A guest who restored this shrine in
        // an earlier game may find it dormant here and is told that the host hasn't activated it.
        // On the host or in single play the same dormant state gives the ordinary "activated"
        // notice.
        const bool isHostBehind = !gGameEngine->IsServerOrSingle() && m_state == StaticShrine_State::Dormant;
        const char* tag = isHostBehind ? "tagShrineHostNotActivated" : "tagShrineActivated";
        gGameEngine->AddUINotification(UINotification::kNotice, LocalizationManager::Instance().Localize(tag),
                                       /*replace=*/true);
    }
}

bool StaticShrine::IsChattingWithPlayer(unsigned playerId) const { return m_socialTargets.Contains(playerId); }
void StaticShrine::AddSocialTarget(unsigned playerId) { m_socialTargets.Add(playerId); }

// The authority's own player engages it without becoming a social target.
void StaticShrine::DeleteSocialTarget(unsigned playerId) {
    // Must be worked out before OnConversationEnd removes the player from the list. If only player
    // 7 is listed and player 9 leaves, the shrine serves another and stays engaged. If the list is
    // empty, as when the authority's own player has engaged it, there is nobody else to serve and
    // it turns dormant.
    const bool servesAnother = IsChatting() && !IsChattingWithPlayer(playerId);
    if (m_state == StaticShrine_State::Engaged && !servesAnother) m_state = StaticShrine_State::Dormant;
    OnConversationEnd(playerId);
}

// The server's list of social targets is authoritative, so a client must tell it.
void StaticShrine::OnConversationEnd(unsigned playerId) {
    if (gEngine->IsNetworkClient()) gGameEngine->GetNetworkInterface()->DisengageShrine(playerId, GetObjectId());
    m_socialTargets.Remove(playerId);
}

void StaticShrine::UpdateSocialTargetList() {
    // Goes through DeleteSocialTarget and not just Remove, so that a shrine doesn't stay engaged
    // by a player who has vanished.
    for (const unsigned playerId : m_socialTargets.FindAbsent(*this)) DeleteSocialTarget(playerId);
}

// --- Guardians ------------------------------------------------------------------------------------------------------

Proxy* StaticShrine::GetProxy() const { return ObjectManager::GetObject<Proxy>(m_proxyId); }

void StaticShrine::RunProxy() {
    Proxy* proxy = GetProxy();
    if (!proxy || IsCleansed()) return;
    proxy->DelayedRun();
    // m_state isn't set here: the command brings the new state to all machines, and UpdateSelf
    // looks for the guardians' defeat only once the state is Guarded.
    Enqueue(new StaticShrineStateChangeConfigCmd(GetObjectId(), StaticShrine_State::Guarded));
}

std::vector<unsigned> StaticShrine::GetGuardians() const {
    std::vector<unsigned> guardians;
    if (const Proxy* proxy = GetProxy()) proxy->GetPlacedObjects(guardians);
    return guardians;
}

// A guardian may have chased somebody into a level that is unloaded now. It isn't dead: it comes back with that level.
bool StaticShrine::AllKilled() {
    const Proxy* proxy = GetProxy();
    // While the proxy still has monsters to place, the list may be empty or incomplete, and an
    // empty list would pass the loop below as a victory. A missing proxy also gives false, so
    // callers that accept a shrine without guardians must ask HasProxy() first.
    if (!proxy || proxy->HasMoreToPlace()) return false;
    bool areAllKilled = true;
    for (const unsigned id : GetGuardians()) {
        // Has to come before the lookup: a recorded guardian whose corpse was unloaded with its
        // level would otherwise be found by IsSavedAnywhere and count as alive again.
        if (std::ranges::count(m_fallenGuardians, id) != 0) continue;
        const auto* guardian = ObjectManager::GetObject<Monster>(id);
        // A guardian that is present is judged by its life state. An absent one is still to be
        // defeated if some level has it saved, and counts as defeated if none has. The loop goes
        // on after a living one, so that later deaths in the list are recorded too.
        if (guardian && !IsAliveOrSpawning(*guardian))
            m_fallenGuardians.push_back(id);
        else if (guardian || LevelState::IsSavedAnywhere(id))
            areAllKilled = false;
    }
    return areAllKilled;
}

// --- Cleansing ------------------------------------------------------------------------------------------------------

bool StaticShrine::IsCleansed() const {
    const StaticShrine_State state = GetLastingState();
    return state == StaticShrine_State::Restoring || state == StaticShrine_State::Restored;
}

// A guest who is out of range would restore the shrine without a reward for anybody. For a shrine without a range, he
// must be near enough to use it.
bool StaticShrine::IsInReachOf(unsigned playerId) const {
    constexpr float kMargin = 5;
    if (!gEngine->IsNetworkServer() || playerId == gGameEngine->GetPlayerId()) return true;
    const auto* player = ObjectManager::GetObject<Player>(playerId);
    // The larger of the two distances counts. With a bind radius of 20 and a usable range of 3, a
    // guest may be 20 away; with a bind radius of 0, he may be 3 + 5 = 8 away.
    return player && World::GetDistance(player->GetCoords(), GetCoords()) <=
                         std::max(m_bindRadius, GetUsableRange(player->GetRadius()) + kMargin);
}

void StaticShrine::CleanseShrine() {
    // A shrine without a proxy skips the guardian test, which is how offerings alone can restore
    // it. With a proxy, AllKilled() is asked again here, whoever has requested the cleansing.
    if (m_isDisabled || m_isLocked || IsCleansed() || (HasProxy() && !AllKilled())) return;
    m_isRewardGiven = true;
    if (PlayerManagerServer* server = gGameEngine->GetPlayerManagerServer()) {
        // With nobody in range, both loot and reward are left out, but the shrine is restored all
        // the same by the command below.
        if (const std::vector<unsigned> players = FindPlayersInRange(); !players.empty()) {
            DropLoot();
            server->HandleShrineReward(GetObjectId(), players);
        }
    }
    Enqueue(new StaticShrineStateChangeConfigCmd(GetObjectId(), StaticShrine_State::Restoring));
}

bool StaticShrine::IsInRange(const Player& player) const {
    return World::GetDistance(player.GetCoords(), GetCoords()) <= m_bindRadius;
}

// True if nobody is in range for the reward, as when the guardians were killed far from the shrine. Never true for a
// shrine without a range, which rewards nobody.
bool StaticShrine::AreAllPlayersAway() const {
    const std::vector<unsigned> players = gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame();
    // A player who isn't loaded or has no region counts as away. An empty player list gives false,
    // not true.
    return m_bindRadius > 0 && !players.empty() && std::ranges::none_of(players, [this](unsigned id) {
               const auto* player = ObjectManager::GetObject<Player>(id);
               return player && player->GetRegion() && IsInRange(*player);
           });
}

std::vector<unsigned> StaticShrine::FindPlayersInRange() const {
    std::vector<unsigned> players;
    for (const unsigned id : gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame()) {
        const auto* player = ObjectManager::GetObject<Player>(id);
        // These tests match those in AreAllPlayersAway. Keep them alike, or UpdateSelf could
        // report the guardians' defeat at a moment when this finds nobody to reward.
        if (!player || !player->GetRegion())
            gEngine->Log(kLogFailure, "Player or Player Region is invalid.");
        else if (!IsInRange(*player))
            gEngine->Log(kLogInfo, "Player (%u) is too far away.", id);
        else
            players.push_back(id);
    }
    return players;
}

// Loot also drops for players who are too far away for the reward.
void StaticShrine::DropLoot() {
    m_loot.Load(this, ObjectManager::LoadTableFile(m_lootTable), /*preventEasyDrops=*/false);
    m_loot.SetReceivingPlayers(gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame());
    m_loot.GenerateLoot();
    m_loot.StartSharedDrop(1);
}

WorldCoords StaticShrine::GetLootDropCoords() const { return FindLootDropCoords(*this, GetCenterOfMass()); }
float StaticShrine::GetLootDropRadius() const { return FindLootDropRadius(*this); }

}  // namespace GAME
