/*
 * Makes lightning jump on from a character that the primary skill struck, either from one target
 * to the next or to several at once. ActivateNow rolls the chance, picks the targets and announces
 * them; TargetResult stores them as links or forks with their bolts. Update then watches the
 * bolts, and a target is hit or given its bonus only when its bolt arrives. A chain has one bolt
 * under way at a time and keeps the arrived ones until all links are done, while forks fly
 * together and lose their bolts on arrival.
 */
#include "game/skills/secondaries/SecondaryLightning.h"

#include <algorithm>

#include "engine/world/World.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/effects/Lightning.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/attacks/Sparks.h"

namespace GAME {

REGISTER_CLASS(SkillSecondary_ChainLightning, SkillSecondary)
REGISTER_CLASS(SkillSecondary_ChainBonus, SkillSecondary)
REGISTER_CLASS(SkillSecondary_ForkLightning, SkillSecondary)

// --- Sparks ----------------------------------------------------------------------------------------------------------

static bool RollSpark(const SkillProfile& profile, unsigned level) {
    // The chance must exceed the draw: with 30, the draws 0 to 29 succeed and 30 fails, and with 0
    // no draw succeeds.
    return profile.GetSparkChance(level) > static_cast<float>(gGameEngine->GetRandomGen().IGenerate(0, 100));
}

// The bolts start at a character that the primary skill struck. The skill's point may be far away: for an arrow it is
// the place from which it was shot.
static WorldVec3 GetStruckPoint(unsigned targetId, const std::vector<unsigned>& targets, const WorldVec3& point) {
    // With a single target the point is already the place of the hit, as when a chain's arrival
    // activates further skills. Only a hit without a target id needs the search below.
    if (targetId != 0) return point;
    const Entity* nearest = nullptr;
    const auto getDistance = [&](const Entity& target) { return World::GetDistance(target.GetCoords(), point); };
    for (const unsigned id : targets) {
        const Entity* target = Skill::ResolveValidateTarget(id);
        // Ids that no longer resolve are skipped. For distances 7, 3 and 5 the second target wins,
        // and of two equal ones the earlier. If none resolves, the given point is used.
        if (target && (!nearest || getDistance(*target) < getDistance(*nearest))) nearest = target;
    }
    return nearest ? GetSparkPoint(*nearest) : point;
}

template <class Base>
void SparkAttack<Base>::StrikeWithBolt(Character& caster, unsigned targetId, const WorldVec3& targetPoint,
                                       const WorldVec3& sourcePoint, unsigned seed) {
    // The effect appears where the bolt was aimed, whoever is still there.
    this->CreateTargetFx(WorldCoords(targetPoint), false);
    // The target had time to move while the bolt flew, so it is checked against the aimed point
    // before it is struck.
    this->StrikeTargets(caster, KeepWhoStayed({targetId}, targetPoint),
                        {.style = ParametersCombatStyle::Direct,
                         .origin = WorldCoords(sourcePoint),
                         .seed = seed,
                         .effect = Skill::Strike::Effect::None});
}

template <class Base>
void SparkAttack<Base>::CreateUISpecializedText2(GameTextClass style, std::vector<GameTextLine>& lines) const {
    // The spark lines come first and the base class's lines follow; the text for the next level
    // keeps the same order.
    WriteSparkText(*this, style, lines);
    Base::CreateUISpecializedText2(style, lines);
}

template <class Base>
void SparkAttack<Base>::CreateUINextSpecializedText2(std::vector<GameTextLine>& lines, int level,
                                                     GameTextClass style) const {
    WriteNextSparkText(*this, level, this->GetNextTextStyle(style), lines);
    Base::CreateUINextSpecializedText2(lines, level, style);
}

// --- Chains ----------------------------------------------------------------------------------------------------------

void LightningChain::ActivateNow(Character& caster, const Name&, unsigned targetId,
                                 const std::vector<unsigned>& targets, const WorldVec3& point) {
    if (!GetServicesToAct()) return;
    const SkillProfile& profile = GetSkillProfile();
    const unsigned level = GetCurrentLevel();
    std::vector<unsigned> reached = targets, chain;
    // The characters that the primary skill struck count as reached from the start, so that the
    // chain looks for new ones.
    reached.push_back(targetId);
    const WorldVec3 start = GetStruckPoint(targetId, targets, point);
    WorldVec3 place = start;
    for (int i = 0; i < profile.GetSparkMaxNumber(level); ++i) {
        // A failed roll costs one try but doesn't end the chain. With a maximum of 4 and the rolls
        // hit, miss, hit, hit, it gets up to three links.
        if (!RollSpark(profile, level)) continue;
        const std::vector<unsigned> near = FindAround(caster, place, profile.GetSparkGap(level), IsForFriends());
        const auto* target = DynamicCast<Character>(PickSparkTarget(near, reached));
        // The place hasn't changed, so another try would only search the same surroundings.
        if (!target) break;
        chain.push_back(target->GetObjectId());
        // The next search is centred on this target, so the gap limits each jump and not the whole
        // chain: three jumps with a gap of 5 can end almost 15 away from the start.
        place = target->GetCoords();
    }
    // Only the start is sent along. The later source points come from the links themselves as
    // GrowChain works through them.
    if (!chain.empty()) Announce(chain, {.origin = WorldCoords(start)});
}

void LightningChain::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    // One chain runs at a time: an announcement that comes while links remain, even decaying ones,
    // is dropped, as is one whose origin has no region.
    if (!m_links.empty() || !info.origin.GetRegion()) return;
    m_origin = info.origin;
    m_seed = info.seed;
    m_isDecaying = false;
    // The order of the targets is the path of the chain and must be kept.
    for (const unsigned id : targets) m_links.push_back({.targetId = id});
    GrowChain(caster);
}

