/*
 * Implements what damage attributes have in common: ranges and chances per level, jitter, merging
 * rules and the choice of the store's list that a loaded attribute joins. The shared methods reach
 * a subclass's numbers through getters, whose defaults here return empty lists, so they needn't
 * know which kinds of numbers it has.
 */
#include "game/attributes/damage/DamageAttribute.h"

#include <algorithm>

#include "game/attributes/AttributeNumbers.h"
#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/combat/CombatTypes.h"

namespace GAME {

void CostInfo_DamageAttributes::Add(float CostInfo_DamageAttributes::*sum, float worth) {
    // The negated test turns away NaN as well as zero and negative worth, so `count` grows only
    // with what adds to a sum.
    if (!(worth > 0)) return;
    this->*sum += worth;
    ++count;
}

// --- Ranges per level ------------------------------------------------------------------------------------------------

void LevelRanges::Load(const LoadTable& record, RecordKey minimaKey, RecordKey maximaKey) {
    std::vector<float> minima, maxima;
    AttributeNumbers::ReadLevels(record, minimaKey, minima);
    AttributeNumbers::ReadLevels(record, maximaKey, maxima);
    m_numbers.clear();
    // The minima decide how many levels there are. Each is stored as a pair of minimum and spread,
    // and a missing maximum repeats the last one. Minima 10, 20, 30 with maxima 15, 25 give (10,
    // 5), (20, 5) and (30, 0), as the spread is never below 0.
    float maximum = minima.empty() ? 0 : minima.front();
    for (size_t i = 0; i < minima.size(); ++i) {
        if (i < maxima.size()) maximum = maxima[i];
        m_numbers.push_back(minima[i]);
        m_numbers.push_back(std::max(maximum - minima[i], 0.0f));
    }
}

ValueRange LevelRanges::Get(unsigned level) const {
    if (level == 0 || IsEmpty()) return {};
    // Levels past the end use the last pair: with three levels, level 5 gives index 2, the numbers
    // at 4 and 5.
    const size_t index = std::min<size_t>(level, m_numbers.size() / 2) - 1;
    const float minimum = m_numbers[2 * index];
    return {minimum, minimum + m_numbers[2 * index + 1]};
}

// Neither side may be empty, as this isn't checked. Adding minima and spreads adds both ends: 10
// to 15 plus 4 to 6 is 14 to 21.
void LevelRanges::AddFirst(const LevelRanges& other) {
    m_numbers[0] += other.m_numbers[0];
    m_numbers[1] += other.m_numbers[1];
}

void LevelRanges::Scale(float percent) {
    // Steps over the spreads, so a range keeps its width: if 10 becomes 15, then 10 to 15 becomes
    // 15 to 20.
    for (size_t i = 0; i < m_numbers.size(); i += 2) m_numbers[i] = AttributeNumbers::Scale(m_numbers[i], percent);
}

// --- What all attributes share ---------------------------------------------------------------------------------------

float DamageAttribute::GetChance(unsigned level) const { return AttributeNumbers::GetValue(m_chances, level); }

void DamageAttribute::LoadChance(const LoadTable& record) { record.GetFloatArray(m_row->chance, m_chances); }

void DamageAttribute::LoadGlobalFlag(const LoadTable& record) { m_isGlobal = record.GetBool(m_row->isGlobal); }

void DamageAttribute::AddToStore(std::unique_ptr<DamageAttribute> attribute, DamageAttributeStore& store,
                                 const LoadTable& record) {
    // An attribute without level values is destroyed here, as the function owns it.
    if (!attribute || !attribute->HasLevelValues()) return;
    if (!attribute->JoinsGlobalGroup()) {
        store.AddAttribute(std::move(attribute));
    } else if (record.GetBool(attribute->m_row->isExclusive)) {
        store.AddGlobalXorAttribute(std::move(attribute));
    } else {
        store.AddGlobalAndAttribute(std::move(attribute));
    }
}

void DamageAttribute::AddJitter(float percent, RandomUniform* generator) {
    for (std::vector<float>* list : GetJitteredLists()) {
        // A null entry stands for a list that the attribute doesn't have.
        if (list) AttributeNumbers::Jitter(*list, percent, generator);
    }
}

void DamageAttribute::MinJitter(float percent) {
    for (std::vector<float>* list : GetJitteredLists()) {
        if (list) AttributeNumbers::MinJitter(*list, percent);
    }
}

void DamageAttribute::MaxJitter(float percent) {
    for (std::vector<float>* list : GetJitteredLists()) {
        if (list) AttributeNumbers::MaxJitter(*list, percent);
    }
}

bool DamageAttribute::RepeatsLevel(unsigned level) const {
    // The 2 is the count of numbers per level, since ranges are stored in pairs.
    return AttributeNumbers::RepeatsLevel(level, {{GetValueV().GetNumbers(), 2},
                                                  {GetDurationV().GetNumbers(), 2},
                                                  {GetValueModifier()},
                                                  {GetDurationModifier()},
                                                  {GetRatios()},
                                                  {m_chances}});
}

bool DamageAttribute::CanMerge(const DamageAttribute& other) const {
    // Chances are compared exactly and at the first level only.
    return !m_isGlobal && GetType() == other.GetType() && GetChance(1) == other.GetChance(1);
}

const LevelRanges& DamageAttribute::GetValueV() const {
    static const LevelRanges none;
    return none;
}

const std::vector<float>& DamageAttribute::GetValueModifier() const {
    static const std::vector<float> none;
    return none;
}

// Names the class to get the empty default even where a subclass has modifiers of its own.
const std::vector<float>& DamageAttribute::GetRatios() const { return DamageAttribute::GetValueModifier(); }

void DamageAttribute::SetModifiedType(CombatAttributeType type) {
    // Its own type is stored as Unknown, so any other value means a different type.
    m_modifiedType = type == GetType() ? CombatAttributeType::Unknown : type;
}

}  // namespace GAME
