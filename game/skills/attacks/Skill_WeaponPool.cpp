/*
 * Weapon pools draw a strike for each swing, and the charged ones here also let hits build up
 * charges. An attack callback checks CanGainCharge, then GainCharge raises m_charges, restarts the
 * charge timer, starts the lockout and sends the count. ReceiveActiveUpdate takes that count in
 * and shows its aura or particle effect. Update runs both timers down and lets LoseCharges decide
 * what is lost. Only a machine with skill services counts in m_charges; the others know the count
 * as the sub-level of the active state, so code that runs everywhere must read it through
 * GetCharges or that state.
 */
#include "game/skills/attacks/Skill_WeaponPool.h"

#include <algorithm>
#include <utility>

#include "engine/core/Numbers.h"
#include "engine/data/LocalizationManager.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "game/foundation/GameText.h"
#include "game/foundation/LevelList.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

REGISTER_CLASS(Skill_WeaponPool_BasicAttack, SkillActivatedWeaponPool)
REGISTER_CLASS(Skill_WeaponPool_Default, SkillActivatedWeaponPool)
REGISTER_CLASS(Skill_WeaponPool_ChargedFinale, SkillActivatedWeaponPool)
REGISTER_CLASS(Skill_WeaponPool_ChargedLinear, SkillActivatedWeaponPool)
REGISTER_CLASS(Skill_WeaponPool_ChargedScaling, SkillActivatedWeaponPool)

// --- Without charges -------------------------------------------------------------------------------------------------

Skill_WeaponPool_BasicAttack::Skill_WeaponPool_BasicAttack() {
    m_classLabel = "^bBasic Weapon Attack";
    m_isPrimary = m_isSecondary = true;
    m_usesDefaultWhenOutOfMana = true;
}

Skill_WeaponPool_Default::Skill_WeaponPool_Default() {
    m_classLabel = "^bDefault Weapon Attack";
    m_isPrimary = m_isSecondary = true;
    SetAsDefaultSkill();
}

// The base is not asked, so neither mana nor cooldown can make this attack unavailable. The reason
// is written as well, or a later query could still find an old one.
bool Skill_WeaponPool_Default::SetAvailability(Character&, bool, bool) {
    m_reason = Skill_UseQuery::Available;
    return true;
}

// --- Charges ---------------------------------------------------------------------------------------------------------

ChargedWeaponPool::ChargedWeaponPool() {
    m_isPrimary = m_isSecondary = true;
    m_usesDefaultWhenOutOfMana = m_usesDefaultWhenCoolingDown = true;
}

// The cap follows the skill's current level. A negative value from the profile becomes 0, so
// callers may convert the result to unsigned.
int ChargedWeaponPool::GetMaxCharges() const {
    return std::max(GetSkillProfile().GetMaxChargeLevel(GetCurrentLevel()), 0);
}

// The machine's own count wins, so a charge just gained counts at once: with m_charges 2 and
// sub-level 1 the result is 2. Where nothing is counted, m_charges is 0 and the received sub-level
// is used.
int ChargedWeaponPool::GetCharges() const { return m_charges != 0 ? m_charges : GetActiveState().subLevel; }

// The lockout lets several hits in quick succession, such as those of both hands, add one charge
// between them. The test for the services keeps the counting off the machines that merely receive
// the count.
bool ChargedWeaponPool::CanGainCharge(const std::vector<unsigned>& targets) const {
    return !targets.empty() && !IsLockedOut() && GetManager().GetSkillServices();
}

// The timer restarts with the duration for the new count, also after a loss: going from 3 charges
// to 2 loads the duration for 2. The count must not be negative because of the cast, so the
// callers clamp it first.
void ChargedWeaponPool::SetCharges(int charges) {
    m_charges = charges;
    m_chargeTimer = BoundMs(GetSkillProfile().GetChargeDuration(static_cast<unsigned>(charges)));
    NoteChange();
}

void ChargedWeaponPool::IncrementCharge(const Character& attacker) {
    // At the cap the count stays, since min(3 + 1, 3) is 3, but SetCharges still restarts the
    // timer. Further hits can thus keep full charges alive.
    SetCharges(std::min(m_charges + 1, GetMaxCharges()));
    const float speed = attacker.GetAttackSpeed();
    // Faster attackers wait less: a charge time of 600 ms at speed 1.5 gives a lockout of 400 ms.
    // A speed of 0 or less counts as 1, which avoids a division by zero and a negative lockout.
    m_chargeLockout = BoundMs(static_cast<float>(GetSkillProfile().GetChargeTime()) / (speed > 0 ? speed : 1));
}

