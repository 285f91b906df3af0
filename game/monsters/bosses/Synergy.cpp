/*
 * Gathers idle monsters into teams that charge up together and let their leader cast a super
 * skill. An idle controller searches at random intervals; it picks the target by vote and the
 * candidate nearest the centre as leader, which need not be itself. The leader alone keeps the
 * member list, counts down the charge and grows a beam from each member, then enters the
 * SuperAttack state, whose end disbands the team. Members know only their mode and team number, so
 * Disband must run whenever a leader goes, or they would stay slaves. A server sends the team to
 * its clients, which draw beams of their own.
 */
#include "game/monsters/bosses/Synergy.h"

#include <algorithm>
#include <map>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/LineEffect.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/network/packets/NotificationPackets.h"
#include "game/network/packets/SendPacket.h"
#include "game/skills/Skill.h"

namespace GAME {

REGISTER_CLASS(ControllerMonsterSynergy, ControllerMonster)
REGISTER_CLASS(TeamBeamsOnClient, Entity)

int ControllerMonsterSynergy::m_sTeamPool = 0;

namespace {

ControllerMonsterSynergy* GetSynergyController(const Monster* monster) {
    return monster ? monster->GetControllerAs<ControllerMonsterSynergy>() : nullptr;
}

WorldVec3 GetBeamAnchor(const Monster& monster) {
    static const Name kTarget("Target");
    return monster.GetAttachedCoords(kTarget);
}

float GetChargeProgress(int leftMs, int wholeMs) {
    // With 250 of 1000 ms left this gives 0.75. A charge time of zero counts as complete, which
    // also avoids dividing by it.
    return wholeMs > 0 ? 1 - static_cast<float>(leftMs) / static_cast<float>(wholeMs) : 1;
}

// The enemy that most candidates are fighting; on a tie, the one with the lowest id. 0 if none is fighting.
unsigned VoteForTarget(const std::vector<Monster*>& candidates) {
    std::map<unsigned, int> votes;
    for (const Monster* candidate : candidates) {
        // The controller isn't tested for null, so the list must come from FindCandidates.
        // Monsters without an enemy cast no vote.
        if (const unsigned enemyId = GetSynergyController(candidate)->GetCurrentEnemy()) ++votes[enemyId];
    }
    // The map is sorted by id and max_element keeps the first of equal values, which yields the
    // lowest id: with three votes each for 12 and 40, the result is 12.
    return votes.empty() ? 0 : std::ranges::max_element(votes, {}, [](const auto& vote) { return vote.second; })->first;
}

// On a tie, the first candidate.
const Monster& FindNearestTo(const Vec3& regionPosition, const std::vector<Monster*>& candidates) {
    // The result is dereferenced at once, so the list must not be empty; SearchForTeam checks its
    // size first.
    return **std::ranges::min_element(candidates, {}, [&](const Monster* candidate) {
        return (candidate->GetCoords().GetRegionPosition() - regionPosition).Length();
    });
}

}  // namespace

ControllerMonsterSynergy::ControllerMonsterSynergy() { ResetTimer(); }

void ControllerMonsterSynergy::Load(const LoadTable& record) {
    ControllerMonster::Load(record);
    m_radius = record.GetFloat("synergyRadius", 10);
    // At least 1, because the size test in SearchForTeam is what keeps an empty list away from
    // GetBounds and FindNearestTo.
    m_teamSize = std::max(record.GetInt("synergyTeamSize", 6), 1);
    m_chargeTimeMs = BoundMs(record.GetInt("synergyChargeTime", 1000));
    m_minSearchMs = BoundMs(record.GetInt("synergySearchIntervalMin", 1000));
    m_maxSearchMs = BoundMs(record.GetInt("synergySearchIntervalMax", 2000));
    m_beamRecord = record.GetString("synergyChaosBeam");
    m_numBeams = record.GetInt("synergyNumBeams", 1);
}

void ControllerMonsterSynergy::OnDestroy() {
    // Done before the base class tears down, while the members can still be released and the
    // clients told.
    if (m_mode == SynergonMode::Leader) Disband();
    ControllerMonster::OnDestroy();
}

void ControllerMonsterSynergy::RegisterStates() {
    ControllerMonster::RegisterStates();
    AddState("SuperAttack", new ControllerMonsterSynergyStateSuperAttack(this));
    AddState("Dying", new ControllerMonsterSynergyStateDying(this));
}

void ControllerMonsterSynergy::InitialUpdate() {
    ControllerMonster::InitialUpdate();
    TakeSuperSkill();
}

// Leaves the team: a leader tracks its members by monster id, so it would never release the monster that replaced the
// dead one.
void ControllerMonsterSynergy::SkillsWereReplaced() {
    SetIdle();
    TakeSuperSkill();
}

// Removes the super skill from its slot, so that it is never chosen for an ordinary attack.
void ControllerMonsterSynergy::TakeSuperSkill() {
    m_superSkill = GetSpecialAttackSkillInfo(0);
    SetSpecialAttackSkill(0, {});
}

void ControllerMonsterSynergy::Update(int elapsedMs) {
    ControllerMonster::Update(elapsedMs);
    if (IsDestroyed()) return;
    const Monster* monster = GetMonster();
    // Runs down in every mode. A released slave whose time is already up searches in its next
    // update, whereas the leader waits for the new interval that Disband sets.
    if (m_searchMs > 0) m_searchMs -= elapsedMs;
    if (m_mode == SynergonMode::Idle && m_searchMs <= 0) {
        // Reset before the search, so that a failed one also waits a whole interval.
        ResetTimer();
        if (monster) SearchForTeam(*monster);
    } else if (m_mode == SynergonMode::Leader) {
        monster ? Charge(*monster, elapsedMs) : Disband();
    }
}

void ControllerMonsterSynergy::DebugRender() {
    constexpr float kSmall = 0.1f;
    ControllerMonster::DebugRender();
    const Monster* monster = GetMonster();
    if (!monster) return;
    const auto drawShare = [] { return static_cast<float>(SideRand() % 256) / 255; };
    const Color color{drawShare(), drawShare(), drawShare(), 1};
    const auto& [x, z, width, depth] = m_teamBounds;
    DebugRenderManager& shapes = *gEngine->GetDebugRenderManager();
    // Draws the bounds from the last search that had enough candidates and a target, as a flat
    // box, with a small cube at the corner of least x and z. The colour changes with every call.
    shapes.RenderBox(monster->GetRegion(), {m_teamBounds.GetCentre(), {width / 2, kSmall / 2, depth / 2}}, color);
    shapes.RenderBox(monster->GetRegion(), {{x, 0, z}, {kSmall, kSmall, kSmall}}, color);
}

// --- Its part in a team ----------------------------------------------------------------------------------------------

void ControllerMonsterSynergy::ResetTimer() { m_searchMs = PickTime(m_minSearchMs, m_maxSearchMs); }

void ControllerMonsterSynergy::SetIdle() {
    m_mode = SynergonMode::Idle;
    m_team = 0;
}

void ControllerMonsterSynergy::SetLeader(int team) {
    m_mode = SynergonMode::Leader;
    m_team = team;
    // Starts the full charge time again, whatever was left from an earlier team.
    m_chargeMs = m_chargeTimeMs;
}

void ControllerMonsterSynergy::SetSlave(int team) {
    m_mode = SynergonMode::Slave;
    m_team = team;
}

// Releases the whole team when called on a leader. On a slave the member list is empty, so only
// the flag and the timer are reset, and neither its mode nor its leader's list changes.
void ControllerMonsterSynergy::Disband() {
    m_hasStartedSuperAttack = false;
    ResetTimer();
    // The member list is emptied first, so that TellClients below sends a packet without members,
    // which clients take as the end of the team.
    const std::vector<Comrade> comrades = std::exchange(m_comrades, {});
    TeamBeams::Free(comrades);
    for (const auto& [memberId, beamId] : comrades) {
        const auto* member = ObjectManager::GetObject<Monster>(memberId);
        if (ControllerMonsterSynergy* controller = GetSynergyController(member)) controller->SetIdle();
    }
    if (!comrades.empty()) TellClients(GetParentId());
    if (m_mode == SynergonMode::Leader) SetIdle();  // the leader's monster no longer exists
}

// --- The search ------------------------------------------------------------------------------------------------------

// With enough candidates for two teams, this one takes only the nearest.
void ControllerMonsterSynergy::SearchForTeam(const Monster& monster) {
    const auto teamSize = static_cast<size_t>(m_teamSize);
    std::vector<Monster*> candidates = FindCandidates(monster);
    const unsigned targetId = VoteForTarget(candidates);
    if (candidates.size() < teamSize || targetId == 0) return;
    m_teamBounds = GetBounds(candidates);
    // The centre is that of all candidates, even if only some of them will join.
    const Monster& leader = FindNearestTo(m_teamBounds.GetCentre(), candidates);
    // The skill, chance and range tested are those of the searching monster, although the leader
    // will later cast its own super skill.
    if (!MayUseSuperSkill(targetId)) return;
    // With a team size of 6, up to 11 candidates all join; from 12 on, the leader's 6 nearest do,
    // and the rest stay idle for another team.
    if (candidates.size() < 2 * teamSize) return FormTeam(monster, leader, candidates, targetId);

    std::vector<Monster*> nearest;
    SortEntitiesByDistance(leader, teamSize, nearest, candidates.begin(), candidates.end());
    FormTeam(monster, leader, nearest, targetId);
}

// The result includes the monster itself.
std::vector<unsigned> ControllerMonsterSynergy::FindFriends(const Monster& monster) const {
    std::vector<unsigned> ids;
    gGameEngine->GetTargetsInRadius(monster.GetFactionPack(), monster.GetCoords(), m_radius, ids, 0, /*friends=*/true,
                                    /*includeHiding=*/false);
    return ids;
}

std::vector<Monster*> ControllerMonsterSynergy::FindCandidates(const Monster& monster) const {
    std::vector<Monster*> candidates;
    for (const unsigned id : FindFriends(monster)) {
        auto* candidate = ObjectManager::GetObject<Monster>(id);
        const ControllerMonsterSynergy* controller = GetSynergyController(candidate);
        // Only idle monsters qualify, so nobody is drawn into a second team.
        if (controller && controller->GetMode() == SynergonMode::Idle) candidates.push_back(candidate);
    }
    return candidates;
}

ControllerMonsterSynergy::Bounds ControllerMonsterSynergy::GetBounds(const std::vector<Monster*>& monsters) {
    // Measured on the ground, without heights, and only for a list with at least one monster.
    // Positions with x and z of (2, 5) and (6, 1) give the corner (2, 1), width 4 and depth 4.
    Vec3 least = monsters.front()->GetCoords().GetRegionPosition(), most = least;
    for (const Monster* monster : monsters) {
        const Vec3 position = monster->GetCoords().GetRegionPosition();
        least = {std::min(least.x, position.x), 0, std::min(least.z, position.z)};
        most = {std::max(most.x, position.x), 0, std::max(most.z, position.z)};
    }
    return {least.x, least.z, most.x - least.x, most.z - least.z};
}

// Unlike other rolls, this one passes also when it equals the chance.
bool ControllerMonsterSynergy::MayUseSuperSkill(unsigned targetId) const {
    const auto* skill = ObjectManager::GetObject<Skill>(m_superSkill.skillId);
    return skill && skill->GetReason() == Skill_UseQuery::Available &&
           static_cast<unsigned>(GameRand() % 100) <= m_superSkill.chance &&
           GetExecutingState()->CloseEnoughToUseSkill(targetId, m_superSkill.skillId);
}

void ControllerMonsterSynergy::FormTeam(const Monster& searcher, const Monster& leader,
                                        const std::vector<Monster*>& members, unsigned targetId) {
    ControllerMonsterSynergy& leading = *GetSynergyController(&leader);
    // The leader comes first, because the slaves copy its team number in the loop.
    leading.SetLeader(PickTeam());
    // The beams first point at the searcher; Grow turns them to the leader in its next update.
    const WorldVec3 end = GetBeamAnchor(searcher);
    for (Monster* member : members) {
        ControllerMonsterSynergy& controller = *GetSynergyController(member);
        if (member != &leader) controller.SetSlave(leading.GetTeam());
        // Gives the whole team one target, which StartSuperAttack falls back on when the leader
        // has no current enemy.
        controller.SetMostHatedEnemy(targetId);
        leading.AddComrade({member->GetObjectId(), TeamBeams::Create(*member, end, m_beamRecord, m_numBeams)});
    }
    // Only after the loop, since the packet is built from the finished member list.
    leading.TellClients(leader.GetObjectId());
}

void ControllerMonsterSynergy::TellClients(unsigned leaderId) const {
    if (!gEngine->IsNetworkServer()) return;
    std::vector<unsigned> memberIds;
    for (const auto& [memberId, beamId] : m_comrades) memberIds.push_back(memberId);
    // Beam ids aren't sent, as each client creates its own beams from the record and the number of
    // strands. An empty member list ends the display.
    SendToClients<TeamChargePacket>(leaderId, m_chargeTimeMs, m_beamRecord, m_numBeams, memberIds);
}

// --- The beams -------------------------------------------------------------------------------------------------------

unsigned TeamBeams::Create(Monster& member, const WorldVec3& end, const std::string& record, int numStrands) {
    constexpr float kSpeed = 0.01f;
    auto* beam = ObjectManager::CreateObjectFromFile<ChaosBeam>(record);
    // A beam that can't be created gets id 0. The member still belongs to the team, and Grow and
    // Free pass over the missing beam.
    if (!beam) return 0;
    beam->SetNumBeams(numStrands);
    const int seed = GameRand() % 500;
    // Gives 40 to 89.5 in steps of a half, so that the beams of a team differ.
    const float amplitude = static_cast<float>(GameRand() % 100) * 0.5f + 40;
    beam->SetShape(seed, amplitude, kSpeed);
    beam->SetEndPoints(GetBeamAnchor(member), end);
    // Starts at zero; Grow raises the first value with the charge.
    beam->SetTopBottomPercent(0, 0);
    member.Attach(beam, Coords::Identity(), Name::noName, /*keepScale=*/false, /*upright=*/false);
    return beam->GetObjectId();
}

void TeamBeams::Grow(const std::vector<Comrade>& comrades, const Monster& leader, float progress) {
    for (const auto& [memberId, beamId] : comrades) {
        const auto* member = ObjectManager::GetObject<Monster>(memberId);
        auto* beam = ObjectManager::GetObject<ChaosBeam>(beamId);
        if (!member || !beam) continue;
        // Set anew each time, because both monsters may have moved.
        beam->SetEndPoints(GetBeamAnchor(*member), GetBeamAnchor(leader));
        beam->SetTopBottomPercent(progress, 0);
    }
}

void TeamBeams::Free(const std::vector<Comrade>& comrades) {
    for (const auto& [memberId, beamId] : comrades) {
        auto* beam = ObjectManager::GetObject<ChaosBeam>(beamId);
        if (!beam) continue;
        // A beam is detached from its member before it is freed. If the member is gone, the beam
        // is still freed.
        if (auto* member = ObjectManager::GetObject<Monster>(memberId)) member->Detach(beam);
        beam->Liberate();
    }
}

void TeamBeamsOnClient::Show(const TeamChargePacket& packet) {
    auto* leader = ObjectManager::GetObject<Monster>(packet.m_leaderId);
    if (!leader) return;
    for (unsigned i = 0; const Entity* attached = leader->GetAttachedEntity(i); ++i) {
        if (auto* last = DynamicCast<TeamBeamsOnClient>(attached)) ObjectManager::DestroyObject(last->GetObjectId());
    }
    // The leader's previous beams have been removed by now, so a packet without members only
    // clears them.
    if (packet.m_memberIds.empty()) return;
    auto* team = ObjectManager::CreateObject<TeamBeamsOnClient>("TeamBeamsOnClient");
    team->m_leaderId = packet.m_leaderId;
    team->m_chargeMs = team->m_leftMs = packet.m_chargeMs;
    for (const unsigned id : packet.m_memberIds) {
        auto* member = ObjectManager::GetObject<Monster>(id);
        // A member that this client doesn't know is left out, and the others still get their
        // beams.
        if (!member) continue;
        const WorldVec3 end = GetBeamAnchor(*leader);
        team->m_comrades.emplace_back(id, TeamBeams::Create(*member, end, packet.m_beamRecord, packet.m_numStrands));
    }
    // Attached to the leader so that the next packet for it finds this object among the
    // attachments and destroys it, which frees the beams.
    leader->Attach(team, Coords::Identity(), Name::noName, /*keepScale=*/false, /*upright=*/false);
}

void TeamBeamsOnClient::OnDestroy() {
    TeamBeams::Free(m_comrades);
    Entity::OnDestroy();
}

void TeamBeamsOnClient::UpdateSelf(int elapsedMs) {
    Entity::UpdateSelf(elapsedMs);
    // The client counts by itself and stops at zero, so the beams stay full until a new packet
    // arrives or the object is destroyed.
    m_leftMs = std::max(m_leftMs - elapsedMs, 0);
    const auto* leader = ObjectManager::GetObject<Monster>(m_leaderId);
    if (leader) TeamBeams::Grow(m_comrades, *leader, GetChargeProgress(m_leftMs, m_chargeMs));
}

// --- The charge ------------------------------------------------------------------------------------------------------

void ControllerMonsterSynergy::Charge(const Monster& monster, int elapsedMs) {
    // Taken before the time is reduced: a charge of 1000 ms with updates of 400 ms gives 0, 0.4,
    // 0.8 and 1, so the attack can start in the fourth update.
    const float progress = GetChargeProgress(m_chargeMs, m_chargeTimeMs);
    if (progress < 1) {
        // The team is checked only while charging; once the charge is full, members may stray.
        // After Disband the list is empty, and the Grow call below does nothing.
        if (!IsTeamTogether(monster)) Disband();
    } else if (!m_hasStartedSuperAttack && MayChangeState()) {
        StartSuperAttack();
    }
    if (m_chargeMs > 0) m_chargeMs = std::max(m_chargeMs - elapsedMs, 0);
    TeamBeams::Grow(m_comrades, monster, progress);
}

// During an emote, a buff or a stun the state has no enemy, but the team's target is still the most hated one.
void ControllerMonsterSynergy::StartSuperAttack() {
    m_hasStartedSuperAttack = true;
    const unsigned enemyId = GetCurrentEnemy() != 0 ? GetCurrentEnemy() : GetMostHatedEnemy();
    SetState("SuperAttack", ControllerAIStateData::ForEnemy(enemyId));
}

bool ControllerMonsterSynergy::IsTeamTogether(const Monster& monster) const {
    const std::vector<unsigned> friends = FindFriends(monster);
    const auto isNear = [&](unsigned memberId) { return std::ranges::find(friends, memberId) != friends.end(); };
    // Counts the members within the leader's own radius and compares with the team size, not with
    // the number who joined. Of nine members in a team of size 6, three may leave.
    return std::ranges::count_if(m_comrades, isNear, &Comrade::first) >= m_teamSize;
}

// --- States ----------------------------------------------------------------------------------------------------------

void ControllerMonsterSynergyStateSuperAttack::Begin(Monster& monster) {
    UseSkill(GetCurrentEnemy(), monster.GetCoords(), GetController()->GetSuperSkill().skillId, 0, {});
}

void ControllerMonsterSynergyStateSuperAttack::ClipEnded(Monster&) {
    // Frees the members before the leader goes back to fighting, and clears the flag so that it
    // can lead another attack later.
    GetController()->Disband();
    Fight("RepositionForAttack", GetCurrentEnemy(), GetCurrentSkillID());
}

void ControllerMonsterSynergyStateDying::Begin(Monster& monster) {
    // The cast relies on this state being registered only by ControllerMonsterSynergy. A dying
    // leader releases its team here at once, before the base state takes over.
    static_cast<ControllerMonsterSynergy*>(GetController())->Disband();
    ControllerMonsterStateDying::Begin(monster);
}

}  // namespace GAME
