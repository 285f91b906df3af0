/*
 * Holds the attribute stores of a skill profile behind one pointer, fills them from the skill's
 * record and adds their values at a given level to sums that the caller owns. LoadStores passes
 * the same record to each store. After that the const methods either hand out a store by
 * reference, for code that needs more than a sum, or forward to the store's own adding call. They
 * keep no running total here, so what ends up in a sum depends on which of them the caller
 * combines.
 */
#include "game/attributes/ConversionAttribute.h"
#include "game/attributes/RacialBonus.h"
#include "game/attributes/character/CharAttributeStore.h"
#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/attributes/defense/DefenseAttributeStore.h"
#include "game/attributes/defense/RetaliationAttributeStore.h"
#include "game/skills/SkillAttributes.h"
#include "game/skills/SkillProfile.h"

namespace GAME {

// In loading order.
struct SkillProfile::Stores {
    CharAttributeStore_Skill statistics;
    CharAttributeStore_SkillPenalty penalties;
    CharAttributeStore_SkillPenaltyReduction penaltyReductions;
    SkillAttributeStore_Skill skill;
    DamageAttributeStore_Skill damage;
    RetaliationAttributeStore_Skill retaliation;
    DefenseAttributeStore_Skill defense;
    ConversionAttributeStore_Skill conversion;
    RacialBonus racialBonus;
};

// The stores are allocated here, so the methods below can dereference m_stores without a check.
// The listener is given `this`, so the profile must stay at its address while it listens.
SkillProfile::SkillProfile()
    : m_stores(std::make_unique<Stores>()), m_listener(this, &SkillProfile::OnGenericEntityInitialUpdate) {}

// Defined here because destroying the unique_ptr's target needs the complete Stores type, which
// the class declaration alone doesn't give.
SkillProfile::~SkillProfile() = default;

// A new store needs a line here as well as a member in Stores, or it keeps its initial values. The
// penalties, their reductions and the racial bonus take no jitter argument.
void SkillProfile::LoadStores(const LoadTable& record) {
    constexpr float kNoJitter = 0;  // skill values are never jittered
    m_stores->statistics.Load(record, kNoJitter);
    m_stores->penalties.Load(record);
    m_stores->penaltyReductions.Load(record);
    m_stores->skill.Load(record, kNoJitter);
    m_stores->damage.Load(record, kNoJitter);
    m_stores->retaliation.Load(record, kNoJitter);
    m_stores->defense.Load(record, kNoJitter);
    m_stores->conversion.Load(record, kNoJitter);
    m_stores->racialBonus.Load(record);
}

// These getters return references into m_stores, so a caller must not keep them longer than the
// profile lives.
const CharAttributeStore_Skill& SkillProfile::GetCharAttrStore() const { return m_stores->statistics; }
const CharAttributeStore_SkillPenalty& SkillProfile::GetCharAttrStorePenalty() const { return m_stores->penalties; }
const CharAttributeStore_SkillPenaltyReduction& SkillProfile::GetCharAttrStorePenaltyReduction() const {
    return m_stores->penaltyReductions;
}
const SkillAttributeStore_Skill& SkillProfile::GetSkillAttrStore() const { return m_stores->skill; }
const DamageAttributeStore_Skill& SkillProfile::GetDamageAttrStore() const { return m_stores->damage; }
const RetaliationAttributeStore_Skill& SkillProfile::GetRetaliationAttrStore() const { return m_stores->retaliation; }
const DefenseAttributeStore_Skill& SkillProfile::GetDefenseAttrStore() const { return m_stores->defense; }
const ConversionAttributeStore_Skill& SkillProfile::GetConversionAttrStore() const { return m_stores->conversion; }
const RacialBonus& SkillProfile::GetRacialBonus() const { return m_stores->racialBonus; }

void SkillProfile::GetCharAttributes(CharAttributeAccumulator& sum, unsigned level) const {
    m_stores->statistics.AddToAccumulator(sum, level);
}

// Penalties are in a store of their own and GetCharAttributes leaves them out; a caller that wants
// both must call both.
void SkillProfile::GetCharAttributesPenalty(CharAttributeAccumulator& sum, unsigned level) const {
    m_stores->penalties.AddToAccumulator(sum, level);
}

void SkillProfile::GetCharAttributesPenaltyReduction(CharAttributeAccumulator& sum, unsigned level) const {
    m_stores->penaltyReductions.AddToAccumulator(sum, level);
}

void SkillProfile::GetSkillAttributes(SkillAttributeAccumulator& sum, unsigned level) const {
    m_stores->skill.AddToAccumulator(sum, level, 1);
}

// Adds the damage without the modifiers, although both come from the same store.
// GetOffensiveModifierAttributes adds the rest.
void SkillProfile::GetOffensiveDamageAttributes(CombatAttributeAccumulator& sum, unsigned level, float scale) const {
    m_stores->damage.AddDamageToAccumulator(sum, level, scale);
}

void SkillProfile::GetOffensiveModifierAttributes(CombatAttributeAccumulator& sum, unsigned level, float scale) const {
    m_stores->damage.AddModifierToAccumulator(sum, level, scale);
}

// Unlike the offensive pair, this adds the modifiers too. Calling GetRetaliationModifierAttributes
// afterwards with the same sum would count them twice.
void SkillProfile::GetRetaliationAttributes(CombatAttributeAccumulator& sum, unsigned level) const {
    m_stores->retaliation.AddDamageToAccumulator(sum, level, 1);
    GetRetaliationModifierAttributes(sum, level);
}

void SkillProfile::GetRetaliationModifierAttributes(CombatAttributeAccumulator& sum, unsigned level) const {
    m_stores->retaliation.AddModifierToAccumulator(sum, level, 1);
}

void SkillProfile::GetDefenseAttributes(CombatAttributeAccumulator& sum, unsigned level) const {
    m_stores->defense.AddToAccumulator(sum, level);
}

void SkillProfile::GetConversionAttributes(ConversionAttributeAccumulator& sum, unsigned level, float scale) const {
    m_stores->conversion.AddToAccumulator(sum, level, scale);
}

// `races` goes to the racial bonus unchanged, which does the matching. Damage takes a scale, the
// defence variant below doesn't.
void SkillProfile::GetRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage& sum, unsigned level,
                                        float scale) const {
    m_stores->racialBonus.ContributeDamage(races, sum, level, scale);
}

void SkillProfile::GetRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense& sum,
                                         unsigned level) const {
    m_stores->racialBonus.ContributeDefense(races, sum, level);
}

}  // namespace GAME
