/*
 * Strikes enemies around a place after a delay, either as a ring passes them or when a bolt lands.
 * For a ring, ActivateNow collects the targets in m_fronts, Update announces each batch as it is
 * reached, and TargetResult strikes it. For a bolt the targets are announced at once, TargetResult
 * stores them and starts the bolt, and a later Update strikes through OnLightningComplete.
 * SetAvailability reads this waiting state in both cases, so it must be emptied before a blocked
 * skill can start again.
 */
#include "game/skills/attacks/Skill_AttackRadius.h"

#include <algorithm>
#include <utility>

#include "engine/core/Numbers.h"
#include "game/combat/CombatTypes.h"
#include "game/effects/Lightning.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/attacks/Sparks.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackRadius, SkillActivatedSpell)
REGISTER_CLASS(Skill_AttackRadiusLightning, SkillActivatedSpell)
REGISTER_CLASS(Skill_AttackRadiusLightning2, SkillActivatedSpell)

// --- The ring --------------------------------------------------------------------------------------------------------

Skill_AttackRadius::Skill_AttackRadius() : SpellAttack("^bRadius Attack") { m_skillType = Skill_Type::Untargeted; }

bool Skill_AttackRadius::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place,
                                        bool useOwnPosition, float radius) const {
    return Skill::GetValidTarget(user, targetId, place, useOwnPosition, radius);
}

// A skill with a cooldown can't be started again until its ring has reached all its targets.
bool Skill_AttackRadius::SetAvailability(Character& caster, bool ignoreMana, bool ignoreCooldown) {
    // Without a cooldown, rings may overlap, with an entry in m_fronts for each. With one, a
    // running ring blocks the skill even when ignoreCooldown is set.
    if (m_fronts.empty() || GetCooldownTotal() <= 0)
        return SpellAttack::SetAvailability(caster, ignoreMana, ignoreCooldown);
    m_reason = Skill_UseQuery::CoolingDown;
    return false;
}

void Skill_AttackRadius::ActivateNow(Character& caster, const Name& event, unsigned targetId, const WorldVec3&) {
    if (!GetManager().GetSkillServices()) return;
    RadiusAttackState front;
    front.Start(*this, caster, caster.GetCoords());
    GetWeaponIdsForCallback(event, front.weapon1, front.weapon2);
    // Stores a copy, because front is still read below for the secondary skills. A ring without
    // targets isn't kept, but its activity is still sent, so that the effect shows and the cost is
    // paid.
    if (!front.pendingTargets.empty()) m_fronts.push_back(front);
    SendActivity(true);
    PrimaryActivateSecondarySkills(caster, targetId, front.pendingTargets, front.centre);
}

// Starts the ring, on every machine. The cost is paid here, by the first ring of a use and not for each target.
void Skill_AttackRadius::ReceiveActiveUpdate(Character& caster, const SkillActiveState& state, bool silent) {
    SpellAttack::ReceiveActiveUpdate(caster, state, silent);
    if (m_activeState.active && !silent) {
        ChargeOnce();
        PlayHitSound(caster.GetCoords());
        CreateVisualEffect(caster.GetCoords(), GetModifierSum().targetRadius,
                           BoundMs(GetSkillProfile().GetRadiusTime(GetCurrentLevel())));
    }
    // The flag is cleared at once: a cast is a single event, and m_fronts, not this flag, tells
    // whether a ring is still running.
    m_activeState.active = false;
}

// A modifier skill may replace the effect, with one record per level.
void Skill_AttackRadius::CreateVisualEffect(const WorldCoords& centre, float radius, int msPerMetre) {
    const unsigned level = GetCurrentLevel();
    std::string effect = GetSkillProfile().GetRadiusEffectName(level);
    std::vector<std::string> changes;
    AddModifierFXChanges(changes);
    // Levels count from 1, the list from 0. With three records, level 2 takes index 1, level 5 the
    // last one at index 2, and level 0 is treated as level 1.
    if (!changes.empty()) effect = changes[std::min<size_t>(std::max(level, 1u), changes.size()) - 1];
    ShowRadiusAttack(*this, centre, radius, msPerMetre, effect, false);
}

void Skill_AttackRadius::Update(Character& caster, int elapsedMs) {
    SpellAttack::Update(caster, elapsedMs);
    if (!GetManager().GetSkillServices()) return;
    std::erase_if(m_fronts, [&](RadiusAttackState& front) {
        // A ring announces whom it has reached before it is tested for removal, so its last
        // targets are still struck.
        const std::vector<unsigned> reached = front.Advance(elapsedMs);
        if (!reached.empty())
            Announce(reached, {.origin = front.centre, .weapon1 = front.weapon1, .weapon2 = front.weapon2});
        return front.pendingTargets.empty();
    });
}

void Skill_AttackRadius::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    StrikeTargets(caster, targets, Strike::From(info, ParametersCombatStyle::Direct));
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

// --- Bolts -----------------------------------------------------------------------------------------------------------

