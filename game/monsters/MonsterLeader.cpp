// A monster's leader, and the banners that show it.
#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterBio.h"
#include "game/core/GameEngine.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/network/packets/PartyPackets.h"
#include "game/player/Player.h"
#include "game/quests/FactionManager.h"

namespace GAME {

// Followers get forced updates even where no player is near, because their leader may be elsewhere.
void Monster::SetLeader(unsigned leaderId) {
    if (std::exchange(m_leaderId, leaderId) != leaderId) GetBio().AttributesHaveChanged();  // pet bonuses
    // A client may receive the follower before its leader.
    const bool follows =
        gEngine->IsNetworkClient() ? leaderId != 0 : ObjectManager::GetObject<Character>(leaderId) != nullptr;
    if (follows && !m_isForciblyUpdated) {
        gEngine->RegisterForForcedUpdates(GetObjectId());
        m_isForciblyUpdated = true;
    } else if (leaderId == 0 && m_isForciblyUpdated) {
        gEngine->UnregisterForForcedUpdates(GetObjectId());
        m_isForciblyUpdated = false;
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
    if (GetLeader() != leaderId) m_previousLeaderId = GetLeader();  // never its own previous leader
    m_joinMs = ms;
    GetFactionPack() = leader->GetFactionPack();
    SetLeader(leaderId);
    ClearAnger();
    m_leaderIsPlayer = DynamicCast<Player>(leader) != nullptr;

    if (showBanner && gGameEngine) {
        const LoadTable& record = gGameEngine->GetDatabase();
        const bool servesPlayer = GetFaction() == FactionType::Player;
        SetConvertBanner(servesPlayer ? record.GetString("playerPetBannerName")
                                      : record.GetString("monsterPetBannerName"));
        m_isMindControlled = servesPlayer;
    }
    if (ms != kForGood) EnableConvertEffect(true);
}

// The server tells its clients, because whoever first saw the monster charmed doesn't know for how long. A client that
// knows counts the time itself: the message may be late, and would end the next charm.
void Monster::UnJoinLeader(bool restoreFaction) {
    if (gEngine->IsNetworkClient() && m_joinMs > 0) return;
    if (gEngine->IsNetworkServer()) {
        UnJoinLeaderPacket packet;
        packet.m_petId = GetObjectId();
        packet.m_revertTeam = restoreFaction;
        GetConnections().SendToClients(&packet);
    }
    RemoveConvertBanner();
    m_joinMs = kForGood;
    if (restoreFaction) GetFactionPack() = m_originalFactionPack;
    SetLeader(std::exchange(m_previousLeaderId, 0));
    m_leaderIsPlayer = ObjectManager::GetObject<Player>(m_leaderId) != nullptr;
    m_convertLevel = 0;
    ClearAnger();
    EnableConvertEffect(false);
}

unsigned Monster::GetConvertLevel() const { return m_convertLevel != 0 ? m_convertLevel : GetCharLevel(); }

void Monster::UpdateLeader(int elapsedMs) {
    auto* leader = ObjectManager::GetObject<Character>(m_leaderId);
    const bool isDecidedHere = !gEngine->IsNetworkClient();  // a client may lack the leader
    const bool isOver = m_joinMs > 0 && ((m_joinMs -= elapsedMs) <= 0 || (isDecidedHere && !leader));
    if (isOver || (isDecidedHere && gGameEngine->GetFactionManager()->IsFoe(this, leader, false)))
        return UnJoinLeader(true);
    if (m_joinMs > 0) return;
    if (leader && DynamicCast<Pet>(this) && DynamicCast<Player>(leader)) GetFactionPack() = leader->GetFactionPack();
    if ((leader && leader->IsAlive()) || !isDecidedHere) return;
    auto* controller = ObjectManager::GetObject<ControllerCombat>(GetControllerId());
    if (!m_leaderIsPlayer) {
        UnJoinLeader(true);
    } else if (controller) {
        controller->KillMe(GetDismissBehavior());
    }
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
