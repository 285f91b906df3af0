/*
 * Loads skill attributes from record tables, sums them by type and turns them into text lines and
 * cost figures. A store makes an attribute for each row that one of its records mentions; the
 * attribute keeps base values by level beside single prefix, suffix and modifier parts. To get
 * totals, the store passes an accumulator through its attributes, which add certain amounts and
 * amounts won by chance to separate sums. SkillAttributeAccumulator::GetValue then combines the
 * sums for one type.
 */
#include "game/skills/SkillAttributes.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Numbers.h"
#include "engine/data/LocalizationManager.h"
#include "game/attributes/AttributeLists.h"
#include "game/foundation/LevelList.h"

namespace GAME {
namespace {

// Gives every attribute class a maker with the same signature, so that the table below can hold
// plain function pointers.
template <class Attribute>
std::unique_ptr<SkillAttribute> Make() {
    return std::make_unique<Attribute>();
}

// In the order of kSkillAttributeRows, which is the loading order.
constexpr std::unique_ptr<SkillAttribute> (*kMakers[])() = {
    &Make<SkillAttributeVal_CooldownReduction>,       &Make<SkillAttributeVal_ManaCostReduction>,
    &Make<SkillAttributeVal_ProjectileSpeedModifier>, &Make<SkillAttributeMod_CooldownReduction>,
    &Make<SkillAttributeMod_ManaCostReduction>,
};
// Only the sizes are compared. LoadRecords uses one index for both tables, so a maker in the wrong
// place would compile and be chosen by another row's key.
static_assert(std::size(kMakers) == std::size(kSkillAttributeRows));

}  // namespace

// --- One attribute ---------------------------------------------------------------------------------------------------

void SkillAttribute::LoadBaseTable(const LoadTable& record) {
    // The base has a list of values and a list of chances by level, unlike the affix parts, which
    // have one of each.
    AttributeNumbers::ReadLevels(record, m_row->valueKey, m_values);
    record.GetFloatArray(m_row->chanceKey, m_chances);
}

// An affix is jittered once, while it loads, by the percentage in its own record. Without a
// generator the value stays as written. The chance is never jittered.
void SkillAttribute::Load(Part& part, const LoadTable& record, RandomUniform* jitter) {
    part.value = record.GetFloat(m_row->valueKey);
    if (jitter) part.value = Jitter(part.value, record.GetFloat("lootRandomizerJitter"), *jitter);
    part.chance = record.GetFloat(m_row->chanceKey);
}

// Stores what the bound function makes of the value and the jitter percentage, so no random number
// is drawn here.
void SkillAttribute::LoadBound(Part& part, const LoadTable& record, float (*bound)(float value, float percent)) {
    part.value = bound(record.GetFloat(m_row->valueKey), record.GetFloat("lootRandomizerJitter"));
    part.chance = record.GetFloat(m_row->chanceKey);
}

// Chances alone don't count as content, but a base list with an entry does, even if that entry is
// 0.
bool SkillAttribute::IsNotEmpty() const {
    return !m_values.empty() || m_prefix.value != 0 || m_suffix.value != 0 || m_modifier.value != 0;
}

float SkillAttribute::GetValue(unsigned level) const { return GetAtLevel(m_values, level, 0.0f); }

float SkillAttribute::GetChance(unsigned level) const { return GetAtLevel(m_chances, level, 0.0f); }

// Adds to both outputs without resetting them, so callers start them at 0. Each part that rolls
// gets its own draw: the prefix can succeed while the base fails.
void SkillAttribute::GetTotalValue(float& certain, float& byChance, RandomUniform& random, unsigned level) const {
    for (const Part& part : {GetBase(level), m_prefix, m_suffix, m_modifier}) {
        if (!part.Rolls()) {
            certain += part.value;
        } else if (part.chance >= random.FGenerate(0, 100)) {
            byChance += part.value;
        }
    }
}

// Skips the parts that roll and draws nothing, so repeated calls agree.
float SkillAttribute::GetCertainValue(unsigned level) const {
    float certain = 0;
    for (const Part& part : {GetBase(level), m_prefix, m_suffix, m_modifier}) {
        if (!part.Rolls()) certain += part.value;
    }
    return certain;
}

bool SkillAttribute::HasChance(unsigned level) const {
    return GetBase(level).Rolls() || m_prefix.Rolls() || m_suffix.Rolls() || m_modifier.Rolls();
}

SkillAttribute::Total SkillAttribute::GetTotal(SkillAttributeAccumulator& accumulator, unsigned level) const {
    // Noted before the branch, so the accumulator learns of chances even when it leaves them out
    // of the sums.
    if (HasChance(level)) accumulator.NoteChance();
    Total total;
    if (accumulator.LeavesChancesOut())
        total.certain = GetCertainValue(level);
    else
        GetTotalValue(total.certain, total.byChance, accumulator.GetRandomGen(), level);
    return total;
}

void SkillAttributeVal::AddToAccumulator(SkillAttributeAccumulator& accumulator, unsigned level, float scale) const {
    const Total total = GetTotal(accumulator, level);
    // A total of 0 or less adds nothing: a base of -5 with a prefix of 3 is dropped. The scale
    // applies to the certain amount alone, so 10 certain and 4 by chance at scale 0.5 add 5 and 4.
    if (total.certain > 0) accumulator.AddValue(GetType(), total.certain * scale);
    if (total.byChance > 0) accumulator.AddChanceValue(GetType(), total.byChance);
}

// Follows the same rules as the value version, but feeds the modifier sums, which the accumulator
// applies as percentages.
void SkillAttributeMod::AddToAccumulator(SkillAttributeAccumulator& accumulator, unsigned level, float scale) const {
    const Total total = GetTotal(accumulator, level);
    if (total.certain > 0) accumulator.AddModifier(GetType(), total.certain * scale);
    if (total.byChance > 0) accumulator.AddChanceModifier(GetType(), total.byChance);
}

void SkillAttributeVal::GetCostInfo(CostInfo_SkillAttributes& cost) const {
    // The affixes are taken out of the base and the positive ones counted as bonus. A first value
    // of 30 with a prefix of 10 gives base 20, bonus 10 and a count of 1.
    cost.base += GetFirstValue() - GetPrefixValue() - GetSuffixValue() - GetModifierValue();
    for (const float value : {GetPrefixValue(), GetSuffixValue(), GetModifierValue()}) {
        if (value <= 0) continue;
        cost.bonus += value;
        ++cost.bonusCount;
    }
}

void SkillAttributeMod::GetCostInfo(CostInfo_SkillAttributes& cost) const {
    // The first value goes in whole here; positive affixes raise only the count.
    cost.modifier += GetFirstValue();
    for (const float value : {GetPrefixValue(), GetSuffixValue(), GetModifierValue()}) {
        if (value > 0) ++cost.bonusCount;
    }
}

// --- Texts -----------------------------------------------------------------------------------------------------------

void SkillAttribute::AppendLine(const Part& part, std::vector<std::wstring>& lines) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    const std::wstring chance = part.chance > 0 ? texts.Localize("tagChanceOf", part.chance) : std::wstring();
    lines.push_back(chance + texts.Localize(m_row->displayTag, part.value));
}

