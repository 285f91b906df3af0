// Which classes each kind of store takes from which records.

#include "game/attributes/RecordRows.h"
#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/attributes/damage/DamageRows.h"

namespace GAME {

namespace {

using enum DamageAttributeClass;

constexpr RecordKey kGlobalChance = "offensiveGlobalChance";

// Fills one store from the records of one item, skill or affix.
class Loader {
public:
    // The loader keeps a reference to the store, so it must not outlive it. The Load functions
    // here create one as a local for a single loading pass.
    Loader(DamageAttributeStore& store, DamageRoll roll, float jitterPercent, const LoadTable& own,
           const LoadTable* prefix = nullptr, const LoadTable* suffix = nullptr, const LoadTable* modifier = nullptr)
        : m_store(store), m_records(GetTable(), own, prefix, suffix, modifier), m_jitter(jitterPercent), m_roll(roll) {}

    // Both ends are included, hence the + 1: classes 5 to 7 become subspan(5, 3), and equal ends
    // load one row. The enum values serve as row indexes, so the enum and the row table must stay
    // in the same order. The first index is passed along because the subspan no longer tells where
    // it starts.
    void Load(DamageAttributeClass firstClass, DamageAttributeClass lastClass) const {
        const auto first = static_cast<size_t>(firstClass), last = static_cast<size_t>(lastClass);
        LoadDamageClasses(m_store, m_records, GetDamageAttributeRows().subspan(first, last - first + 1), m_jitter,
                          m_roll, first);
    }

private:
    // The table is built on first use and then shared by later loaders.
    static const RecordRows& GetTable() {
        static const RecordRows table(GetDamageAttributeRows(), kDamageValueKeys);
        return table;
    }

    DamageAttributeStore& m_store;
    ItemRecords m_records;
    float m_jitter;
    DamageRoll m_roll;
};

// Only skills taunt and trap.
void LoadEffects(const Loader& loader) {
    loader.Load(Reflex_Stun, Abs_Confusion);
    loader.Load(Reflex_Petrify, Dur_ProjectileFumble);
}

// The jitter comes from the affix record itself, while the roll decides which end of the range the
// store receives.
void LoadAffix(DamageAttributeStore& store, const LoadTable& affix, DamageRoll roll) {
    const Loader loader(store, roll, GetRangeJitter(affix), affix);
    loader.Load(Abs_Physical, AbsMod_CritDamageModifier);
    loader.Load(AbsMod_Physical, Abs_Disruption);
    LoadEffects(loader);
}

}  // namespace

void DamageAttributeStore_Equipment::Load(const LoadTable& base, const LoadTable* prefix, const LoadTable* suffix,
                                          const LoadTable* modifier, bool isArmor) {
    Clear();
    SetGlobalChance(kGlobalChance, base, prefix, suffix, modifier);
    // Saved items depend on the order of the random draws, so the Load calls that follow must keep
    // their order.
    const Loader loader(*this, DamageRoll::Random, kItemJitter, base, prefix, suffix, modifier);
    if (isArmor) {
        // Armor takes one physical class from this part of the table. A weapon gets its base
        // physical damage from the base record alone, without the affixes, and then the classes
        // from AbsBase_Fire to Abs_BonusPhysical.
        loader.Load(Abs_Physical, Abs_Physical);
    } else {
        DamageAttribute_BasePhysical::Create_BasePhysical(*this, base);
        loader.Load(AbsBase_Fire, Abs_BonusPhysical);
    }
    loader.Load(AbsMod_PierceRatio, Abs_Disruption);
    LoadEffects(loader);
}

void DamageAttributeStore_Skill::Load(const LoadTable& record, float jitter) {
    Clear();
    SetGlobalChance(kGlobalChance, record);
    const Loader loader(*this, DamageRoll::Random, jitter, record);
    loader.Load(Abs_Physical, Abs_Physical);
    loader.Load(Abs_BonusPhysical, Abs_BonusPhysical);
    // Merging happens as soon as the two physical rows are loaded, so attributes from the rows
    // below are not considered for it.
    MergePhysical();
    // One unbroken range runs to the last class here, where LoadEffects uses two ranges with a gap
    // between them.
    loader.Load(AbsMod_PierceRatio, Dur_ProjectileFumble);
}

void DamageAttributeStore_Min::Load(const LoadTable& record) {
    Clear();
    SetGlobalChance(kGlobalChance, record);
    LoadAffix(*this, record, DamageRoll::Least);
}

void DamageAttributeStore_Max::Load(const LoadTable& record) {
    Clear();
    SetGlobalChance(kGlobalChance, record);
    LoadAffix(*this, record, DamageRoll::Most);
}

}  // namespace GAME
