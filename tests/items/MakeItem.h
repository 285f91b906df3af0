#pragma once

#include "game/items/ItemReplicaInfo.h"
#include "tests/TestWorld.h"

namespace GAME {

// An item with the affixes, seed and stack size of `info`, ready for use. It lies nowhere.
template <class T>
T& MakeItem(TestWorld& world, const ItemReplicaInfo& info) {
    T& item = world.Make<T>(info.baseName);
    item.SetItemReplicaInfo(info);
    item.InitializeItem();
    return item;
}

}  // namespace GAME
