#include "game/items/ItemRelic.h"

#include <algorithm>

#include "engine/data/LoadTable.h"

namespace GAME {

REGISTER_CLASS(ItemRelic, Item)
REGISTER_CLASS(ItemEnchantment, Item)
REGISTER_CLASS(ItemTransmuter, Item)

void ItemRelic::Load(const LoadTable& record) {
    Item::Load(record);
    m_completionLevel = static_cast<unsigned>(std::max(0, record.GetInt("completedRelicLevel")));
}

void ItemRelic::InitializeItem() {
    Item::InitializeItem();
    if (GetRelicLevel() == 0) SetRelicLevel(1);  // a fresh piece's record doesn't say
}

void ItemRelic::SetRelicLevel(unsigned level) {
    ItemReplicaInfo info = GetRecord();
    info.var1 = level;
    SetItemReplicaInfo(info);
}

bool ItemRelic::IncrementStack(unsigned count, unsigned& overflow) {
    return IsComplete() && Item::IncrementStack(count, overflow);
}

bool ItemRelic::DecrementStack(unsigned count) { return IsComplete() && Item::DecrementStack(count); }

bool ItemRelic::CanRelicBeUsedOn(Entity* target, bool, bool, bool& intoEmptySlot) const {
    intoEmptySlot = false;
    if (target == this || IsComplete()) return false;
    const ItemRelic* relic = DynamicCast<ItemRelic>(target);
    return relic && TestCompatibility(relic);
}

bool ItemRelic::TestCompatibility(const ItemRelic* other) const {
    return other->GetObjectName() == GetObjectName() && !other->IsComplete();
}

}  // namespace GAME
