/*
 * Loads, adjusts, shows and applies a defence that has values and chances by level. The row behind
 * an attribute supplies its record keys, type and text tag, so this code serves many classes
 * without knowing them. LoadFromTable has to come first, because scaling, jitter and merging work
 * on the values it read. In combat, AddToAccumulator settles the chance and then hands a finished
 * value to AddDefense, which derived classes implement.
 */
#include "game/attributes/defense/DefenseAttribute.h"

#include "engine/data/LocalizationManager.h"
#include "game/attributes/AttributeNumbers.h"
#include "game/attributes/defense/DefenseAttributeStore.h"
#include "game/attributes/defense/DefenseRows.h"
#include "game/combat/CombatAttributeAccumulator.h"

namespace GAME {

// The member pointer picks the sum, so the count rises together with whichever sum changes. Calls
// with 10 and 0 add 1 to the count, not 2.
void CostInfo_DefenseAttributes::Add(float CostInfo_DefenseAttributes::*sum, float worth) {
    if (worth == 0) return;
    this->*sum += worth;
    ++count;
}

void DefenseAttribute::AddToStore(std::unique_ptr<DefenseAttribute> attribute, DefenseAttributeStore& store) {
    // A null attribute is accepted, and one that is not stored is destroyed with the parameter. An
    // attribute loaded with `keepEmpty` has at least one value, so it passes this test.
    if (attribute && !attribute->GetValueV().empty()) store.AddAttribute(std::move(attribute));
}

CombatAttributeType DefenseAttribute::GetType() const { return m_row->type; }

const std::vector<float>& DefenseAttribute::GetValueV() const {
    // Static, because the caller gets a reference that must outlive the call.
    static const std::vector<float> none;
    return none;
}

// --- Values ----------------------------------------------------------------------------------------------------------

bool DefenseAttribute_Typical::LoadFromTable(const LoadTable& record, bool keepEmpty) {
    record.GetFloatArray(m_row->chanceKey, m_chances);
    AttributeNumbers::ReadLevels(record, m_row->key, m_values);
    if (m_values.empty() && keepEmpty) m_values.push_back(0);
    return !m_values.empty();
}

float DefenseAttribute_Typical::GetChance(unsigned level) const { return AttributeNumbers::GetValue(m_chances, level); }

float DefenseAttribute_Typical::GetValue(unsigned level) const { return AttributeNumbers::GetValue(m_values, level); }

float DefenseAttribute_Typical::GetWeight() const {
    // A chance of 0 means always, so it must not be used as a factor. A value of 50 with a chance
    // of 20 weighs 20 * 0.01 * 50 = 10; without a chance it weighs 50.
    const float chance = GetChance(1);
    return chance > 0 ? chance * 0.01f * GetValue(1) : GetValue(1);
}

void DefenseAttribute_Typical::ScaleAttribute(float percent) { AttributeNumbers::Scale(m_values, percent); }

void DefenseAttribute_Typical::AddJitter(float percent, RandomUniform* generator) {
    AttributeNumbers::Jitter(m_values, percent, generator);
}

void DefenseAttribute_Typical::MinJitter(float percent) { AttributeNumbers::MinJitter(m_values, percent); }

void DefenseAttribute_Typical::MaxJitter(float percent) { AttributeNumbers::MaxJitter(m_values, percent); }

bool DefenseAttribute_Typical::MergeDefense(const DefenseAttribute& other) {
    const std::vector<float>& values = other.GetValueV();
    // Both lists need a first value before front() may be used on them, and a list with several
    // levels on the other side is refused.
    if (GetType() != other.GetType() || m_values.empty() || values.size() != 1) return false;
    // Values with different chances can't share one roll, so they stay separate attributes.
    if (GetChance(1) != other.GetChance(1)) return false;
    m_values.front() += values.front();
    return true;
}

void DefenseAttribute_Typical::AddToAccumulator(CombatAttributeAccumulator& accumulator, unsigned level,
                                                bool force) const {
    const float chance = GetChance(level);
    // With `force` no roll is made at all, but the chance multiplier below still applies to the
    // value.
    if (!force && !accumulator.EvaluateChance(chance)) return;
    AddDefense(accumulator, GetValue(level) * accumulator.GetChanceMultiplier(chance));
}

// --- Texts -----------------------------------------------------------------------------------------------------------

bool DefenseAttribute_Typical::HasText() const { return *m_row->tag != '\0'; }

std::string DefenseAttribute_Typical::GetTextTag(float) const { return m_row->tag; }

std::wstring DefenseAttribute_Typical::GetText(float chance, float value) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    const std::wstring text = texts.Localize(GetTextTag(value), value);
    return chance > 0 ? texts.Localize("tagChanceOf", chance) + text : text;
}

void DefenseAttribute_Typical::CreateText(unsigned level, TextList&, TextList& second, bool changesOnly) const {
    // The line shows the chance as well as the value, so both lists take part in the test.
    if (changesOnly && AttributeNumbers::RepeatsLevel(level, {{m_values}, {m_chances}})) return;
    const float value = GetValue(level);
    if (value != 0 && HasText()) second.push_back(GetText(GetChance(level), value));
}

void DefenseAttribute_Typical::CreateNextText(unsigned level, unsigned nextLevel, TextList&, TextList& second) const {
    const float chance = GetChance(nextLevel);
    const float value = GetValue(nextLevel);
    // A change of the chance alone is enough for a line. The line gives the full figures of the
    // next level, not the difference.
    if (GetValue(level) == value && GetChance(level) == chance) return;
    if (HasText()) second.push_back(GetText(chance, value));
}

void DefenseAttribute_Typical::CreateRangeText(const DefenseAttribute& maximum, unsigned level, TextList&,
                                               TextList& second) const {
    const float low = GetValue(level);
    // A maximum of another class can't be compared, so the range shrinks to the single value of
    // this attribute.
    const float high = IsOfSameClass(maximum) ? AttributeNumbers::GetValue(maximum.GetValueV(), level) : low;
    if ((low == 0 && high == 0) || !HasText()) return;
    const LocalizationManager& texts = LocalizationManager::Instance();
    const float chance = GetChance(level);
    std::wstring line = chance > 0 ? texts.Localize("tagChanceOf", chance) : L"";
    const std::string tag = m_row->tag;
    // The tag with "R" appended names the text that takes two numbers. Values of 10 and 14 use it,
    // while 10 and 10 use the plain tag with one number.
    line += low == high ? texts.Localize(tag, low) : texts.Localize(tag + "R", low, high);
    second.push_back(std::move(line));
}

}  // namespace GAME
