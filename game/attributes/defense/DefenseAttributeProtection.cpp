/*
 * Handles armour, whose protection comes from an item's own record, its affixes and a bonus value
 * in each. Create_BaseAbsorptionProtection loads the values and then jitters those of the affixes,
 * which have one value each and no levels. In combat the parts are summed into a single defence
 * for the body region, while the texts keep the own protection apart from what is added to it. The
 * skill variant reuses the per-level values but words them as an addition.
 */
#include "game/attributes/defense/DefenseAttributeProtection.h"

#include <algorithm>
#include <numeric>

#include "engine/data/LocalizationManager.h"
#include "game/attributes/AttributeNumbers.h"
#include "game/attributes/defense/DefenseRows.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "game/core/GameEngine.h"

namespace GAME {

namespace {

// Armour has no type of its own, and shows two texts.
constexpr DefenseAttributeRow kRow{CombatAttributeType::Unknown, "defensiveProtection", "", "", nullptr};
constexpr RecordKey kBonusKey = "defensiveBonusProtection";

// The start value must be a float: with an int 0, each partial sum would lose its fraction, and
// 0.5 + 0.5 would give 0.
float Sum(const auto& values) { return std::accumulate(values.begin(), values.end(), 0.0f); }

// Unequal ends give a range even if one of them is 0. Equal ends give one number, or no line when
// both are 0.
void AddRange(std::vector<std::wstring>& lines, const std::string& tag, float low, float high) {
    const LocalizationManager& texts = LocalizationManager::Instance();
    if (low != high) {
        lines.push_back(texts.Localize(tag + "R", low, high));
    } else if (low != 0) {
        lines.push_back(texts.Localize(tag, low));
    }
}

}  // namespace

using Armor = DefenseAttribute_BaseProtectionAbsorption;

// kRow is visible in this file alone, so a matching row identifies an armour object.
// CreateRangeText relies on that for its cast.
Armor::DefenseAttribute_BaseProtectionAbsorption() : DefenseAttribute(kRow) {}

std::unique_ptr<DefenseAttribute> Armor::Create_BaseAbsorptionProtection(const ItemRecords& records,
                                                                         float jitterPercent, RandomUniform* generator,
                                                                         CombatAttributeRegion region) {
    auto armor = std::make_unique<Armor>();
    armor->SetRegion(region);
    // Loading must come before the jitter, which changes the values that were read.
    armor->LoadFromTable(records);
    armor->AddJitter(jitterPercent, generator);
    return armor;
}

bool Armor::LoadFromTable(const LoadTable& record, bool) {
    // The absorption is a setting of the whole game, not part of the record. Without an engine it
    // keeps its earlier value.
    if (gGameEngine) m_absorption = gGameEngine->GetArmorDefensiveAbsorption();
    record.GetFloatArray(kRow.key, m_protection);
    record.GetFloatArray(kBonusKey, m_bonusProtection);
    return true;
}

void Armor::LoadFromTable(const ItemRecords& records) {
    // The position in this array is also the index into both affix arrays, so the three must agree
    // in size and order.
    const LoadTable* affixes[kNumAffixes] = {records.GetPrefix(), records.GetSuffix(), records.GetModifier()};
    for (size_t i = 0; i < kNumAffixes; ++i) {
        // An item may lack any of these records, and the values of a missing one are left as they
        // are.
        if (!affixes[i]) continue;
        m_affixProtection[i] = affixes[i]->GetFloat(kRow.key);
        m_affixBonusProtection[i] = affixes[i]->GetFloat(kBonusKey);
    }
    LoadFromTable(records.GetOwn(), false);
}

bool Armor::RepeatsLevel(unsigned level) const {
    return AttributeNumbers::RepeatsLevel(level, {{m_protection}, {m_bonusProtection}});
}

float Armor::GetProtection(unsigned level) const { return AttributeNumbers::GetValue(m_protection, level); }

float Armor::GetBonusProtection(unsigned level) const { return AttributeNumbers::GetValue(m_bonusProtection, level); }

void Armor::AddToAccumulator(CombatAttributeAccumulator& accumulator, unsigned level, bool) const {
    // An own protection of 100, affixes of 20, a bonus of 10 and affix bonuses of 5 make one
    // defence of 135. Armour has no chance, so there is nothing for `force` to skip.
    const float protection =
        GetProtection(level) + Sum(m_affixProtection) + GetBonusProtection(level) + Sum(m_affixBonusProtection);
    // Written as a negated test so that a NaN is rejected as well as 0 and negative numbers.
    if (!(protection > 0 && m_absorption > 0)) return;
    accumulator.AddDefense(
        std::make_unique<CombatAttributeDefense_AbsorptionProtection>(m_absorption, protection, m_region));
}

void Armor::GetCostInfo(CostInfo_DefenseAttributes& cost) const {
    // Only the item's own protection at the first level counts; affix and bonus values do not
    // enter this sum.
    cost.Add(&CostInfo_DefenseAttributes::armor, GetProtection(1));
}

// Affix and bonus values keep their size.
void Armor::ScaleAttribute(float percent) { AttributeNumbers::Scale(m_protection, percent); }

// Applies `change` to the positive affix values, with the percentage limited to kMaxJitter. The
// item's own values are not touched. The order of the loops decides the order in which AddJitter
// uses its generator, so changing it would give other items for the same seed.
void Armor::JitterAffixes(float percent, auto change) {
    if (!(percent > 0)) return;
    const float limited = std::min(percent, AttributeNumbers::kMaxJitter);
    for (AffixValues* values : {&m_affixProtection, &m_affixBonusProtection}) {
        for (float& value : *values) {
            // Values of 0 are passed over, so an absent affix does not reach the generator.
            if (value > 0) value = change(value, limited);
        }
    }
}

void Armor::AddJitter(float percent, RandomUniform* generator) {
    if (!generator) return;
    JitterAffixes(percent,
                  [&](float value, float limited) { return AttributeNumbers::Jitter(value, limited, *generator); });
}

void Armor::MinJitter(float percent) {
    JitterAffixes(percent, [](float value, float limited) { return AttributeNumbers::MinJitter(value, limited); });
}

void Armor::MaxJitter(float percent) {
    JitterAffixes(percent, [](float value, float limited) { return AttributeNumbers::MaxJitter(value, limited); });
}

void Armor::CreateText(unsigned level, TextList& first, TextList& second, bool changesOnly) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    // Affix values are the same at every level, so comparing the two per-level lists is enough.
    if (changesOnly && RepeatsLevel(level)) return;
    const float own = GetProtection(level);
    if (own != 0) first.push_back(texts.Localize("DefenseAbsorptionProtection", own));
    // With the parts 100, 20, 10 and 5 from above, the first list shows 100 and the second 35,
    // which together give the 135 used in combat.
    const float added = Sum(m_affixProtection) + GetBonusProtection(level) + Sum(m_affixBonusProtection);
    if (added != 0) second.push_back(texts.Localize("DefenseAbsorptionProtectionPlus", added));
}

