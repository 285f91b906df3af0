/*
 * Lets harmful buffs act on their bearer: they attack in the caster's name, spread to others
 * nearby, or hold the bearer still. Each Update here runs its parent's first, so the time is
 * already counted down when an attack, a spread or a hold is decided. A trap measures the bearer's
 * resistance once, at Install, and uses it again at each renewal. The freeze kind changes only
 * which effect is applied and which resistance counts.
 */
#include "game/skills/buffs/SkillDebuffs.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Numbers.h"
#include "engine/data/Mistakes.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/combat/CombatManager.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(SkillBuff_Debuf, SkillBuff)
REGISTER_CLASS(SkillBuff_Contageous, SkillBuff_Debuf)
REGISTER_CLASS(SkillBuff_DebufTrap, SkillBuff_Debuf)
REGISTER_CLASS(SkillBuff_DebufFreeze, SkillBuff_DebufTrap)

// --- Attacks in the caster's name ------------------------------------------------------------------------------------

SkillBuff_Debuf::SkillBuff_Debuf() { m_classLabel = "^bSkill Buff Debuf"; }

// Attacks at once, even if the bearer's resistance leaves the debuff no time, and then a second after each attack. It
// doesn't attack at its very end, because some machines would count that attack and others not.
void SkillBuff_Debuf::Update(Character& bearer, int elapsedMs) {
    constexpr int kAttackInterval = 1000;  // ms
    SkillBuff::Update(bearer, elapsedMs);
    // Zero means that no attack has been worked out yet; AttackBearer leaves at least 1. If the
    // caster can't be found, it stays zero.
    const bool isFirst = m_damageModifier == 0;
    // The pulse is asked first so that its timer runs whatever time is left. It drops any
    // overshoot: with frames of 30 ms, attacks come 1020 ms apart.
    if (m_attackPulse.IsDue(elapsedMs, kAttackInterval) && (isFirst || GetTimeLeft() > 0)) AttackBearer(bearer);
}

void SkillBuff_Debuf::AttackBearer(Character& bearer) {
    auto* caster = ObjectManager::GetObject<Character>(GetCasterId());
    if (!caster) {
        // A caster that no longer exists ends the attack silently. A mistake is reported only if
        // the id belongs to something that isn't a character and the record has damage to deal.
        const bool isOfThing = ObjectManager::GetObject(GetCasterId()) != nullptr;  // such as a chest
        if (isOfThing && !GetSkillProfile().GetDamageAttrStore().GetAttributes().empty())
            ReportMistake(GetObjectName(), "its damage needs a character that casts it, and a trap is none");
        return;
    }
    // This generator starts from the buff's seed at each attack, while m_random is made at the
    // first attack and then runs on, so later attacks draw fresh numbers for the damage modifier.
    RandomUniform generator = MakeGenerator(GetSeed());
    ParametersCombat attack(generator);
    CollectCombatParameters(*caster, &bearer, ParametersCombatStyle::Debuff, 0, 0, attack, 0, false);

    const CombatManager& defense = bearer.GetCombatManager();
    const float chance = defense.DesignerCalculateProbabilityToHit(attack.offensiveAbility,
                                                                   defense.DesignerCalculateDefensiveAbility(0));
    // Must come before the assignment below, which ends the zero state that marks the first
    // attack.
    if (m_damageModifier == 0) m_random = attack.randoms.MakeGenerator(AttackRandoms::kResolution);
    // The floor of 1 means that a poor roll can't weaken the attack: 0.7 becomes 1, while 1.3
    // stays. It also keeps the value from returning to zero.
    m_damageModifier =
        std::max(defense.CalculateDamageModifier(chance, m_random.FGenerate(0, 1), attack.critBand), 1.0f);

    attack.damageModifier = m_damageModifier;
    attack.attackerId = GetCasterId();
    attack.physicsMotion.type = 0;  // a victim isn't thrown
    attack.physicsMotion.strength = 0;
    caster->AttackTarget(GetObjectId(), bearer, attack, true, 0, 0);
}

