/*
 * Chooses a series of targets at the cast, then strikes them one by one as a bolt arrives at each.
 * ActivateNow picks the targets and announces them together; TargetResult turns such a list into
 * links, and Update keeps calling GrowChain to work them off. m_links is the state that the
 * methods share: while it holds anything, a chain is running, new results are ignored and the
 * skill is unavailable.
 */
#include "game/skills/attacks/Skill_AttackChain.h"

#include <algorithm>
#include <utility>

#include "engine/world/World.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/effects/Lightning.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/attacks/Sparks.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackChain, SkillActivatedSpell)

// A jump that fails its chance roll still counts towards the maximum.
void Skill_AttackChain::ActivateNow(Character& caster, const Name& event, unsigned targetId, const WorldVec3& point) {
    constexpr float kReachSquared = 1000;  // square metres
    if (!GetManager().GetSkillServices() || !IsSkillEnabled()) return;
    // The limit is on the squared distance, so a point more than about 31.6 m away is refused.
    if (World::GetDistanceSquared(caster.GetCoords(), point) > kReachSquared) return;

    const SkillProfile& profile = GetSkillProfile();
    const unsigned level = GetCurrentLevel();
    int jumps = std::max(profile.GetSparkMaxNumber(level), 1);
    std::vector<unsigned> chain;
    // A given target takes the first place without a roll and uses up one jump: with a maximum of
    // 4, three are left to roll for. Without one, all 4 are rolled for, starting around the point.
    if (targetId != 0) {
        chain.push_back(targetId);
        --jumps;
    }
    WorldVec3 place = point;
    for (; jumps > 0; --jumps) {
        // A chance of 30 passes on a roll of 30 and fails on 31, so a chance of 100 can't fail.
        if (profile.GetSparkChance(level) < static_cast<float>(gGameEngine->GetRandomGen().IGenerate(0, 100))) continue;
        // The search is centred on the target picked last, so the gap limits each single jump and
        // the chain as a whole can reach much farther.
        const Entity* next =
            PickSparkTarget(FindAround(caster, place, profile.GetSparkGap(level), false, targetId), chain);
        // The place doesn't change without a new target, so further jumps would only search the
        // same spot again.
        if (!next) break;
        place = next->GetCoords();
    }
    if (!chain.empty()) Announce(chain, {.origin = GetCoordsFromCallback(caster, event)});
}

void Skill_AttackChain::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    // A result that comes in during a chain must not replace its links or its starting point while
    // a bolt is under way.
    if (!m_links.empty()) return;
    // One generator hands out the seeds in the order of the targets, so each strike has a seed of
    // its own that follows from the seed of the attack.
    RandomUniform seeds = MakeGenerator(info.seed);
    for (const unsigned id : targets) m_links.push_back({id, seeds.GenerateSeed()});
    m_from = info.origin;
    m_isBoltThrown = false;
    GrowChain(caster);
}

void Skill_AttackChain::Update(Character& caster, int elapsedMs) {
    SpellAttack::Update(caster, elapsedMs);
    GrowChain(caster);
}

// Each call makes one step: a bolt is thrown or arrives. The target is struck even if no bolt could be created.
void Skill_AttackChain::GrowChain(Character& caster) {
    if (m_links.empty()) return;
    // A copy, because the front link is erased below before its target and seed are used.
    const Link link = m_links.front();
    if (!m_isBoltThrown) {
        const Entity* target = ResolveValidateTarget(link.targetId);
        m_to = target ? GetSparkPoint(*target, m_from) : WorldVec3();
        // A target that no longer exists leaves m_to without a region, and this ends the whole
        // chain, not just the one link.
        if (!m_from.GetRegion() || !m_to.GetRegion()) return m_links.clear();
        m_boltId = CreateLightning(m_from, m_to);
        m_isBoltThrown = true;
        return;
    }
    if (!HasBoltArrived(m_boltId)) return;
    ReleaseBolt(std::exchange(m_boltId, 0));
    // The chain moves on before the strike is dealt, so whatever the strike sets off already finds
    // the next link in front.
    m_links.erase(m_links.begin());
    m_isBoltThrown = false;
    // The point of arrival becomes the start of the next bolt, while the old start is kept as the
    // origin of this strike.
    const WorldVec3 from = std::exchange(m_from, m_to);
    OnLightningComplete(caster, link.targetId, m_to, from, link.seed);
}

unsigned Skill_AttackChain::CreateLightning(const WorldVec3& from, const WorldVec3& to) const {
    const Lightning* bolt = MakeBolt(GetSkillProfile(), from, to, from);
    if (!bolt) return 0;
    PlayHitSound(from);
    return bolt->GetObjectId();
}

void Skill_AttackChain::OnLightningComplete(Character& caster, unsigned targetId, const WorldVec3& targetPoint,
                                            const WorldVec3& sourcePoint, unsigned seed) {
    CreateTargetFx(WorldCoords(targetPoint), false);
    // The target point was fixed when the bolt was thrown, so it is this point, not the target's
    // present place, that the target is checked against.
    StrikeTargets(caster, KeepWhoStayed({targetId}, targetPoint),
                  {.style = ParametersCombatStyle::Direct,
                   .origin = WorldCoords(sourcePoint),
                   .seed = seed,
                   .effect = Strike::Effect::None});
    ActivateSecondarySkills(caster, Name::noName, targetId, {}, targetPoint);
}

void Skill_AttackChain::EndRunningEffects() {
    // The id is zeroed in the same step, so a repeated call doesn't release the same bolt twice.
    // m_isBoltThrown may stay true, which does no harm with an empty list, and TargetResult resets
    // it before the next chain.
    ReleaseBolt(std::exchange(m_boltId, 0));
    m_links.clear();
}

bool Skill_AttackChain::SetAvailability(Character& caster, bool ignoreMana, bool ignoreCooldown) {
    // The base class is asked even during a chain, but its answer and reason are then overridden.
    const bool isAvailable = SpellAttack::SetAvailability(caster, ignoreMana, ignoreCooldown);
    if (m_links.empty()) return isAvailable;
    m_reason = Skill_UseQuery::CoolingDown;
    return false;
}

void Skill_AttackChain::CreateUISpecializedText1(GameTextClass style, std::vector<GameTextLine>& lines) const {
    WriteSparkText(*this, style, lines);
    SpellAttack::CreateUISpecializedText1(style, lines);
}

void Skill_AttackChain::CreateUINextSpecializedText1(std::vector<GameTextLine>& lines, int level,
                                                     GameTextClass style) const {
    WriteNextSparkText(*this, level, GetNextTextStyle(style), lines);
    SpellAttack::CreateUINextSpecializedText1(lines, level, style);
}

}  // namespace GAME
