#include "game/skills/buffs/Skill_PassiveBuffSelf.h"

#include <algorithm>
#include <utility>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "game/character/Character.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(Skill_PassiveOnHitBuffSelf, Skill)
REGISTER_CLASS(Skill_PassiveOnHitBuffShield, Skill_PassiveOnHitBuffSelf)
REGISTER_CLASS(Skill_PassiveOnLifeBuffSelf, Skill)

// --- What they share -------------------------------------------------------------------------------------------------

bool SelfActingBuff::IsDecidedHere() const { return GetManager().GetSkillServices() != nullptr; }

void SelfActingBuff::UnInstall(Character* character) {
    SwitchOffAtOnce(character);
    m_remainingTime = 0;
    Skill::UnInstall(character);
    character->RemoveCombatFilter(this);
}

void SelfActingBuff::ReceiveActiveUpdate(Character& character, const SkillActiveState& state, bool silent) {
    if (state.active && !silent) Begin(character);  // the bonus goes by the limits without the buff
    SetActiveState(state);
    if (!silent) {
        if (!state.active) StartCooldown();
        PlayActivatedSounds(character.GetCoords(), state.active);
    }
    m_shield = state.active ? DamageShield::Of(*this) : DamageShield();
    state.active ? character.AddCombatFilter(this) : character.RemoveCombatFilter(this);
    ApplyActivatedVisualEffects(character, state.active);
}

void SelfActingBuff::Begin(Character& character) { GiveBonus(character); }

SkillContribution SelfActingBuff::GetContributions() const {
    using enum SkillContribution;
    return m_activeState.active ? Statistics | SkillAttributes | Offense | Defense : None;
}

float SelfActingBuff::ModifyDamage(float damage, CombatAttributeType type) {
    return m_shield.Filter(*this, damage, type);
}

// --- On a hit --------------------------------------------------------------------------------------------------------

void Skill_PassiveOnHitBuffSelf::OnHitActivation(Character&, const ParametersCombat&) {
    if (!IsDecidedHere() || !IsSkillEnabled() || GetCurrentLevel() == 0 || m_remainingTime > 0) return;
    const auto roll = static_cast<float>(gGameEngine->GetRandomGen().IGenerate(0, 100));
    if (GetSkillProfile().GetActivationChance(GetCurrentLevel()) < roll) return;
    m_isEndSent = false;
    SendActivity(true);
    StartItsTime();
}

void Skill_PassiveOnHitBuffSelf::Update(Character& character, int elapsedMs) {
    Skill::Update(character, elapsedMs);
    if (!IsDecidedHere() || m_remainingTime <= 0) return;
    m_remainingTime -= elapsedMs;
    if (m_remainingTime <= 0) SendEnd();
}

// A second inactive state would start the cooldown again.
void Skill_PassiveOnHitBuffSelf::SendEnd() {
    if (!std::exchange(m_isEndSent, true)) SendActivity(false);
}

void Skill_PassiveOnHitBuffSelf::StopSkill(Character&) {
    if (!IsDecidedHere() || (m_remainingTime <= 0 && !m_activeState.active)) return;
    m_remainingTime = 0;
    SendActivity(false);
}

int Skill_PassiveOnHitBuffSelf::TrackableRemainingTime(unsigned) const { return std::max(m_remainingTime, 0); }

int Skill_PassiveOnHitBuffSelf::TrackableTotalTime(unsigned) const { return m_remainingTime > 0 ? m_totalTime : 0; }

// --- A shield on a hit -----------------------------------------------------------------------------------------------

void Skill_PassiveOnHitBuffShield::OnHitActivation(Character& character, const ParametersCombat& attack) {
    if (m_activeState.active || m_shield.absorption > 0) return;
    std::vector<CombatAttributeType> types;
    attack.GetDamage().GetDamageTypes(types, CombatDamageType::None);
    if (GetSkillProfile().IsQualifyingDamage(types)) Skill_PassiveOnHitBuffSelf::OnHitActivation(character, attack);
}

void Skill_PassiveOnHitBuffShield::ReceiveActiveUpdate(Character& character, const SkillActiveState& state,
                                                       bool silent) {
    Skill_PassiveOnHitBuffSelf::ReceiveActiveUpdate(character, state, silent);
    if (!state.active) return;
    m_fullAbsorption = m_shield.absorption;
    m_isEndSent = false;
}

float Skill_PassiveOnHitBuffShield::ModifyDamage(float damage, CombatAttributeType type) {
    if (!GetSkillProfile().IsQualifyingDamage(type)) return damage;
    const float reduced = m_shield.Reduce(damage);
    const float left = m_shield.Absorb(reduced);
    m_shield.absorption -= reduced - left;
    return left;
}

void Skill_PassiveOnHitBuffShield::Update(Character& character, int elapsedMs) {
    Skill_PassiveOnHitBuffSelf::Update(character, elapsedMs);
    const bool isBroken = m_activeState.active && m_fullAbsorption > 0 && m_shield.absorption <= 0;
    if (isBroken) SendEnd();  // the timer runs on, and no new shield starts until it expires
}

int Skill_PassiveOnHitBuffShield::TrackableRemainingTime(unsigned) const { return ToInt(m_shield.absorption); }
int Skill_PassiveOnHitBuffShield::TrackableTotalTime(unsigned) const { return ToInt(m_fullAbsorption); }

// --- At low life -----------------------------------------------------------------------------------------------------

void Skill_PassiveOnLifeBuffSelf::Load(const LoadTable& record) {
    Skill::Load(record);
    m_waitsForLife = record.GetBool("thresholdDuration", true);
}

void Skill_PassiveOnLifeBuffSelf::UnInstall(Character* character) {
    m_isRunning = m_isCounting = false;
    SelfActingBuff::UnInstall(character);
}

// Avoids a division, whose rounding could put life that is exactly at the threshold above it. A character without a
// life limit is never low on life.
static bool IsLifeAtMost(const Character& character, float percent) {
    const float limit = character.GetLifeLimit();
    return limit > 0 && std::max(character.GetCurrentLife(), 0.0f) * 100 <= percent * limit;
}

void Skill_PassiveOnLifeBuffSelf::Update(Character& character, int elapsedMs) {
    Skill::Update(character, elapsedMs);
    if (!IsDecidedHere()) return;
    const bool isLifeLow = IsLifeAtMost(character, GetSkillProfile().GetLifeMonitorPercent(GetCurrentLevel()));
    if (m_isRunning) {
        m_isCounting |= !isLifeLow;
        if (m_isCounting) m_remainingTime -= elapsedMs;
        if (m_isCounting && m_remainingTime <= 0) End();
    } else if (isLifeLow && character.GetCurrentLife() > 0 && IsSkillEnabled()) {
        m_isRunning = true;
        m_isCounting = !m_waitsForLife;
        SendActivity(true);
        StartItsTime();
    }
}

void Skill_PassiveOnLifeBuffSelf::End() {
    m_isRunning = m_isCounting = false;
    m_remainingTime = 0;
    SendActivity(false);
}

void Skill_PassiveOnLifeBuffSelf::StopSkill(Character&) {
    if (m_isRunning && IsDecidedHere()) End();
}

void Skill_PassiveOnLifeBuffSelf::Begin(Character& character) {
    CreateTargetFx(character.GetCoords(), false);
    SelfActingBuff::Begin(character);
}

}  // namespace GAME
