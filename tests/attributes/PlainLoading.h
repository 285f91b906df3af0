#pragma once

#include <array>

#include "engine/core/Random.h"
#include "game/attributes/character/CharAttributeRows.h"
#include "game/attributes/character/CharAttributeStore.h"
#include "game/attributes/damage/DamageRows.h"
#include "game/attributes/defense/DefenseAttributeStore.h"
#include "game/attributes/defense/DefenseRows.h"
#include "game/attributes/defense/RetaliationAttributeStore.h"
#include "game/attributes/defense/RetaliationRows.h"

// How the stores of an item load when nobody knows what its records mention: every class is tried on each of them.
// Shows that the short way gives the same, and how much faster it is.

namespace GAME {

using RecordsOfItem = std::array<const LoadTable*, 4>;  // its own, and those of its affixes or null

inline constexpr float kPlainJitter = 20;

// Those of armour, which has no speed.
inline CharAttributeStore::AttributeList LoadStatisticsPlainly(const RecordsOfItem& records, RandomUniform& generator) {
    CharAttributeStore::AttributeList loaded;
    for (const CharAttributeRow& row : GetCharAttributeRows()) {
        if (row.type == CharAttributeType::ManaLimitReserveReduction) break;
        const float percent = row.rolled ? kPlainJitter : 0;
        std::unique_ptr<CharAttribute> attribute = row.create();
        attribute->LoadBaseTable(*records[0]);
        if (records[1]) attribute->LoadPrefixTable(*records[1], percent, &generator);
        if (records[2]) attribute->LoadSuffixTable(*records[2], percent, &generator);
        if (records[3]) attribute->LoadModifierTable(*records[3], percent, &generator);
        if (!attribute->IsNotEmpty()) continue;
        attribute->AddJitter(percent, &generator);
        loaded.push_back(std::move(attribute));
    }
    return loaded;
}

// Adds what four records have of one class, merged where it can be.
template <class Attribute, class Create>
void LoadClassPlainly(std::vector<std::unique_ptr<Attribute>>& loaded, const RecordsOfItem& records, float ownPercent,
                      RandomUniform& generator, Create create, bool (Attribute::*merge)(const Attribute&)) {
    std::unique_ptr<Attribute> found[4];
    for (int i = 0; i < 4; ++i) {
        if (!records[i]) continue;
        found[i] = create(*records[i]);
        if (found[i]) {
            found[i]->AddJitter(i == 0 ? ownPercent : records[i]->GetFloat("lootRandomizerJitter"), &generator);
        }
    }
    for (const auto& [taker, given] : {std::pair{0, 1}, {0, 2}, {0, 3}, {1, 2}, {1, 3}, {2, 3}}) {
        if (found[taker] && found[given] && ((*found[taker]).*merge)(*found[given])) found[given].reset();
    }
    for (std::unique_ptr<Attribute>& attribute : found) {
        if (attribute) loaded.push_back(std::move(attribute));
    }
}

// Without the armour.
inline DefenseAttributeStore::AttributeList LoadDefensesPlainly(const RecordsOfItem& records,
                                                                RandomUniform& generator) {
    DefenseAttributeStore::AttributeList loaded;
    for (const DefenseAttributeClasses& classes : kItemDefenses) {
        for (int number = static_cast<int>(classes.first); number <= static_cast<int>(classes.last); ++number) {
            const auto create = [&](const LoadTable& record) {
                std::unique_ptr<DefenseAttribute> attribute = GetRow(DefenseAttributeClass(number)).create();
                if (!attribute->LoadFromTable(record, false)) attribute.reset();
                return attribute;
            };
            LoadClassPlainly(loaded, records, IsDefenseCap(DefenseAttributeClass(number)) ? 0 : kPlainJitter, generator,
                             create, &DefenseAttribute::MergeDefense);
        }
    }
    return loaded;
}

// All that stands outside the group of the item. `has` tells which classes the store takes.
template <class Has>
DamageAttributeStore::AttributeList LoadDamagePlainly(std::span<const DamageClassRow> rows,
                                                      const RecordsOfItem& records, RandomUniform& generator, Has has) {
    DamageAttributeStore::AttributeList loaded;
    for (size_t i = 0; i < rows.size(); ++i) {
        if (!has(i)) continue;
        const auto create = [&](const LoadTable& record) {
            std::unique_ptr<DamageAttribute> attribute = rows[i].create();
            if (!attribute->LoadFromTable(record)) attribute.reset();
            return attribute;
        };
        LoadClassPlainly(loaded, records, kPlainJitter, generator, create, &DamageAttribute::MergeDamage);
    }
    return loaded;
}

inline DamageAttributeStore::AttributeList LoadRetaliationPlainly(const RecordsOfItem& records,
                                                                  RandomUniform& generator) {
    return LoadDamagePlainly(GetRetaliationAttributeRows(), records, generator, [](size_t) { return true; });
}

// Those of armour, which strikes nobody by itself. Only skills taunt and trap.
inline DamageAttributeStore::AttributeList LoadDamagePlainly(const RecordsOfItem& records, RandomUniform& generator) {
    return LoadDamagePlainly(GetDamageAttributeRows(), records, generator, [](size_t row) {
        const auto number = static_cast<DamageAttributeClass>(row);
        const bool isOfWeapon =
            number >= DamageAttributeClass::AbsBase_Fire && number <= DamageAttributeClass::Abs_BonusPhysical;
        return !isOfWeapon && number != DamageAttributeClass::Abs_Taunt && number != DamageAttributeClass::Reflex_Trap;
    });
}

}  // namespace GAME
