/*
 * Resolves an attack by letting lists of attributes act on each other: modifiers change damages,
 * defence modifiers change defences, defences then act on damages, and what is left executes on
 * the defender. The arithmetic lies in the attributes; the code here decides which ones meet, in
 * what order, and when they are removed. Modifiers and defences are used up by the step that
 * applies them, so sums over them have to be read before it. Converted damages carry a mark that
 * keeps them from being converted again. The display variant replaces chance rolls with weights.
 */
#include "game/combat/CombatAttributeAccumulator.h"

#include <algorithm>

#include "game/attributes/ConversionAttribute.h"
#include "game/character/Character.h"

namespace GAME {

namespace {

void AppendClones(CombatAttributeAccumulator::AttributeList& to,
                  const CombatAttributeAccumulator::AttributeList& from) {
    to.reserve(to.size() + from.size());
    for (const auto& attribute : from) to.push_back(attribute->Clone());
}

// Most damages only heed defences of their own type. An attack has hundreds of pairs, so the others aren't even tried.
bool MayActOn(const CombatAttribute& defense, const CombatAttribute& damage) {
    // These three types are passed to every defence, whose Execute then decides what to do. For
    // the rest the types must be equal: a Fire defence is tried on Fire damage but skipped for
    // Cold.
    switch (damage.GetType()) {
        case CombatAttributeType::PhysicalPierce:
        case CombatAttributeType::PercentCurrentLife:
        case CombatAttributeType::ManaBurn:
            return true;
        default:
            return damage.GetType() == defense.GetType();
    }
}

void Append(CombatAttributeAccumulator::AttributeList& to, std::unique_ptr<CombatAttribute> attribute) {
    if (attribute) to.push_back(std::move(attribute));
}

}  // namespace

// --- Copies and contents ---------------------------------------------------------------------------------------------

CombatAttributeAccumulator::CombatAttributeAccumulator(const CombatAttributeAccumulator& other) { CopyFrom(other); }

CombatAttributeAccumulator& CombatAttributeAccumulator::operator=(const CombatAttributeAccumulator& other) {
    // Without this test, assigning an object to itself would append clones of its own attributes
    // and double the attack.
    if (this == &other) return *this;
    AddCopies(other);
    // Restarts the random sequence from the seed, even if the other has already drawn from its
    // generator. CopyFrom instead continues from the point the other has reached.
    SetSeed(other.m_seed);
    m_region = other.m_region;
    return *this;
}

CombatAttributeAccumulator::~CombatAttributeAccumulator() = default;

void CombatAttributeAccumulator::CopyFrom(const CombatAttributeAccumulator& other) {
    // Clear would otherwise empty the source before it is copied.
    if (this == &other) return;
    Clear();
    AddCopies(other);
    m_generator = other.m_generator;
    m_seed = other.m_seed;
    m_region = other.m_region;
    m_usedForDisplay = other.m_usedForDisplay;
}

void CombatAttributeAccumulator::AddCopies(const CombatAttributeAccumulator& other) {
    AppendClones(m_damages, other.m_damages);
    AppendClones(m_damageModifiers, other.m_damageModifiers);
    AppendClones(m_defenseModifiers, other.m_defenseModifiers);
    m_defenses.reserve(m_defenses.size() + other.m_defenses.size());
    // AppendDefense is used rather than AddDefense so that nothing is merged and each source
    // defence gets its own clone, while the index of first defences is still kept up to date.
    for (const auto& defense : other.m_defenses) AppendDefense(defense->Clone());
}

void CombatAttributeAccumulator::SetSeed(unsigned seed) {
    m_seed = seed;
    m_generator = RandomUniform(seed);
}

// Only damages held at the time of the call are marked; those added or converted later are not
// touched.
void CombatAttributeAccumulator::SetSource(unsigned skillId) {
    for (const auto& damage : m_damages) damage->SetSkillSource(skillId);
}

bool CombatAttributeAccumulator::EvaluateChance(float percent) {
    if (percent == 0) return true;
    // The remainder is at most 100, so 100 percent always passes, though unlike 0 it uses up a
    // draw. For example, a draw of 150 leaves 49, which passes at 50 percent and fails at 48.
    return percent >= static_cast<float>(m_generator.Next() % 101);
}

void CombatAttributeAccumulator::AddDamage(std::unique_ptr<CombatAttribute> damage) {
    Append(m_damages, std::move(damage));
}

void CombatAttributeAccumulator::AddDamageModifier(std::unique_ptr<CombatAttribute> modifier) {
    Append(m_damageModifiers, std::move(modifier));
}

void CombatAttributeAccumulator::AddDefenseModifier(std::unique_ptr<CombatAttribute> modifier) {
    Append(m_defenseModifiers, std::move(modifier));
}

void CombatAttributeAccumulator::AddDefense(std::unique_ptr<CombatAttribute> defense) {
    if (!defense) return;
    // Zero means that no defence is recorded for this slot, so there is nothing to merge with and
    // the new one is simply appended.
    const size_t first = GetFirstDefense(*defense);
    if (first && defense->GetDamageType() != CombatDamageType::None) {
        // The stored index is 1-based: a value of 2 starts the search at element 1. From there
        // every later defence is tried, whatever its type, and MergeDefense itself tells whether
        // it took the new one in. If so, the new object is destroyed on return.
        for (size_t i = first - 1; i < m_defenses.size(); ++i) {
            if (m_defenses[i]->MergeDefense(*defense)) return;
        }
    }
    AppendDefense(std::move(defense));
}

void CombatAttributeAccumulator::AppendDefense(std::unique_ptr<CombatAttribute> defense) {
    // The slot has to be looked up before the pointer is moved away. The reference stays valid
    // through push_back because it points into the fixed array, not into the vector.
    uint16_t& first = GetFirstDefense(*defense);
    m_defenses.push_back(std::move(defense));
    // After push_back the size equals the 1-based index of the new element. A slot that is already
    // set keeps its value, since it must name the earliest defence: with defences at 2 and 5, it
    // stays 2.
    if (!first) first = static_cast<uint16_t>(m_defenses.size());
}

uint16_t& CombatAttributeAccumulator::GetFirstDefense(const CombatAttribute& defense) {
    // The remainder keeps the index inside the array. Should two types share a slot, it holds the
    // earlier of their positions, so a search may start too early but never too late.
    const auto type = static_cast<unsigned>(defense.GetType()) % kNumCombatAttributeTypes;
    // Row 1 is for Absolute defences; row 0 takes every other kind, None included.
    return m_firstDefenses[defense.GetDamageType() == CombatDamageType::Absolute][type];
}

// Drops the attributes only. The seed, the region and the state of the generator are kept.
void CombatAttributeAccumulator::Clear() {
    ClearDamage();
    ClearDamageModifiers();
    ClearDefense();
    ClearDefenseModifiers();
}

void CombatAttributeAccumulator::ClearDamage() { m_damages.clear(); }

void CombatAttributeAccumulator::ClearDamageModifiers() { m_damageModifiers.clear(); }

void CombatAttributeAccumulator::ClearDefense() {
    // Slots are set only when a defence is appended, so with an empty list they are already zero.
    if (m_defenses.empty()) return;
    m_defenses.clear();
    // The slots hold positions in the list and must be reset together with it. A stale one would
    // make AddDefense start behind defences that it should try.
    m_firstDefenses = {};
}

void CombatAttributeAccumulator::ClearDefenseModifiers() { m_defenseModifiers.clear(); }

// --- The attacker's steps --------------------------------------------------------------------------------------------

void CombatAttributeAccumulator::MergePhysicalDamage() {
    const auto weapon = std::ranges::find_if(m_damages, [](const auto& damage) {
        float value, min, max, modifier, pierceRatio;
        damage->GetValues(value, min, max, modifier, pierceRatio);
        return damage->GetType() == CombatAttributeType::PhysicalPierce && pierceRatio > 0;
    });
    // Without a PhysicalPierce damage whose pierce ratio is above zero there is no base to merge
    // into, and the list stays as it is.
    if (weapon == m_damages.end()) return;
    // Refers to the attribute itself, not to its place in the list: erase_if moves the pointers
    // around while the predicate runs, but the object stays where it is.
    CombatAttribute& base = **weapon;
    // The predicate does the merging as well as the choosing: a damage that the base takes in
    // returns true and is erased. The base is left out so that it is neither merged into itself
    // nor removed.
    std::erase_if(m_damages,
                  [&base](const auto& damage) { return damage.get() != &base && base.MergePhysicalDamage(*damage); });
}

void CombatAttributeAccumulator::ModifyDamage() {
    const auto modifyAll = [this](CombatAttribute& modifier) {
        for (const auto& damage : m_damages) modifier.Execute(*damage, m_region);
    };
    // Multipliers are applied after all percentages. Each applied modifier is replaced by the last one; keep that
    // order, because float sums depend on it.
    for (size_t i = 0; i < m_damageModifiers.size();) {
        // Only here does the index advance, so multipliers gather at the front and are all that
        // remains after the loop.
        if (m_damageModifiers[i]->GetType() == CombatAttributeType::DamageMultiplier) {
            ++i;
            continue;
        }
        modifyAll(*m_damageModifiers[i]);
        // The index stays put because the slot now holds a modifier not yet looked at. With A, M,
        // B, C, where M is a multiplier, the order of application is A, C, B, M.
        std::swap(m_damageModifiers[i], m_damageModifiers.back());
        m_damageModifiers.pop_back();
    }
    for (const auto& multiplier : m_damageModifiers) modifyAll(*multiplier);
    // Using up the modifiers allows a second call after conversion: it applies only those added in
    // the meantime.
    ClearDamageModifiers();
}

void CombatAttributeAccumulator::ProcessDamage(const Character& attacker, const ReductionInfo& reductions,
                                               float percentage, float flat) {
    for (const auto& damage : m_damages) damage->Process(attacker, reductions, percentage, flat);
}

// --- The defender's steps --------------------------------------------------------------------------------------------

float CombatAttributeAccumulator::ProcessBluntDamageModifier(float factor) {
    float sum = 0;
    for (const auto& damage : m_damages) sum += damage->ProcessBluntDamageModifier(factor);
    return sum;
}

void CombatAttributeAccumulator::ReduceDamage(float percent) {
    // Each damage is given its own type, so the reduction is asked of all of them rather than of
    // one chosen type.
    for (const auto& damage : m_damages) damage->ReduceAbsoluteDamage(damage->GetType(), percent);
}

void CombatAttributeAccumulator::DamageReductionByShield(const Character& defender, float blockValue,
                                                         float absorption) {
    for (const auto& damage : m_damages) damage->DamageReductionByShield(defender, blockValue, absorption);
}

void CombatAttributeAccumulator::ScaleDamage(float percent) {
    for (const auto& damage : m_damages) damage->ScaleDamage(percent);
}

void CombatAttributeAccumulator::ProcessDefense(const Character& defender, const ReductionInfo& reductions,
                                                float percentage, float flat) {
    // Modifiers have to act before Process runs on the defences. Both must happen before
    // ExecuteDefense, which empties the list of defences; a later call would discard the modifiers
    // without effect.
    for (const auto& modifier : m_defenseModifiers) {
        for (const auto& defense : m_defenses) modifier->Execute(*defense, m_region);
    }
    ClearDefenseModifiers();
    for (const auto& defense : m_defenses) defense->Process(defender, reductions, percentage, flat);
}

void CombatAttributeAccumulator::ExecuteDefense() {
    // Each defence meets the damages as earlier defences left them, so the order of the list can
    // matter.
    for (const auto& defense : m_defenses) {
        for (const auto& damage : m_damages) {
            if (MayActOn(*defense, *damage)) defense->Execute(*damage, m_region);
        }
    }
    // Defences count once: a second call finds none and leaves the damages alone.
    ClearDefense();
}

void CombatAttributeAccumulator::ExecuteDamage(Character& defender) {
    // The damages stay in the list afterwards, so another call would execute them again. Nothing
    // that Execute sets off may add or remove damages here, since the loop holds iterators into
    // the list.
    for (const auto& damage : m_damages) {
        if (defender.IsDestroyed()) return;  // by a script that the previous damage ran
        damage->Execute(defender);
    }
}

void CombatAttributeAccumulator::FilterReflectDamage() {
    // A true result means that the damage is to be dropped, not kept.
    std::erase_if(m_damages, [](const auto& damage) { return damage->GetFilterForReflectDamage(); });
}

void CombatAttributeAccumulator::FilterSameSource(CombatAttributeAccumulator& other) {
    std::erase_if(m_damages, [&other](const auto& damage) {
        // The other's damages are asked about each of ours, and the first that answers true is
        // enough to drop it. The other's list keeps its contents.
        return std::ranges::any_of(other.m_damages,
                                   [&damage](const auto& known) { return known->FilterForSameSource(*damage); });
    });
}

// --- Damage conversion -----------------------------------------------------------------------------------------------

void CombatAttributeAccumulator::ConvertDamage(const ConversionData& data) {
    // New damages are collected apart, so the loop doesn't visit them and the reference to the
    // current damage isn't invalidated by a growing list.
    AttributeList converted;
    for (size_t i = 0; i < m_damages.size();) {
        CombatAttribute& damage = *m_damages[i];
        if (damage.GetConverted() || !IsConversionCompatibleType(damage.GetType(), data.inputType)) {
            ++i;
            continue;
        }
        float remaining = 100;
        for (const auto& [outputType, fraction] : data.conversions) {
            const float percent = fraction * 100;
            // Written as a negation so that NaN is skipped along with zero and negative shares. A
            // skipped conversion takes nothing from the remainder.
            if (!(percent > 0) || !IsDurationCompatibleType(damage.GetDamageType(), outputType)) continue;
            ConvertCombatAttributes(damage, outputType, percent, converted);
            remaining -= percent;
        }
        if (remaining >= kNoConversionShare) {
            // The source is scaled only after all its conversions, because each copies it at full
            // size. With fractions 0.3 and 0.5, the copies are scaled with 30 and 50 and the
            // source with the remaining 20. Scaling it earlier would shrink the later shares.
            damage.ScaleDamage(remaining);
            damage.ScaleModifiers(remaining);
            ++i;
        } else {
            // The last damage takes the freed slot and is examined next, so the index isn't
            // advanced. The reference to the removed damage is dead from here on.
            std::swap(m_damages[i], m_damages.back());
            m_damages.pop_back();
        }
    }
    std::ranges::move(converted, std::back_inserter(m_damages));
}

void CombatAttributeAccumulator::ConvertCombatAttributes(const CombatAttribute& source, CombatAttributeType outputType,
                                                         float percent, AttributeList& converted) const {
    const auto add = [&](std::unique_ptr<CombatAttribute> attribute, float share) {
        // An output type or kind that has no converted form gives null and adds nothing.
        if (!attribute) return;
        attribute->Copy(source);
        attribute->ScaleDamage(share);
        attribute->ScaleModifiers(share);
        // Set after Copy, so the mark holds whatever Copy brings over from the source.
        attribute->SetConverted();
        converted.push_back(std::move(attribute));
    };
    const CombatDamageType kind = source.GetDamageType();
    if (outputType == CombatAttributeType::Pierce) {
        if (kind == CombatDamageType::Absolute) add(std::make_unique<CombatAttributeAbsDamage>(outputType), percent);
    } else if (outputType == CombatAttributeType::ElementalGroup) {
        for (const auto type : {CombatAttributeType::Cold, CombatAttributeType::Fire, CombatAttributeType::Lightning}) {
            // The group is split evenly: a share of 30 gives about 10 each of Cold, Fire and
            // Lightning.
            add(ConvertCombatAttributeForDisplay(type, kind), percent * (1.0f / 3));
        }
    } else {
        add(ConvertCombatAttributeForDisplay(outputType, kind), percent);
    }
}

// A weapon's damage counts as physical.
bool CombatAttributeAccumulator::IsConversionCompatibleType(CombatAttributeType damageType,
                                                            CombatAttributeType inputType) {
    // The match works in one direction only: Physical as input accepts PhysicalPierce damage, but
    // PhysicalPierce as input doesn't accept Physical damage.
    return damageType == inputType ||
           (inputType == CombatAttributeType::Physical && damageType == CombatAttributeType::PhysicalPierce) ||
           (inputType == CombatAttributeType::ElementalGroup && IsElemental(damageType));
}

// ConvertDamage must ask this before it converts, because ConvertCombatAttributeForDisplay would
// build an over-time Aether damage without objection.
bool CombatAttributeAccumulator::IsDurationCompatibleType(CombatDamageType kind, CombatAttributeType outputType) {
    return kind != CombatDamageType::OverTime ||
           (outputType != CombatAttributeType::Pierce && outputType != CombatAttributeType::Chaos &&
            outputType != CombatAttributeType::Aether);
}

std::unique_ptr<CombatAttribute> CombatAttributeAccumulator::ConvertCombatAttributeForDisplay(CombatAttributeType type,
                                                                                              CombatDamageType kind) {
    std::unique_ptr<CombatAttribute> attribute;
    // The range test relies on the order of the enumeration: a type placed between Cold and Aether
    // becomes convertible.
    const bool isConvertible = (type >= CombatAttributeType::Cold && type <= CombatAttributeType::Aether) ||
                               type == CombatAttributeType::ElementalGroup;
    if (!isConvertible) return nullptr;
    if (kind == CombatDamageType::Absolute) attribute = std::make_unique<CombatAttributeAbsDamageElemental>(type);
    if (kind == CombatDamageType::OverTime) attribute = std::make_unique<CombatAttributeDurDamageElemental>(type);
    // A kind other than Absolute or OverTime leaves the pointer null.
    if (attribute) attribute->SetConverted();
    return attribute;
}

void CombatAttributeAccumulator::ReplaceDamage(const CombatAttribute* old,
                                               std::unique_ptr<CombatAttribute> replacement) {
    // The old damage is found by address, not by value. The new one takes its place in the list,
    // so the order of the others is unchanged. If the old one isn't held, the replacement is
    // destroyed on return.
    const auto place = std::ranges::find(m_damages, old, &std::unique_ptr<CombatAttribute>::get);
    if (place != m_damages.end() && replacement) *place = std::move(replacement);
}

// --- Sums ------------------------------------------------------------------------------------------------------------

void CombatAttributeAccumulator::GetTotalDamage(const Character* character, float& absolute, float& overTime) const {
    for (const auto& damage : m_damages) damage->GetTotalDamage(character, absolute, overTime);
}

void CombatAttributeAccumulator::GetTotalDamageType(const Character* character, float& absolute, float& overTime,
                                                    CombatAttributeType type) const {
    for (const auto& damage : m_damages) {
        if (damage->GetType() == type) damage->GetTotalDamage(character, absolute, overTime);
    }
}

void CombatAttributeAccumulator::GetMinMaxDamage(float& min, float& max, CombatAttributeType type, float duration,
                                                 CombatDamageType kind) const {
    for (const auto& damage : m_damages) {
        const float ownDuration = damage->GetDuration();
        // With an Unknown type, each damage is asked about its own type and duration, and the kind
        // is ignored. The caller's duration counts only for a known type with kind None. Absolute
        // asks with 0, and other kinds ask only damages that last, with their own duration: one
        // lasting 3 is asked with 3.
        if (type == CombatAttributeType::Unknown) {
            damage->GetMinMaxDamage(min, max, damage->GetType(), ownDuration, false);
        } else if (kind == CombatDamageType::None) {
            damage->GetMinMaxDamage(min, max, type, duration, true);
        } else if (kind == CombatDamageType::Absolute) {
            damage->GetMinMaxDamage(min, max, type, 0, false);
        } else if (ownDuration > 0) {
            damage->GetMinMaxDamage(min, max, type, ownDuration, false);
        }
    }
}

void CombatAttributeAccumulator::GetDamageTypes(std::vector<CombatAttributeType>& types, CombatDamageType kind) const {
    for (const auto& damage : m_damages) {
        if (kind == CombatDamageType::None || damage->GetDamageType() == kind) damage->GetExecutingTypes(types);
    }
    // Sorting has to come first, as unique removes only equal neighbours. Types that the caller
    // already had in the vector are sorted and reduced too.
    std::ranges::sort(types);
    types.erase(std::unique(types.begin(), types.end()), types.end());
}

float CombatAttributeAccumulator::GetTotalDamageModifierType(const Character* character, CombatAttributeType type,
                                                             CombatDamageType kind) const {
    float sum = 0;
    for (const auto& modifier : m_damageModifiers) {
        // The kind must match exactly; None isn't a wildcard here as it is in GetDamageTypes. The
        // over-time part of the result is thrown away.
        if (modifier->GetType() != type || modifier->GetDamageType() != kind) continue;
        float overTime = 0;
        modifier->GetTotalDamage(character, sum, overTime);
    }
    return sum;
}

float CombatAttributeAccumulator::GetTotalDurationModifierType(const Character* character,
                                                               CombatAttributeType type) const {
    float sum = 0;
    // Sees only modifiers still waiting, so it has to be asked before ModifyDamage uses them up.
    for (const auto& modifier : m_damageModifiers) {
        if (modifier->GetType() == type) modifier->GetTotalDurationMod(character, sum);
    }
    return sum;
}

float CombatAttributeAccumulator::GetTotalDefenseType(CombatAttributeType type) const {
    float sum = 0;
    int absorptions = 0;
    for (const auto& defense : m_defenses) {
        if (defense->GetType() == type) {
            float overTime = 0;
            defense->GetTotalDefense(sum, overTime);
        } else if (type == CombatAttributeType::Absorption) {
            float absorption = 0;
            defense->GetTotalAbsorption(absorption);
            sum += absorption;
            // Defences without absorption don't count towards the average: 20, 40 and 0 give 60 /
            // 2 = 30, not 20.
            if (absorption > 0) ++absorptions;
        }
    }
    return absorptions > 1 ? sum / static_cast<float>(absorptions) : sum;
}

float CombatAttributeAccumulator::GetTotalDefenseModifierType(CombatAttributeType type) const {
    float sum = 0, overTime = 0;
    // ProcessDefense clears these modifiers, so after it the sum is 0.
    for (const auto& modifier : m_defenseModifiers) {
        if (modifier->GetType() == type) modifier->GetTotalDefense(sum, overTime);
    }
    return sum;
}

// --- For display -----------------------------------------------------------------------------------------------------

CombatDisplayAccumulator::CombatDisplayAccumulator(bool modifyProcs) : m_modifyProcs(modifyProcs) {
    m_usedForDisplay = true;
    m_displayGenerator.SetState(0);
}

void CombatDisplayAccumulator::CopyFrom(const CombatDisplayAccumulator& other) {
    // The base version is hidden, not overridden: a call through a base reference copies the
    // attributes but none of the display settings below.
    CombatAttributeAccumulator::CopyFrom(other);
    m_displayGenerator = other.m_displayGenerator;
    m_modifyProcs = other.m_modifyProcs;
    m_includeProcs = other.m_includeProcs;
    m_globalChance = other.m_globalChance;
}

float CombatDisplayAccumulator::GetChanceMultiplier(float percent) const {
    const bool countsInFull = percent == 0 || percent >= 100 || m_includeProcs;
    // A global chance prevents the full weight, even for attributes without a chance of their own
    // or with m_includeProcs set.
    if (countsInFull && m_globalChance == 0) return 1;
    if (!m_modifyProcs) return 0;
    // The global chance replaces the attribute's own rather than multiplying it. An own chance of
    // 25 alone gives 0.25; with a global chance of 40 the result is 0.4.
    return (m_globalChance > 0 ? m_globalChance : percent) / 100;
}

void CombatDisplayAccumulator::SetProcess(bool process) {
    // The list is constant but the attributes it points to are not, so they can be changed here.
    // Damages added later keep their own setting.
    for (const auto& damage : GetDamage()) damage->SetProcess(process);
}

}  // namespace GAME