void LightningChain::Update(Character& caster, int elapsedMs) {
    SkillSecondary::Update(caster, elapsedMs);
    if (m_isDecaying)
        DecayChain();
    else if (!m_links.empty())
        GrowChain(caster);
}

// Each call makes one step: a bolt is thrown or arrives. Targets that no longer exist are skipped.
void LightningChain::GrowChain(Character& caster) {
    // Holds the place from which the next bolt starts, carried forward over the finished links. If
    // A was hit and B no longer exists, B is done without a bolt, so the bolt to C starts at A.
    WorldVec3 from = m_origin;
    for (ChainLink& link : m_links) {
        if (link.done) {
            if (link.boltId != 0) from = link.targetPoint;
            continue;
        }
        if (link.boltId == 0) {
            // A started bolt ends this step. If none could be started, the link is closed and the
            // next one is tried in the same call.
            if (StartLink(link, from)) return;
            link.done = true;
            continue;
        }
        if (HasBoltArrived(link.boltId)) {
            // Marked before the hit, so that this link can't strike twice.
            link.done = true;
            const ChainLink arrived = link;  // a copy, because the hit may end the chain
            OnLightningComplete(caster, arrived.targetId, arrived.targetPoint, arrived.sourcePoint);
        }
        // Leaves the loop whether the bolt has arrived or is still flying. After a hit m_links may
        // have been cleared, so the loop must not go on; the next bolt starts with the next
        // update.
        return;
    }
    // Reached only when all links are done; from now on Update removes the bolts instead of adding
    // to the chain.
    m_isDecaying = true;
}

bool LightningChain::StartLink(ChainLink& link, const WorldVec3& from) const {
    const Entity* target = ResolveValidateTarget(link.targetId);
    if (!target) return false;
    link.targetPoint = GetSparkPoint(*target, from);
    link.sourcePoint = from;
    link.boltId = CreateLightning(from, link.targetPoint);
    // An id of 0 means that there is no bolt, and GrowChain then passes over the link as if its
    // target were gone.
    return link.boltId != 0;
}

unsigned LightningChain::CreateLightning(const WorldVec3& from, const WorldVec3& to) const {
    Lightning* bolt = MakeBolt(GetSkillProfile(), from, to, to);
    if (!bolt) return 0;
    // The bolt stays at its target after arriving, so the whole chain remains visible until
    // DecayChain or EndRunningEffects releases it.
    bolt->DoSetPauseAtTarget();
    PlayHitSound(from);
    return bolt->GetObjectId();
}

// Releases the bolts one at a time, each when the previous one has disappeared.
void LightningChain::DecayChain() {
    for (ChainLink& link : m_links) {
        // Each update starts again from the front and stops at the first bolt that still exists.
        // The links are cleared only when none is left, and then TargetResult accepts a new chain.
        if (ObjectManager::GetObject<Lightning>(link.boltId)) return ReleaseBolt(link.boltId);
        link.boltId = 0;
    }
    m_links.clear();
    m_isDecaying = false;
}

void LightningChain::EndRunningEffects() {
    // Releases the bolts all together instead of one by one. Links whose bolt hasn't arrived are
    // dropped without a hit.
    for (const ChainLink& link : m_links) ReleaseBolt(link.boltId);
    m_links.clear();
    m_isDecaying = false;
}

void SkillSecondary_ChainLightning::OnLightningComplete(Character& caster, unsigned targetId,
                                                        const WorldVec3& targetPoint, const WorldVec3& sourcePoint) {
    StrikeWithBolt(caster, targetId, targetPoint, sourcePoint, GetSeed());
    // Passes the target's id with the point of the hit, so a spark skill activated here starts its
    // bolts at that point.
    ActivateSecondarySkills(caster, Name::noName, targetId, {}, targetPoint);
}

