/*
 * Answers questions about parties by scanning the player info cache, asks the network interface
 * for changes of membership, and puts invitations to the local player one at a time. An invitation
 * arrives in HandlePartyInvite, travels as an event to OnInviteToParty, and is shown or queued
 * there. Update then polls the dialog for the answer, accepts or declines, and brings up the next
 * in the queue. The set of open invitations is separate from that queue: it is filled by
 * NoteInvitation and NoteChange and plays no part in the dialog.
 */
#include "game/network/PartyManager.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/LocalizationManager.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PlayerManagerClient.h"

namespace GAME {
namespace {

constexpr const char* kInviteSound = "records/sounds/soundpak/ui/partyinvitemessagepak.dbr";

// Membership is read from here on each query, and PartyManager keeps no copy of its own.
const std::vector<PlayerNetBasicInfo>& GetPlayers() {
    return gGameEngine->GetPlayerManagerClient()->GetPlayerInfoCache();
}

}  // namespace

// Registration connects the event sent by HandlePartyInvite to OnInviteToParty.
PartyManager::PartyManager() { m_inviteHandler.Register(); }
PartyManager::~PartyManager() { DestroyResources(); }

void PartyManager::CreateResources() { m_inviteSound.SetRecord(kInviteSound); }

// --- Who is in which party -------------------------------------------------------------------------------------------

int PartyManager::GetParty(unsigned playerId) const {
    for (const PlayerNetBasicInfo& info : GetPlayers()) {
        if (info.heartbeat.playerId == playerId) return info.heartbeat.partyId;
    }
    // A player missing from the cache looks the same as one without a party.
    return 0;
}

// Anyone is together with himself, even without a party. The test for 0 keeps two players without
// a party from matching as 0 == 0.
bool PartyManager::AreInPartyTogether(unsigned a, unsigned b) const {
    if (a == b) return true;
    const int party = GetParty(a);
    return party != 0 && party == GetParty(b);
}

void PartyManager::GetPartyMembers(unsigned playerId, std::vector<unsigned>& out) const {
    if (const int party = GetParty(playerId)) {
        GetPlayersInParty(party, out);
    } else {
        // This also covers a player the cache doesn't know, so at least one id is added for him.
        out.push_back(playerId);
    }
}

void PartyManager::GetPlayersInParty(int party, std::vector<unsigned>& out) const {
    // Without this, 0 would match everyone who has no party and group them as one.
    if (party == 0) return out.clear();
    for (const PlayerNetBasicInfo& info : GetPlayers()) {
        if (info.heartbeat.partyId == party) out.push_back(info.heartbeat.playerId);
    }
}

int PartyManager::GetNumPlayersInParty(int party) const {
    // Someone without a party counts as a group of one, so callers can test for more than 1 to
    // find real company.
    if (party == 0) return 1;
    return static_cast<int>(std::ranges::count_if(
        GetPlayers(), [party](const PlayerNetBasicInfo& info) { return info.heartbeat.partyId == party; }));
}

int PartyManager::GetNumPlayersInPartyNear(int party, const WorldVec3& position, float radius) const {
    if (party == 0) return 1;
    return static_cast<int>(std::ranges::count_if(GetPlayers(), [&](const PlayerNetBasicInfo& info) {
        const PlayerNetHeartbeatInfo& player = info.heartbeat;
        // The party is compared first, so distances are worked out for its members alone. A player
        // exactly at the radius counts.
        return player.partyId == party && GetDistanceToPlayer(player.playerId, player.position, position) <= radius;
    }));
}

// Members share their leader's id and a loner has his own: 7 and 9 in party 7 both give 7, while
// 12 without a party gives 12.
unsigned PartyManager::GetPlayerFaction(unsigned playerId) const {
    const int party = GetParty(playerId);
    return party != 0 ? static_cast<unsigned>(party) : playerId;
}

// Adds up each member's fraction of the total damage to the source. With a total of 200 and
// members who did 50 and 30, the result is 0.25 + 0.15 = 0.4. No source gives the full 1; a source
// without damage gives 0, which also avoids dividing by zero.
float PartyManager::GetPartyExperienceMultiplier(unsigned playerId, unsigned sourceId) const {
    if (sourceId == 0) return 1;
    const float total = gGameEngine->GetTotalDamageDone(sourceId);
    if (total <= 0) return 0;
    std::vector<unsigned> members;
    GetPartyMembers(playerId, members);
    float share = 0;
    for (const unsigned member : members) share += gGameEngine->GetDamageByAttacker(member, sourceId) / total;
    return share;
}

// --- Messages to party members ---------------------------------------------------------------------------------------

// Also its leader, when a guest has just formed it by joining him and hasn't heard of it from the server.
void PartyManager::TellParty(int party, unsigned subjectId, const std::string& tag) {
    const auto leaderId = static_cast<unsigned>(party);
    std::vector<unsigned> members;
    GetPlayersInParty(party, members);
    if (std::ranges::find(members, leaderId) == members.end()) members.push_back(leaderId);
    for (const unsigned member : members) {
        // The subject gets no message about himself.
        if (member != subjectId) gGameEngine->DisplayMessageRemote(member, subjectId, true, tag);
    }
}

void PartyManager::MessagePlayerJoin(int party, unsigned joiningId) { TellParty(party, joiningId, "tagMPMessageJoin"); }

void PartyManager::MessagePlayerInvited(int party, unsigned invitedId) {
    TellParty(party, invitedId, "tagMPInviteSend");
}

void PartyManager::MessagePlayerLeaving(int party, unsigned leavingId) {
    TellParty(party, leavingId, "tagMPMessageLeave");
}

// --- Leaving ---------------------------------------------------------------------------------------------------------

void PartyManager::CleanUpForPlayerLeave(unsigned leavingId) {
    // Drops both the invitations the leaving player received and those into the party under his
    // id.
    std::erase_if(m_openInvitations, [leavingId](const auto& invitation) {
        return invitation.first == leavingId || invitation.second == static_cast<int>(leavingId);
    });
    // If he led no party, no one has his id as party and nothing is handed over.
    HandOverParty(leavingId);
}
void PartyManager::ReassignRemainingParty() { HandOverParty(gGameEngine->GetPlayerId()); }

// The first remaining member becomes the leader; a single remaining member has no party.
void PartyManager::HandOverParty(unsigned leaderId) {
    std::vector<unsigned> members;
    GetPlayersInParty(static_cast<int>(leaderId), members);
    std::erase(members, leaderId);
    // With leader 3 gone, members 5 and 8 both move to party 5; if only 5 remains, he gets 0. The
    // new leader is also first in the loop, so his own move is requested before the others'.
    const int newParty = members.size() > 1 ? static_cast<int>(members.front()) : 0;
    for (const unsigned member : members) gGameEngine->GetNetworkInterface()->AddPlayerToParty(member, newParty);
}

void PartyManager::AttemptToKickFromLocalParty(unsigned playerId) {
    const unsigned mainPlayerId = gGameEngine->GetPlayerId();
    const int party = GetParty(playerId);
    // Only the leader may kick, and he can't kick himself.
    if (party != static_cast<int>(mainPlayerId) || playerId == mainPlayerId) {
        gGameEngine->AddUINotification(UINotification::kNotice, L"You do not have permission to kick that person.",
                                       false);
        return;
    }
    // Sent before the removal, while the member list still describes the party being left.
    MessagePlayerLeaving(party, playerId);
    GameEngineNetworkInterface& interface = *gGameEngine->GetNetworkInterface();
    // The kicked player is still counted, so 2 means the leader would be left alone, and his party
    // is dissolved too.
    if (GetNumPlayersInParty(party) == 2) interface.AddPlayerToParty(mainPlayerId, 0);
    interface.AddPlayerToParty(playerId, 0);
}

// --- Invitations -----------------------------------------------------------------------------------------------------

void PartyManager::HandlePartyInvite(unsigned invitedId, int party) {
    // The test for 0 keeps an empty id from matching a local player id that is itself 0.
    const bool isForMe = invitedId != 0 && invitedId == gGameEngine->GetPlayerId() && gGameEngine->GetMainPlayer();
    if (!isForMe || GetNumInPlayersParty(invitedId) > 1) return;
    GameEvent_InviteToParty event;
    event.partyId = static_cast<unsigned>(party);
    EventManager::Send(event);
}

// Only one invitation per leader is queued, so that the queue can't grow without limit.
void PartyManager::OnInviteToParty(const GameEvent_InviteToParty& invitation) {
    if (!m_invitePending) return ShowInvitation(invitation);
    const auto isOfSameLeader = [&](const GameEvent_InviteToParty& other) {
        return other.partyId == invitation.partyId;
    };
    // With 4 on the screen and 6 queued, another invitation from 4 or 6 is dropped, while one from
    // 9 joins the queue.
    if (isOfSameLeader(m_currentInvite) || std::ranges::any_of(m_pendingInvites, isOfSameLeader)) return;
    m_pendingInvites.push_back(invitation);
}

void PartyManager::ClearInvitations() {
    m_invitePending = false;
    m_pendingInvites.clear();
    m_openInvitations.clear();
}

void PartyManager::NoteInvitation(unsigned invitedId, int party) {
    // The set ignores repeats, and ids outside the player list are not stored.
    if (gGameEngine->GetPlayerManagerClient()->IsPlayerInList(invitedId)) m_openInvitations.emplace(invitedId, party);
}

// A player who takes over the lead of a party takes its members along.
void PartyManager::NoteChange(unsigned playerId, int party) {
    // The change uses up the invitation that allowed it.
    m_openInvitations.erase({playerId, party});
    if (party != static_cast<int>(playerId)) return;
    std::vector<unsigned> members;
    // This must run before the change takes effect, since GetParty has to return the old party. If
    // there was none, the list is empty and nobody is invited.
    GetPlayersInParty(GetParty(playerId), members);
    for (const unsigned member : members) NoteInvitation(member, party);
}

void PartyManager::ShowInvitation(const GameEvent_InviteToParty& invitation) {
    m_invitePending = true;
    // Kept because Update needs the leader's id once the answer comes.
    m_currentInvite = invitation;
    const std::wstring text =
        LocalizationManager::Instance().Localize("tagMPInviteMessage", gGameEngine->GetPlayerName(invitation.partyId));
    gGameEngine->GetDialogManager()->AddDialog(DialogType::YesNo, /*wantsAnswer=*/true,
                                               InterestedParty::PartyInvitation, text, /*modal=*/true,
                                               /*closable=*/true);
    m_inviteSound.Play();
}

void PartyManager::Update() {
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    if (!m_invitePending || dialogs.GetNumResponsesFor(InterestedParty::PartyInvitation) == 0) return;
    // Any answer other than 1 declines.
    const bool isAccepted = dialogs.GetResponseFor(InterestedParty::PartyInvitation).answer == 1;
    // Lowered before the next invitation is shown, because ShowInvitation raises it again.
    m_invitePending = false;

    const unsigned leaderId = m_currentInvite.partyId;
    if (!isAccepted) {
        DeclineInvitation(leaderId);
    } else if (CanLead(leaderId)) {
        AcceptInvitation(leaderId);
    }
    ShowNextInvitation();
}

// While the question was on the screen, the inviter may have left the game or joined another's party.
bool PartyManager::CanLead(unsigned playerId) const {
    return gGameEngine->GetPlayerManagerClient()->IsPlayerInGame(playerId) &&
           (IsNotInParty(playerId) || IsPartyLeader(playerId));
}

void PartyManager::AcceptInvitation(unsigned leaderId) {
    const unsigned mainPlayerId = gGameEngine->GetPlayerId();
    const int party = static_cast<int>(leaderId);
    gGameEngine->SendPartyRequestResponse(mainPlayerId, leaderId, true);
    gGameEngine->GetNetworkInterface()->AddPlayerToParty(mainPlayerId, party);
    // An inviter without a party becomes a leader only here, on acceptance; for one who already
    // leads, the id stays the same.
    gGameEngine->GetNetworkInterface()->AddPlayerToParty(leaderId, party);
    MessagePlayerJoin(party, mainPlayerId);
    // The player now has a party, so the other invitations lapse and ShowNextInvitation finds
    // nothing.
    m_pendingInvites.clear();
}

void PartyManager::DeclineInvitation(unsigned leaderId) {
    const unsigned mainPlayerId = gGameEngine->GetPlayerId();
    gGameEngine->SendPartyRequestResponse(mainPlayerId, leaderId, false);
    gGameEngine->DisplayMessageRemote(leaderId, mainPlayerId, true, "tagMPMessageDeny");
}

void PartyManager::ShowNextInvitation() {
    if (m_pendingInvites.empty()) return;
    // Copied, because erasing the front element would invalidate a reference to it.
    const GameEvent_InviteToParty next = m_pendingInvites.front();
    m_pendingInvites.erase(m_pendingInvites.begin());
    ShowInvitation(next);
}

}  // namespace GAME