// Values with the same chance share a line.
void SkillAttribute::CreateText(unsigned level, std::vector<std::wstring>& lines, bool omitSame) const {
    // The check keeps the unsigned level from wrapping below 0. Level 0 is thus compared with
    // itself.
    const unsigned previous = level > 0 ? level - 1 : 0;
    const Part base = GetBase(level);
    const bool omitsBase = omitSame && base == GetBase(previous);
    const float affixes = m_prefix.value + m_suffix.value + m_modifier.value;

    std::vector<Part> parts;
    // Parts are joined only where their chances agree. Base 10, prefix 5 and suffix 3, all with
    // chance 0, become one part of 18. If all three affixes have chance 20 and the base 0, there
    // are two parts, 10 and 8. If the affixes differ among themselves, all four stay apart.
    if (m_prefix.chance != m_suffix.chance || m_suffix.chance != m_modifier.chance) {
        parts = {base, m_prefix, m_suffix, m_modifier};
    } else if (base.chance != m_prefix.chance) {
        parts = {base, {affixes, m_prefix.chance}};
    } else {
        parts = {{base.value + affixes, base.chance}};
    }
    // The base is at index 0 in each of the three layouts, so starting at 1 leaves it out.
    for (size_t i = omitsBase ? 1 : 0; i < parts.size(); ++i) {
        if (parts[i].value > 0) AppendLine(parts[i], lines);
    }
}