void SkillSecondary_ChainBonus::OnChainEffectComplete(Character& caster, unsigned targetId,
                                                      const WorldVec3& targetPoint, const WorldVec3&) {
    CreateTargetFx(WorldCoords(targetPoint), false);
    // The bonus takes the place of the strike in the lightning chain; the effect and the further
    // skills are the same.
    ForEachCharacter({targetId}, [this](Character& target) { GiveBonus(target); });
    ActivateSecondarySkills(caster, Name::noName, targetId, {}, targetPoint);
}

// --- Forks -----------------------------------------------------------------------------------------------------------

void SkillSecondary_ForkLightning::ActivateNow(Character& caster, const Name&, unsigned targetId,
                                               const std::vector<unsigned>& targets, const WorldVec3& point) {
    const SkillProfile& profile = GetSkillProfile();
    const unsigned level = GetCurrentLevel();
    // One roll decides about the whole fork, whereas a chain rolls for each of its tries.
    if (!GetServicesToAct() || !RollSpark(profile, level)) return;
    const WorldVec3 start = GetStruckPoint(targetId, targets, point);
    // Searched once around the start, because all branches leave from there.
    const std::vector<unsigned> near = FindAround(caster, start, profile.GetSparkGap(level), false);
    std::vector<unsigned> reached = targets, forks;
    reached.push_back(targetId);
    for (int i = 0; i < profile.GetSparkMaxNumber(level); ++i) {
        const auto* target = DynamicCast<Character>(PickSparkTarget(near, reached));
        if (!target) break;
        forks.push_back(target->GetObjectId());
    }
    if (!forks.empty()) Announce(forks, {.origin = WorldCoords(start)});
}

void SkillSecondary_ForkLightning::TargetResult(Character&, const std::vector<unsigned>& targets,
                                                const AttackInfo& info) {
    for (const unsigned id : targets) {
        // Forks are added to those still flying, so unlike a chain a new fork needn't wait for the
        // last one. Targets that don't resolve get no branch.
        if (const Entity* target = ResolveValidateTarget(id))
            m_forks.push_back({.targetId = id, .targetPoint = GetSparkPoint(*target), .sourcePoint = info.origin});
    }
    m_seed = info.seed;
    // Played once at the common origin, not for each branch.
    PlayHitSound(info.origin);
    CreateLightning();
}

void SkillSecondary_ForkLightning::CreateLightning() {
    for (ForkBranch& fork : m_forks) {
        // A branch of an earlier fork may still be in flight and keeps its bolt.
        if (fork.boltId != 0) continue;
        if (const Lightning* bolt = MakeBolt(GetSkillProfile(), fork.sourcePoint, fork.targetPoint, fork.sourcePoint))
            fork.boltId = bolt->GetObjectId();
    }
    // A branch without a bolt has nothing that could arrive, so it is dropped and its target isn't
    // hit.
    std::erase_if(m_forks, [](const ForkBranch& fork) { return fork.boltId == 0; });
}

void SkillSecondary_ForkLightning::EndRunningEffects() {
    // Branches still in flight end here without hitting anybody.
    for (const ForkBranch& fork : m_forks) ReleaseBolt(fork.boltId);
    m_forks.clear();
}

void SkillSecondary_ForkLightning::Update(Character& caster, int elapsedMs) {
    SkillSecondary::Update(caster, elapsedMs);
    if (!m_forks.empty()) MonitorFork(caster);
}

void SkillSecondary_ForkLightning::MonitorFork(Character& caster) {
    const auto flying = [](const ForkBranch& fork) { return !HasBoltArrived(fork.boltId); };
    // Moves the arrived branches to the end and keeps the order within both groups: if only B of
    // A, B, C has landed, the list becomes A, C, B and the range holds B.
    const auto arrived = std::ranges::stable_partition(m_forks, flying);
    const std::vector<ForkBranch> landed(arrived.begin(), arrived.end());
    // The landed branches are copied out and erased before the hits, so a hit that changes m_forks
    // disturbs neither the loop nor the list.
    m_forks.erase(arrived.begin(), arrived.end());
    for (const ForkBranch& fork : landed) {
        ReleaseBolt(fork.boltId);
        OnLightningComplete(caster, fork.targetId, fork.targetPoint, fork.sourcePoint);
    }
}

void SkillSecondary_ForkLightning::OnLightningComplete(Character& caster, unsigned targetId,
                                                       const WorldVec3& targetPoint, const WorldVec3& sourcePoint) {
    // Only strikes. Unlike the end of a chain link, it activates no further secondary skills.
    StrikeWithBolt(caster, targetId, targetPoint, sourcePoint, m_seed);
}

}  // namespace GAME