void Armor::CreateRangeText(const DefenseAttribute& maximum, unsigned level, TextList& first, TextList& second) const {
    // If the maximum is not armour, this object serves as both ends, and AddRange then writes
    // single numbers.
    const Armor& high = IsOfSameClass(maximum) ? static_cast<const Armor&>(maximum) : *this;
    AddRange(first, "DefenseAbsorptionProtection", GetProtection(level), high.GetProtection(level));
    AddRange(second, "DefenseAbsorptionProtectionPlus", Sum(m_affixProtection), Sum(high.m_affixProtection));
}

void DefenseAttribute_SkillProtectionAbsorption::CreateText(unsigned level, TextList& first, TextList&,
                                                            bool changesOnly) const {
    if (changesOnly && RepeatsLevel(level)) return;
    // A skill has no affix values to show, so its two per-level values merge into one line.
    const float added = GetProtection(level) + GetBonusProtection(level);
    if (added == 0) return;
    first.push_back(LocalizationManager::Instance().Localize("DefenseAbsorptionProtectionPlus", added));
}

void DefenseAttribute_SkillProtectionAbsorption::CreateNextText(unsigned level, unsigned nextLevel, TextList&,
                                                                TextList& second) const {
    const float next = GetProtection(nextLevel) + GetBonusProtection(nextLevel);
    // Only the sums are compared, so no line appears if protection and bonus change but cancel
    // out. Going from 10 to 15 shows 15, not the gain of 5.
    if (next == GetProtection(level) + GetBonusProtection(level)) return;
    second.push_back(LocalizationManager::Instance().Localize("DefenseAbsorptionProtectionPlus", next));
}

}  // namespace GAME
