#include "game/skills/secondaries/SecondaryLightning.h"

#include <algorithm>

#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/effects/Lightning.h"
#include "game/skills/SkillManagerBase.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillServicesBase.h"
#include "game/skills/attacks/Sparks.h"
#include "game/skills/buffs/SkillTargets.h"

namespace GAME {

REGISTER_CLASS(SkillSecondary_ChainLightning, SkillSecondary)
REGISTER_CLASS(SkillSecondary_ChainBonus, SkillSecondary)
REGISTER_CLASS(SkillSecondary_ForkLightning, SkillSecondary)

// --- Sparks ----------------------------------------------------------------------------------------------------------

static bool RollSpark(const SkillProfile& profile, unsigned level) {
    return profile.GetSparkChance(level) > static_cast<float>(gGameEngine->GetRandomGen().IGenerate(0, 100));
}

static void SendSparks(const Skill& skill, SkillServicesBase& services, const std::vector<unsigned>& targets,
                       const WorldVec3& from) {
    if (targets.empty()) return;
    services.SendTargetResult(&skill, targets,
                              {.origin = WorldCoords(from), .seed = gGameEngine->GetRandomGen().GenerateSeed()});
}

template <class Base>
void SparkAttack<Base>::Strike(Character& caster, unsigned targetId, const WorldVec3& targetPoint,
                               const WorldVec3& sourcePoint, unsigned seed) {
    this->CreateTargetFx(WorldCoords(targetPoint), false);
    this->StrikeTargets(caster, {targetId},
                        {.style = ParametersCombatStyle::Direct,
                         .origin = WorldCoords(sourcePoint),
                         .seed = seed,
                         .withoutEffect = true});
}

template <class Base>
void SparkAttack<Base>::CreateUISpecializedText2(GameTextClass style, std::vector<GameTextLine>& lines) const {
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
    SkillServicesBase* services = GetServicesToAct();
    if (!services) return;
    const SkillProfile& profile = GetSkillProfile();
    const unsigned level = GetCurrentLevel();
    std::vector<unsigned> reached = targets, chain;
    reached.push_back(targetId);
    WorldVec3 place = point;
    for (int i = 0; i < profile.GetSparkMaxNumber(level); ++i) {
        if (!RollSpark(profile, level)) continue;
        const std::vector<unsigned> near = FindAround(caster, place, profile.GetSparkGap(level), IsForFriends());
        const Character* target = PickSparkTarget(near, reached);
        if (!target) break;
        chain.push_back(target->GetObjectId());
        place = target->GetCoords();
    }
    SendSparks(*this, *services, chain, point);
}

void LightningChain::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    if (!m_links.empty() || !info.origin.GetRegion()) return;
    m_origin = info.origin;
    m_seed = info.seed;
    m_isDecaying = false;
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

// One step a call: a bolt is thrown or arrives. Targets that are gone are left out.
void LightningChain::GrowChain(Character& caster) {
    WorldVec3 from = m_origin;
    for (ChainLink& link : m_links) {
        if (link.done) {
            if (link.boltId != 0) from = link.targetPoint;
            continue;
        }
        if (link.boltId == 0) {
            if (ThrowBolt(link, from)) return;
            link.done = true;
            continue;
        }
        if (HasBoltArrived(link.boltId)) {
            link.done = true;
            OnArrival(caster, link);
        }
        return;
    }
    m_isDecaying = true;
}

bool LightningChain::ThrowBolt(ChainLink& link, const WorldVec3& from) const {
    const Entity* target = ResolveValidateTarget(link.targetId);
    if (!target) return false;
    link.targetPoint = GetSparkPoint(*target);
    link.sourcePoint = from;
    Lightning* bolt = MakeBolt(GetSkillProfile(), from, link.targetPoint, link.targetPoint);
    if (!bolt) return false;
    bolt->DoSetPauseAtTarget();
    PlayHitSound(from);
    link.boltId = bolt->GetObjectId();
    return true;
}

// The next bolt goes when the one before it is gone.
void LightningChain::DecayChain() {
    for (ChainLink& link : m_links) {
        if (auto* bolt = ObjectManager::GetObject<Lightning>(link.boltId)) return bolt->SetPause(false);
        link.boltId = 0;
    }
    m_links.clear();
    m_isDecaying = false;
}

void LightningChain::OnDestroy() {
    for (const ChainLink& link : m_links) {
        if (auto* bolt = ObjectManager::GetObject<Lightning>(link.boltId)) bolt->SetPause(false);
    }
    SkillSecondary::OnDestroy();
}

void SkillSecondary_ChainLightning::OnArrival(Character& caster, const ChainLink& link) {
    Strike(caster, link.targetId, link.targetPoint, link.sourcePoint, GetSeed());
    ActivateSecondarySkills(caster, Name::noName, link.targetId, {}, link.targetPoint);
}

void SkillSecondary_ChainBonus::OnArrival(Character& caster, const ChainLink& link) {
    CreateTargetFx(WorldCoords(link.targetPoint), false);
    ForEachCharacter({link.targetId}, [this](Character& target) { GiveBonus(target); });
    ActivateSecondarySkills(caster, Name::noName, link.targetId, {}, link.targetPoint);
}

// --- Forks -----------------------------------------------------------------------------------------------------------

void SkillSecondary_ForkLightning::ActivateNow(Character& caster, const Name&, unsigned targetId,
                                               const std::vector<unsigned>& targets, const WorldVec3& point) {
    SkillServicesBase* services = GetServicesToAct();
    const SkillProfile& profile = GetSkillProfile();
    const unsigned level = GetCurrentLevel();
    if (!services || !RollSpark(profile, level)) return;
    const std::vector<unsigned> near = FindAround(caster, point, profile.GetSparkGap(level), false);
    std::vector<unsigned> reached = targets, forks;
    reached.push_back(targetId);
    for (int i = 0; i < profile.GetSparkMaxNumber(level); ++i) {
        const Character* target = PickSparkTarget(near, reached);
        if (!target) break;
        forks.push_back(target->GetObjectId());
    }
    SendSparks(*this, *services, forks, point);
}

void SkillSecondary_ForkLightning::TargetResult(Character&, const std::vector<unsigned>& targets,
                                                const AttackInfo& info) {
    PlayHitSound(info.origin);
    for (const unsigned id : targets) {
        const Entity* target = ResolveValidateTarget(id);
        if (!target) continue;
        const WorldVec3 targetPoint = GetSparkPoint(*target);
        if (const Lightning* bolt = MakeBolt(GetSkillProfile(), info.origin, targetPoint, info.origin))
            m_forks.push_back({bolt->GetObjectId(), id, targetPoint, info.origin, info.seed});
    }
}

void SkillSecondary_ForkLightning::Update(Character& caster, int elapsedMs) {
    SkillSecondary::Update(caster, elapsedMs);
    if (!m_forks.empty()) MonitorFork(caster);
}

void SkillSecondary_ForkLightning::MonitorFork(Character& caster) {
    const auto flying = [](const ForkBranch& fork) { return !HasBoltArrived(fork.boltId); };
    const auto arrived = std::ranges::stable_partition(m_forks, flying);
    const std::vector<ForkBranch> landed(arrived.begin(), arrived.end());
    m_forks.erase(arrived.begin(), arrived.end());
    for (const ForkBranch& fork : landed) Strike(caster, fork.targetId, fork.targetPoint, fork.sourcePoint, fork.seed);
}

}  // namespace GAME
