#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace GAME {

class InventorySack;
class Item;
struct ItemReplicaInfo;
struct Vec2;

// Puts the stash entries of one character save into the stash. A save is untrusted, so the total work for all entries
// is bounded. Made by `PlayerSave` for one load.
class StashFiller {
public:
    static constexpr uint32_t kMostCells = 256;  // in each direction
    static constexpr uint32_t kMostEntries = 4096;

    // Items for which no place is found go to the list, whose owner drops or destroys them.
    StashFiller(InventorySack& stash, std::vector<unsigned>& unplacedItems)
        : m_stash(stash), m_unplacedItems(unplacedItems) {}

    // The position is in pixels. Old files store the stack count separately from the item; what exceeds one stack is
    // split into further stacks.
    void AddEntry(const ItemReplicaInfo&, const Vec2& position, uint32_t addedToStack);
    void Finish();  // places the further stacks last, so that they take no entry's cells

private:
    static constexpr size_t kMostFurtherStacks = 256;
    // A search for a free place costs about the square of the number of items in the stash.
    static constexpr size_t kSearchBudget = 6'000'000;

    bool IsPlaceUsable(const Vec2& position, const Item&) const;
    void Split(const ItemReplicaInfo&, unsigned rest);
    void PlaceAnywhere(Item&);

    InventorySack& m_stash;
    std::vector<unsigned>& m_unplacedItems;
    std::vector<unsigned> m_furtherStacks;
    uint64_t m_numLeftOut = 0;  // units for which no further stack was made
    size_t m_searchBudget = kSearchBudget;
};

}  // namespace GAME