// The aimed target comes first, and is struck a second time as one of the enemies in the radius.
void BoltRadiusAttack::AnnounceAround(const Character& caster, unsigned targetId, const WorldVec3& centre,
                                      bool onlyInSight) {
    if (!GetManager().GetSkillServices()) return;
    std::vector<unsigned> targets = FindAround(caster, centre, GetModifierSum().targetRadius, false);
    targets.insert(targets.begin(), targetId);
    if (onlyInSight) DropUnseen(targets, caster);
    // The aimed id also travels in weapon1, apart from the list, from which DropUnseen may have
    // removed it.
    Announce(targets, {.origin = WorldCoords(centre), .weapon1 = targetId});
}

void BoltRadiusAttack::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    // These fields are stored before the bolt is created, since the strike happens in a later
    // Update and has only them to go by.
    m_aimedTargetId = info.GetAimedTargetId();
    m_centre = info.origin;
    m_targets = targets;
    m_seed = info.seed;
    PlayHitSound(caster.GetCoords());
    CreateVisualEffect(GetEnd(info));
}

void BoltRadiusAttack::WaitFor(Entity& bolt, const WorldCoords& where) {
    constexpr int kLongestWait = 5000;  // ms
    ReleaseBolt(std::exchange(m_boltId, bolt.GetObjectId()));
    PlaceOrDestroy(&bolt, where);
    m_timeout = kLongestWait;
}

// A bolt that no longer exists counts as landed.
void BoltRadiusAttack::Update(Character& caster, int elapsedMs) {
    constexpr float kLanded = 0.9999f;
    SpellAttack::Update(caster, elapsedMs);
    if (m_boltId == 0 && m_targets.empty()) return;
    if (const auto* bolt = ObjectManager::GetObject<LineEffect>(m_boltId)) {
        m_timeout -= elapsedMs;
        // The wait goes on while time is left and the bolt has travelled at most 0.9999 of its
        // way. With updates of 50 ms, the hundredth brings the 5000 ms down to 0 and the bolt
        // counts as landed.
        if (m_timeout > 0 && bolt->GetTravelPercentage() <= kLanded) return;
    }
    OnLightningComplete(caster);
}

void BoltRadiusAttack::OnLightningComplete(Character& caster) {
    ReleaseBolt(std::exchange(m_boltId, 0));
    CreateTargetFx(m_centre, false);
    CameraShake(caster);
    // Emptying m_targets along with m_boltId ends the wait, so the next Update returns early and
    // the strike happens once.
    const std::vector<unsigned> targets = KeepWhoStayed(std::exchange(m_targets, {}), m_centre);
    StrikeTargets(
        caster, targets,
        {.style = ParametersCombatStyle::Direct, .origin = m_centre, .seed = m_seed, .effect = Strike::Effect::None});
    ActivateSecondarySkills(caster, Name::noName, m_aimedTargetId, targets, m_centre);
}

void BoltRadiusAttack::EndRunningEffects() {
    // Cancels the strike: with the id and the targets both cleared, Update has nothing left to
    // land and SetAvailability no longer blocks.
    ReleaseBolt(std::exchange(m_boltId, 0));
    m_targets.clear();
}

bool BoltRadiusAttack::SetAvailability(Character& caster, bool ignoreMana, bool ignoreCooldown) {
    const bool isAvailable = SpellAttack::SetAvailability(caster, ignoreMana, ignoreCooldown);
    // The skill has room for one pending strike, and a second cast would overwrite its targets. So
    // it stays blocked until the bolt lands, even when the cooldown is ignored.
    if (m_boltId == 0 && m_targets.empty()) return isAvailable;
    m_reason = Skill_UseQuery::CoolingDown;
    return false;
}

void Skill_AttackRadiusLightning::ActivateNow(Character& caster, const Name&, unsigned targetId,
                                              const WorldVec3& point) {
    const Entity* target = ResolveValidateTarget(targetId);
    AnnounceAround(caster, targetId, target ? target->GetCoords() : point, true);
}

void Skill_AttackRadiusLightning::CreateVisualEffect(const WorldCoords& where) {
    auto* bolt = ObjectManager::CreateObjectFromFile<Lightning>(GetSkillProfile().GetLightningName());
    // The strike isn't lost without a bolt: the stored targets remain, and the next Update finds
    // no object for id 0 and completes it.
    if (!bolt) return;
    bolt->SetTarget(where, where);
    WaitFor(*bolt, where);
}

void Skill_AttackRadiusLightning2::ActivateNow(Character& caster, const Name&, unsigned targetId,
                                               const WorldVec3& point) {
    AnnounceAround(caster, targetId, point, false);
}

WorldCoords Skill_AttackRadiusLightning2::GetEnd(const AttackInfo& info) const {
    const Entity* target = ResolveValidateTarget(info.GetAimedTargetId());
    // This moves just the visible bolt to where the target is now; the strike and its effect stay
    // at m_centre.
    return target ? target->GetCoords() : info.origin;
}

void Skill_AttackRadiusLightning2::CreateVisualEffect(const WorldCoords& where) {
    auto* bolt = ObjectManager::CreateObjectFromFile<Lightning2>(GetSkillProfile().GetLightningName());
    if (!bolt) return;
    bolt->SetEnd(where);
    bolt->SetFromSky(true);
    WaitFor(*bolt, where);
}

}  // namespace GAME
