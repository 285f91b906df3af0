/*
 * Looks after the players of a session: who they are, their removal and bans, difficulty progress,
 * inspection, party invitations and faction boosts. GetMainPlayer resolves the main player's id
 * anew on each call and may return null, so the methods that use it check first. Answers that
 * arrive later wait in m_game: the ids of players to ban until a dialog is answered, and party
 * responses until they are collected. Player info is computed on the game thread and copied under
 * a lock for the worker thread.
 */
#include <algorithm>
#include <utility>

#include "engine/core/AsyncWorker.h"
#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/LocalizationManager.h"
#include "engine/graphics/Cue.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"
#include "game/core/GameUIInterface.h"
#include "game/core/rules/PetBonuses.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerManagerServer.h"
#include "game/network/packets/InspectionPackets.h"
#include "game/network/packets/PartyPackets.h"
#include "game/network/packets/SendPacket.h"
#include "game/player/Player.h"

namespace GAME {
namespace {

constexpr int kLastDifficulty = 2;
// Indexed by difficulty from 0 to kLastDifficulty, so the two must change together.
constexpr const char* kDifficultyTags[] = {"tagGameDifficultySetting01", "tagGameDifficultySetting02",
                                           "tagGameDifficultySetting03"};

}  // namespace

Player* GameEngine::GetMainPlayer() const { return ObjectManager::GetObject<Player>(GetPlayerId()); }
unsigned GameEngine::GetPlayerId() const { return GetPlayerManagerClient()->GetMainPlayer(); }

std::wstring GameEngine::GetPlayerName(unsigned playerId) const {
    return GetPlayerManagerClient()->GetPlayerName(playerId);
}

void GameEngine::GetPlayerInfo(PlayerInfo& out) {
    // Only threads other than the worker query the player manager. They also publish the result,
    // so the worker never touches the manager itself.
    if (!AsyncWorker::IsThisThreadWorker()) {
        GetPlayerManagerClient()->GetPlayerInfo(out);
        out.gameDifficulty = static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty());
        // Taken after the info has been gathered, so the worker waits only for the copy.
        const CriticalSectionLock lock(m_parts->workerLock);
        m_parts->playerInfo = out;
        return;
    }
    const CriticalSectionLock lock(m_parts->workerLock);
    // The worker gets the last published copy, which may lag behind the game, and default values
    // if nothing has been published yet.
    out = m_parts->playerInfo;
}

LootMode GameEngine::GetLootMode() const {
    // Both conditions are needed: a single-player game is Shared even if its instanced-loot
    // setting is on.
    const bool isInstanced = gEngine->IsNetworkEnabled() && gEngine->GetGameInfo()->GetInstancedLoot();
    return isInstanced ? LootMode::Instanced : LootMode::Shared;
}

void GameEngine::RemovePlayerFromGame(int host) {
    // The server's list exists only where this machine has a server manager, while the client's
    // list is cleaned up in either case.
    if (PlayerManagerServer* server = GetPlayerManagerServer()) server->RemovePlayerFromGame(host);
    GetPlayerManagerClient()->RemovePlayerFromGame(host);
    m_game->petBonuses.RemoveOfHost(host);
    m_game->riftgates.RemoveOfHost(host);  // also those of a player who was never listed
    m_game->gravestones.RemoveOfHost(host);
}

// Bans the player's host rather than everyone of that name, and never this machine itself.
void GameEngine::BanPlayer(unsigned playerId, bool ask) {
    // Read before anything else, because the question, the message to the others and the ban
    // itself all use it.
    const std::wstring name = GetPlayerName(playerId);
    const LocalizationManager& texts = LocalizationManager::Instance();
    if (ask) {
        // The dialog carries no player id. TakeBanAnswer matches answers to players by order
        // alone, so each question must add exactly one id here.
        m_game->playersToBan.push_back(playerId);
        GetDialogManager()->AddDialog(DialogType::YesNo, /*wantsAnswer=*/true, InterestedParty::BanQuestion,
                                      texts.Localize("tagMPQuestionBan", name), /*modal=*/true, /*closable=*/true);
        return;
    }
    const int host = GetHostOfObject(playerId);
    // Comes after the question branch: a question about a player on this machine can still be
    // shown, but a yes to it ends here.
    if (playerId == 0 || host == GetConnections().GetLocalHostID()) return;
    const std::wstring message = texts.Localize("tagMPMessageBan", name);
    for (const unsigned other : GetPlayerManagerClient()->GetAllPlayersInGame()) {
        if (other != playerId) DisplayWMessageRemote(other, true, message);
    }
    // Done after the others have been told; the banned player gets no message from the loop above.
    PlayerManagerClient::BanHostOf(playerId, name);
}

