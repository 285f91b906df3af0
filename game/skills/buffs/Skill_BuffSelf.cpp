/*
 * Carries out buffs that a character casts on himself, from a plain toggle to timed forms and a
 * shield that wears out. ActivateNow starts the switch, ReceiveActiveUpdate takes over the new
 * state, and Update advances it and ends the buff once its time or absorption is used up. Each
 * Update below the toggle calls its parent's first, so the running cost and the weapon check apply
 * to the timed buffs and the shield too. While the skill is installed, it is also a combat filter
 * of its caster, which is how ModifyDamage gets at incoming damage.
 */
#include "game/skills/buffs/Skill_BuffSelf.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Text.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/combat/CombatLog.h"
#include "game/combat/CombatTypes.h"
#include "game/foundation/Chance.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/SkillProfile.h"

namespace GAME {

// The second name need not be the direct C++ base: Skill_BuffSelfToggled derives from
// SwitchedBuffSelf, but is registered under SkillActivatedBuffSelf.
REGISTER_CLASS(Skill_BuffSelfToggled, SkillActivatedBuffSelf)
REGISTER_CLASS(Skill_BuffSelfDuration, Skill_BuffSelfToggled)
REGISTER_CLASS(Skill_BuffSelfColossus, Skill_BuffSelfDuration)
REGISTER_CLASS(Skill_BuffSelfImmobilize, Skill_BuffSelfDuration)
REGISTER_CLASS(Skill_BuffSelfInvulnerable, Skill_BuffSelfDuration)
REGISTER_CLASS(Skill_BuffSelfSick, Skill_BuffSelfDuration)
REGISTER_CLASS(Skill_BuffSelfShield, Skill_BuffSelfToggled)

// --- Toggled ---------------------------------------------------------------------------------------------------------

void Skill_BuffSelfToggled::Install(Character* caster) {
    SwitchedBuffSelf::Install(caster);
    caster->AddCombatFilter(this);
}

void Skill_BuffSelfToggled::UnInstall(Character* caster) {
    SwitchedBuffSelf::UnInstall(caster);
    // Must undo the AddCombatFilter of Install, or the caster would go on filtering damage through
    // a skill that he no longer has.
    caster->RemoveCombatFilter(this);
}

void Skill_BuffSelfToggled::Update(Character& caster, int elapsedMs) {
    Skill::Update(caster, elapsedMs);
    PayWhileActive(caster, elapsedMs);
    // Checked at every update, so changing to a weapon that doesn't qualify ends a running buff,
    // not just the next cast.
    if (m_activeState.active && !QualifyingWeapon()) StopSkill(caster);
}

void Skill_BuffSelfToggled::ReceiveActiveUpdate(Character& caster, const SkillActiveState& state, bool silent) {
    if (state.active && !silent) GiveBonus(caster);  // by the limits that he has without the buff
    SwitchedBuffSelf::ReceiveActiveUpdate(caster, state, silent);
    // Comes after the base call, because InitializeBuff picks between installing and removing the
    // pet bonus by m_activeState.
    InitializeBuff();
}

void Skill_BuffSelfToggled::Begin(Character& caster) {
    CreateTargetFx(caster.GetCoords(), false);
    ActivateSecondarySkills(caster, Name::noName, 0, {caster.GetObjectId()}, caster.GetCoords());
}

void Skill_BuffSelfToggled::InitializeBuff() { m_activeState.active ? InstallPetBonus() : RemovePetBonus(); }

SkillContribution Skill_BuffSelfToggled::GetContributions() const {
    return m_activeState.active ? SkillContribution::All : SkillContribution::None;
}

float Skill_BuffSelfToggled::ModifyDamage(float damage, CombatAttributeType type) {
    // The shield is worked out anew for each hit, so this one never wears out.
    // Skill_BuffSelfShield keeps its own copy for that reason.
    return m_activeState.active ? DamageShield::Of(*this).Filter(*this, damage, type) : damage;
}

// --- For a time ------------------------------------------------------------------------------------------------------

Skill_BuffSelfDuration::Skill_BuffSelfDuration() {
    m_classLabel = "^bBuff Self - Duration";
    m_coolsDownWhenItEnds = false;
}

void Skill_BuffSelfDuration::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3& target) {
    if (!IsDecidedHere()) return;
    // Also runs when the buff is already on, which restarts its time.
    SwitchOnForItsTime();
    PrimaryActivateSecondarySkills(caster, targetId, {}, target);
}