SkillContribution SkillBuff_Debuf::GetContributions() const {
    using enum SkillContribution;
    // The record's damage is dealt to the bearer by AttackBearer, so it must not also count as the
    // bearer's own.
    return SkillBuff::GetContributions() & ~(Damage | DamageModifiers);
}

// The debuff's slows are reduced by the bearer's slow resistance.
void SkillBuff_Debuf::CollectPassiveCharAttributes(CharAttributeAccumulator& sum) const {
    sum.SetDefenseModify(true);
    SkillBuff::CollectPassiveCharAttributes(sum);
    // Switched off again because the accumulator belongs to the caller, and whatever is added next
    // must not be treated as a slow from this debuff.
    sum.SetDefenseModify(false);
}

// --- Contagion -------------------------------------------------------------------------------------------------------

void SkillBuff_Contageous::Install(Character* bearer) {
    SkillBuff_Debuf::Install(bearer);
    const SkillProfile& profile = GetSkillProfile();
    // A fresh pulse would be due at once; starting it at the full interval delays the first
    // spread.
    m_spreadPulse.countdown = profile.GetContagionInterval(GetCurrentLevel());
    m_spreadsLeft = profile.GetContagionMaxSpread(GetCurrentLevel());
    m_firstCasterId = GetCasterId();
    // A debuff of 5000 ms gives 5000 * 3 + 4000 = 19000 ms of immunity, during which Spread passes
    // this character over. The 3.0 makes the sum a double, so a long time can't overflow before it
    // is bounded.
    bearer->SetImmuneToPlagueTime(BoundMs(GetTotalTime() * 3.0 + 4000));
}

// The active state's transition flag says whether the debuff may spread.
void SkillBuff_Contageous::Update(Character& bearer, int elapsedMs) {
    SkillBuff_Debuf::Update(bearer, elapsedMs);
    // Asked before the flag is tested, so the timer keeps running while spreading is off.
    const bool isDue = m_spreadPulse.IsDue(elapsedMs, GetSkillProfile().GetContagionInterval(GetCurrentLevel()));
    if (isDue && m_activeState.transition) Spread(bearer);
}

std::vector<unsigned> SkillBuff_Contageous::FindVictims(const Character& bearer, const Character& firstCaster) const {
    std::vector<unsigned> victims;
    const float radius = GetSkillProfile().GetContagionRadius(GetCurrentLevel());
    if (!(radius > 0)) return victims;
    // The search is centred on the bearer but uses the first caster's factions, so the debuff
    // seeks that caster's enemies and not the bearer's.
    gGameEngine->GetTargetsInRadius(firstCaster.GetFactionPack(), bearer.GetCoords(), radius, victims,
                                    bearer.GetObjectId(), /*friends=*/false, /*includeHiding=*/false);
    FilterTargetsInLOS(bearer, victims);
    return victims;
}

// Describes the copy to hand on. It names the first caster, so that copies of copies still act for
// the same character, and takes the skill's active duration instead of the time left on this
// bearer.
SkillBuffTransfer SkillBuff_Contageous::Describe() const {
    SkillBuffTransfer buff{.buffName = GetObjectName(),
                           .level = GetCurrentLevel(),
                           .devotionLevel = GetDevotionLevel(),
                           .timeToLive = GetActiveDuration(),
                           .casterId = m_firstCasterId,
                           .aura = false};
    for (unsigned i = 0; i < std::size(buff.modifiers); ++i)
        GetModifierInfo(i, buff.modifiers[i].name, buff.modifiers[i].level);
    if (const auto* parent = ObjectManager::GetObject<Skill>(GetParentSkillId()))
        buff.parentSkillName = parent->GetObjectName();
    return buff;
}