void GameEngine::TakeBanAnswer() {
    DialogManager& dialogs = *GetDialogManager();
    std::deque<unsigned>& players = m_game->playersToBan;
    // Pairs the oldest question with the oldest response. Asked about 7 and then 9 and answered
    // no, yes, it drops 7 and bans 9. The id is removed for a no as well, otherwise later answers
    // would shift to the wrong player.
    while (!players.empty() && dialogs.GetNumResponsesFor(InterestedParty::BanQuestion) > 0) {
        const unsigned playerId = players.front();
        players.pop_front();
        if (dialogs.GetResponseFor(InterestedParty::BanQuestion).answer == 1) BanPlayer(playerId, /*ask=*/false);
    }
}

bool GameEngine::DevotionPointsInUse() const {
    const Player* player = GetMainPlayer();
    // Points are in use when fewer are unspent than owned: 3 of 5 gives true, 5 of 5 false.
    return player && player->GetDevotionPoints() < player->GetTotalDevotionPoints();
}

// --- Difficulties ----------------------------------------------------------------------------------------------------

bool GameEngine::GetPlayerUnlockedLevel() const {
    const Player* player = GetMainPlayer();
    if (!player) return false;
    // On difficulty 0 the player must have reached 1. On 2 the cap turns 3 back into 2, so the
    // last difficulty asks for itself.
    const int next = std::min(gEngine->GetGameInfo()->GetDifficulty() + 1, kLastDifficulty);
    return player->GetGreatestDifficultyCompleted() >= next;
}

// Completing an easier difficulty again doesn't undo any progress.
void GameEngine::SetPlayerCompletedLevel(bool completed) {
    Player* player = GetMainPlayer();
    const int difficulty = gEngine->GetGameInfo()->GetDifficulty();
    // With 1 already reached, finishing difficulty 0 returns here, while finishing 1 raises the
    // value to 2. Finishing 2 leaves it at 2 because of the cap.
    if (!completed || !player || difficulty < player->GetGreatestDifficultyCompleted()) return;
    player->SetGreatestDifficultyCompleted(std::min(difficulty + 1, kLastDifficulty));
}

void GameEngine::GameWon(unsigned playerId) {
    const Pet* pet = ObjectManager::GetObject<Pet>(playerId);
    // The winner may be given as a pet; the credit then goes to its leader, whose id the party
    // check needs.
    if (pet) playerId = pet->GetLeader();
    const Player* player = GetMainPlayer();
    const bool isOurs = GetPlayerManagerClient()->IsPlayerInList(playerId) &&
                        GetPartyManager()->AreInPartyTogether(playerId, GetPlayerId());
    const int difficulty = gEngine->GetGameInfo()->GetDifficulty();
    // Must be tested before SetPlayerCompletedLevel, which raises the stored value. Afterwards a
    // first win on difficulty 0 would compare 0 with 1 and look like a repeat, so the announcement
    // would be lost.
    if (!player || !isOurs || difficulty < player->GetGreatestDifficultyCompleted()) return;
    SetPlayerCompletedLevel(true);
    // Nothing further can be unlocked after the last difficulty, and its index plus one would lie
    // past the end of kDifficultyTags.
    if (difficulty == kLastDifficulty) return;
    const LocalizationManager& texts = LocalizationManager::Instance();
    gEngine->ShowCinematicText(texts.Localize("tagDifficultyUnlocked"),
                               texts.Localize("tagDifficultyLevelUnlocked", kDifficultyTags[difficulty + 1]),
                               CinematicTextType::General, {1, 1, 1, 1});
}

// --- Inspection ------------------------------------------------------------------------------------------------------

void GameEngine::SendInspectRequest(unsigned targetId) { Send<InspectRequestPacket>(targetId, GetPlayerId()); }

// Once for each requester in a frame: an answer is many times as long as the request.
void GameEngine::HandleInspectRequest(unsigned requesterId) {
    // insert reports false for a requester already in the set. This relies on the set being
    // emptied between frames; otherwise a player would be answered only once.
    if (!m_parts->inspectors.insert(requesterId).second) return;
    InspectHelperPacket packet;
    packet.SyphonData();
    packet.SetRequesterId(requesterId);
    GetConnections().Send(&packet);
}

