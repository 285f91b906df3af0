/*
 * Turns the values that records give to one statistic into totals, prices and lines of text. The
 * table row that an attribute points to supplies its type, its key in the records and its text
 * tag. Loading fills a list of values per level and one value for each affix; GetValue adds them
 * up, and the totals and costs are built on that sum. Jitter for affixes happens while they load,
 * but for the list in separate calls afterwards. A weapon's speed differs in its text, which comes
 * from a tag in the record instead of a number.
 */
#include "game/attributes/character/CharAttribute.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "engine/data/LocalizationManager.h"
#include "game/attributes/AttributeNumbers.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/attributes/character/CharAttributeRows.h"

namespace GAME {

namespace {

constexpr bool kRolled = true;
constexpr bool kFixed = false;

// Each macro turns an entry of the list into a row. An entry named Strength gets the key
// "characterStrength" as a value and "characterStrengthModifier" as a modifier, both with the same
// type. IsOfSameClass compares the addresses of rows, so it tells the two apart where GetType
// can't.
const CharAttributeRow kRows[] = {
#define CHAR_ATTRIBUTE_VAL(name, family, tag, rolled) \
    {CharAttributeType::name, "character" #name, tag, rolled, &CreateAttribute<CharAttribute, CharAttributeVal_##name>},
#define CHAR_ATTRIBUTE_MOD(name, family, tag, rolled)                    \
    {CharAttributeType::name, "character" #name "Modifier", tag, rolled, \
     &CreateAttribute<CharAttribute, CharAttributeMod_##name>},
    CHAR_ATTRIBUTES(CHAR_ATTRIBUTE_VAL, CHAR_ATTRIBUTE_MOD)
#undef CHAR_ATTRIBUTE_VAL
#undef CHAR_ATTRIBUTE_MOD
};

}  // namespace

std::span<const CharAttributeRow> GetCharAttributeRows() { return kRows; }

// --- Loading ---------------------------------------------------------------------------------------------------------

void CharAttribute::LoadBaseTable(const LoadTable& record) {
    AttributeNumbers::ReadLevels(record, m_row->key, m_values);
}

void CharAttribute::LoadAffix(Affix affix, const LoadTable& record, float percent, RandomUniform* generator) {
    float& value = m_affixValues[affix];
    value = record.GetFloat(m_row->key);
    // The record's plain value stays if there is no generator, or if the percentage is 0, negative
    // or not a number.
    if (!generator || !(percent > 0)) return;
    value = AttributeNumbers::Jitter(value, record.GetFloat("lootRandomizerJitter"), *generator);
}

void CharAttribute::LoadAffix(Affix affix, const LoadTable& record, float percent, Bound bound) {
    float& value = m_affixValues[affix];
    value = record.GetFloat(m_row->key);
    if (!(percent > 0)) return;
    const float jitter = record.GetFloat("lootRandomizerJitter");
    // Needs no generator: this gives one end of the range that a roll can reach, for texts that
    // show both.
    value = bound == kMin ? AttributeNumbers::MinJitter(value, jitter) : AttributeNumbers::MaxJitter(value, jitter);
}

void CharAttributeWeaponSpeed::LoadBaseTable(const LoadTable& record) {
    CharAttribute::LoadBaseTable(record);
    m_speedTag = record.GetString("characterBaseAttackSpeedTag", "CharacterAttackSpeedNotSet");
}

// --- Values ----------------------------------------------------------------------------------------------------------

CharAttributeType CharAttribute::GetType() const { return m_row->type; }

bool CharAttribute::IsNotEmpty() const {
    // A list of zeros makes the attribute count as not empty, whereas affix values count only if
    // they differ from 0.
    return !m_values.empty() || std::ranges::any_of(m_affixValues, [](float value) { return value != 0; });
}

float CharAttribute::GetValue(unsigned level, bool changesOnly) const {
    // Level 0 means that nothing is given, not even the affix values.
    if (level == 0 || (changesOnly && AttributeNumbers::RepeatsLevel(level, {{m_values}}))) return 0;
    float value = GetAtLevel(m_values, level, 0.0f);
    // Affix values are the same at every level. A first level of 10 with a prefix of 3 and a
    // suffix of 2 gives 15.
    for (const float affixValue : m_affixValues) value += affixValue;
    return value;
}

void CharAttribute::SetBaseValue(float value) {
    m_values.assign(1, value);
    // Without this, GetValue(1) would return more than the value just set.
    m_affixValues.fill(0);
}

void CharAttribute::MoveBaseValue(float value) {
    // Moving {10, 15, 20} to 12 is a change of 2 and gives {12, 17, 22}. An empty list counts as 0
    // and gets one entry. Affix values stay and still come on top.
    const float change = value - GetAtLevel(m_values, 1, 0.0f);
    if (m_values.empty()) m_values.push_back(0);
    for (float& ofLevel : m_values) ofLevel += change;
    // Adding a rounded difference can miss the target slightly, so the first level is set exactly.
    m_values.front() = value;
}

void CharAttribute::AddJitter(float percent, RandomUniform* generator) {
    // Affix values are left out, as they had their jitter when they were loaded.
    AttributeNumbers::Jitter(m_values, percent, generator);
}

void CharAttribute::MinJitter(float percent) { AttributeNumbers::MinJitter(m_values, percent); }

void CharAttribute::MaxJitter(float percent) { AttributeNumbers::MaxJitter(m_values, percent); }

void CharAttribute::ScaleAttribute(float percent) {
    AttributeNumbers::Scale(m_values, percent);
    // Scaling, unlike jitter, must include the affix values, or only part of the sum would change.
    for (float& value : m_affixValues) value = AttributeNumbers::Scale(value, percent);
}

bool CharAttribute::MergeAttribute(const CharAttribute& other) {
    if (GetType() != other.GetType() || !other.IsNotEmpty()) return false;
    if (!other.m_values.empty()) {
        // An empty list needs an entry to add to. Only the first level grows: {10, 20} and {5, 7}
        // give {15, 20}.
        if (m_values.empty()) m_values.push_back(0);
        m_values.front() += other.m_values.front();
    }
    for (int affix = 0; affix < kNumAffixes; ++affix) m_affixValues[affix] += other.m_affixValues[affix];
    return true;
}

unsigned CharAttribute::CalculateAllocatedMemory() const {
    return static_cast<unsigned>(m_values.capacity() * sizeof(float));
}

void CharAttributeValSpeed::AddJitter(float percent, RandomUniform* generator) {
    if (!(percent > 0) || !generator) return;
    for (float& value : m_values) {
        // The roll covers the width on both sides: 100 at 20 percent has a width of 20 and ends
        // between 80 and 120. The floor of 0 turns a negative result into 0.
        const float width = percent * 0.01f * value;
        value = std::max(value - width + generator->FGenerate(0, 1) * (2 * width), 0.0f);
    }
}

void CharAttributeValSpeed::MinJitter(float percent) {
    if (!(percent > 0)) return;
    // The lowest roll of the range above: 100 at 20 percent gives 80.
    for (float& value : m_values) value = std::max(value - percent * 0.01f * value, 0.0f);
}

void CharAttributeValSpeed::MaxJitter(float percent) {
    if (!(percent > 0)) return;
    // The highest roll: 100 at 20 percent gives 120. A negative value ends at 0 here too.
    for (float& value : m_values) value = std::max(value + percent * 0.01f * value, 0.0f);
}

// --- Texts -----------------------------------------------------------------------------------------------------------

void CharAttribute::CreateText(unsigned level, TextList&, TextList& second, bool changesOnly) const {
    const float value = GetValue(level, changesOnly);
    if (value != 0) second.push_back(LocalizationManager::Instance().Localize(m_row->tag, value));
}

void CharAttribute::CreateNextText(unsigned level, unsigned nextLevel, TextList&, TextList& second) const {
    const float next = GetValue(nextLevel);
    // The line gives the next level's full value, even if that is 0.
    if (GetValue(level) != next) second.push_back(LocalizationManager::Instance().Localize(m_row->tag, next));
}

void CharAttribute::CreateRangeText(const CharAttribute& maximum, unsigned level, TextList&, TextList& second) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    const float low = GetValue(level);
    // A maximum of another class can't be compared, so the text then shows the low value alone.
    const float high = IsOfSameClass(maximum) ? maximum.GetValue(level) : low;
    if (low != high) {
        // The tag with an "R" added is the text that takes two numbers.
        second.push_back(texts.Localize(std::string(m_row->tag) + "R", low, high));
    } else if (low != 0) {
        second.push_back(texts.Localize(m_row->tag, low));
    }
}

void CharAttributeWeaponSpeed::CreateText(unsigned, TextList& first, TextList&, bool) const {
    first.push_back(LocalizationManager::Instance().Localize(m_speedTag));
}

void CharAttributeWeaponSpeed::CreateRangeText(const CharAttribute&, unsigned level, TextList& first,
                                               TextList& second) const {
    // The speed is a fixed text without a range, so the maximum is ignored.
    CreateText(level, first, second, false);
}

// --- Use in combat and prices ----------------------------------------------------------------------------------------

void CharAttributeValue::AddToAccumulator(CharAttributeAccumulator& accumulator, unsigned level) const {
    accumulator.AddValue(GetType(), GetValue(level));
}

void CharAttributeModifier::AddToAccumulator(CharAttributeAccumulator& accumulator, unsigned level) const {
    accumulator.AddModifier(GetType(), GetValue(level));
}

void CharAttributeTotalSpeedMod::AddToAccumulator(CharAttributeAccumulator& accumulator, unsigned level) const {
    const float percent = GetValue(level);
    // Nothing is stored under TotalSpeed itself; whoever reads the totals finds this percentage in
    // the three speeds.
    accumulator.AddModifier(CharAttributeType::RunSpeed, percent);
    accumulator.AddModifier(CharAttributeType::AttackSpeed, percent);
    accumulator.AddModifier(CharAttributeType::SpellCastSpeed, percent);
}

void CharAttribute::AddCost(CostSum& sum, unsigned times) const {
    // Prices use the first level, affix values included.
    const float value = GetValue(1);
    if (value == 0) return;
    // The count grows along with the value, so the average stays right: 10 taken twice adds 20 and
    // a count of 2.
    sum.value += static_cast<float>(times) * value;
    sum.count += times;
}

void CharAttributeTotalSpeedMod::GetCostInfo(CostInfo_CharacterAttributes& cost) const {
    // A bonus of 5 percent adds 10 and a count of 2 here, and 5 and a count of 1 to the other
    // speeds.
    AddCost(cost.attackSpeedMod, 2);
    AddCost(cost.otherSpeedMod);
}

}  // namespace GAME
