#pragma once

#include <string>
#include <vector>

#include "engine/events/GameEvents.h"

namespace GAME {

class PartyManager;
class SoundPak;
class WorldVec3;

using PartyManagerInviteToPartyHandler = EventHandler<PartyManager, GameEvent_InviteToParty>;

// Questions about parties, and the invitations to them. A party has the id of its leader; who is in which stands in the
// client player manager's list and changes only through the network interface. Owned by the game engine.
class PartyManager {
public:
    PartyManager();
    ~PartyManager();
    PartyManager(const PartyManager&) = delete;
    PartyManager& operator=(const PartyManager&) = delete;

    void CreateResources();
    void DestroyResources();
    void Update();

    int GetParty(unsigned playerId) const;  // 0: none
    bool IsPartyLeader(unsigned playerId) const { return GetParty(playerId) == static_cast<int>(playerId); }
    bool IsNotInParty(unsigned playerId) const { return GetParty(playerId) == 0; }
    bool AreInPartyTogether(unsigned a, unsigned b) const;
    void GetPartyMembers(unsigned playerId, std::vector<unsigned>& out) const;  // alone: the player
    void GetPlayersInParty(int party, std::vector<unsigned>& out) const;        // appends; party 0 empties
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

    void MessagePlayerJoin(int party, unsigned joiningId);
    void MessagePlayerInvited(int party, unsigned invitedId);
    void MessagePlayerLeaving(int party, unsigned leavingId);

private:
    void ShowInvitation(const GameEvent_InviteToParty&);
    void ShowNextInvitation();
    void AcceptInvitation(unsigned leaderId);
    void DeclineInvitation(unsigned leaderId);
    void TellParty(int party, unsigned subjectId, const std::string& tag);
    void HandOverParty(unsigned leaderId);

    bool m_invitePending = false;  // the question of m_currentInvite is on the screen
    GameEvent_InviteToParty m_currentInvite;
    std::vector<GameEvent_InviteToParty> m_pendingInvites;  // came meanwhile, the oldest first
    SoundPak* m_inviteSound = nullptr;
    PartyManagerInviteToPartyHandler m_inviteHandler{this, &PartyManager::OnInviteToParty};
};

}  // namespace GAME
