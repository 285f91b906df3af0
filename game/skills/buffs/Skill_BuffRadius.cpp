/*
 * Keeps a buff on the characters around a caster by sending it again at each pulse. Activation
 * first sends a list marked as the beginning, for which TargetResult gives only the bonus and the
 * secondary skills; the lists from SendPulse then apply the buff itself. Update ends the aura if
 * need be, sends the pulse and charges the caster, in that order. m_isOwnBuffDue carries over from
 * pulse to pulse whether the main player's own buff has to be sent.
 */
#include "game/skills/buffs/Skill_BuffRadius.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "game/skills/LinkedSkills.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/buffs/SkillBuff.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

REGISTER_CLASS(Skill_BuffRadius, SkillActivatedBuffSelf)
REGISTER_CLASS(Skill_BuffRadiusToggled, Skill_BuffRadius)

Skill_BuffRadius::Skill_BuffRadius() {
    m_classLabel = "^bBuff Other in Radius";
    m_coolsDownWhenItEnds = false;
}

void Skill_BuffRadius::Load(const LoadTable& record) {
    if (record.GetBool("instantCast")) m_skillType = Skill_Type::Instant;
    LoadBuffResources(record);
    // Read from the buff's record, so m_buffSkillName must be set first. The flag decides whether
    // FindTargets looks for friends or enemies.
    m_isDebuff = ObjectManager::GetLoadTable(m_buffSkillName).GetBool("debufSkill");
}

// --- On and off ------------------------------------------------------------------------------------------------------

void Skill_BuffRadius::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3& target) {
    if (!IsDecidedHere()) return;
    m_isOwnBuffDue = true;
    m_pulse = {};
    SwitchOnForItsTime();
    // The first targets are sent while the arguments are worked out, hence before the secondary
    // skills start.
    PrimaryActivateSecondarySkills(caster, targetId, SendFirstTargets(caster), target);
}

std::vector<unsigned> Skill_BuffRadius::SendFirstTargets(const Character& caster) {
    std::vector<unsigned> targets = FindTargets(caster, 0);
    // Here melee is only a marker: TargetResult takes it as the sign that the aura is beginning.
    // SendPulse leaves it unset.
    SendTargets(targets, {.origin = caster.GetCoords(), .melee = true});
    return targets;
}

void Skill_BuffRadius::Begin(Character& caster) { CreateTargetFx(caster.GetCoords(), false); }

void Skill_BuffRadius::UpdateSkillController(SkillServicesBase&, int elapsedMs) {
    if (m_isOn && (HasItsTimePassed(elapsedMs) || !QualifyingWeapon())) SwitchOff();
}

// --- While it is on --------------------------------------------------------------------------------------------------

void Skill_BuffRadius::Update(Character& caster, int elapsedMs) {
    Skill::Update(caster, elapsedMs);
    if (SkillServicesBase* services = GetManager().GetSkillServices()) {
        // Runs before the pulse, so an aura that has run out, or whose weapon no longer qualifies,
        // doesn't send one more.
        UpdateSkillController(*services, elapsedMs);
        if (m_isOn && m_pulse.IsDue(elapsedMs, kPulseInterval)) SendPulse(caster);
    }
    PayWhileActive(caster, elapsedMs);
}

unsigned Skill_BuffRadius::GetStrength() const {
    unsigned levels = GetCurrentLevel();
    // Levels of modifiers count in full: a level 5 aura with modifiers at 2 and 3 has strength 10.
    ForEachSkill<Skill>(GetModifiers(), [&](const Skill& modifier) { levels += modifier.GetCurrentLevel(); });
    return levels;
}

// Whether none of the caster's other auras, such as an item's, gives the same buff at a higher level. If both gave it,
// the buff would change its level with each pulse.
bool Skill_BuffRadius::IsStrongest(const Character& caster) const {
    std::vector<unsigned> skillIds;
    caster.GetSkillManager().GetActiveSkillList(skillIds);
    const Skill_BuffRadius* strongest = nullptr;
    ForEachSkill<Skill_BuffRadius>(skillIds, [&](const Skill_BuffRadius& aura) {
        if (!aura.m_isOn || aura.GetBuffSkillName() != GetBuffSkillName()) return;
        // On a tie the first in the list stays, so of several equal auras just one sends its buff.
        if (!strongest || aura.GetStrength() > strongest->GetStrength()) strongest = &aura;
    });
    return !strongest || strongest == this;
}