void GameEngine::HandleInboundInspectHelper(const InspectHelperPacket& packet) {
    if (m_ui) m_ui->ShowInspection(packet);
}

// --- Parties ---------------------------------------------------------------------------------------------------------

void GameEngine::SendPartyRequestResponse(unsigned sender, unsigned recipient, bool accepted) {
    Send<PartyRequestResponsePacket>(recipient, accepted, sender);
}

void GameEngine::RegisterPartyRequestResponse(unsigned playerId, bool accepted) {
    constexpr size_t kMostResponses = 64;  // other machines send them, and the host program may never collect them
    // Testing for equality is enough, since each call adds one entry at most. With 64 waiting, the
    // oldest is dropped and the count stays at 64.
    if (m_game->partyResponses.size() == kMostResponses) m_game->partyResponses.pop_front();
    m_game->partyResponses.push_back({playerId, accepted});
}

unsigned GameEngine::GetNumPartyRequestResponses() const {
    return static_cast<unsigned>(m_game->partyResponses.size());
}

PartyRequestResponse GameEngine::GetTopPartyRequestResponse() {
    // An empty queue yields a default response that looks like any other, so callers should ask
    // GetNumPartyRequestResponses first.
    if (m_game->partyResponses.empty()) return {};
    const PartyRequestResponse response = m_game->partyResponses.front();
    m_game->partyResponses.pop_front();
    return response;
}

void GameEngine::InvitePlayerToParty(unsigned invitedId, int party) {
    const unsigned mainPlayerId = GetPlayerId();
    // A count of 1 means that the main player is alone, so only they are told of the invitation;
    // otherwise the party manager handles the message. The invitation itself is sent in both
    // cases.
    if (GetPartyManager()->GetNumInPlayersParty(mainPlayerId) == 1) {
        DisplayMessageRemote(mainPlayerId, invitedId, true, "tagMPInviteSend");
    } else {
        GetPartyManager()->MessagePlayerInvited(party, invitedId);
    }
    GetNetworkInterface()->InvitePlayerToParty(invitedId, party);
}

// --- Reputation of the main player -----------------------------------------------------------------------------------

// A stronger boost is never replaced by a weaker one, and a standing at its maximum can't be boosted.
bool GameEngine::CanFactionBePositiveBoosted(FactionType type, float multiplier) const {
    const Player* player = GetMainPlayer();
    if (!player || player->GetFactionPack().GetValue(type) >= m_parts->factions.GetMaxValue()) return false;
    const float boost = player->GetFactionPack().GetPositiveBoosted(type);
    // Zero or less means no boost at present. With 1.5 active, 1.25 and 1.5 are refused and 2 is
    // allowed.
    return boost <= 0 || boost < multiplier;
}

bool GameEngine::CanFactionBeNegativeBoosted(FactionType type, float multiplier) const {
    const Player* player = GetMainPlayer();
    // Mirrors the positive case at the other end of the scale: a standing already at the minimum
    // can't be pushed lower.
    if (!player || player->GetFactionPack().GetValue(type) <= m_parts->factions.GetMinValue()) return false;
    const float boost = player->GetFactionPack().GetNegativeBoosted(type);
    return boost <= 0 || boost < multiplier;
}

void GameEngine::BoostFactionPositive(FactionType type, float multiplier) {
    // Sets the multiplier unconditionally. Keeping a stronger boost depends on the caller asking
    // CanFactionBePositiveBoosted first; the negative pair works the same way.
    if (Player* player = GetMainPlayer()) player->GetFactionPack().SetPositiveBoosted(type, multiplier);
}

void GameEngine::BoostFactionNegative(FactionType type, float multiplier) {
    if (Player* player = GetMainPlayer()) player->GetFactionPack().SetNegativeBoosted(type, multiplier);
}

bool GameEngine::IsFactionPositiveBoosted(FactionType type) const {
    const Player* player = GetMainPlayer();
    // Without a main player the answer is false, the same as for a faction that has no boost.
    return player && player->GetFactionPack().IsPositiveBoosted(type);
}

bool GameEngine::IsFactionNegativeBoosted(FactionType type) const {
    const Player* player = GetMainPlayer();
    return player && player->GetFactionPack().IsNegativeBoosted(type);
}

}  // namespace GAME