// Affixes don't depend on the level, so only the base is compared and shown.
void SkillAttribute::CreateNextText(unsigned level, unsigned nextLevel, std::vector<std::wstring>& lines) const {
    const Part next = GetBase(nextLevel);
    if (next != GetBase(level)) AppendLine(next, lines);
}

void SkillAttribute::CreateRangeText(const SkillAttribute*, unsigned level, std::vector<std::wstring>& lines) const {
    CreateText(level, lines, false);
}

// --- Jitter, scaling, merging ----------------------------------------------------------------------------------------

// A jittered value between -1 and 1 is dropped for the original; the draw is still made. Unlike with other attributes,
// a width of 0 isn't raised to 1.
float SkillAttribute::Jitter(float value, float percent, RandomUniform& generator) {
    // A value of 0 returns before the draw and so uses up no random number.
    if (value == 0) return value;
    // For value 50 and percent 20 the width is 10; the remainder by 21 runs from 0 to 20, giving
    // an offset from -10 to 10. The 64-bit type keeps the absolute value and the doubled width
    // from overflowing.
    const int64_t width = std::abs(int64_t{ToInt(value * percent * 0.01f)});
    const int64_t offset = generator.Next() % (2 * width + 1) - width;
    const float moved = value + static_cast<float>(offset);
    return std::abs(moved) < 1 ? value : moved;
}

void SkillAttribute::AddJitter(float percent, RandomUniform* generator) {
    // Written as a negated comparison so that NaN is refused as well as 0 and negative
    // percentages.
    if (!(percent > 0) || !generator) return;
    const float limited = std::min(percent, AttributeNumbers::kMaxJitter);
    // Each level gets its own draw. The affixes are left alone because they were jittered while
    // loading.
    for (float& value : m_values) value = Jitter(value, limited, *generator);
}

// Scales the base and affix values by the same percentage; the chances stay as loaded.
void SkillAttribute::ScaleAttribute(float percent) {
    if (percent == 0) return;
    AttributeNumbers::Scale(m_values, percent);
    for (Part* part : {&m_prefix, &m_suffix, &m_modifier}) part->value = Scale(part->value, percent);
}

// Moves what it can from the other attribute into this one. True means everything was taken; on
// false, whatever didn't fit is still in the other. A different type or an empty other changes
// nothing.
bool SkillAttribute::MergeAttribute(SkillAttribute& other) {
    if (GetType() != other.GetType() || !other.IsNotEmpty()) return false;

    bool isWhole = true;
    if (m_chances == other.m_chances) {
        // Items have one value: only the first counts.
        if (!other.m_values.empty()) {
            // Makes sure there is a first entry to add to. Merging 3, 4 into 5, 7, 9 gives 8, 7,
            // 9.
            if (m_values.empty()) m_values.push_back(0);
            m_values.front() += other.m_values.front();
        }
        // Emptied so that the amount just taken can't count again through the other attribute.
        other.m_values.clear();
    } else {
        isWhole = false;
    }

    // Pointers to members let one loop pair each affix with its counterpart in the other
    // attribute.
    for (Part SkillAttribute::*const affix :
         {&SkillAttribute::m_prefix, &SkillAttribute::m_suffix, &SkillAttribute::m_modifier}) {
        Part& own = this->*affix;
        Part& taken = other.*affix;
        // A prefix of 4 and one of 6, both with chance 10, become 10. With unequal chances the
        // other keeps its part, and the merge isn't whole even if that part is 0.
        if (own.chance == taken.chance) {
            own.value += taken.value;
            taken.value = 0;
        } else {
            isWhole = false;
        }
    }
    return isWhole;
}