std::vector<unsigned> Skill_BuffRadius::FindTargets(const Character& caster, unsigned exceptId) const {
    return FindAround(caster, GetModifierSum().targetRadius, !m_isDebuff, exceptId);
}

bool Skill_BuffRadius::HasBuffOfAnother(const Character& caster) const {
    const unsigned buffId = caster.GetSkillManager().FindSkillId(GetBuffSkillName().c_str());
    const auto* buff = ObjectManager::GetObject<SkillBuff>(buffId);
    return buff && buff->GetCasterId() != caster.GetObjectId();
}

// The main player's own buff lasts as long as the aura, so it is sent once, and again after a friend's stronger aura
// has replaced it.
void Skill_BuffRadius::SendPulse(const Character& caster) {
    const bool isForWholeTime = GetTotalTime() > 0 && &caster == gGameEngine->GetMainPlayer();
    // A due buff of the main player goes out even if another aura is stronger; the other pulses
    // are left to the strongest.
    if (!(isForWholeTime && m_isOwnBuffDue) && !IsStrongest(caster)) return;
    std::vector<unsigned> targets = FindTargets(caster, caster.GetObjectId());
    const bool hasItsBuff = isForWholeTime && !m_isOwnBuffDue;
    if (!m_isDebuff && !hasItsBuff) targets.push_back(caster.GetObjectId());
    // Looked up before this pulse is sent. While someone else's buff is on the caster the flag
    // stays set, and the next pulse includes him again.
    m_isOwnBuffDue = HasBuffOfAnother(caster);
    SendTargets(targets, {.origin = caster.GetCoords()});
}

void Skill_BuffRadius::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    constexpr int kPulseBuffTime = 1500;  // ms; outlasts the next pulse
    const bool isBeginning = info.melee;
    if (isBeginning) {
        if (!m_isDebuff) ForEachCharacter(targets, [this](Character& target) { GiveBonus(target); });
        return ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
    }
    const Player* player = gGameEngine->GetMainPlayer();
    // With a total of 10000 ms, a pulse at more than 9000 ms remaining gives the full 10000, and
    // one at 4000 gives 4000, so the buff ends with the aura.
    const bool isFirstPulse = GetRemainingTime() > GetTotalTime() - kPulseInterval;
    const int timeOfAura = isFirstPulse ? GetTotalTime() : std::max(GetRemainingTime(), 1);  // 0 would have no end
    ForEachCharacter(targets, [&](Character& target) {
        const bool isOwnBuff = GetTotalTime() > 0 && &caster == player && &target == &caster;
        // Others get the short time, so the buff fades by itself soon after they leave the range
        // or the aura ends.
        ApplyBuffOnTarget(caster, target, m_buffSkillName, isOwnBuff ? timeOfAura : kPulseBuffTime, m_isDebuff, true);
    });
}

SkillContribution Skill_BuffRadius::GetContributions() const {
    return m_activeState.active ? SkillContribution::Penalties : SkillContribution::None;
}

// --- Toggled ---------------------------------------------------------------------------------------------------------

Skill_BuffRadiusToggled::Skill_BuffRadiusToggled() {
    m_classLabel = "^bBuff Other in Radius - Toggled";
    m_coolsDownWhenItEnds = true;
}

bool Skill_BuffRadiusToggled::IsOnByAnotherItem() const {
    // An aura that is on here is never held back, as it must still be possible to switch it off.
    return !m_isOn && IsItemSkill() && GetManager().IsItemSkillActive(GetObjectName());
}

void Skill_BuffRadiusToggled::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                          const WorldVec3& target) {
    if (!IsDecidedHere() || IsOnByAnotherItem()) return;
    m_pulse.countdown = kPulseInterval;
    SwitchedBuffSelf::ActivateNow(caster, event, targetId, target);
    // The call above may have switched the aura either way, so m_isOn is read only after it.
    m_isOwnBuffDue = m_isOn;
    if (m_isOn) SendFirstTargets(caster);
}

void Skill_BuffRadiusToggled::UpdateSkillController(SkillServicesBase&, int) {
    if (m_isOn && !QualifyingWeapon()) SwitchOff();
}

}  // namespace GAME