void Skill_BuffSelfDuration::Update(Character& caster, int elapsedMs) {
    Skill_BuffSelfToggled::Update(caster, elapsedMs);
    // The parent's update may have just stopped the skill, so the state is asked for again here.
    // The time is checked only while the buff is on.
    if (!IsOnHere() || !HasItsTimePassed(elapsedMs)) return;
    SwitchOff();
    PrimaryStopSecondarySkills(caster);
}

// --- Grown -----------------------------------------------------------------------------------------------------------

void Skill_BuffSelfColossus::ReceiveActiveUpdate(Character& caster, const SkillActiveState& state, bool silent) {
    const float grownScale = GetSkillProfile().GetActorScale();
    // A profile without a positive scale keeps the base scale as its target, as does switching
    // off.
    m_targetScale = state.active && grownScale > 0 ? grownScale : caster.GetBaseScale();
    // The whole distance, measured from the present size. If the buff ends when the caster has
    // grown from 1.0 to only 1.2, the way back is 0.2, and it still takes the full scale time.
    m_scaleStep = std::abs(m_targetScale - caster.GetCurrentScale());
    // Set before the parent's call, so that GetContributions already answers None while the parent
    // handles the new state.
    m_isScaling = true;
    Skill_BuffSelfDuration::ReceiveActiveUpdate(caster, state, silent);
    // A silent update shows no growth: the caster gets his final size at once.
    if (silent) Scale(caster, 0, true);
}

void Skill_BuffSelfColossus::Update(Character& caster, int elapsedMs) {
    Skill_BuffSelfDuration::Update(caster, elapsedMs);
    if (m_isScaling) Scale(caster, elapsedMs, false);
}

void Skill_BuffSelfColossus::Scale(Character& caster, int elapsedMs, bool immediate) {
    const int wholeTime = GetSkillProfile().GetActorScaleTime();
    float size = m_targetScale;
    if (!immediate && wholeTime > 0) {
        // With a scale time of 1000 ms, a change of 0.5 and 50 ms elapsed, the step is 50 / 1000 *
        // 0.5 = 0.025. The next line stops at the target, whether growing or shrinking.
        const float step = static_cast<float>(elapsedMs) / static_cast<float>(wholeTime) * m_scaleStep;
        const float present = caster.GetCurrentScale();
        size = present < size ? std::min(present + step, size) : std::max(present - step, size);
    }
    caster.SetScale(size);
    // An exact comparison works here, because min and max return the target itself once the step
    // reaches or passes it.
    if (size != m_targetScale) return;
    m_isScaling = false;
    // GetContributions changes its answer when m_isScaling falls, so the change has to be noted
    // after that.
    NoteChange();
}

SkillContribution Skill_BuffSelfColossus::GetContributions() const {
    return m_isScaling ? SkillContribution::None : Skill_BuffSelfDuration::GetContributions();
}

// Resets the scale at once, because no further update would shrink the caster.
void Skill_BuffSelfColossus::UnInstall(Character* caster) {
    Skill_BuffSelfDuration::UnInstall(caster);
    if (m_isScaling) caster->SetScale(caster->GetBaseScale());
    m_isScaling = false;
}

// --- Rooted to the spot ----------------------------------------------------------------------------------------------

Skill_BuffSelfImmobilize::Skill_BuffSelfImmobilize() {
    m_classLabel = "^bBuff Self - Immoblize";
    m_acceptsDisruption = false;
}

void Skill_BuffSelfImmobilize::Update(Character& caster, int elapsedMs) {
    Skill_BuffSelfDuration::Update(caster, elapsedMs);
    // The hold is renewed in pulses while the buff lasts, each with a length taken from the
    // remaining time.
    if (m_activeState.active && m_hold.IsDue(elapsedMs))
        HoldingPulse::Hold(caster, CombatAttributeType::Immobilize, HoldingPulse::GetLength(GetRemainingTime()));
}

// --- Invulnerable ----------------------------------------------------------------------------------------------------