// --- Accumulator -----------------------------------------------------------------------------------------------------

void SkillAttributeAccumulator::Clear() {
    for (Sums& sums : m_sums) sums = {};
    m_hasChances = false;
}

float SkillAttributeAccumulator::GetValue(SkillAttributeType type, bool withChance) const {
    if (!IsKnown(type)) return 0;
    // Known types are numbered from 1, while the sums start at index 0.
    const Sums& sums = m_sums[static_cast<int>(type) - 1];
    const float value = sums.value + (withChance ? sums.chanceValue : 0);
    const float modifier = sums.modifier + (withChance ? sums.chanceModifier : 0);
    // The percentage is taken from the absolute value, so a positive modifier always raises the
    // result: with 50, a value of 20 becomes 30 and -20 becomes -10.
    return value + std::abs(value) * (modifier * 0.01f);
}

// --- Stores ----------------------------------------------------------------------------------------------------------

void SkillAttributeStore::LoadRecords(const LoadTable& base, const LoadTable* prefix, const LoadTable* suffix,
                                      const LoadTable* modifier) {
    // Loading replaces the earlier contents instead of adding to them.
    Clear();
    for (size_t i = 0; i < std::size(kSkillAttributeRows); ++i) {
        const auto isMentionedIn = [key = kSkillAttributeRows[i].valueKey](const LoadTable* record) {
            return record && record->HasKey(key);
        };
        // A key in any one record is enough, so an affix can bring in an attribute that the base
        // lacks.
        if (!isMentionedIn(&base) && !isMentionedIn(prefix) && !isMentionedIn(suffix) && !isMentionedIn(modifier))
            continue;

        std::unique_ptr<SkillAttribute> attribute = kMakers[i]();
        attribute->LoadBaseTable(base);
        // The affix loads share one generator, so changing their order can change which draw each
        // one gets.
        if (prefix) attribute->LoadPrefixTable(*prefix, m_generator);
        if (suffix) attribute->LoadSuffixTable(*suffix, m_generator);
        if (modifier) attribute->LoadModifierTable(*modifier, m_generator);
        if (attribute->IsNotEmpty()) AddToStore(std::move(attribute));
    }
}

void SkillAttributeStore_Skill::Load(const LoadTable& record, float jitter) {
    // The records come first because jitter works on the attributes already in the store.
    LoadRecords(record);
    AddJitter(jitter);
}

void SkillAttributeStore::AddToStore(std::unique_ptr<SkillAttribute> attribute) {
    m_attributes.push_back(std::move(attribute));
}

void SkillAttributeStore::AddToAccumulator(SkillAttributeAccumulator& accumulator, unsigned level, float scale) const {
    for (const auto& attribute : m_attributes) attribute->AddToAccumulator(accumulator, level, scale);
}

void SkillAttributeStore::CreateText(std::vector<std::wstring>& lines, unsigned level, bool omitSame) const {
    for (const auto& attribute : m_attributes) attribute->CreateText(level, lines, omitSame);
}

void SkillAttributeStore::CreateNextText(std::vector<std::wstring>& lines, unsigned level, unsigned nextLevel) const {
    for (const auto& attribute : m_attributes) attribute->CreateNextText(level, nextLevel, lines);
}

// Without a generator each attribute returns early and keeps its values.
void SkillAttributeStore::AddJitter(float percent) {
    for (const auto& attribute : m_attributes) attribute->AddJitter(percent, m_generator);
}

void SkillAttributeStore::ScaleAttributes(float percent) {
    for (const auto& attribute : m_attributes) attribute->ScaleAttribute(percent);
}

void SkillAttributeStore::GetCostInfo(CostInfo_SkillAttributes& cost) const {
    for (const auto& attribute : m_attributes) attribute->GetCostInfo(cost);
}

// The other store isn't const because MergeAttribute empties the parts it takes over.
void SkillAttributeStore::MergeStore(SkillAttributeStore& other) {
    MergeAttributeLists(m_attributes, other.m_attributes, &SkillAttribute::MergeAttribute);
}

}  // namespace GAME
