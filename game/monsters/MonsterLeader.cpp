// A monster's leader, and the banners that show it.
#include <algorithm>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/EntityReplicator.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/LevelState.h"
#include "engine/world/Region.h"
#include "game/character/CharacterBio.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/monsters/MonsterControllers.h"
#include "game/network/MessageDelay.h"
#include "game/network/packets/PartyPackets.h"
#include "game/network/packets/SendPacket.h"
#include "game/player/PetPen.h"
#include "game/player/Player.h"

namespace GAME {

// A chain with more leaders than this is taken for a ring.
static constexpr int kMaxLeaders = 100;

// Followers get forced updates even where no player is near, because their leader may be elsewhere.
void Monster::SetLeader(Leadership leader) {
    if (std::exchange(m_leader, leader).id != leader.id) GetBio().AttributesHaveChanged();  // pet bonuses
    // A client may receive the follower before its leader.
    const bool follows =
        gEngine->IsNetworkClient() ? leader.id != 0 : ObjectManager::GetObject<Character>(leader.id) != nullptr;
    if (follows && !m_isFollower) {
        gEngine->RegisterForForcedUpdates(GetObjectId());
        m_unloadingHandler.Register();
        m_isFollower = true;
    } else if (leader.id == 0 && m_isFollower) {
        gEngine->UnregisterForForcedUpdates(GetObjectId());
        m_unloadingHandler.UnRegister();
        m_isFollower = false;
    }
}

void Monster::RegisterAsPet(unsigned leaderId) {
    constexpr unsigned kPetTutorial = 34;
    if (!GetShowStatusWidget() || !gGameEngine || gGameEngine->GetPlayerId() != leaderId) return;
    if (!gGameEngine->IsLocalPet(GetObjectId())) gGameEngine->RegisterLocalPet(GetObjectId());
    gGameEngine->UnlockTutorialPage(kPetTutorial, true);
}

void Monster::JoinMe(unsigned leaderId, int ms, bool showBanner, bool suppressRegistration) {
    if (!suppressRegistration && leaderId != 0 && ms == kForGood) RegisterAsPet(leaderId);
    if (m_joinMs > 0) {
        gEngine->Log(kLogInfo, "Monster::JoinMe() called on (%u): has already joined.", GetObjectId());
        return;
    }
    const auto* leader = ObjectManager::GetObject<Character>(leaderId);
    if (!leader || leader == this) {
        gEngine->Log(kLogInvalid, "Monster::JoinMe() called by invalid target %u", leaderId);
        return;
    }
    m_convertLevel = leader->GetConvertLevel();
    // A second join by the same leader must not make him his own predecessor. But a leader who charms his own follower
    // leads it again afterwards.
    if (GetLeader() != leaderId || ms > 0) m_formerLeader = m_leader;
    m_joinMs = ms;
    GetFactionPack() = leader->GetFactionPack();
    SetLeader({leaderId, DynamicCast<Player>(leader) != nullptr});
    ClearAnger();

    if (showBanner) ShowWhoseItIs();
    if (ms != kForGood) EnableConvertEffect(true);
}

// The server tells its clients when a charm ends, because it can end early. A client that has counted the time down
// itself ignores the message, which may arrive during the next charm.
void Monster::UnJoinLeader(bool restoreFaction) {
    const std::optional<int> endMs = std::exchange(m_charmEndMs, std::nullopt);
    if (gEngine->IsNetworkClient() && endMs && GetGameTimeSince(*endMs) < kLongestMessageDelayMs) return;
    if (gEngine->IsNetworkServer()) TellClientsOfRelease(restoreFaction);
    LeaveLeader(restoreFaction);
    // A client that has missed the charm doesn't know its former leader.
    if (gEngine->IsNetworkServer() && GetLeader() != 0) GetConnections().GetReplicator().SendAgain(GetObjectId());
}

// The monster's next master isn't told if he doesn't see it: his machine would take the message for the loss of his
// pet.
void Monster::TellClientsOfRelease(bool restoreFaction) const {
    ConnectionManager& connections = GetConnections();
    const int nextMaster = connections.GetHostOfPlayer(m_formerLeader.id);
    for (int host = ConnectionManager::kFirstClientHost; host < ConnectionManager::kNumHosts; ++host) {
        if (host != nextMaster || connections.GetReplicator().HasObject(host, GetObjectId()))
            SendToHost<UnJoinLeaderPacket>(host, GetObjectId(), restoreFaction);
    }
}

// A released pet must not be dismissed together with the pets of its former master.
static void LeavePens(const Monster& pet) {
    if (gGameEngine) gGameEngine->UnregisterLocalPet(pet.GetObjectId());
    const auto* master = ObjectManager::GetObject<Character>(pet.GetLeader());
    if (!master) return;
    for (PetPen* pen : {&master->GetPetPen(), &master->GetQuestPetPen()}) pen->NoteLoss(pet.GetObjectId());
}

// A monster that keeps its new faction stays where it is released. One that returns to its own faction goes home.
void Monster::LeaveLeader(bool restoreFaction) {
    if (!restoreFaction) SetSpawnPoint(GetCoords());
    RemoveConvertBanner();
    m_joinMs = kForGood;
    Leadership former = std::exchange(m_formerLeader, {});
    const auto* leader = ObjectManager::GetObject<Character>(former.id);
    const auto* monster = DynamicCast<Monster>(leader);
    if (monster && monster->IsLedBy(GetObjectId())) former = {}, leader = nullptr;  // he now follows this monster
    const bool mayReturn = restoreFaction && gEngine->IsNetworkClient();  // after a charm that the client has missed
    if (former.id == 0 && !mayReturn) LeavePens(*this);
    if (restoreFaction) GetFactionPack() = leader ? leader->GetFactionPack() : m_originalFactionPack;
    SetLeader(former);
    m_convertLevel = leader ? leader->GetConvertLevel() : 0;
    ClearAnger();
    EnableConvertEffect(false);
}

// Null for a monster without a leader, and where leaders follow each other in a ring.
Character* Monster::FindHead(unsigned (Monster::*getLeader)() const) const {
    Character* head = nullptr;
    const Monster* follower = this;
    for (int i = 0; i < kMaxLeaders; ++i) {
        auto* leader = follower ? ObjectManager::GetObject<Character>((follower->*getLeader)()) : nullptr;
        if (!leader) return head;
        head = leader;
        follower = DynamicCast<Monster>(leader);
    }
    return nullptr;
}

bool Monster::IsLedBy(unsigned characterId) const {
    unsigned leaderId = GetLeader();
    for (int i = 0; i < kMaxLeaders && leaderId != 0; ++i) {
        if (leaderId == characterId) return true;
        const auto* leader = ObjectManager::GetObject<Character>(leaderId);
        leaderId = leader ? leader->GetLeader() : 0;
    }
    return false;
}

const FactionPack& Monster::GetLastingFactionPack() const {
    return IsCharmed() ? m_originalFactionPack : GetFactionPack();
}

unsigned Monster::GetConvertLevel() const { return m_convertLevel != 0 ? m_convertLevel : GetCharLevel(); }

void Monster::UpdateLeader(int elapsedMs) {
    const auto* leader = ObjectManager::GetObject<Character>(GetLeader());
    const bool isDecidedHere = !gEngine->IsNetworkClient();
    if (isDecidedHere && gGameEngine->GetFactionManager()->IsFoe(this, leader, false))
        return UnJoinLeader(/*restoreFaction=*/true);
    if (IsCharmed()) return UpdateCharm(leader, elapsedMs);

    const bool sharesStandings = DynamicCast<Player>(leader) || DynamicCast<Pet>(leader);
    if (sharesStandings && DynamicCast<Pet>(this)) GetFactionPack() = leader->GetFactionPack();
    if (!isDecidedHere || (leader && leader->IsAlive())) return;
    if (!m_leader.isPlayer) return UnJoinLeader(/*restoreFaction=*/true);
    auto* controller = GetControllerAs<ControllerCombat>();
    if (controller) controller->KillMe(GetDismissBehavior());
}

// A client may lack the charmer, so it ends only the charms whose time is up, and leaves the rest to the server.
void Monster::UpdateCharm(const Character* charmer, int elapsedMs) {
    m_joinMs -= elapsedMs;
    const bool isTimeUp = m_joinMs <= 0;
    if (!gEngine->IsNetworkClient()) {
        if (isTimeUp || !charmer) UnJoinLeader(/*restoreFaction=*/true);
    } else if (isTimeUp) {
        m_charmEndMs = GetGameTime();
        LeaveLeader(/*restoreFaction=*/true);
    }
}

// Followers of a player stay with him, even if they are held and can't walk. Totems go with the level.
void Monster::OnLevelUnloading(const GameEvent_LevelUnloading& event) {
    ControllerMonster* controller = GetMonsterController();
    if (!controller || !IsAlive() || GetRegion() != event.region) return;
    if (controller->GetTeleportToLeaderDistance() == 0 || DynamicCast<ControllerStationaryMonster>(controller)) return;
    auto* master = DynamicCast<Player>(FindHead(&Monster::GetLastingLeader));
    if (!master || !master->IsInWorld()) return;
    if (master->GetRegion() == event.region) {
        if (GetConnections().GetHostOfPlayer(master->GetObjectId()) >= 0)  // he stays himself
            GetRegion()->GetLevelState().LetStay(GetObjectId());
        return;
    }
    controller->TeleportToLeader(master);
    if (GetRegion() == event.region) controller->TeleportAndRest(master->GetCoords());  // no room around the player
}

// --- Banners ---------------------------------------------------------------------------------------------------------

void Monster::SetBanner(Banner slot, const std::string& record) {
    RemoveBanner(slot);
    const auto* banner = ObjectManager::CreateObjectFromFile<Actor>(record);
    if (!banner) return;
    GetBanner(slot) = banner->GetObjectId();
    SetPetBanner();
}

void Monster::RemoveBanner(Banner slot) {
    const unsigned id = std::exchange(GetBanner(slot), 0);
    if (id == 0) return;
    if (m_shownBanner == id) m_shownBanner = 0;
    ObjectManager::DestroyObject(id);
    if (m_shownBanner == 0) SetPetBanner();
}

// Its faction is its leader's.
void Monster::ShowWhoseItIs() {
    if (!gGameEngine) return;
    const LoadTable& record = gGameEngine->GetDatabase();
    m_isMindControlled = GetFaction() == FactionType::Player;
    SetConvertBanner(record.GetString(m_isMindControlled ? "playerPetBannerName" : "monsterPetBannerName"));
}

void Monster::RemoveConvertBanner() {
    m_isMindControlled = false;
    RemoveBanner(Banner::Convert);
}

void Monster::RemoveAllPetBanners() {
    RemoveControlBanner();
    RemoveConvertBanner();
    RemoveBaseBanner();
}

// A banner keeps its size whatever the monster's scale.
void Monster::SetPetBanner() {
    static const Name kHead("HeadFXUP");
    if (auto* shown = ObjectManager::GetObject<Actor>(std::exchange(m_shownBanner, 0))) Detach(shown);
    const auto found = std::find_if(m_banners.rbegin(), m_banners.rend(), [](unsigned id) { return id != 0; });
    auto* banner = found == m_banners.rend() ? nullptr : ObjectManager::GetObject<Actor>(*found);
    if (!banner) return;
    const float size = banner->GetBaseScale();
    banner->SetScale(Vec3{size / GetScale().x, size / GetScale().y, size / GetScale().z});
    Attach(banner, Coords::Identity(), kHead, /*keepScale=*/false, /*upright=*/false);
    m_shownBanner = banner->GetObjectId();
}

}  // namespace GAME
