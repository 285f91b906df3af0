/*
 * Moves items into and out of a stash and finds items that can be combined. Putting in works on a
 * copy that is destroyed if it finds no room. Taking goes through TakeUnits, which shrinks the
 * item or reports that all of it is used up; TakeFromStash then removes it from the sack. The
 * search asks the relic or enchantment of each pair whether it can be used on the other item.
 */
#include "game/inventory/StashRules.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <utility>

#include "engine/objects/ObjectManager.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/InventorySack.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/equipment/ItemEquipment.h"

namespace GAME {

namespace {

// A copy without a place belongs to nobody, so it must be destroyed here.
bool KeepIfPlaced(Item* copy, bool isPlaced) {
    if (!isPlaced) ObjectManager::DestroyObject(copy);
    return isPlaced;
}

// The pair is tested in whichever direction applies: a relic or enchantment is tried on the
// candidate, while for equipment the candidate must be the relic.
bool CanBeCombined(Item& item, Item& candidate) {
    bool unused = false;
    if (const auto* relic = DynamicCast<ItemRelic>(&item))
        return relic->CanRelicBeUsedOn(&candidate, /*allowEquipment=*/true, /*ignored=*/false, unused);
    if (const auto* enchantment = DynamicCast<ItemEnchantment>(&item))
        return enchantment->CanBeUsedOn(&candidate, false, unused);
    const auto* relic = DynamicCast<ItemRelic>(&candidate);
    return relic && DynamicCast<ItemEquipment>(&item) &&
           relic->CanRelicBeUsedOn(&item, /*allowEquipment=*/true, /*ignored=*/false, unused);
}

}  // namespace

// Neither joins a stack nor changes the original. An item that is about to be removed isn't
// copied, so it can't end up in both places.
bool PutIntoStash(InventorySack& stash, const Vec2& position, const Item& item, bool silent) {
    Item* copy = item.IsRemovalPending() ? nullptr : item.CreateCopy();
    return copy && KeepIfPlaced(copy, stash.AddItem(position, copy, silent));
}

bool PutIntoStash(InventorySack& stash, Item& item, bool silent) {
    if (item.IsRemovalPending()) return false;
    if (stash.StackItem(item)) return true;
    // Copied only after StackItem, so that the copy has just the units that the existing stacks
    // didn't take.
    Item* copy = item.CreateCopy();
    return copy && KeepIfPlaced(copy, stash.AddItem(copy, true, silent));
}

TakenUnits TakeUnits(Item& item, int count, bool byStack, bool byRelicLevel) {
    auto* relic = DynamicCast<ItemRelic>(&item);
    // An incomplete relic isn't a whole unit, so nothing is taken from it by stack.
    if (item.IsRemovalPending() || (relic && byStack && !byRelicLevel && !relic->IsComplete())) return {};
    const bool countsPieces = relic && byRelicLevel && !byStack;
    // A negative count becomes the largest number, which the minimum further down cuts to what is
    // there.
    const unsigned wanted = count < 0 ? std::numeric_limits<unsigned>::max() : static_cast<unsigned>(count);
    const auto toInt = [](uint64_t number) {
        return static_cast<int>(std::min<uint64_t>(number, std::numeric_limits<int>::max()));
    };

    // A single relic can be split into pieces: taking 2 from level 3 leaves level 1 and returns 2.
    // Taking 3 or more uses it up, and its level then stays as it was.
    if (countsPieces && item.GetStackSize() < 2) {
        const unsigned pieces = relic->GetRelicLevel();
        if (wanted >= pieces) return {.count = toInt(pieces), .isWholeItem = true};
        relic->SetRelicLevel(pieces - wanted);
        return {.count = count};
    }

    // The relics of a stack share one level, so only whole relics are taken.
    const uint64_t worth = countsPieces ? std::max(relic->GetRelicLevel(), 1u) : 1;
    // Rounds up to whole relics. For 4 pieces from a stack of 4 relics of level 3, (4 + 2) / 3
    // gives 2 relics, so 6 pieces are returned, more than asked for. The sum is formed in 64 bits
    // and can't overflow.
    const uint64_t units = std::min<uint64_t>((wanted + worth - 1) / worth, item.GetStackSize());
    const auto left = static_cast<unsigned>(item.GetStackSize() - units);
    if (left > 0 && (!relic || byStack || byRelicLevel)) item.SetStackSize(left);
    return {.count = toInt(units * worth), .isWholeItem = left == 0};
}

int TakeFromStash(InventorySack& stash, Item& item, int count, bool byStack, bool byRelicLevel, bool destroyTaken) {
    if (count < -1) return 0;
    const TakenUnits taken = TakeUnits(item, count, byStack, byRelicLevel);
    if (taken.isWholeItem) {
        // Leaves the sack before it is destroyed, so that the sack never lists an item that is
        // gone.
        stash.RemoveItem(item.GetObjectId());
        if (destroyTaken) ObjectManager::DestroyObject(&item);
    }
    return taken.count;
}

int TakeFromStash(InventorySack& stash, const std::string& record, int count, bool byStack, bool byRelicLevel,
                  bool destroyTaken) {
    std::vector<unsigned> itemIds;
    // The ids are copied first, because taking items removes entries from the map that this loop
    // walks.
    for (const auto& [itemId, rect] : stash.GetInventory()) itemIds.push_back(itemId);
    int taken = 0;
    for (const unsigned itemId : FindItemsToTake(std::move(itemIds), record)) {
        if (taken >= count) break;
        if (Item* item = ObjectManager::GetObject<Item>(itemId))
            taken += TakeFromStash(stash, *item, count - taken, byStack, byRelicLevel, destroyTaken);
    }
    return taken;
}

void FindCompatibleInStash(const InventorySack& stash, Item& item, std::vector<unsigned>& out) {
    std::vector<unsigned> candidates;
    for (const auto& [itemId, rect] : stash.GetInventory()) candidates.push_back(itemId);
    FindCompatible(candidates, item, out);
}

// Adds to `out` without clearing it. `out` must not be the same vector as `candidates`, since
// growing it would invalidate the loop.
void FindCompatible(const std::vector<unsigned>& candidates, Item& item, std::vector<unsigned>& out) {
    for (const unsigned itemId : candidates) {
        Item* candidate = GetLiveItem(itemId);
        if (candidate && CanBeCombined(item, *candidate)) out.push_back(itemId);
    }
}

}  // namespace GAME
