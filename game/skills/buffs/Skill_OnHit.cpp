#include "game/skills/buffs/Skill_OnHit.h"

#include "engine/core/Numbers.h"
#include "engine/world/World.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/effects/RadiusMagic.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(Skill_OnHitBuffSelf, SkillActivatedBuffSelf)
REGISTER_CLASS(Skill_OnHitAttackRadius, SkillActivatedBuffSelf)

// --- Bursts ----------------------------------------------------------------------------------------------------------

void ArmedSkill::OnHitActivation(Character& caster, const ParametersCombat&) {
    if (!IsOnHere() || IsBursting()) return;
    const float chance = m_burstCooldown > 0 ? 0 : GetSkillProfile().GetActivationChance(GetCurrentLevel());
    if (gGameEngine->GetRandomGen().FGenerate(0.1f, 100) <= chance) Burst(caster);
}

void ArmedSkill::StartBurstCooldown() { m_burstCooldown = BoundMs(GetCooldownTime()); }

void ArmedSkill::CountBurstCooldown(int elapsedMs) {
    if (m_burstCooldown > 0) m_burstCooldown -= elapsedMs;
}

// --- A buff ----------------------------------------------------------------------------------------------------------

void Skill_OnHitBuffSelf::Burst(Character&) {
    SendActivity(/*active=*/true, /*transition=*/true);
    StartItsTime();
}

void Skill_OnHitBuffSelf::Update(Character& caster, int elapsedMs) {
    Skill::Update(caster, elapsedMs);
    if (IsDecidedHere()) {
        CountBurstCooldown(elapsedMs);
        if (m_isOn && IsBursting() && HasItsTimePassed(elapsedMs)) {
            StartBurstCooldown();
            SendActivity(true);
        }
    }
    PayWhileActive(caster, elapsedMs);
}

// The cost is paid for each burst, not for arming.
void Skill_OnHitBuffSelf::ReceiveActiveUpdate(Character& caster, const SkillActiveState& state, bool silent) {
    if (state.transition && !silent) SubtractManaCost();  // before the limits change, which belongs to the buff
    SetActiveState(state);
    if (silent) {
        m_isOn = state.active;
    } else if (state.transition) {
        CreateTargetFx(caster.GetCoords(), false);
        PlayHitSound(caster.GetCoords());
    } else {
        PlayActivatedSounds(caster.GetCoords(), state.active);
    }
    ApplyActivatedVisualEffects(caster, state.active);
}

SkillContribution Skill_OnHitBuffSelf::GetContributions() const {
    using enum SkillContribution;
    return m_activeState.transition ? Statistics | Penalties | SkillAttributes | Offense | Defense : None;
}

// The skill's penalties also apply while it is only armed.
void Skill_OnHitBuffSelf::CollectPassiveCharAttributes(CharAttributeAccumulator& sum) const {
    ArmedSkill::CollectPassiveCharAttributes(sum);
    if (m_activeState.active && !m_activeState.transition)
        GetSkillProfile().GetCharAttributesPenalty(sum, GetCurrentLevel());
}

// --- A ring ----------------------------------------------------------------------------------------------------------

int Skill_OnHitAttackRadius::GetRingTime() const { return BoundMs(GetSkillProfile().GetRadiusTime(GetCurrentLevel())); }

void Skill_OnHitAttackRadius::Burst(Character& caster) {
    m_ringElapsed = 0;
    m_ringCentre = caster.GetCoords();
    StartBurstCooldown();
    m_pendingTargets = FindAround(caster, GetModifierSum().targetRadius, false);
    SendActivity(/*active=*/true, /*transition=*/true);
}

void Skill_OnHitAttackRadius::Update(Character& caster, int elapsedMs) {
    Skill::Update(caster, elapsedMs);
    if (IsDecidedHere()) {
        CountBurstCooldown(elapsedMs);
        if (IsBursting()) {
            m_ringElapsed += elapsedMs;
            SendTargets(TakeReachedTargets(), {.origin = WorldCoords(m_ringCentre)});
        }
    }
    PayWhileActive(caster, elapsedMs);
}

std::vector<unsigned> Skill_OnHitAttackRadius::TakeReachedTargets() {
    std::vector<unsigned> reached;
    std::erase_if(m_pendingTargets, [&](unsigned id) {
        const Entity* target = ResolveValidateTarget(id);
        if (!target) return true;
        const float timeToReach = World::GetDistance(m_ringCentre, target->GetCoords()) * GetRingTime();
        if (timeToReach > static_cast<float>(m_ringElapsed)) return false;
        reached.push_back(id);
        return true;
    });
    return reached;
}

// Silent is what a copy arrives with: the skill is armed, and its last burst is over.
void Skill_OnHitAttackRadius::ReceiveActiveUpdate(Character& caster, const SkillActiveState& state, bool silent) {
    if (silent || !state.transition) return ArmedSkill::ReceiveActiveUpdate(caster, state, silent);
    SetActiveState(state);
    PlayHitSound(caster.GetCoords());
    CreateVisualEffect(caster.GetCoords(), GetModifierSum().targetRadius, GetRingTime());
}

void Skill_OnHitAttackRadius::CreateVisualEffect(const WorldCoords& centre, float radius, int msPerUnit) {
    constexpr float kHeight = 1;  // metres
    const SkillProfile& profile = GetSkillProfile();
    const std::string& ringName = profile.GetRadiusMagicName();
    if (auto* ring = ringName.empty() ? nullptr : ObjectManager::CreateObjectFromFile<RadiusMagic>(ringName)) {
        ring->SetEffect(radius, static_cast<float>(msPerUnit));
        WorldVec3 place = centre;
        place.TranslateInRegion({0, kHeight, 0});
        PlaceOrDestroy(ring, place);
    }
    const std::string& effectName = profile.GetRadiusEffectName(GetCurrentLevel());
    if (!effectName.empty()) GetManager().CreateFxPak(effectName, centre, false);
}

void Skill_OnHitAttackRadius::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                           const AttackInfo& info) {
    if (targets.empty()) return;
    StrikeTargets(caster, KeepCharacters(targets),
                  {.style = ParametersCombatStyle::Direct, .origin = info.origin, .seed = info.seed});
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

SkillContribution Skill_OnHitAttackRadius::GetContributions() const {
    using enum SkillContribution;
    return m_activeState.active ? Statistics | Penalties | SkillAttributes | Defense : None;
}

}  // namespace GAME
