#pragma once

#include <string>
#include <vector>

namespace GAME {

class LootLoader;
struct ItemReplicaInfo;

// Rolls the items that a creature of that record carries besides its equipment: up to three, each with its own chance.
// The loader supplies the level and the weights.
void RollMiscItems(const std::string& record, const LootLoader&, std::vector<ItemReplicaInfo>& out);

}  // namespace GAME
