/*
 * Fills the stores from records, and passes each operation on a store to its attributes in list
 * order. Most loaders meet in LoadClasses, which walks ranges of class numbers, creates an
 * attribute for each record that has values, jitters it, merges what the records share and adds
 * the result. The character loader goes its own way, without armour or jitter. The random loaders
 * read the store's generator while they run, so SetRandomGen has to come before Load.
 */
#include "game/attributes/defense/DefenseAttributeStore.h"

#include "game/attributes/AttributeLists.h"
#include "game/attributes/RecordRows.h"
#include "game/attributes/defense/DefenseAttributeProtection.h"
#include "game/attributes/defense/DefenseRows.h"

namespace GAME {

namespace {

using enum DefenseAttributeClass;

// The order here is the order in the store. It is not that of the rows, where bleeding comes after
// the other damage types.
constexpr DefenseAttributeClass kCharacterClasses[] = {
    Abs_Physical, Abs_Pierce, Abs_Bleeding, Abs_Fire, Abs_Cold,      Abs_Lightning, Abs_Poison, Abs_Life,
    Abs_Chaos,    Abs_Aether, Abs_Sleep,    Abs_Stun, Abs_Knockdown, Abs_Trap,      Abs_Freeze, Abs_Petrify,
};

// Built on the first call and then shared by the later loads. Its rows are those of
// GetDefenseAttributeRows in the same order, so LoadClasses can use one number both to look up a
// record's key and to create the attribute.
const RecordRows& GetTable() {
    static const RecordRows table(GetDefenseAttributeRows(), {&DefenseAttributeRow::key});
    return table;
}

// Adds what the records have of the given classes. Resistance caps in an item's own record are never jittered. `jitter`
// changes the values of one attribute by a percentage.
template <class Jitter>
void LoadClasses(DefenseAttributeStore& store, const ItemRecords& records,
                 std::span<const DefenseAttributeClasses> classes, float jitterPercent, Jitter jitter) {
    for (const DefenseAttributeClasses& group : classes) {
        // The caps are recognised by the first class of their group. They must therefore stay a
        // group of their own: a wider range that merely contained them would be jittered like the
        // rest.
        const float percent = group.first == kDefenseCaps.first ? 0 : jitterPercent;
        for (auto row = static_cast<size_t>(group.first); row <= static_cast<size_t>(group.last); ++row) {
            if (!records.Mention(row)) continue;
            // The percentage is a parameter because LoadMerged decides it for each record. Jitter
            // is applied here, before merging, so each record's contribution varies separately.
            // Null means that the record adds nothing to this class.
            const auto load = [&](const LoadTable& record, float recordPercent) {
                std::unique_ptr<DefenseAttribute> attribute = GetDefenseAttributeRows()[row].create();
                if (!attribute->LoadFromTable(record, false)) return std::unique_ptr<DefenseAttribute>();
                jitter(*attribute, recordPercent);
                return attribute;
            };
            for (auto& attribute : records.LoadMerged(row, percent, load, &DefenseAttribute::MergeDefense)) {
                DefenseAttribute::AddToStore(std::move(attribute), store);
            }
        }
    }
}

// The same from one record, with its armour first.
template <class Jitter>
void LoadRecord(DefenseAttributeStore& store, const LoadTable& record, std::span<const DefenseAttributeClasses> classes,
                float jitterPercent, Jitter jitter) {
    store.Clear();
    auto armor = std::make_unique<DefenseAttribute_SkillProtectionAbsorption>();
    // The result is ignored on purpose: armour takes index 0 even when the record has no
    // protection, which keeps the indices of a _Min and a _Max store equal.
    armor->LoadFromTable(record, false);
    jitter(*armor, jitterPercent);
    store.AddAttribute(std::move(armor));
    LoadClasses(store, ItemRecords(GetTable(), record), classes, jitterPercent, jitter);
}

// The percentage comes from the affix itself. Both bounds share it and the list of classes, so
// they differ only in the jitter function.
void LoadBound(DefenseAttributeStore& store, const LoadTable& affix, auto jitter) {
    LoadRecord(store, affix, kAffixRangeDefenses, GetRangeJitter(affix), jitter);
}

}  // namespace

void DefenseAttributeStore::CreateText(TextList& first, TextList& second, unsigned level, bool changesOnly) const {
    for (const auto& attribute : m_attributes) attribute->CreateText(level, first, second, changesOnly);
}

void DefenseAttributeStore::CreateNextText(TextList& first, TextList& second, unsigned level,
                                           unsigned nextLevel) const {
    for (const auto& attribute : m_attributes) attribute->CreateNextText(level, nextLevel, first, second);
}

void DefenseAttributeStore::AddAttribute(std::unique_ptr<DefenseAttribute> attribute) {
    if (attribute) m_attributes.push_back(std::move(attribute));
}

void DefenseAttributeStore::AddToAccumulator(CombatAttributeAccumulator& accumulator, unsigned level) const {
    for (const auto& attribute : m_attributes) attribute->AddToAccumulator(accumulator, level, false);
}

void DefenseAttributeStore::ScaleAttributes(float percent) {
    for (const auto& attribute : m_attributes) attribute->ScaleAttribute(percent);
}

void DefenseAttributeStore::GetCostInfo(CostInfo_DefenseAttributes& cost) const {
    for (const auto& attribute : m_attributes) attribute->GetCostInfo(cost);
}

// Can be const because the list holds pointers, and constness does not extend to the attributes
// behind them.
void DefenseAttributeStore::SetCombatRegion(CombatAttributeRegion region) const {
    for (const auto& attribute : m_attributes) attribute->SetRegion(region);
}

void DefenseAttributeStore::MergeStore(DefenseAttributeStore& other) {
    MergeAttributeLists(m_attributes, other.m_attributes, &DefenseAttribute::MergeDefense);
}

void DefenseAttributeStore_Equipment::Load(const LoadTable& item, const LoadTable* prefix, const LoadTable* suffix,
                                           const LoadTable* modifier, bool, CombatAttributeRegion region) {
    Clear();
    const ItemRecords records(GetTable(), item, prefix, suffix, modifier);
    // Armour gets the generator before the other classes do. Swapping the two steps would change
    // what a given seed produces.
    AddAttribute(DefenseAttribute_BaseProtectionAbsorption::Create_BaseAbsorptionProtection(records, kItemJitter,
                                                                                            GetRandomGen(), region));
    LoadClasses(*this, records, kItemDefenses, kItemJitter,
                [&](DefenseAttribute& attribute, float percent) { attribute.AddJitter(percent, GetRandomGen()); });
}

void DefenseAttributeStore_Skill::Load(const LoadTable& record, float jitterPercent) {
    LoadRecord(*this, record, kSkillDefenses, jitterPercent,
               [&](DefenseAttribute& attribute, float percent) { attribute.AddJitter(percent, GetRandomGen()); });
}

void DefenseAttributeStore_Character::Load(const LoadTable& record) {
    Clear();
    for (const DefenseAttributeClass number : kCharacterClasses) {
        std::unique_ptr<DefenseAttribute> attribute = GetRow(number).create();
        // The result is not tested, since keepEmpty asks for the attribute even if the record
        // lacks it.
        attribute->LoadFromTable(record, true);
        DefenseAttribute::AddToStore(std::move(attribute), *this);
    }
}

void DefenseAttributeStore_Min::Load(const LoadTable& affix) {
    LoadBound(*this, affix, [](DefenseAttribute& attribute, float percent) { attribute.MinJitter(percent); });
}

void DefenseAttributeStore_Max::Load(const LoadTable& affix) {
    LoadBound(*this, affix, [](DefenseAttribute& attribute, float percent) { attribute.MaxJitter(percent); });
}

}  // namespace GAME
