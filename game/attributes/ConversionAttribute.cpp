/*
 * Turns shares of one damage type into another, from the record to the attack. A
 * ConversionAttribute reads one rule with a percentage for each level; a store loads, rolls and
 * keeps such rules, and turns them into texts, costs or entries of an accumulator. The accumulator
 * groups what it receives by input type, and its Apply scales down groups that add up to more than
 * the whole before it hands them to the attack. Percentages run from 0 to 100 in the rules, but
 * are fractions of 1 in the accumulator.
 */
#include "game/attributes/ConversionAttribute.h"

#include <algorithm>
#include <string_view>

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "game/combat/CombatAttributeAccumulator.h"

namespace GAME {

namespace {

// What can be converted, as records and texts name it.
struct ConversionType {
    CombatAttributeType type;
    std::string_view word;
    const char* tag;
};
// Searched by word when a record is read and by type when a text is made, so both must be unique
// among the rows.
constexpr ConversionType kConversionTypes[] = {
    {CombatAttributeType::Physical, "Physical", "tagConversionPhysical"},
    {CombatAttributeType::Pierce, "Pierce", "tagConversionPierce"},
    {CombatAttributeType::Cold, "Cold", "tagConversionCold"},
    {CombatAttributeType::Fire, "Fire", "tagConversionFire"},
    {CombatAttributeType::Poison, "Poison", "tagConversionPoison"},
    {CombatAttributeType::Lightning, "Lightning", "tagConversionLightning"},
    {CombatAttributeType::Life, "Life", "tagConversionLife"},
    {CombatAttributeType::Chaos, "Chaos", "tagConversionChaos"},
    {CombatAttributeType::Aether, "Aether", "tagConversionAether"},
    {CombatAttributeType::Stun, "Stun", "tagConversionStun"},
    {CombatAttributeType::ElementalGroup, "Elemental", "tagConversionElemental"},
};

// The match is exact, including capitals: "fire" gives Unknown.
CombatAttributeType GetTypeOfWord(std::string_view word) {
    const auto row = std::ranges::find(kConversionTypes, word, &ConversionType::word);
    return row != std::end(kConversionTypes) ? row->type : CombatAttributeType::Unknown;
}

// An empty tag tells CreateText that the type has no row here.
std::string_view GetTag(CombatAttributeType type) {
    const auto row = std::ranges::find(kConversionTypes, type, &ConversionType::type);
    return row != std::end(kConversionTypes) ? row->tag : "";
}

}  // namespace

bool ConversionAttribute::LoadFromTable(const LoadTable& record) {
    record.GetFloatArray("conversionPercentage", m_percentages);
    m_inputType = GetTypeOfWord(record.GetString("conversionInType"));
    m_outputType = GetTypeOfWord(record.GetString("conversionOutType"));
    const bool hasPercentage = !m_percentages.empty() && !(m_percentages.size() == 1 && m_percentages[0] == 0);
    // An unknown output type is accepted on purpose of the text below: such a rule reads as
    // removal of damage. An unknown input type makes the rule useless, and the caller drops it.
    return hasPercentage && m_inputType != CombatAttributeType::Unknown;
}

void ConversionAttribute::AddJitter(float percent, RandomUniform* generator) {
    if (!(percent > 0) || !generator) return;
    const float spread = percent / 100;
    for (float& percentage : m_percentages) {
        // At 20 percent the factor runs from 0.8 for a draw of 0 to 1.2 for a draw of 1, so 50
        // becomes 40 to 60, and 90 times 1.2 is held at 100. Each level makes its own draw, even
        // where its percentage is 0, and the result isn't rounded.
        percentage = std::clamp(percentage * (1 - spread + 2 * spread * generator->FGenerate(0, 1)), 0.0f, 100.0f);
    }
}

bool ConversionAttribute::Merge(const ConversionAttribute& other) {
    // Rules with several levels are never joined, as only the first entries are added.
    const bool hasOneLevel = m_percentages.size() == 1 && other.m_percentages.size() == 1;
    if (!hasOneLevel || m_inputType != other.m_inputType || m_outputType != other.m_outputType) return false;
    m_percentages[0] = std::clamp(m_percentages[0] + other.m_percentages[0], 0.0f, 100.0f);
    return true;
}

float ConversionAttribute::GetPercentage(unsigned level) const {
    if (m_percentages.empty()) return 0;
    // Levels count from 1, and those past the end use the last entry: with 10, 20 and 30, level 5
    // gives 30.
    return m_percentages[std::min<size_t>(level - 1, m_percentages.size() - 1)];
}

void ConversionAttribute::CreateText(std::vector<std::wstring>& lines, unsigned level, bool changesOnly) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    const float percentage = GetPercentage(level);
    // The check for a level above 1 comes before the comparison, because level - 1 would be 0
    // there and GetPercentage expects at least 1.
    if (percentage == 0 || (changesOnly && level > 1 && percentage == GetPercentage(level - 1))) return;
    const std::string_view inputTag = GetTag(m_inputType), outputTag = GetTag(m_outputType);
    lines.push_back(outputTag.empty() ? texts.Localize("tagDamageRemoval", percentage, inputTag)
                                      : texts.Localize("tagDamageConversion", percentage, inputTag, outputTag));
}