void ChargedWeaponPool::DecrementCharge() { SetCharges(std::max(m_charges - 1, 0)); }

// A count of 0 is sent too, as it tells the receivers to take the effect off.
void ChargedWeaponPool::SendCharges() const {
    if (SkillServicesBase* services = GetManager().GetSkillServices())
        services->SendSkillActiveUpdate(this, {.subLevel = m_charges});
}

// The count must change before it is sent, because SendCharges reads m_charges.
void ChargedWeaponPool::GainCharge(const Character& attacker) {
    IncrementCharge(attacker);
    SendCharges();
}

void ChargedWeaponPool::DropCharges() {
    ResetCharge();
    SendCharges();
}

void ChargedWeaponPool::Update(Character& character, int elapsedMs) {
    SkillActivatedWeaponPool::Update(character, elapsedMs);
    // This comes before the early return, or a lockout would never end once the charges are gone.
    // It may fall below 0, which IsLockedOut treats like 0.
    if (IsLockedOut()) m_chargeLockout -= elapsedMs;
    if (m_charges == 0 || !GetManager().GetSkillServices()) return;
    m_chargeTimer -= elapsedMs;
    const int before = m_charges;
    // LoseCharges is also called while time is left, since a pool may drop its charges for other
    // reasons. It changes the count without sending it, so the comparison below sends a loss once
    // instead of the count in each frame.
    LoseCharges(m_chargeTimer < 1);
    if (m_charges != before) SendCharges();
}

void ChargedWeaponPool::StopSkill(Character&) {
    if (GetManager().GetSkillServices()) DropCharges();
}

// Every machine uninstalls the skill, so each takes the effect of the charges off by itself.
void ChargedWeaponPool::UnInstall(Character* character) {
    ResetCharge();
    // The empty state stands for no charges and goes through the same path as a received update,
    // so the derived class removes its own aura or particle effect. Without a character there is
    // no effect to remove, and only the count is reset.
    if (character) ReceiveActiveUpdate(*character, {}, /*silent=*/true);
    SkillActivatedWeaponPool::UnInstall(character);
}

void ChargedWeaponPool::ReceiveActiveUpdate(Character& character, const SkillActiveState& state, bool silent) {
    SkillActivatedWeaponPool::ReceiveActiveUpdate(character, state, silent);
    // The effect follows the received sub-level and not m_charges, which stays 0 on machines that
    // don't count.
    SetChargeEffect(character, state.subLevel);
}

// --- Finale ----------------------------------------------------------------------------------------------------------

Skill_WeaponPool_ChargedFinale::Skill_WeaponPool_ChargedFinale() {
    m_classLabel = "^bCharging Weapon Attack with Finale";
    m_wpUsesParentResources = false;
}

bool Skill_WeaponPool_ChargedFinale::IsFinaleDue() const {
    // The sub-level is used so that machines that don't count can decide too. With a maximum of 3,
    // a sub-level of 2 is not enough and 3 is. A maximum of 0 makes every swing outside the
    // lockout a finale.
    return GetMaxCharges() <= GetActiveState().subLevel && !IsLockedOut();
}

// Whether a swing is the finale is decided at its start: its first hit spends the charges, and may also gain the last
// one.
bool Skill_WeaponPool_ChargedFinale::StartAction(Character& attacker, unsigned targetId, const WorldVec3& target,
                                                 unsigned seed, const TargetLeadingData& leading) {
    if (!IsFinaleDue()) return ChargedWeaponPool::StartAction(attacker, targetId, target, seed, leading);
    // Having no drawn strike is what marks the swing as the finale. SwipeAction and HitAction test
    // just that, so a strike left over from the previous swing must be forgotten here.
    ForgetStrike();
    return StartAnimation(attacker, AnimationSet_Type::Attack, GetManager().GetAttackSpeed());
}

void Skill_WeaponPool_ChargedFinale::SwipeAction(Character& attacker, const Name& event, unsigned targetId,
                                                 const WorldVec3& target) {
    if (HasDrawnStrike()) return ChargedWeaponPool::SwipeAction(attacker, event, targetId, target);
    PlayWeaponSwipeSound(attacker, event);
    PlaySwipeSound(attacker.GetCoords());
}

