#pragma once

#include <string>
#include <vector>

namespace GAME {

class LootLoader;
struct ItemReplicaInfo;

// Appends what a creature of that record carries besides the things that it wears: up to three items, each by its
// chance. The loader knows the level and the weights.
void RollMiscItems(const std::string& record, const LootLoader&, std::vector<ItemReplicaInfo>& out);

}  // namespace GAME
