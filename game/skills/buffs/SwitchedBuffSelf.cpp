#include "game/skills/buffs/SwitchedBuffSelf.h"

#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

// --- On and off ------------------------------------------------------------------------------------------------------

bool SwitchedBuffSelf::IsDecidedHere() const { return GetManager().GetSkillServices() != nullptr; }

void SwitchedBuffSelf::SwitchOn() {
    m_isOn = true;
    SendActivity(true);
}

void SwitchedBuffSelf::SwitchOff() {
    m_isOn = false;
    SetIgnoreMana(false);
    SendActivity(false);
}

// Mana is ignored while the buff is on, so that it can be switched off without any.
void SwitchedBuffSelf::ActivateNow(Character&, const Name&, unsigned, const WorldVec3&) {
    if (!IsDecidedHere()) return;
    if (m_isOn) return SwitchOff();
    SwitchOn();
    SetIgnoreMana(true);
}

void SwitchedBuffSelf::StopSkill(Character&) {
    if (IsOnHere()) SwitchOff();
}

// A buff that goes on without the weapon that it needs can still be switched off.
bool SwitchedBuffSelf::SetAvailability(Character& caster, bool ignoreMana, bool ignoreCooldown) {
    SkillActivatedBuffSelf::SetAvailability(caster, ignoreMana, ignoreCooldown);
    if (m_reason == Skill_UseQuery::WrongWeapon && WouldBeSwitchedOff()) m_reason = Skill_UseQuery::Available;
    return m_reason == Skill_UseQuery::Available;
}

void SwitchedBuffSelf::UnInstall(Character* caster) {
    SwitchOffAtOnce(caster);
    m_isOn = false;
    m_remainingTime = 0;
    SetIgnoreMana(false);
    SkillActivatedBuffSelf::UnInstall(caster);
}

void SwitchedBuffSelf::ReceiveActiveUpdate(Character& caster, const SkillActiveState& state, bool silent) {
    if (!silent) ApplyCost(state.active);  // before the limits change, which belongs to the buff
    SetActiveState(state);
    if (silent || !IsDecidedHere()) m_isOn = state.active;
    if (!silent) {
        PlayActivatedSounds(caster.GetCoords(), state.active);
        if (state.active) Begin(caster);
    }
    ApplyActivatedVisualEffects(caster, state.active);
}

void SwitchedBuffSelf::PayWhileActive(Character& caster, int elapsedMs) {
    if (m_activeState.active) ApplyActiveCosts(caster, elapsedMs);
}

// --- Duration --------------------------------------------------------------------------------------------------------

void SwitchedBuffSelf::StartItsTime() { m_remainingTime = m_totalTime = GetActiveDuration(); }

void SwitchedBuffSelf::SwitchOnForItsTime() {
    StartItsTime();
    SwitchOn();
}

int SwitchedBuffSelf::TrackableRemainingTime(unsigned) const { return m_remainingTime > 0 ? m_remainingTime : 0; }

int SwitchedBuffSelf::TrackableTotalTime(unsigned) const { return m_remainingTime > 0 ? m_totalTime : 0; }

// --- Targets ---------------------------------------------------------------------------------------------------------

void SwitchedBuffSelf::SendTargets(const std::vector<unsigned>& targets, const AttackInfo& info) {
    if (targets.empty()) return;
    EndHit();
    Announce(targets, info);
}

}  // namespace GAME