void SkillBuff_Contageous::Spread(const Character& bearer) {
    auto* firstCaster = ObjectManager::GetObject<Character>(m_firstCasterId);
    if (!firstCaster) return;
    const SkillProfile& profile = GetSkillProfile();
    SkillBuffTransfer buff = Describe();
    // Bounds one spread, while m_spreadsLeft bounds them all. With a limit of 2 and a maximum of
    // 3, the first pulse reaches two victims and the next reaches one, which clears the transition
    // flag for good measure of the remaining loop too.
    int limit = profile.GetContagionLimit(GetCurrentLevel());
    ForEachCharacter(FindVictims(bearer, *firstCaster), [&](Character& victim) {
        if (limit <= 0 || !m_activeState.transition) return;
        // Victims passed over here use up neither the limit nor the spreads left.
        if (victim.IsSkillBuffActive(buff.buffName) || victim.IsImmuneToPlague()) return;
        // A new seed for each victim gives each copy its own rolls.
        buff.seed = gGameEngine->GetRandomGen().GenerateSeed();
        firstCaster->DebufTarget(victim, false, buff, profile.GetQualifyingWeapons(),
                                 profile.GetQualifyingDualWeapons());
        --limit;
        if (--m_spreadsLeft <= 0) m_activeState.transition = false;
    });
}

// --- Trap and freeze -------------------------------------------------------------------------------------------------

void SkillBuff_DebufTrap::Install(Character* bearer) {
    SkillBuff_Debuf::Install(bearer);
    // Without skill services no resistance is measured, the time isn't shortened and no sound is
    // played.
    if (!GetManager().GetSkillServices()) return;

    CombatAttributeAccumulator defenses;
    defenses.SetSeed(gGameEngine->GetRandomGen().GenerateSeed());
    bearer->GetAllDefenseAttributes(defenses);
    defenses.ProcessDefense(*bearer, {}, 0, 0);
    // Negative resistance counts as 0, so it can't lengthen the trap.
    m_resistance = std::max(GetResistance(defenses), 0.0f);

    unsigned bearingPlayer = 0, castingPlayer = 0;
    const auto* caster = ObjectManager::GetObject<Character>(GetCasterId());
    if (caster && FactionManager::GetPvpIds(bearer, caster, bearingPlayer, castingPlayer))
        m_pvpFactor = std::max(gGameEngine->GetPvpCrowdControlDurationMultiplier(), 0.0f);
    ShortenTimeLeft();
    bearer->PlayStunSound();
}

void SkillBuff_DebufTrap::Renew(int timeToLive) {
    SkillBuff_Debuf::Renew(timeToLive);
    // Renewing has restored the full time, so the reduction is applied again, with the values
    // found at Install.
    ShortenTimeLeft();
}

void SkillBuff_DebufTrap::ShortenTimeLeft() {
    const auto time = static_cast<float>(GetTimeLeft());
    // With 4000 ms, a resistance of 25 and a factor of 0.5, 3000 ms remain after resistance and
    // 1500 in the end. The total time isn't touched.
    SetTimeLeft(BoundMs(std::trunc(time - m_resistance * 0.01f * time) * m_pvpFactor));
}

void SkillBuff_DebufTrap::Update(Character& bearer, int elapsedMs) {
    constexpr int kShortestHold = 2;  // ms
    SkillBuff_Debuf::Update(bearer, elapsedMs);
    // A trap that is resisted completely has no time left and so never holds its bearer.
    if (GetTimeLeft() >= kShortestHold && m_hold.IsDue(elapsedMs))
        ApplyBuffDamage(bearer, HoldingPulse::GetLength(GetTimeLeft()));
}

void SkillBuff_DebufTrap::ApplyBuffDamage(Character& bearer, float seconds) {
    HoldingPulse::Hold(bearer, CombatAttributeType::Trap, seconds);
}
float SkillBuff_DebufTrap::GetResistance(const CombatAttributeAccumulator& defenses) const {
    return defenses.GetTotalDefenseType(CombatAttributeType::Trap);
}

// The effect applied here and the resistance read below must be of the same type, since the trap's
// code uses one to hold and the other to shorten.
void SkillBuff_DebufFreeze::ApplyBuffDamage(Character& bearer, float seconds) {
    HoldingPulse::Hold(bearer, CombatAttributeType::Freeze, seconds);
}
float SkillBuff_DebufFreeze::GetResistance(const CombatAttributeAccumulator& defenses) const {
    return defenses.GetTotalDefenseType(CombatAttributeType::Freeze);
}

}  // namespace GAME
