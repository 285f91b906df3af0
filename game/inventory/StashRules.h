#pragma once

#include <string>
#include <vector>

namespace GAME {

class InventorySack;
class Item;
struct Vec2;

// Rules shared by the private stash and the transfer stash. A stash holds copies: the caller keeps the original item
// and must dispose of it.

bool PutIntoStash(InventorySack&, const Vec2& position, const Item&, bool silent);
// Fills stacks of the same record first, then takes the first free position. False: no room; the item's stack size is
// then what didn't fit.
bool PutIntoStash(InventorySack&, Item&, bool silent);

// How quests and crafting take from an item, wherever it is. They count the units of a stack, or relic pieces when
// taking by relic level alone; the last relic of a stack is rounded up. A negative count takes all.
struct TakenUnits {
    int count = 0;
    bool isWholeItem = false;  // the item is unchanged, and the caller must remove it
};
TakenUnits TakeUnits(Item&, int count, bool byStack, bool byRelicLevel);

// Returns how many were taken; a count of -1 takes all. Emptied items leave the stash, and are destroyed if
// `destroyTaken` is set.
int TakeFromStash(InventorySack&, Item&, int count, bool byStack, bool byRelicLevel, bool destroyTaken);
int TakeFromStash(InventorySack&, const std::string& record, int count, bool byStack, bool byRelicLevel,
                  bool destroyTaken);

// Appends the ids of the items that can be combined with a relic, an enchantment or a piece of equipment.
void FindCompatibleInStash(const InventorySack&, Item&, std::vector<unsigned>& out);
void FindCompatible(const std::vector<unsigned>& candidates, Item&, std::vector<unsigned>& out);

}  // namespace GAME
