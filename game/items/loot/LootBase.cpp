#include "game/items/loot/LootBase.h"

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/items/loot/LootItemTableRandomizer.h"

namespace GAME {

REGISTER_CLASS(LootBase, Object)

// Checks the class before creating the object: most names in loot tables are items, which are slow to create.
LootBase* LootBase::CreateFromFile(const std::string& record) {
    const LoadTable* table = record.empty() ? nullptr : ObjectManager::LoadTableFile(record);
    const RTTI_ClassInfo* madeClass = table ? RTTI_ClassInfo::Find(table->GetString("Class")) : nullptr;
    return madeClass && madeClass->IsA(&classInfo) ? ObjectManager::CreateObjectFromFile<LootBase>(record) : nullptr;
}

void LootBase::SetUpRandomizer(AffixRandomizer& randomizer) const {
    randomizer.SetWeightModifiers(m_weightModifiers);
    if (m_hasNoBrokenRequest) randomizer.SetNoBrokenItems(m_noBrokenItems);
}

}  // namespace GAME
