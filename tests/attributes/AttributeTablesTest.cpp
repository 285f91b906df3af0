/*
 * Checks that the stores of items and skills leave out no class of the attribute tables. It builds
 * a record with a value for each key, loads it into the stores, gathers the classes that came out
 * and looks up the class of each table row among them. A row that is added to a table but to none
 * of the loaded ranges fails here.
 */
#include <gtest/gtest.h>

#include <set>
#include <typeindex>

#include "game/attributes/character/CharAttributeRows.h"
#include "game/attributes/character/CharAttributeStore.h"
#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/attributes/damage/DamageRows.h"
#include "game/attributes/defense/DefenseAttributeStore.h"
#include "game/attributes/defense/DefenseRows.h"
#include "game/combat/CombatTypes.h"
#include "tests/TestWorld.h"

namespace GAME {

using TypeSet = std::set<std::type_index>;

static TypeSet GetTypes(const auto&... stores) {
    TypeSet types;
    for (const auto* list : {&stores.GetAttributes()...}) {
        // The typeid of the object, not of the pointer, gives the class that was really made.
        for (const auto& attribute : *list) types.insert(typeid(*attribute));
    }
    return types;
}

// Each kind of store loads certain ranges of its table. A class that is in none of them would do nothing in the game.
template <class Row>
static void ExpectEach(std::span<const Row> rows, const TypeSet& loaded, const char* ranges) {
    for (size_t i = 0; i < rows.size(); ++i) {
        // One attribute is made from the row just to learn its class.
        const auto attribute = rows[i].create();
        EXPECT_TRUE(loaded.contains(typeid(*attribute)))
            << "No item and no skill loads row " << i << ": it belongs into one of the ranges in " << ranges;
    }
}

TEST(AttributeTablesTest, AnItemOrASkillLoadsEachClass) {
    const TestWorld world;
    // A record that has everything.
    std::set<std::string> keys{"offensiveManaBurnDrainMin", "offensiveManaBurnRatioAdder"};
// The key is glued together from the name in the table, so a new row of the list comes in by
// itself.
#define ADD_VALUE(name, ...) keys.insert("character" #name);
#define ADD_MODIFIER(name, ...) keys.insert("character" #name "Modifier");
    CHAR_ATTRIBUTES(ADD_VALUE, ADD_MODIFIER)
#undef ADD_VALUE
#undef ADD_MODIFIER
#define ADD_DEFENSE(kind, name, family, key, tag) keys.insert(key);
    DEFENSE_ATTRIBUTES(ADD_DEFENSE)
#undef ADD_DEFENSE
#define ADD_DAMAGE(kind, name, family, key, tag) \
    for (const char* end : {"Min", "Modifier", "DurationMin", "DurationModifier"}) keys.insert(std::string(key) + end);
    DAMAGE_ATTRIBUTES(ADD_DAMAGE)
#undef ADD_DAMAGE
    std::vector<LoadTable::Entry> entries;
    // Not 0, since a lone 0 is read as no value at all.
    for (const std::string& key : keys) entries.emplace_back(key, 10);
    const LoadTable record(entries);

    CharAttributeStore_Equipment statistics;
    // Loaded as a weapon: armour leaves out the base attack speed, whose row would then seem to be
    // missing.
    statistics.Load(record, nullptr, nullptr, nullptr, /*isArmor=*/false);
    // The reductions of reserves have a store of their own, so both are needed to cover the table.
    CharAttributeStore_EquipmentPenaltyReduction reserves;
    reserves.Load(record, nullptr, nullptr, nullptr, /*isArmor=*/false);
    ExpectEach(GetCharAttributeRows(), GetTypes(statistics, reserves), "CharAttributeRows.h");

    DefenseAttributeStore_Equipment defenses;
    defenses.Load(record, nullptr, nullptr, nullptr, /*isArmor=*/false, CombatAttributeRegion::Chest);
    // A row passes if either store has its class, so the skill's store may make up for what the
    // item's lacks.
    DefenseAttributeStore_Skill skillDefenses;
    skillDefenses.Load(record, 0);
    ExpectEach(GetDefenseAttributeRows(), GetTypes(defenses, skillDefenses), "DefenseRows.h");

    DamageAttributeStore_Equipment weapon;
    weapon.Load(record, nullptr, nullptr, nullptr, /*isArmor=*/false);
    DamageAttributeStore_Skill skill;
    skill.Load(record, 0);
    ExpectEach(GetDamageAttributeRows(), GetTypes(weapon, skill), "DamageAttributeStoreLoad.cpp");
}

}  // namespace GAME
