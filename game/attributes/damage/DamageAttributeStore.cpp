/*
 * Gathers damage attributes, merges and scales them, and passes those that take part to an
 * attack's accumulator. Damage and modifiers take the same path: the two public accumulator
 * methods hand a member pointer to Contribute, which goes through the ungrouped attributes first
 * and then makes a single roll for both groups. The chance for that roll comes from
 * GetGlobalChance, which chooses between the per-level list and the affix chances stored by
 * SetGlobalChance. An attribute from the one-of group is drawn by PickOne only after the roll has
 * succeeded.
 */
#include "game/attributes/damage/DamageAttributeStore.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "game/attributes/AttributeLists.h"
#include "game/attributes/damage/DamageAttribute.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "game/foundation/LevelList.h"

namespace GAME {

namespace {

// Null pointers are dropped here, which is why the loops over the lists can dereference their
// elements without a check.
void Append(DamageAttributeStore::AttributeList& list, std::unique_ptr<DamageAttribute> attribute) {
    if (attribute) list.push_back(std::move(attribute));
}

}  // namespace

DamageAttributeStore::DamageAttributeStore() = default;

DamageAttributeStore::~DamageAttributeStore() = default;

// --- Contents --------------------------------------------------------------------------------------------------------

void DamageAttributeStore::AddGlobalXorAttribute(std::unique_ptr<DamageAttribute> attribute) {
    Append(m_oneOfGroup, std::move(attribute));
}

void DamageAttributeStore::AddGlobalAndAttribute(std::unique_ptr<DamageAttribute> attribute) {
    Append(m_allOfGroup, std::move(attribute));
}

void DamageAttributeStore::AddAttribute(std::unique_ptr<DamageAttribute> attribute) {
    Append(m_attributes, std::move(attribute));
}

void DamageAttributeStore::Clear() {
    m_oneOfGroup.clear();
    m_allOfGroup.clear();
    m_attributes.clear();
}

// The first physical attribute keeps its place and absorbs later ones of its class. One for which
// MergeDamage returns false stays in the list as an attribute of its own.
void DamageAttributeStore::MergePhysical() {
    const auto first = std::ranges::find(m_attributes, CombatAttributeType::Physical,
                                         [](const auto& attribute) { return attribute->GetType(); });
    if (first == m_attributes.end()) return;
    // This refers to the attribute itself, not to its slot in the vector, so it stays valid while
    // erase_if shifts the pointers. The predicate must skip it, or it would be merged into itself.
    DamageAttribute& physical = **first;
    std::erase_if(m_attributes, [&physical](const auto& other) {
        return other.get() != &physical && physical.IsOfSameClass(*other) && physical.MergeDamage(*other);
    });
}

void DamageAttributeStore::MergeStore(DamageAttributeStore& other) {
    MergeAttributeLists(m_attributes, other.m_attributes, &DamageAttribute::MergeDamage);
}

void DamageAttributeStore::ScaleAttributes(float percent) {
    for (const AttributeList* list : {&m_oneOfGroup, &m_allOfGroup, &m_attributes}) {
        for (const auto& attribute : *list) attribute->ScaleAttribute(percent);
    }
}

void DamageAttributeStore::GetCostInfo(CostInfo_DamageAttributes& cost) const {
    for (const AttributeList* list : {&m_oneOfGroup, &m_allOfGroup, &m_attributes}) {
        for (const auto& attribute : *list) attribute->GetCostInfo(cost);
    }
}

// --- The chance of the group -----------------------------------------------------------------------------------------

void DamageAttributeStore::SetGlobalChance(RecordKey key, const LoadTable& base, const LoadTable* prefix,
                                           const LoadTable* suffix, const LoadTable* modifier) {
    if (m_globalChances.empty()) base.GetFloatArray(key, m_globalChances);
    // A null affix table leaves the chance stored for that affix as it was.
    if (prefix) m_prefixChance = prefix->GetFloat(key);
    if (suffix) m_suffixChance = suffix->GetFloat(key);
    if (modifier) m_modifierChance = modifier->GetFloat(key);
}

float DamageAttributeStore::GetGlobalChance(unsigned level) const {
    // Affix chances are single numbers, so they stand in for the list at level 1 alone. The first
    // positive one wins: with prefix 10, suffix 25 and modifier 0 the result is 25.
    if (level == 1) {
        for (const float chance : {m_modifierChance, m_suffixChance, m_prefixChance}) {
            if (chance > 0) return chance;
        }
    }
    return GetAtLevel(m_globalChances, level, 0.0f);
}

// --- Combat ----------------------------------------------------------------------------------------------------------

void DamageAttributeStore::AddDamageToAccumulator(CombatAttributeAccumulator& attack, unsigned level,
                                                  float scale) const {
    Contribute(&DamageAttribute::AddDamageToAccumulator, attack, level, scale, scale);
}

// Only the modifiers of the group are scaled.
void DamageAttributeStore::AddModifierToAccumulator(CombatAttributeAccumulator& attack, unsigned level,
                                                    float scale) const {
    Contribute(&DamageAttribute::AddModifierToAccumulator, attack, level, 1, scale);
}

void DamageAttributeStore::Contribute(Contribution contribute, CombatAttributeAccumulator& attack, unsigned level,
                                      float plainScale, float groupScale) const {
    // Ungrouped attributes are passed force = false and keep their own chance. Group members below
    // are passed true, because the roll made here has already decided for them.
    for (const auto& attribute : m_attributes) ((*attribute).*contribute)(attack, level, false, plainScale);

    const float chance = GetGlobalChance(level);
    // Leaving before the generator is fetched means that a store without a group chance makes no
    // group draw. The negated form also catches NaN.
    if (!(chance > 0)) return;
    RandomUniform& generator = attack.GetRandomGen();
    // The draw stands left of the proc test, so it is made even if the attack excludes procs.
    // Swapping the two would change the sequence of random numbers. With a chance of 30, a draw of
    // 0.25 gives 25 and passes, while 0.31 gives 31 and ends here.
    if (generator.FGenerate(0, 1) * 100 > chance || !attack.GetIncludeProcs()) return;
    // The accumulator holds the group's chance just while the all-of group is added. Without the
    // reset, later contributions would still find it there.
    attack.SetGlobalChance(chance);
    for (const auto& attribute : m_allOfGroup) ((*attribute).*contribute)(attack, level, true, groupScale);
    attack.SetGlobalChance(0);
    if (!m_oneOfGroup.empty()) (PickOne(generator, level).*contribute)(attack, level, true, groupScale);
}

// Picks one attribute of the XOR group, weighted by the attributes' own chances.
const DamageAttribute& DamageAttributeStore::PickOne(RandomUniform& generator, unsigned level) const {
    // The list must not be empty, which Contribute checks. With chances 20, 30 and 50 the total is
    // 100. A pick of 45 passes the first sum, 20, and stops at the second, 50, so the second
    // attribute is returned.
    float total = 0;
    for (const auto& attribute : m_oneOfGroup) total += attribute->GetChance(level);
    const float pick = generator.FGenerate(0, total);
    float sum = 0;
    for (const auto& attribute : m_oneOfGroup) {
        sum += attribute->GetChance(level);
        if (sum >= pick) return *attribute;
    }
    return *m_oneOfGroup.back();
}

}  // namespace GAME
