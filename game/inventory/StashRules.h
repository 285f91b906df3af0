#pragma once

#include <string>
#include <vector>

namespace GAME {

class InventorySack;
class Item;
struct Vec2;

// Rules that the player's own stash and the shared one have in common. A stash holds copies: whoever puts an item in
// keeps his own and gets rid of it himself.

bool PutIntoStash(InventorySack&, const Vec2& position, const Item&, bool silent);
// Onto stacks of the same record first, then to the first free place. False: no room. Then the item's own stack is what
// didn't fit.
bool PutIntoStash(InventorySack&, Item&, bool silent);

// The rule by which quests and crafting take from an item, wherever it lies. They count the units of a stack, or the
// pieces of relics when they take by relic level alone; the last relic of a stack is rounded up. A negative count takes
// all.
struct TakenUnits {
    int count = 0;
    bool isWholeItem = false;  // then the item is unchanged, and the caller takes it out of its place
};
TakenUnits TakeUnits(Item&, int count, bool byStack, bool byRelicLevel);

// How many were taken; a count of -1 takes all. What is used up leaves the stash, and is destroyed on demand.
int TakeFromStash(InventorySack&, Item&, int count, bool byStack, bool byRelicLevel, bool destroyTaken);
int TakeFromStash(InventorySack&, const std::string& record, int count, bool byStack, bool byRelicLevel,
                  bool destroyTaken);

// What can be combined with a relic, an enchantment or a piece of equipment. The ids are appended.
void FindCompatibleInStash(const InventorySack&, Item&, std::vector<unsigned>& out);
void FindCompatible(const std::vector<unsigned>& candidates, Item&, std::vector<unsigned>& out);

}  // namespace GAME
