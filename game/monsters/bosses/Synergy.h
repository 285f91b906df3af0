#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/world/Entity.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/ControllerMonsterState.h"
#include "game/monsters/states/ReactionStates.h"

namespace GAME {

class TeamChargePacket;

enum class SynergonMode : int { Idle = 0, Leader = 1, Slave = 2 };

// The beams that a charging team's members send to their leader.
class TeamBeams {
public:
    using Comrade = std::pair<unsigned, unsigned>;  // the ids of a member and of its beam

    static unsigned Create(Monster& member, const WorldVec3& end, const std::string& record,
                           int numStrands);  // 0: none
    static void Grow(const std::vector<Comrade>&, const Monster& leader, float progress);
    static void Free(const std::vector<Comrade>&);
};

// Shows the beams on a client, which knows no teams. It is attached to its copy of the leader.
class TeamBeamsOnClient : public Entity {
    GAME_CLASS(TeamBeamsOnClient)
public:
    static void Show(const TeamChargePacket&);  // in place of those that the leader had
    void OnDestroy() override;
    void UpdateSelf(int elapsedMs) override;

private:
    std::vector<TeamBeams::Comrade> m_comrades;
    unsigned m_leaderId = 0;
    int m_chargeMs = 0, m_leftMs = 0;
};

// Drives monsters that gang up. When enough of them stand together and have an enemy, they form a team: beams grow from
// each member to the one in the middle, which then uses its first special attack, the super skill, and the team ends.
class ControllerMonsterSynergy : public ControllerMonster {
    GAME_CLASS(ControllerMonsterSynergy)
public:
    using Comrade = TeamBeams::Comrade;

    ControllerMonsterSynergy();

    void Load(const LoadTable&) override;
    void OnDestroy() override;
    void InitialUpdate() override;
    void Update(int elapsedMs) override;
    void DebugRender() override;
    void RegisterStates() override;
    void SkillsWereReplaced() override;

    SynergonMode GetMode() const { return m_mode; }
    int GetTeam() const { return m_team; }  // 0: none
    const SpecialAttackSkill& GetSuperSkill() const { return m_superSkill; }

    static int PickTeam() { return ++m_sTeamPool; }
    void SetIdle();
    void SetLeader(int team);  // starts charging
    void SetSlave(int team);
    void AddComrade(const Comrade& comrade) { m_comrades.push_back(comrade); }
    void Disband();     // ends the team only when called on the leader
    void ResetTimer();  // the timer for the next search

    static int m_sTeamPool;  // the number of the last team

private:
    // A rectangle on the ground, in region coordinates.
    struct Bounds {
        float x = 0, z = 0, width = 0, depth = 0;
        Vec3 GetCentre() const { return {x + width / 2, 0, z + depth / 2}; }
    };

    void TakeSuperSkill();

    void SearchForTeam(const Monster&);
    std::vector<unsigned> FindFriends(const Monster&) const;
    std::vector<Monster*> FindCandidates(const Monster&) const;
    static Bounds GetBounds(const std::vector<Monster*>&);
    bool MayUseSuperSkill(unsigned targetId) const;
    void FormTeam(const Monster& searcher, const Monster& leader, const std::vector<Monster*>& members,
                  unsigned targetId);
    void TellClients(unsigned leaderId) const;  // of the leader's team; without comrades, that it has ended

    void Charge(const Monster&, int elapsedMs);
    void StartSuperAttack();
    bool IsTeamTogether(const Monster&) const;

    float m_radius = 10;  // metres
    int m_teamSize = 6;   // the minimum
    int m_chargeTimeMs = 1000;
    int m_minSearchMs = 1000, m_maxSearchMs = 2000;
    std::string m_beamRecord;
    int m_numBeams = 1;  // strands of each beam
    SpecialAttackSkill m_superSkill;

    SynergonMode m_mode = SynergonMode::Idle;
    int m_team = 0;
    int m_searchMs = 0, m_chargeMs = 0;
    Bounds m_teamBounds;              // of the last team that it found
    std::vector<Comrade> m_comrades;  // the leader's team, including itself
    bool m_hasStartedSuperAttack = false;
};

class ControllerMonsterSynergyStateSuperAttack : public ControllerMonsterState<ControllerMonsterSynergy, Monster> {
public:
    using ControllerMonsterState::ControllerMonsterState;
    bool MayBePutAside() const override { return false; }  // the attack would be repeated afterwards

protected:
    void Begin(Monster&) override;
    void ClipEnded(Monster&) override;
};

// The team ends with its leader. Unlike other dying monsters, a member still reacts to crowd control and fear.
class ControllerMonsterSynergyStateDying : public ControllerMonsterStateDying {
public:
    explicit ControllerMonsterSynergyStateDying(ControllerMonsterSynergy* controller)
        : ControllerMonsterStateDying(controller) {}
    bool RespondsToFear() override { return true; }

protected:
    void Begin(Monster&) override;
    void Suffer(const char* state) override { ControllerMonsterStateBase::Suffer(state); }
};

}  // namespace GAME
