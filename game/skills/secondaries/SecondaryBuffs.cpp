/*
 * Runs secondary skills that stay on for a time and buff either their caster or the friends around
 * it. Activation calls SwitchOn, which starts the time and reports the activity, and then
 * announces the targets. TargetResult turns an announcement into a bonus or a timed buff, and
 * ReceiveActiveUpdate shows the activity through sounds and effects. The Update methods count
 * m_remainingTime down and switch the skill off at zero; the aura also announces its targets again
 * at intervals.
 */
#include "game/skills/secondaries/SecondaryBuffs.h"

#include <algorithm>

#include "game/core/GameEngine.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

REGISTER_CLASS(SkillSecondary_BuffSelfDuration, SkillSecondary)
REGISTER_CLASS(SkillSecondary_BuffRadius, SkillSecondary)

// --- On and off ------------------------------------------------------------------------------------------------------

void SecondaryBuff::SwitchOn() {
    m_isOn = true;
    // Activating a skill that is already on refills its time and doesn't add to it: with 300 ms
    // left of 5000, it is 5000 again.
    m_remainingTime = GetActiveDuration();
    SendActivity(true);
}

void SecondaryBuff::SwitchOff() {
    m_isOn = false;
    SendActivity(false);
}

void SecondaryBuff::PrimaryStop(Character& caster) {
    PrimaryStopSecondarySkills(caster);
    StopSkill(caster);
}

void SecondaryBuff::StopSkill(Character&) {
    // Without services nothing is reported, and m_isOn keeps its value.
    if (m_isOn && GetManager().GetSkillServices()) SwitchOff();
}

void SecondaryBuff::UnInstall(Character* caster) {
    SwitchOffAtOnce(caster);
    // Cleared directly and not through SwitchOff, which would send the activity once more.
    m_isOn = false;
    SkillSecondary::UnInstall(caster);
}

void SecondaryBuff::ReceiveActiveUpdate(Character& caster, const SkillActiveState& state, bool silent) {
    SetActiveState(state);
    // A silent update still sets the state and the lasting visuals; it leaves out only the sounds
    // and the one-time effect.
    if (!silent) {
        PlayActivatedSounds(caster.GetCoords(), state.active);
        if (state.active) CreateTargetFx(caster.GetCoords(), false);
    }
    if (IsAura())
        ApplyActiveWorldVisualEffects(caster, state.active);
    else
        ApplyActivatedVisualEffects(caster, state.active);
}

// --- The buff --------------------------------------------------------------------------------------------------------

void SecondaryBuff::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    // SendToFriends uses the melee flag as a marker: it is true for the announcement that opens an
    // aura and false for the pulses. The opening gives the bonus and applies no buff.
    const bool isBeginning = info.melee;
    if (isBeginning) {
        return ForEachCharacter(targets, [&](Character& target) {
            GiveBonus(target);
            ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
        });
    }
    const int time = GetBuffTime();
    if (time <= 0) return;  // a buff without a time would never end
    const SkillBuffTransfer buff = MakeBuff(caster, m_buffSkillName, time, IsAura());
    const SkillProfile& profile = GetSkillProfile();
    ForEachCharacter(targets, [&](const Character& target) {
        // The services are those of the target, not of the caster, so a machine without services
        // for a character leaves that character's buff alone.
        if (SkillServicesBase* services = target.GetSkillManager().GetSkillServices())
            services->CreateUpdateSkillBuff(buff, profile.GetQualifyingWeapons(), profile.GetQualifyingDualWeapons());
    });
}

// --- On the caster ---------------------------------------------------------------------------------------------------

void SkillSecondary_BuffSelfDuration::ActivateNow(Character& caster, const Name&, unsigned targetId,
                                                  const std::vector<unsigned>& targets, const WorldVec3& point) {
    if (!GetServicesToAct()) return;
    SwitchOn();
    // The caster is the only target. TargetResult then gives it a buff that lasts for the whole
    // active duration.
    Announce({caster.GetObjectId()}, {.origin = caster.GetCoords()});
    PrimaryActivateSecondarySkills(caster, targetId, targets, point);
}

void SkillSecondary_BuffSelfDuration::Update(Character& caster, int elapsedMs) {
    SecondaryBuff::Update(caster, elapsedMs);
    if (!m_isOn || !GetManager().GetSkillServices()) return;
    m_remainingTime -= elapsedMs;
    if (m_remainingTime > 0) return;
    SwitchOff();
    // The skill's own secondary skills have no part in the countdown above, so they must be
    // stopped here to end with the buff.
    PrimaryStopSecondarySkills(caster);
}

// --- Around the caster -----------------------------------------------------------------------------------------------

void SkillSecondary_BuffRadius::PrimaryActivateNow(Character& caster, unsigned targetId,
                                                   const std::vector<unsigned>& targets, const WorldVec3& point) {
    PrimaryActivateSecondarySkills(caster, targetId, targets, point);
    if (!GetServicesToAct()) return;
    // A fresh pulse makes the interval count from this activation and not from what an earlier
    // aura left over.
    m_pulse = {};
    SwitchOn();
    // The opening is centred on the point of the activation; later pulses in Update are centred on
    // the caster, so the aura moves along.
    SendToFriends(caster, point, true);
    PrimaryActivateSecondarySkills(caster, targetId, targets, point);
}

void SkillSecondary_BuffRadius::SendToFriends(const Character& caster, const WorldVec3& centre,
                                              bool isBeginning) const {
    const std::vector<unsigned> friends = FindAround(caster, centre, GetModifierSum().targetRadius, true);
    if (!friends.empty()) Announce(friends, {.origin = caster.GetCoords(), .melee = isBeginning});
}

// Every machine counts the aura's time, because each puts the buff on the characters that it controls.
void SkillSecondary_BuffRadius::ReceiveActiveUpdate(Character& caster, const SkillActiveState& state, bool silent) {
    SecondaryBuff::ReceiveActiveUpdate(caster, state, silent);
    // Where m_isOn is set, SwitchOn has already started the time, and the report of that
    // activation must not start it again.
    if (state.active && !m_isOn) m_remainingTime = GetActiveDuration();
}

void SkillSecondary_BuffRadius::Update(Character& caster, int elapsedMs) {
    constexpr int kPulseInterval = 1000;  // ms
    SecondaryBuff::Update(caster, elapsedMs);
    // Counted before the test of m_isOn, because GetBuffTime needs the remaining time also on
    // machines where the aura isn't switched on.
    if (m_remainingTime > 0) m_remainingTime -= elapsedMs;
    if (!m_isOn || !GetManager().GetSkillServices()) return;
    if (m_remainingTime <= 0) return SwitchOff();
    if (m_pulse.IsDue(elapsedMs, kPulseInterval)) SendToFriends(caster, caster.GetCoords(), false);
}

// Long enough to outlast the next pulse, but not the aura.
int SkillSecondary_BuffRadius::GetBuffTime() const {
    constexpr int kLongest = 1500;  // ms
    // With 4000 ms left the buff gets 1500 and overlaps the next pulse by 500. With 700 left it
    // gets 700, and with nothing left TargetResult applies no buff.
    return std::min(kLongest, m_remainingTime);
}

}  // namespace GAME