void Skill_WeaponPool_ChargedFinale::HitAction(Character& attacker, const Name& event, unsigned targetId,
                                               const WorldVec3& target) {
    if (HasDrawnStrike()) return ChargedWeaponPool::HitAction(attacker, event, targetId, target);
    // The charges are kept if StrikeWithWeapons returns false. A later hit of the same swing still
    // belongs to the finale, even though the count is 0 by then, because the decision isn't made
    // again.
    if (StrikeWithWeapons(attacker, event, targetId, target)) DropCharges();
}

void Skill_WeaponPool_ChargedFinale::TargetResult(Character& attacker, const std::vector<unsigned>& targets,
                                                  const AttackInfo& info) {
    // Damage is applied before the secondary skills start on the same targets.
    info.melee ? ApplyMeleeDamage(attacker, targets, info) : ApplyRangedDamage(attacker, targets, info);
    ActivateSecondarySkills(attacker, Name::noName, 0, targets, info.origin);
}

void Skill_WeaponPool_ChargedFinale::WPPostAttackCallback(Character& attacker, const std::vector<unsigned>& targets,
                                                          const AttackInfo&) {
    // A hit at full charges stops here, so it neither starts the cooldown nor restarts the timer.
    // With a maximum of 3, a hit at 2 charges starts the cooldown and gains the third, while a hit
    // at 3 changes nothing.
    if (targets.empty() || IsLockedOut() || m_charges >= GetMaxCharges()) return;
    StartCooldown();
    if (CanGainCharge(targets)) GainCharge(attacker);
}

// Drawn strikes borrow nothing from this pool, not even its costs, so the mana is paid here for each charge, on every
// machine.
void Skill_WeaponPool_ChargedFinale::ReceiveActiveUpdate(Character& attacker, const SkillActiveState& state,
                                                         bool silent) {
    // A positive count stands for a gain, because LoseCharges resets this pool's charges to 0 and
    // never takes them one by one. Silent updates and the drop to 0 cost nothing.
    if (!silent && state.subLevel > 0) SubtractManaCost();
    ChargedWeaponPool::ReceiveActiveUpdate(attacker, state, silent);
}

void Skill_WeaponPool_ChargedFinale::LoseCharges(bool isTimeUp) {
    if (isTimeUp) ResetCharge();
}

// Assumes that every third swing is the finale.
float Skill_WeaponPool_ChargedFinale::CalculateDPS(SkillAttackInfo& info) const {
    // With one weapon, the pool's own damage is the finale and the pooled damage is that of the
    // other swings.
    float pooled = (info.pooledMin1 + info.pooledMax1) / 2;
    float finale = (info.min1 + info.max1) / 2;
    info.shownMin = info.min1;
    info.shownMax = info.max1;
    if (info.dualWield && info.max1 > 0) {
        const float pooledSum = info.pooledMin1 + info.pooledMax1 + info.pooledMin2 + info.pooledMax2;
        // The factor 0.375 is three quarters of both hands' averages added up. With 80 to 120
        // pooled in each hand the sum is 400 and the result 150. If the pool's own damage is 160
        // to 240 in each hand, the finale is 0.25 * 400 + 0.125 * 800 = 200.
        pooled = 0.375f * pooledSum;
        finale = 0.25f * pooledSum + 0.125f * (info.min1 + info.max1 + info.min2 + info.max2);
        info.shownMin = 0.75f * (info.min1 + info.min2);
        info.shownMax = 0.75f * (info.max1 + info.max2);
    }
    // With the numbers above and one attack per second, this is 200 / 3 + 2 * 150 / 3, about 166.7
    // before rounding.
    return RoundHalfUp((finale / 3 + 2 * pooled / 3) * info.attacksPerSecond);
}

void Skill_WeaponPool_ChargedFinale::SetChargeEffect(Character& attacker, int charges) {
    // The id is cleared along with the removal, so a count without an aura name leaves 0 behind
    // and not the id of an aura that is gone.
    attacker.RemoveAura(std::exchange(m_chargeAuraId, 0));
    const std::string& aura = GetSkillProfile().GetChargeAuraName(static_cast<unsigned>(std::max(charges, 0)));
    if (!aura.empty()) m_chargeAuraId = attacker.AddAura(aura, true, 0);
}

// --- Charges that are lost one by one --------------------------------------------------------------------------------

// The charges are lost when the skill can't be used any more. A cooldown doesn't count, and neither does a lack of mana
// right after a hit, or the first hand's cost would take the charges away from the other hand.
void DecayingChargePool::LoseCharges(bool isTimeUp) {
    // The lockout started by the last gained charge serves as the grace time for mana. While the
    // lockout or a cooldown protects the charges from the reset, the timer can still take them one
    // at a time.
    if (!IsSkillEnabled() && !IsLockedOut() && GetReason() != Skill_UseQuery::CoolingDown)
        ResetCharge();
    else if (isTimeUp)
        DecrementCharge();
}

