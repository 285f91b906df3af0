/*
 * Builds lists of statistic attributes from records and passes requests for text, totals, scaling
 * and price on to each attribute in list order. Apart from the bio, loading runs through
 * LoadClasses, which walks a range of classes, creates those that a record mentions, reads the
 * records into them and keeps what isn't empty. Random numbers are drawn along that walk, so the
 * generator must be lent before Load, and another order would give a seed other results. Each Load
 * clears the store first, so it can be repeated.
 */
#include "game/attributes/character/CharAttributeStore.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "game/attributes/AttributeLists.h"
#include "game/attributes/RecordRows.h"
#include "game/attributes/character/CharAttributeRows.h"

namespace GAME {

namespace {

using enum CharAttributeClass;

// Flat values only, in the order in which the bio holds them. They are picked from all over the
// class list and in another order, so a range can't describe them.
constexpr CharAttributeClass kBioClasses[] = {
    Val_Strength,         Val_Intelligence,   Val_Dexterity, Val_Life,
    Val_LifeRegen,        Val_Constitution,   Val_Mana,      Val_ManaRegen,
    Val_AttackSpeed,      Val_SpellCastSpeed, Val_RunSpeed,  Val_OffensiveAbility,
    Val_DefensiveAbility,
};

// Built on the first call and shared by all stores. Being local to the function, it doesn't depend
// on the order in which source files initialize their globals.
const RecordRows& GetTable() {
    static const RecordRows table(GetCharAttributeRows(), {&CharAttributeRow::key});
    return table;
}

// Adds what the records have of the given classes. `roll` jitters the per-level values of one attribute.
template <class Roll>
void LoadClasses(CharAttributeStore& store, const ItemRecords& records, const CharAttributeClasses& classes,
                 float jitterPercent, Roll roll) {
    for (auto row = static_cast<size_t>(classes.first); row <= static_cast<size_t>(classes.last); ++row) {
        // A class that no record mentions is passed over before anything is created, so it draws
        // no random number either.
        if (!records.Mention(row)) continue;
        const float percent = GetCharAttributeRows()[row].rolled ? jitterPercent : 0;
        std::unique_ptr<CharAttribute> attribute = GetCharAttributeRows()[row].create();
        // The own record is read without jitter, as `roll` takes care of its values below. The
        // affix and modifier records get the percentage and the generator while they load, so
        // their draws come before those of `roll`.
        attribute->LoadBaseTable(records.GetOwn());
        RandomUniform* generator = store.GetRandomGen();
        if (records.GetPrefix()) attribute->LoadPrefixTable(*records.GetPrefix(), percent, generator);
        if (records.GetSuffix()) attribute->LoadSuffixTable(*records.GetSuffix(), percent, generator);
        if (records.GetModifier()) attribute->LoadModifierTable(*records.GetModifier(), percent, generator);
        // Has to come before `roll`, so that an attribute that is dropped draws nothing there.
        if (!attribute->IsNotEmpty()) continue;
        roll(*attribute, percent);
        store.AddToStore(std::move(attribute));
    }
}

void LoadClasses(CharAttributeStore& store, const ItemRecords& records, const CharAttributeClasses& classes,
                 float jitterPercent) {
    LoadClasses(store, records, classes, jitterPercent,
                [&](CharAttribute& attribute, float percent) { attribute.AddJitter(percent, store.GetRandomGen()); });
}

// The affix is read as an own record, not as a prefix or suffix, so that its values reach `roll`.
// Whether an attribute is kept is decided before `roll` runs, which is why the lowest and highest
// stores end up with matching indices.
void LoadBound(CharAttributeStore& store, const LoadTable& affix, auto roll) {
    store.Clear();
    const ItemRecords records(GetTable(), affix);
    for (const CharAttributeClasses& classes : {kStatistics, kManaReserves, kManaReserveReductions}) {
        LoadClasses(store, records, classes, GetRangeJitter(affix), roll);
    }
}

}  // namespace

void CharAttributeStore::CreateText(TextList& first, TextList& second, unsigned level, bool changesOnly) const {
    for (const auto& attribute : m_attributes) attribute->CreateText(level, first, second, changesOnly);
}

void CharAttributeStore::CreateNextText(TextList& first, TextList& second, unsigned level, unsigned nextLevel) const {
    for (const auto& attribute : m_attributes) attribute->CreateNextText(level, nextLevel, first, second);
}

void CharAttributeStore::AddToAccumulator(CharAttributeAccumulator& accumulator, unsigned level) const {
    for (const auto& attribute : m_attributes) attribute->AddToAccumulator(accumulator, level);
}

void CharAttributeStore::ScaleAttributes(float percent) {
    for (const auto& attribute : m_attributes) attribute->ScaleAttribute(percent);
}

void CharAttributeStore::GetCostInfo(CostInfo_CharacterAttributes& cost) const {
    for (const auto& attribute : m_attributes) attribute->GetCostInfo(cost);
}

void CharAttributeStore::MergeStore(CharAttributeStore& other) {
    MergeAttributeLists(m_attributes, other.m_attributes, &CharAttribute::MergeAttribute);
}

// Counts capacity, not size, because unused slots are allocated too: with 5 attributes in 8 slots,
// 8 pointers and 5 objects are counted.
unsigned CharAttributeStore::CalculateAllocatedMemory() const {
    size_t bytes = m_attributes.capacity() * sizeof(m_attributes[0]);
    for (const auto& attribute : m_attributes) bytes += sizeof(CharAttribute) + attribute->CalculateAllocatedMemory();
    return static_cast<unsigned>(bytes);
}

// The store keeps ownership, so the pointer is good only until the attribute is removed, for
// instance by Clear() or another Load.
CharAttribute* CharAttributeStore::Find(CharAttributeType type) const {
    const auto found = std::ranges::find_if(m_attributes, [&](const auto& held) { return held->GetType() == type; });
    return found == m_attributes.end() ? nullptr : found->get();
}

void CharAttributeStore_Bio::Load(const LoadTable& record) {
    Clear();
    for (const CharAttributeClass number : kBioClasses) {
        std::unique_ptr<CharAttribute> attribute = GetRow(number).create();
        attribute->LoadBaseTable(record);
        // Empty attributes are kept so that they can be raised later, except for speeds that the record doesn't give.
        const bool isSpeed = number == Val_AttackSpeed || number == Val_SpellCastSpeed || number == Val_RunSpeed;
        // A record without life still gets a Life attribute, which SetBaseValue can find. Without
        // a run speed nothing is stored, and a later change of it ends in the log.
        if (attribute->IsNotEmpty() || !isSpeed) AddToStore(std::move(attribute));
    }
}

// The member pointer lets setting and moving share one lookup. A missing type is logged and
// nothing is created for it.
void CharAttributeStore_Bio::Change(CharAttributeType type, void (CharAttribute::*change)(float), float value) {
    if (CharAttribute* attribute = Find(type)) {
        (attribute->*change)(value);
    } else {
        gEngine->Log(kLogFailure, "CharAttributeStore_Bio: Could not find type (%u) to set base values",
                     static_cast<unsigned>(type));
    }
}

float CharAttributeStore_Bio::GetBaseValue(CharAttributeType type) const {
    const CharAttribute* attribute = Find(type);
    // Levels count from 1. A result of 0 may mean a missing attribute as well as a value of 0.
    return attribute ? attribute->GetValue(1) : 0;
}

void CharAttributeStore_Equipment::Load(const LoadTable& item, const LoadTable* prefix, const LoadTable* suffix,
                                        const LoadTable* modifier, bool isArmor) {
    Clear();
    if (!isArmor) {
        // Added even if the record has no speed, because the tooltip shows it. Prefixes and suffixes don't change it.
        std::unique_ptr<CharAttribute> speed = GetRow(Val_BaseAttackSpeed).create();
        speed->LoadBaseTable(item);
        // With 0 percent and no generator the modifier's speed applies without jitter and leaves
        // the item's random sequence as it was.
        if (modifier) speed->LoadModifierTable(*modifier, 0, nullptr);
        AddToStore(std::move(speed));
    }
    // The weapon's speed lies outside both ranges, so it can't be loaded a second time here.
    // Having been added first, it also leads the tooltip lines.
    const ItemRecords records(GetTable(), item, prefix, suffix, modifier);
    LoadClasses(*this, records, kStatistics, kItemJitter);
    LoadClasses(*this, records, kManaReserves, kItemJitter);
}

void CharAttributeStore_EquipmentPenaltyReduction::Load(const LoadTable& item, const LoadTable* prefix,
                                                        const LoadTable* suffix, const LoadTable* modifier, bool) {
    Clear();
    const ItemRecords records(GetTable(), item, prefix, suffix, modifier);
    LoadClasses(*this, records, kManaReserveReductions, kItemJitter);
}

void CharAttributeStore_Skill::Load(const LoadTable& record, float jitterPercent) {
    Clear();
    LoadClasses(*this, ItemRecords(GetTable(), record), kStatistics, jitterPercent);
}

void CharAttributeStore_SkillPenalty::Load(const LoadTable& record) {
    Clear();
    // The rows of this range are marked as rolled, but that flag only lets the caller's percentage
    // through, and here it is 0.
    LoadClasses(*this, ItemRecords(GetTable(), record), kManaReserves, 0);
}

void CharAttributeStore_SkillPenaltyReduction::Load(const LoadTable& record) {
    Clear();
    LoadClasses(*this, ItemRecords(GetTable(), record), kManaReserveReductions, 0);
}

void CharAttributeStore_Min::Load(const LoadTable& affix) {
    LoadBound(*this, affix, [](CharAttribute& attribute, float percent) { attribute.MinJitter(percent); });
}

void CharAttributeStore_Max::Load(const LoadTable& affix) {
    LoadBound(*this, affix, [](CharAttribute& attribute, float percent) { attribute.MaxJitter(percent); });
}

}  // namespace GAME
