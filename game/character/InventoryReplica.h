#pragma once

#include "game/items/ItemReplicaInfo.h"

namespace GAME {

// One item that a character carries, as it is sent to other machines.
struct InventoryReplica {
    ItemReplicaInfo item;
    int location = -1;  // where it is worn; -1: in the bags
};

}  // namespace GAME
