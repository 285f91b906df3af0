/*
 * Runs a buff's life on its bearer. Install hooks it in as a combat filter and lends skill levels,
 * other effects and the pet bonus, and UnInstall takes them back. In between, ReceiveActiveUpdate
 * switches it on or off and refreshes the cached shield that ModifyDamage uses, while Update
 * counts the time down and asks the skill services for removal.
 */
#include "game/skills/buffs/SkillBuff.h"

#include <algorithm>
#include <limits>

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/monsters/Monster.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

REGISTER_CLASS(SkillBuff, Skill)

SkillBuff::SkillBuff() {
    m_classLabel = "^bSkill Buff";
    m_ignoresMana = true;
}

void SkillBuff::LoadResources(const LoadTable& record) {
    Skill::LoadResources(record);
    m_isHiddenFromUI = record.GetBool("hideFromUI");
}

// --- On and off ------------------------------------------------------------------------------------------------------

void SkillBuff::Install(Character* bearer) {
    Skill::Install(bearer);
    bearer->AddCombatFilter(this);
    // A negative enhancement is raised to 0 before the cast, which would otherwise turn it into a
    // huge unsigned number.
    m_skillEnhancement = static_cast<unsigned>(std::max(GetSkillProfile().GetSkillEnhancement(GetCurrentLevel()), 0));
    if (m_skillEnhancement != 0) bearer->SetAllSkillLevelAugment(m_skillEnhancement, GetObjectName());
    ApplyBuffOtherEffects(*bearer, true);
    InstallPetBonus();
    m_bearerId = bearer->GetObjectId();
}

// Takes back the skill levels that were actually given, since the buff's own level may have changed.
void SkillBuff::UnInstall(Character* bearer) {
    Skill::UnInstall(bearer);
    bearer->RemoveCombatFilter(this);
    if (m_skillEnhancement != 0) bearer->RemoveAllSkillLevelAugment(m_skillEnhancement, GetObjectName());
    ApplyBuffOtherEffects(*bearer, false);
    RemovePetBonus();
}

void SkillBuff::ReceiveActiveUpdate(Character& bearer, const SkillActiveState& state, bool silent) {
    SetActiveState(state);
    // Silence covers the sounds alone; visual effects and shield follow the new state either way.
    if (!silent) PlayCastSounds(bearer.GetCoords(), state.active);
    ApplyCastVisualEffects(bearer, state.active);
    InitializeBuff();
}

// A default shield holds two zeros and so lets damage through unchanged. The strengths are copied,
// so a change of level reaches the shield only at the next call.
void SkillBuff::InitializeBuff() { m_shield = IsSkillEnabled() ? DamageShield::Of(*this) : DamageShield(); }

void SkillBuff::Dispel() {
    SkillServicesBase* services = GetManager().GetSkillServices();
    if (services && !GetSkillProfile().GetNotDispelSetting()) services->RemoveSkillBuff(GetObjectName(), true);
}

// --- Contributions ---------------------------------------------------------------------------------------------------

float SkillBuff::ModifyDamage(float damage, CombatAttributeType type) { return m_shield.Filter(*this, damage, type); }

// Conversions apply only if the bearer is also the caster.
SkillContribution SkillBuff::GetContributions() const {
    using enum SkillContribution;
    if (!m_activeState.active) return None;
    const SkillContribution toAll = Statistics | SkillAttributes | ModifierSkillAttributes | Offense | Defense;
    return m_casterId == m_bearerId ? toAll | Conversion : toAll;
}

// --- Duration --------------------------------------------------------------------------------------------------------

// An expired buff stays until the machine that controls the bearer removes it on all machines.
void SkillBuff::Update(Character& bearer, int elapsedMs) {
    Skill::Update(bearer, elapsedMs);
    // A total of 0 marks an unlimited buff, which must not count down.
    if (m_totalTime == 0) return;
    m_remainingTime -= elapsedMs;
    SkillServicesBase* services = GetManager().GetSkillServices();
    // At exactly 0 the buff still stays. With 30 ms left and frames of 30 ms, the first update
    // reaches 0 and the second, at -30, asks for removal.
    if (m_remainingTime < 0 && services) services->RemoveSkillBuff(GetObjectName(), true);
}

// The maximum lets callers compare or cap the result without a special case for unlimited buffs.
int SkillBuff::GetTimeLeft() const { return m_totalTime == 0 ? std::numeric_limits<int>::max() : m_remainingTime; }

void SkillBuff::Expire() {
    // The total becomes 1 because 0 would mean unlimited. This way even an unlimited buff runs
    // out.
    m_remainingTime = 0;
    m_totalTime = 1;
}

// An aura's buff is renewed constantly, so its time is shown only to the caster, or to a casting pet's leader.
bool SkillBuff::ShowsTimeTo(unsigned viewerId) const {
    if (!m_isAura || viewerId == m_casterId) return true;
    const Pet* caster = ObjectManager::GetObject<Pet>(m_casterId);
    return caster && caster->GetLeader() == viewerId;
}

int SkillBuff::TrackableRemainingTime(unsigned viewerId) const { return ShowsTimeTo(viewerId) ? m_remainingTime : 0; }

int SkillBuff::TrackableTotalTime(unsigned viewerId) const {
    constexpr int kLongestUntimed = 1500;  // ms
    // A total of 1500 ms is reported as 0, and one of 1501 ms as it is.
    return m_totalTime > kLongestUntimed && ShowsTimeTo(viewerId) ? m_totalTime : 0;
}

}  // namespace GAME