bool Skill_BuffSelfInvulnerable::ProvidesInvulnerability(const std::vector<std::string>& attackerRaces) const {
    if (!m_activeState.active) return false;
    const std::vector<std::string>& races = GetSkillProfile().GetRacialProfile();
    // An empty list in the profile protects against everybody. Otherwise one race in common is
    // enough, and an attacker without races gets through.
    return races.empty() || std::ranges::find_first_of(races, attackerRaces, PathStringEqualsNoCase) != races.end();
}

// --- Sick ------------------------------------------------------------------------------------------------------------

void Skill_BuffSelfSick::Load(const LoadTable& record) {
    Skill_BuffSelfDuration::Load(record);
    m_stunDuration = SecondsToMs(record.GetFloat("stunDuration"));
    m_stunPeriod = SecondsToMs(record.GetFloat("stunPeriod"));
    // The record gives whole percent: 25 becomes 0.25.
    m_stunChance = static_cast<float>(record.GetInt("stunChance")) / 100;
}

void Skill_BuffSelfSick::ActivateNow(Character& caster, const Name& event, unsigned targetId, const WorldVec3& target) {
    Skill_BuffSelfDuration::ActivateNow(caster, event, targetId, target);
    // Casting again starts the stun period afresh, along with the buff's time.
    m_stunPulse = {};
}

void Skill_BuffSelfSick::Update(Character& caster, int elapsedMs) {
    Skill_BuffSelfDuration::Update(caster, elapsedMs);
    // The order matters: the pulse counts time only while the buff is on.
    if (!IsOnHere() || !m_stunPulse.IsDue(elapsedMs, m_stunPeriod)) return;
    const bool isStunned = m_stunChance > RandomShare();
    // Yields null for a caster without a player controller, who is then never stunned.
    auto* controller = caster.GetControllerAs<ControllerPlayer>();
    if (isStunned && controller) controller->StunMe(m_stunDuration);
}

// --- A shield that breaks --------------------------------------------------------------------------------------------

void Skill_BuffSelfShield::ActivateNow(Character&, const Name&, unsigned, const WorldVec3&) { SendActivity(true); }

void Skill_BuffSelfShield::ReceiveActiveUpdate(Character& caster, const SkillActiveState& state, bool silent) {
    Skill_BuffSelfToggled::ReceiveActiveUpdate(caster, state, silent);
    m_isOn = state.active;
    // Each switch-on takes a full shield. From here on m_shield is the only record of what is
    // left, while m_fullAbsorption keeps the starting amount for display.
    m_shield = state.active ? DamageShield::Of(*this) : DamageShield();
    m_fullAbsorption = m_shield.absorption;
}

void Skill_BuffSelfShield::Update(Character& caster, int elapsedMs) {
    Skill_BuffSelfToggled::Update(caster, elapsedMs);
    // ModifyDamage only lowers the amount; the buff itself ends here, at the next update.
    if (IsOnHere() && !(m_shield.absorption > 0)) SwitchOff();
}

float Skill_BuffSelfShield::ModifyDamage(float damage, CombatAttributeType type) {
    if (!GetSkillProfile().IsQualifyingDamage(type)) return damage;
    const float reduced = m_shield.Reduce(damage);
    if (!(m_shield.absorption > 0)) return reduced;
    // With 100 left and a hit of 130 that Reduce brings down to 120, the shield takes 100, drops
    // to 0 and lets 20 through. A hit of 60 after reduction would leave 40 and let nothing
    // through.
    const float absorbed = std::min(m_shield.absorption, reduced);
    m_shield.absorption -= absorbed;
    LOG_COMBAT("^bShield: Absorbed (%f) of (%f) damage, shield remaining (%f)\n", absorbed, reduced,
               m_shield.absorption);
    return reduced - absorbed;
}

bool Skill_BuffSelfShield::SetAvailability(Character& caster, bool, bool) {
    // The caller's wishes to ignore mana or cooldown are dropped, so neither can be skipped for
    // this skill.
    if (!m_isOn) return Skill_BuffSelfToggled::SetAvailability(caster, /*ignoreMana=*/false, /*ignoreCooldown=*/false);
    // A standing shield is reported as a cooldown, which blocks recasting until it is off.
    m_reason = Skill_UseQuery::CoolingDown;
    return false;
}

int Skill_BuffSelfShield::TrackableRemainingTime(unsigned) const { return ToInt(m_shield.absorption); }
int Skill_BuffSelfShield::TrackableTotalTime(unsigned) const { return ToInt(m_fullAbsorption); }

}  // namespace GAME
