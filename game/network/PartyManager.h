#pragma once

#include <set>
#include <string>
#include <utility>
#include <vector>

#include "game/foundation/GameEvents.h"
#include "game/foundation/InterfaceSound.h"

namespace GAME {

class PartyManager;
class WorldVec3;

using PartyManagerInviteToPartyHandler = EventHandler<PartyManager, GameEvent_InviteToParty>;

// Queries about parties, and party invitations. A party's id is its leader's id. Membership is stored in
// PlayerManagerClient and changes only through the network interface. Owned by the game engine.
class PartyManager {
public:
    PartyManager();
    ~PartyManager();
    PartyManager(const PartyManager&) = delete;
    PartyManager& operator=(const PartyManager&) = delete;

    void CreateResources();
    void DestroyResources() { m_inviteSound.Release(); }
    void Update();

    int GetParty(unsigned playerId) const;  // 0: none
    bool IsPartyLeader(unsigned playerId) const { return GetParty(playerId) == static_cast<int>(playerId); }
    bool IsNotInParty(unsigned playerId) const { return GetParty(playerId) == 0; }
    bool AreInPartyTogether(unsigned a, unsigned b) const;
    void GetPartyMembers(unsigned playerId, std::vector<unsigned>& out) const;  // just the player if not in a party
    void GetPlayersInParty(int party, std::vector<unsigned>& out) const;        // appends; clears `out` for party 0
    int GetNumPlayersInParty(int party) const;                                  // 1 for party 0
    int GetNumInPlayersParty(unsigned playerId) const { return GetNumPlayersInParty(GetParty(playerId)); }
    int GetNumPlayersInPartyNear(int party, const WorldVec3& position, float radius) const;
    unsigned GetPlayerFaction(unsigned playerId) const;                              // what groups a player with others
    float GetPartyExperienceMultiplier(unsigned playerId, unsigned sourceId) const;  // the party's share of the damage

    void HandlePartyInvite(unsigned invitedId, int party);
    void OnInviteToParty(const GameEvent_InviteToParty&);  // asks the player, or queues the question
    void ClearInvitations();                               // when play ends
    void CleanUpForPlayerLeave(unsigned leavingId);
    void ReassignRemainingParty();
    void AttemptToKickFromLocalParty(unsigned playerId);

    // On the server, for what clients may do: called before an invitation or a change of party takes effect.
    void NoteInvitation(unsigned invitedId, int party);
    void NoteChange(unsigned playerId, int party);
    bool IsInvited(unsigned playerId, int party) const { return m_openInvitations.contains({playerId, party}); }

    void MessagePlayerJoin(int party, unsigned joiningId);
    void MessagePlayerInvited(int party, unsigned invitedId);
    void MessagePlayerLeaving(int party, unsigned leavingId);

private:
    void ShowInvitation(const GameEvent_InviteToParty&);
    void ShowNextInvitation();
    bool CanLead(unsigned playerId) const;
    void AcceptInvitation(unsigned leaderId);
    void DeclineInvitation(unsigned leaderId);
    void TellParty(int party, unsigned subjectId, const std::string& tag);
    void HandOverParty(unsigned leaderId);

    std::set<std::pair<unsigned, int>> m_openInvitations;  // on the server: every player's, with the party

    bool m_invitePending = false;  // the dialog for m_currentInvite is open
    GameEvent_InviteToParty m_currentInvite;
    std::vector<GameEvent_InviteToParty> m_pendingInvites;  // waiting for the dialog, oldest first
    InterfaceSound m_inviteSound;
    PartyManagerInviteToPartyHandler m_inviteHandler{this, &PartyManager::OnInviteToParty};
};

}  // namespace GAME