// The charge count may come from another machine, so it is clamped.
void DecayingChargePool::SetChargeEffect(Character& attacker, int charges) {
    // The old effect stops first, so that one count is shown at a time.
    if (m_chargeEffectId != 0) attacker.StopParticleEffect(std::exchange(m_chargeEffectId, 0));
    const int shown = std::min(charges, GetMaxCharges());
    // From here on the count is at least 1, which the cast and the index shown - 1 rely on.
    if (shown < 1) return;
    // The lower counts are filled in as well, so that the entry for a count is at count - 1. If
    // the first count to arrive is 3, effects for 1, 2 and 3 are added and the third is started; a
    // later drop to 1 reuses the first.
    while (m_chargeEffects.size() < static_cast<size_t>(shown)) {
        const auto next = static_cast<unsigned>(m_chargeEffects.size()) + 1;
        m_chargeEffects.push_back(attacker.AddParticleEffect(GetSkillProfile().GetChargeAuraName(next), ""));
    }
    m_chargeEffectId = m_chargeEffects[shown - 1];
    attacker.StartParticleEffect(m_chargeEffectId);
}

// --- Linear ----------------------------------------------------------------------------------------------------------

void Skill_WeaponPool_ChargedLinear::WPPostAttackCallback(Character& attacker, const std::vector<unsigned>& targets,
                                                          const AttackInfo&) {
    // The cooldown starts with each hit that has targets, even during the lockout. The charge is
    // gained after the attack, and at full charges gaining it still restarts the timer.
    if (!targets.empty()) StartCooldown();
    if (CanGainCharge(targets)) GainCharge(attacker);
}

// The record's per-level values are indexed by the number of charges.
void Skill_WeaponPool_ChargedLinear::CreateUIParameterText(std::vector<GameTextLine>& lines) const {
    // The maximum number of charges takes the place of the skill level: if it is 3, the title
    // names level 3 and the values are those at 3.
    const auto charges = static_cast<unsigned>(GetMaxCharges());
    if (charges == 0) return;
    lines.emplace_back(GameTextClass::SkillLevelTitles,
                       LocalizationManager::Instance().Localize("tagCurrentLevel", charges));
    CreateUILevelText(lines, GameTextClass::SkillStatsCurrent, charges);
}

void Skill_WeaponPool_ChargedLinear::CreateUINextParameterText(std::vector<GameTextLine>& lines) const {
    const int nextCharges = GetSkillProfile().GetMaxChargeLevel(GetCurrentLevel() + 1);
    // If the next level allows no charges, there is no value to look up by charge count, so the
    // base writes its text.
    if (nextCharges < 1) return DecayingChargePool::CreateUINextParameterText(lines);
    lines.emplace_back(GameTextClass::SkillLevelTitles,
                       LocalizationManager::Instance().Localize("tagNextLevel", nextCharges));
    // Both arguments are charge counts, not skill levels. If the next skill level raises the
    // maximum from 3 to 4, the values at 3 and 4 are used.
    CreateUINextLevelText(lines, static_cast<unsigned>(GetMaxCharges()), static_cast<unsigned>(nextCharges));
}

// --- Scaling ---------------------------------------------------------------------------------------------------------

float Skill_WeaponPool_ChargedScaling::GetChargeMultiplier(int charges) const {
    const std::vector<float>& percents = GetSkillProfile().GetChargeMultipliers();
    // The profile holds percentages, with 100 as the fallback: 150 becomes a factor of 1.5.
    return GetAtLevel(percents, static_cast<unsigned>(charges), 100.0f) * 0.01f;
}

float Skill_WeaponPool_ChargedScaling::GetScale(bool forDisplay) const {
    if (forDisplay) return GetMaxChargeMultiplier();
    // No charges must give 0 without a lookup, as the lookup could return a percentage for a count
    // of 0.
    return GetCharges() > 0 ? GetChargeMultiplier(GetCharges()) : 0;
}

// The charge is announced before the hit, which thus benefits from it on every machine.
void Skill_WeaponPool_ChargedScaling::WPPreAttackCallback(Character& attacker, const std::vector<unsigned>& targets,
                                                          const AttackInfo&) {
    if (CanGainCharge(targets)) GainCharge(attacker);
}