// --- Stores ----------------------------------------------------------------------------------------------------------

void ConversionAttributeStore::AddToAccumulator(ConversionAttributeAccumulator& accumulator, unsigned level,
                                                float scale) const {
    for (const ConversionAttribute& rule : m_rules) {
        // A rule of 40 percent with a scale of 1 is added as 0.4.
        accumulator.AddAttribute(rule.GetInputType(), rule.GetOutputType(), rule.GetPercentage(level) * 0.01f * scale);
    }
}

void ConversionAttributeStore::GetCostInfo(CostInfo_ConversionAttributes& cost) const {
    for (const ConversionAttribute& rule : m_rules) {
        const float percentage = rule.GetPercentage(1);
        // Rules without a share at level 1 don't count, so that dividing the sum by the count
        // gives the mean of the real ones. Both are added to what `cost` already holds.
        if (!(percentage > 0)) continue;
        cost.percentage += percentage;
        ++cost.count;
    }
}

void ConversionAttributeStore::CreateText(std::vector<std::wstring>& lines, unsigned level, bool changesOnly) const {
    for (const ConversionAttribute& rule : m_rules) rule.CreateText(lines, level, changesOnly);
}

void ConversionAttributeStore::CreateNextText(std::vector<std::wstring>& lines, unsigned level,
                                              unsigned nextLevel) const {
    for (const ConversionAttribute& rule : m_rules) rule.CreateNextText(lines, level, nextLevel);
}

void ConversionAttributeStore::Add(const LoadTable& record, float jitterPercent) {
    ConversionAttribute rule;
    if (!rule.LoadFromTable(record)) return;
    // Comes after the check, so a record without a rule makes no draw and doesn't shift those that
    // follow.
    rule.AddJitter(jitterPercent, m_generator);
    m_rules.push_back(std::move(rule));
}

void ConversionAttributeStore_Skill::Load(const LoadTable& record, float jitterPercent) {
    // A record holds one rule, so this store has at most one after loading.
    Clear();
    Add(record, jitterPercent);
}

void ConversionAttributeStore_Equipment::Load(const LoadTable& base, const LoadTable* prefix, const LoadTable* suffix,
                                              const LoadTable* modifier) {
    constexpr float kBaseJitter = 20;
    Clear();
    Add(base, kBaseJitter);
    // Base, prefix, suffix and modifier draw from the same generator in this order, so changing it
    // would change what a seed gives.
    for (const LoadTable* affix : {prefix, suffix, modifier}) {
        if (affix) Add(*affix, affix->GetFloat("lootRandomizerJitter"));
    }
    for (size_t i = 0; i < m_rules.size(); ++i) {
        const auto rest = m_rules.begin() + static_cast<std::ptrdiff_t>(i) + 1;
        // Each rule absorbs the later ones with its types: 30 and 20 percent from fire to cold
        // become one rule of 50. Merge changes rule i while remove_if runs, which works because
        // only elements behind i are moved and each is tested once.
        m_rules.erase(
            std::remove_if(rest, m_rules.end(), [&rule = m_rules[i]](const auto& other) { return rule.Merge(other); }),
            m_rules.end());
    }
}

// --- Accumulator -----------------------------------------------------------------------------------------------------

void ConversionAttributeAccumulator::AddAttribute(CombatAttributeType inputType, CombatAttributeType outputType,
                                                  float fraction) {
    auto data = std::ranges::find(m_data, inputType, &Data::inputType);
    // The iterator must be taken from insert, since the old one pointed to the end.
    if (data == m_data.end()) data = m_data.insert(data, Data{inputType});
    using Conversion = std::pair<CombatAttributeType, float>;
    const auto conversion = std::ranges::find(data->conversions, outputType, &Conversion::first);
    if (conversion != data->conversions.end()) {
        conversion->second += fraction;
    } else {
        data->conversions.emplace_back(outputType, fraction);
    }
    data->total += fraction;
}

void ConversionAttributeAccumulator::Weigh() {
    for (Data& data : m_data) {
        // Shares of 0.8 and 0.7 have a total of 1.5 and become about 0.53 and 0.47, so no more
        // than all the damage is converted. Totals up to 1 stay as they are.
        if (!(data.total > 1)) continue;
        const float weight = 1 / data.total;
        for (auto& [outputType, fraction] : data.conversions) fraction *= weight;
    }
}

void ConversionAttributeAccumulator::Apply(CombatAttributeAccumulator& attack) {
    // Must run just once for what was gathered: it leaves the totals unchanged, so a second run
    // would shrink the fractions again. Clearing at the end makes room for the next attack.
    Weigh();
    for (const Data& data : m_data) attack.ConvertDamage(data);
    Clear();
}

}  // namespace GAME
