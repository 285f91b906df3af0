/*
 * Loads one affix record twice over, into stores that take the least of each roll and stores that
 * take the most, and writes both ends as one text. LoadAffix must come first, and the two stores
 * of a kind must be filled from the same record, because CreateText matches their attributes by
 * position alone. Damage and retaliation share one way of writing, statistics and defences
 * another, and skills have a third.
 */
#include "game/attributes/AttributeRange.h"

#include <algorithm>

#include "engine/objects/ObjectManager.h"
#include "game/attributes/character/CharAttributeStore.h"
#include "game/attributes/damage/DamageAttribute.h"
#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/attributes/defense/DefenseAttributeStore.h"
#include "game/attributes/defense/RetaliationAttributeStore.h"
#include "game/skills/SkillAttributes.h"

namespace GAME {

struct AttributeRange::Stores {
    DamageAttributeStore_Min leastDamage;
    DamageAttributeStore_Max mostDamage;
    DefenseAttributeStore_Min leastDefense;
    DefenseAttributeStore_Max mostDefense;
    RetaliationAttributeStore_Min leastRetaliation;
    RetaliationAttributeStore_Max mostRetaliation;
    CharAttributeStore_Min leastCharacter;
    CharAttributeStore_Max mostCharacter;
    SkillAttributeStore_Min leastSkill;
    SkillAttributeStore_Max mostSkill;
};

namespace {

// Both stores have the same classes at the same indices.
template <class List, class Write>
void ForEachPair(const List& least, const List& most, Write write) {
    // Stops at the shorter list, so an attribute without a partner is left out instead of being
    // read past the end.
    for (size_t i = 0; i < std::min(least.size(), most.size()); ++i) write(*least[i], *most[i]);
}

}  // namespace

AttributeRange::AttributeRange() : m_stores(std::make_unique<Stores>()) {}

AttributeRange::~AttributeRange() = default;

void AttributeRange::LoadAffix(const std::string& recordName) {
    const LoadTable* record = ObjectManager::LoadTableFile(recordName);
    // The stores stay as they were, so for a new object CreateText has no pairs to write.
    if (!record) return;
    m_stores->leastDamage.Load(*record);
    m_stores->mostDamage.Load(*record);
    m_stores->leastDefense.Load(*record);
    m_stores->mostDefense.Load(*record);
    m_stores->leastRetaliation.Load(*record);
    m_stores->mostRetaliation.Load(*record);
    m_stores->leastCharacter.Load(*record);
    m_stores->mostCharacter.Load(*record);
    m_stores->leastSkill.Load(*record);
    m_stores->mostSkill.Load(*record);
}

void AttributeRange::CreateText(std::vector<std::wstring>& first, std::vector<std::wstring>& second,
                                unsigned level) const {
    const Stores& stores = *m_stores;
    const auto writeDamage = [&](const DamageAttribute& least, const DamageAttribute& most) {
        // The first list is given for both outputs, so that all lines of an attribute stay
        // together there.
        least.CreateRangeText(most, first, first, level);
    };
    // Generic because the attributes of characters and of defence are different classes with the
    // same call.
    const auto write = [&](const auto& least, const auto& most) { least.CreateRangeText(most, level, first, second); };
    const auto writeSkill = [&](const SkillAttribute& least, const SkillAttribute& most) {
        // Skills take their partner by pointer and write to one list only.
        least.CreateRangeText(&most, level, second);
    };
    ForEachPair(stores.leastDamage.GetAttributes(), stores.mostDamage.GetAttributes(), writeDamage);
    ForEachPair(stores.leastCharacter.GetAttributes(), stores.mostCharacter.GetAttributes(), write);
    ForEachPair(stores.leastDefense.GetAttributes(), stores.mostDefense.GetAttributes(), write);
    ForEachPair(stores.leastRetaliation.GetAttributes(), stores.mostRetaliation.GetAttributes(), writeDamage);
    ForEachPair(stores.leastSkill.GetAttributes(), stores.mostSkill.GetAttributes(), writeSkill);
}

}  // namespace GAME