void Skill_WeaponPool_ChargedScaling::WPPostAttackCallback(Character&, const std::vector<unsigned>& targets,
                                                           const AttackInfo&) {
    // The charge was already gained in WPPreAttackCallback, so just the cooldown is left to start.
    if (!targets.empty()) StartCooldown();
}

void Skill_WeaponPool_ChargedScaling::CollectLocalOffensiveDamageAttributes(CombatAttributeAccumulator& sum,
                                                                            unsigned level) const {
    // The charges scale the profile's own values. The modifiers below are added in full, even when
    // the scale is 0.
    const float scale = GetScale(sum.IsUsedForDisplay());
    if (scale != 0) GetSkillProfile().GetOffensiveDamageAttributes(sum, level, scale);
    AddModifierOffensiveDamageAttributes(sum, 1);
}

void Skill_WeaponPool_ChargedScaling::CollectLocalOffensiveModifierAttributes(CombatAttributeAccumulator& sum,
                                                                              unsigned level) const {
    const float scale = GetScale(sum.IsUsedForDisplay());
    if (scale != 0) GetSkillProfile().GetOffensiveModifierAttributes(sum, level, scale);
    AddModifierOffensiveModifierAttributes(sum);
}

// Returns true so that the drawn strike always applies the percentage as a factor, even when it is 0.
bool Skill_WeaponPool_ChargedScaling::CollectLocalWeaponDamage(float& percent, bool forDisplay) const {
    // A weapon damage of 120 percent at a factor of 1.5 adds 180 to the percentage. What the
    // modifiers contribute is not scaled by the charges.
    percent += GetSkillProfile().GetWeaponDamagePct(GetCurrentLevel()) * GetScale(forDisplay);
    CollectWeaponDamageFromModifiers(GetCurrentLevel(), percent);
    return true;
}

void Skill_WeaponPool_ChargedScaling::CollectLocalConversionAttributes(ConversionAttributeAccumulator& sum,
                                                                       bool forDisplay) const {
    // The scale covers the profile's conversions, while those of the modifiers are added
    // regardless of the charges.
    const float scale = GetScale(forDisplay);
    if (scale != 0) GetSkillProfile().GetConversionAttributes(sum, GetCurrentLevel(), scale);
    AddModifierConversionAttributes(sum);
}

void Skill_WeaponPool_ChargedScaling::CollectLocalRacialBonusDamage(const std::vector<std::string>& races,
                                                                    RacialBonus_Damage& sum) const {
    // There is no display flag here, so the present charges count and not the maximum.
    const float scale = GetScale(false);
    if (scale != 0) GetSkillProfile().GetRacialBonusDamage(races, sum, GetCurrentLevel(), scale);
    AddModifierRacialBonusDamage(races, sum);
}

SkillContribution Skill_WeaponPool_ChargedScaling::GetContributions() const {
    // Conversion is left out, so charges never pass it on as a passive bonus. It is collected by
    // CollectLocalConversionAttributes alone.
    return GetCharges() > 0 ? SkillContribution::All & ~SkillContribution::Conversion : SkillContribution::None;
}

void Skill_WeaponPool_ChargedScaling::CollectPassiveOffensiveDamageAttributes(CombatAttributeAccumulator& sum,
                                                                              float scale) const {
    // Unlike in the local collectors, the modifiers also depend on having a charge. The caller's
    // scale multiplies the charge factor, so 0.5 with a factor of 1.5 gives 0.75 for the profile,
    // while the modifiers get 0.5.
    if (GetCharges() < 1) return;
    GetSkillProfile().GetOffensiveDamageAttributes(sum, GetCurrentLevel(), GetScale(false) * scale);
    AddModifierOffensiveDamageAttributes(sum, scale);
}

void Skill_WeaponPool_ChargedScaling::CollectPassiveOffensiveModifierAttributes(CombatAttributeAccumulator& sum) const {
    if (GetCharges() < 1) return;
    GetSkillProfile().GetOffensiveModifierAttributes(sum, GetCurrentLevel(), GetScale(false));
    AddModifierOffensiveModifierAttributes(sum);
}

void Skill_WeaponPool_ChargedScaling::CollectPassiveRacialBonusDamage(const std::vector<std::string>& races,
                                                                      RacialBonus_Damage& sum) const {
    // The local collector can be reused because it works with the present charges, but it would
    // add the modifiers without any charge, hence the test.
    if (GetCharges() > 0) CollectLocalRacialBonusDamage(races, sum);
}

}  // namespace GAME
