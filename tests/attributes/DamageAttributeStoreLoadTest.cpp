/*
 * Checks which damage attributes the different stores take from a record, and with what values.
 * Small records show which keys each kind of store accepts and how far an affix may vary. Many
 * random items are then loaded both by the real store and by a plain reference loader, each with
 * its own generator of the same seed; attributes, values and the final generator states have to
 * agree.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/attributes/AttributeTools.h"
#include "tests/attributes/PlainLoading.h"

namespace GAME {

using testing::ElementsAre;

// The classes of a store, but for what a weapon deals by itself.
std::vector<const DamageRow*> GetRows(const DamageAttributeStore& store) {
    // Rows are compared by address, so two attributes match only if they refer to the very same
    // row, not merely to the same damage type.
    std::vector<const DamageRow*> rows;
    for (const auto& attribute : store.GetAttributes()) {
        // A weapon's own physical damage is skipped, so a weapon holding nothing else counts as
        // having taken nothing. That is why the case of offensivePhysicalMin doesn't list the
        // weapon.
        if (!dynamic_cast<DamageAttribute_BasePhysical*>(attribute.get())) rows.push_back(&attribute->GetRow());
    }
    return rows;
}

TEST(DamageAttributeStoreLoadTest, EachStoreTakesItsClassesOfARecord) {
    using enum DamageAttributeClass;
    struct Case {
        std::vector<const char*> keys;
        // In the order in which a store holds them, which doesn't follow the record: the elemental
        // case names the modifier first and still expects it last.
        std::vector<DamageAttributeClass> classes;
        std::string stores;  // which take them: weapon, armour, skill, range of an affix
    };
    const Case cases[] = {
        {{"offensivePhysicalMin"}, {Abs_Physical}, "asr"},
        {{"offensiveBaseFireMin"}, {AbsBase_Fire}, "wr"},
        {{"offensiveBaseLifeMin"}, {AbsBase_Life}, "wr"},
        {{"offensiveBonusPhysicalMin"}, {Abs_BonusPhysical}, "wsr"},
        {{"offensivePierceRatioModifier"}, {AbsMod_PierceRatio}, "wasr"},
        {{"offensiveFireMin", "offensiveFireModifier"}, {Abs_Fire, AbsMod_Fire}, "wasr"},
        {{"offensiveElementalModifier", "offensiveElementalMin"}, {Abs_ElementalDamage, AbsMod_Elemental}, "wasr"},
        {{"offensiveManaBurnDrainMin", "offensiveManaBurnRatioAdder"}, {Abs_ManaBurn, AbsMod_ManaBurn}, "wasr"},
        {{"offensiveManaBurnMin", "offensiveManaBurnModifier"}, {}, ""},
        {{"offensiveDamageMultModifier"}, {AbsMod_DamageMultiplier}, "was"},
        {{"offensiveStunMin", "offensiveStunModifier"}, {Reflex_Stun, AbsMod_Stun}, "wasr"},
        {{"offensiveConfusionMin"}, {Abs_Confusion}, "wasr"},
        {{"offensiveTauntMin"}, {Abs_Taunt}, "s"},
        {{"offensiveTrapMin"}, {Reflex_Trap}, "s"},
        {{"offensiveSlowFireMin"}, {}, ""},  // without a duration
        {{"offensiveSlowFireMin", "offensiveSlowFireDurationMin"}, {Dur_Fire}, "wasr"},
        {{"offensiveSlowFireDurationModifier"}, {DurMod_Fire}, "wasr"},
        {{"offensiveSlowRunSpeedModifier"}, {DurMod_RunSpeed}, "wasr"},
        {{"offensiveSlowFumbleMin", "offensiveSlowFumbleDurationMin"}, {}, ""},
        {{"offensiveFumbleMin", "offensiveFumbleDurationMin"}, {Dur_Fumble}, "wasr"},
        {{"offensiveTotalResistanceReductionPercentMin", "offensiveTotalResistanceReductionPercentDurationMin"},
         {Dur_TotalResistanceReductionPercent},
         "wasr"},
    };
    for (const Case& c : cases) {
        std::vector<LoadTable::Entry> entries;
        // Every key gets the value 10, so a case turns only on which keys are present. Damage over
        // time, for instance, appears once its duration key is there too.
        for (const char* key : c.keys) entries.emplace_back(key, 10);
        const LoadTable record(entries);
        DamageAttributeStore_Equipment weapon, armor;
        weapon.Load(record, nullptr, nullptr, nullptr, false);
        // The last argument tells armour from a weapon; the record is the same.
        armor.Load(record, nullptr, nullptr, nullptr, true);
        DamageAttributeStore_Skill skill;
        skill.Load(record, 0);
        DamageAttributeStore_Min least;
        least.Load(record);
        DamageAttributeStore_Max most;
        most.Load(record);

        std::vector<const DamageRow*> rows;
        for (const DamageAttributeClass number : c.classes) rows.push_back(&GetRow(number));
        // Both stores for the range of an affix go by 'r', as they have to accept the same classes
        // or the lower and upper bounds wouldn't pair up.
        for (const auto& [name, store] : std::initializer_list<std::pair<char, const DamageAttributeStore*>>{
                 {'w', &weapon}, {'a', &armor}, {'s', &skill}, {'r', &least}, {'r', &most}}) {
            // A store whose letter is missing has to stay empty, not just lack the listed classes.
            const bool takesThem = c.stores.find(name) != std::string::npos;
            EXPECT_EQ(GetRows(*store), takesThem ? rows : std::vector<const DamageRow*>()) << c.keys[0] << ' ' << name;
        }
    }
}

TEST(DamageAttributeStoreLoadTest, AnAffixRollsBetweenItsBounds) {
    // The lower bound comes from one store and the upper bound from the other, each read as the
    // minimum at level 1. A record that loads nothing makes at(0) throw.
    const auto getBounds = [](const LoadTable& record) {
        DamageAttributeStore_Min least;
        DamageAttributeStore_Max most;
        least.Load(record);
        most.Load(record);
        return ValueRange{least.GetAttributes().at(0)->GetValueV().Get(1).min,
                          most.GetAttributes().at(0)->GetValueV().Get(1).min};
    };
    // Without a jitter entry the bounds lie 20% either way, so 100 gives 80 to 120. A jitter of 30
    // gives 70 to 130, while a Base value keeps both bounds at 100.
    EXPECT_EQ(getBounds({{"offensiveFireMin", 100}}), (ValueRange{80, 120}));
    EXPECT_EQ(getBounds({{"offensiveFireMin", 100}, {"lootRandomizerJitter", 30}}), (ValueRange{70, 130}));
    EXPECT_EQ(getBounds({{"offensiveBaseFireMin", 100}}), (ValueRange{100, 100}));

    // As one of an item's records it isn't rolled unless it says so.
    const LoadTable affix{{"offensiveFireMin", 100}};
    RandomUniform generator(7);
    DamageAttributeStore_Equipment item;
    item.SetRandomGen(&generator);
    // The item's own record is empty, so the one attribute found below can only come from the
    // affix.
    item.Load({}, &affix, nullptr, nullptr, true);
    EXPECT_EQ(item.GetAttributes().at(0)->GetValueV().Get(1), (ValueRange{100, 100}));
}

TEST(DamageAttributeStoreLoadTest, LoadingOnlyWhatARecordMentionsChangesNothing) {
    std::vector<std::string> keys;
    for (const char* stem : {"offensivePhysical", "offensiveFire", "offensiveElemental", "offensiveStun",
                             "offensiveTaunt", "offensiveSlowFire", "offensiveSlowRunSpeed", "offensiveFumble",
                             "offensiveTotalDamage", "offensiveBonusPhysical"}) {
        for (const char* end :
             {"Min", "Max", "Chance", "Modifier", "ModifierChance", "DurationMin", "DurationModifier"}) {
            keys.push_back(std::string(stem) + end);
        }
    }
    // Ten stems with seven endings each make 70 keys; these three follow other patterns and bring
    // the total to 73.
    keys.insert(keys.end(), {"offensivePierceRatio", "offensiveManaBurnDrainMin", "offensiveManaBurnDamageRatio"});
    size_t numLoaded = 0;
    for (unsigned seed = 1; seed <= 300; ++seed) {
        const MadeUpItem item(seed, keys, 12);
        // The same seed for both, but separate objects: a shared generator would hand the second
        // loader different numbers.
        RandomUniform generator(seed), plainGenerator(seed);
        DamageAttributeStore_Equipment store;
        store.SetRandomGen(&generator);
        store.Load(item.GetOwn(), item.Get(1), item.Get(2), item.Get(3), true);
        const DamageAttributeStore::AttributeList plain = LoadDamagePlainly(item.GetRecords(), plainGenerator);

        // Equal states mean that both loaders drew equally often. It is checked first, since one
        // draw too many or too few would shift all later rolls and blur the cause of differing
        // values.
        ASSERT_EQ(generator.GetState(), plainGenerator.GetState()) << seed;
        // Has to hold before the loop, which indexes both lists by the length of the plain one.
        ASSERT_EQ(store.GetAttributes().size(), plain.size()) << seed;
        for (size_t i = 0; i < plain.size(); ++i) {
            const DamageAttribute& attribute = *store.GetAttributes()[i];
            ASSERT_EQ(&attribute.GetRow(), &plain[i]->GetRow()) << seed;
            ASSERT_EQ(attribute.GetValueV(), plain[i]->GetValueV()) << seed;
            ASSERT_EQ(attribute.GetValueModifier(), plain[i]->GetValueModifier()) << seed;
            ++numLoaded;
        }
    }
    // Guards against a comparison of mostly empty lists: 300 items have to yield nearly seven
    // attributes each on average.
    EXPECT_GT(numLoaded, 2000u);
}

}  // namespace GAME
