#include "engine/core/AsyncWorker.h"
#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"
#include "game/core/PetBonuses.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerManagerServer.h"

namespace GAME {

Player* GameEngine::GetMainPlayer() const { return nullptr; }
unsigned GameEngine::GetPlayerId() const { return GetPlayerManagerClient()->GetMainPlayer(); }

std::wstring GameEngine::GetPlayerName(unsigned playerId) const {
    return GetPlayerManagerClient()->GetPlayerName(playerId);
}

void GameEngine::GetPlayerInfo(PlayerInfo& out) {
    if (!AsyncWorker::IsThisThreadWorker()) {
        GetPlayerManagerClient()->GetPlayerInfo(out);
        out.gameDifficulty = static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty());
        const CriticalSectionLock lock(m_parts->workerLock);
        m_parts->playerInfo = out;
        return;
    }
    const CriticalSectionLock lock(m_parts->workerLock);
    out = m_parts->playerInfo;
}

LootMode GameEngine::GetLootMode() const {
    const bool isInstanced = gEngine->IsNetworkEnabled() && gEngine->GetGameInfo()->GetInstancedLoot();
    return isInstanced ? LootMode::Instanced : LootMode::Shared;
}

void GameEngine::RemovePlayerFromGame(int host) {
    if (PlayerManagerServer* server = GetPlayerManagerServer()) server->RemovePlayerFromGame(host);
    GetPlayerManagerClient()->RemovePlayerFromGame(host);
    m_petBonuses->RemoveOfHost(host);
}

void GameEngine::BanPlayer(unsigned, bool) {}
void GameEngine::SetPlayerCompletedLevel(bool) {}
bool GameEngine::GetPlayerUnlockedLevel() const { return false; }
void GameEngine::GameWon(unsigned) {}
bool GameEngine::DevotionPointsInUse() const { return false; }

void GameEngine::SendInspectRequest(unsigned) {}
void GameEngine::HandleInspectRequest(unsigned) {}
void GameEngine::HandleInboundInspectHelper(const InspectHelperPacket&) {}

// --- Parties --------------------------------------------------------------------------------------------------------

void GameEngine::SendPartyRequestResponse(unsigned, unsigned, bool) {}

void GameEngine::RegisterPartyRequestResponse(unsigned playerId, bool accepted) {
    m_parts->partyResponses.push_back({playerId, accepted});
}

unsigned GameEngine::GetNumPartyRequestResponses() const {
    return static_cast<unsigned>(m_parts->partyResponses.size());
}

PartyRequestResponse GameEngine::GetTopPartyRequestResponse() {
    if (m_parts->partyResponses.empty()) return {};
    const PartyRequestResponse response = m_parts->partyResponses.front();
    m_parts->partyResponses.pop_front();
    return response;
}

void GameEngine::InvitePlayerToParty(unsigned invitedId, int party) {
    const unsigned mainPlayerId = GetPlayerId();
    if (GetPartyManager()->GetNumInPlayersParty(mainPlayerId) == 1) {
        DisplayMessageRemote(mainPlayerId, invitedId, true, "tagMPInviteSend");
    } else {
        GetPartyManager()->MessagePlayerInvited(party, invitedId);
    }
    GetNetworkInterface()->InvitePlayerToParty(invitedId, party);
}

// --- Reputation of the main player ----------------------------------------------------------------------------------

bool GameEngine::CanFactionBePositiveBoosted(FactionType, float) const { return false; }
bool GameEngine::CanFactionBeNegativeBoosted(FactionType, float) const { return false; }
void GameEngine::BoostFactionPositive(FactionType, float) {}
void GameEngine::BoostFactionNegative(FactionType, float) {}
bool GameEngine::IsFactionPositiveBoosted(FactionType) const { return false; }
bool GameEngine::IsFactionNegativeBoosted(FactionType) const { return false; }

// --- Pets -----------------------------------------------------------------------------------------------------------

void GameEngine::InstallPetBonus(unsigned owner, const std::string& record, unsigned seed, float jitter,
                                 unsigned level) {
    if (m_parts->isEnabled) {
        GetNetworkInterface()->SetPetBonus(owner, record, seed, jitter, level);
    } else {
        m_petBonuses->Queue({owner, record, seed, jitter, level});
    }
}

void GameEngine::UninstallPetBonus(unsigned owner, const std::string& record, unsigned seed, float jitter,
                                   unsigned level) {
    if (m_parts->isEnabled) {
        GetNetworkInterface()->RemovePetBonus(owner, record, seed, jitter, level);
    } else {
        m_petBonuses->Unqueue({owner, record, seed, jitter, level});
    }
}

void GameEngine::SetPetBonus(unsigned owner, const std::string& record, unsigned seed, float jitter, unsigned level) {
    m_petBonuses->Add({owner, record, seed, jitter, level});
}

void GameEngine::RemovePetBonus(unsigned owner, const std::string& record, unsigned seed, float jitter,
                                unsigned level) {
    m_petBonuses->Remove({owner, record, seed, jitter, level});
}

void GameEngine::ContributePetBonusCharAttributes(unsigned, const std::vector<std::string>&,
                                                  CharAttributeAccumulator&) const {}
void GameEngine::ContributePetBonusSkillAttributes(unsigned, const std::vector<std::string>&,
                                                   SkillAttributeAccumulator&) const {}
void GameEngine::ContributePetBonusDefenseAttributes(unsigned, const std::vector<std::string>&,
                                                     CombatAttributeAccumulator&) const {}
void GameEngine::ContributePetBonusOffensiveModifierAttributes(unsigned, const std::vector<std::string>&,
                                                               CombatAttributeAccumulator&) const {}
void GameEngine::ContributePetBonusRetaliationAttributes(unsigned, const std::vector<std::string>&,
                                                         CombatAttributeAccumulator&) const {}
void GameEngine::ContributePetBonusOffensiveDamageAttributes(unsigned, const std::vector<std::string>&,
                                                             CombatAttributeAccumulator&, float) const {}

void GameEngine::RegisterLocalPet(unsigned petId) { m_petBonuses->AddLocalPet(petId); }
bool GameEngine::IsLocalPet(unsigned petId) const { return m_petBonuses->IsLocalPet(petId); }
void GameEngine::UnregisterLocalPet(unsigned petId) { m_petBonuses->RemoveLocalPet(petId); }

}  // namespace GAME
