#pragma once

#include <string>
#include <vector>

#include "engine/events/EventManager.h"

namespace GAME {

class Inventory;
class Item;
enum class Character_Gender : int;
struct GameEvent_ItemAdd;

using InventoryEventHandler = EventHandler<Inventory, GameEvent_ItemAdd>;  // the library itself makes none

// The ids of the items that a character carries, in order of arrival. Their positions in the bags are kept elsewhere.
// The destructor destroys the remaining items.
class Inventory {
public:
    Inventory() = default;
    Inventory(const Inventory&) = delete;
    Inventory& operator=(const Inventory&) = delete;
    virtual ~Inventory();

    void SetOwner(unsigned ownerId) { m_ownerId = ownerId; }
    void SetGender(Character_Gender gender) { m_gender = gender; }

    void AddItemToInventory(unsigned itemId, bool quiet);  // quiet: its script isn't run
    void RemoveItemFromInventory(unsigned itemId);
    unsigned PopInventoryItem();  // removes the first item, without notifications; 0 if empty
    void DestroyAllObjects();
    void OnItemAdd(const GameEvent_ItemAdd&) {}

    const std::vector<unsigned>& GetInventoryItems() const { return m_items; }
    bool IsItemInInventory(unsigned itemId) const;
    // The searches by record skip items that are destroyed or pending removal.
    bool IsItemInInventory(const std::string& record) const;
    bool HasItemInInventory(const std::string& record, const std::vector<std::string>& prefixes,
                            const std::vector<std::string>& suffixes, bool onlyComplete) const;
    int GetItemCount(const std::string& record, const std::vector<std::string>& prefixes,
                     const std::vector<std::string>& suffixes, std::vector<unsigned>& foundIds, bool onlyComplete,
                     bool ignoreAffixes) const;                             // stack sizes added up
    void GetCompatible(unsigned itemId, std::vector<unsigned>& out) const;  // appends what can be combined with an item
    unsigned CalculateAllocatedMemory() const { return static_cast<unsigned>(m_items.capacity() * sizeof(unsigned)); }

private:
    void NoteGift(unsigned itemId) const;

    std::vector<unsigned> m_items;
    unsigned m_ownerId = 0;
    Character_Gender m_gender{};
};

Item* FindItemOfRecord(unsigned itemId, const std::string& record);  // null: the id names no live item of that record

// The items of that record, in the order in which quests and crafting take them: those with affixes, a relic or an
// augment come last.
std::vector<unsigned> FindItemsToTake(std::vector<unsigned> itemIds, const std::string& record);

// Whether an item is of that record and, unless they are ignored, has one of the named affixes, or none where none are
// named.
bool IsItemOfMake(const Item&, const std::string& record, const std::vector<std::string>& prefixes,
                  const std::vector<std::string>& suffixes, bool onlyComplete, bool ignoreAffixes);

// The stack size of a live item of that make, whose id is then appended; 0 for any other.
int CountItemOfMake(unsigned itemId, const std::string& record, const std::vector<std::string>& prefixes,
                    const std::vector<std::string>& suffixes, std::vector<unsigned>& foundIds, bool onlyComplete,
                    bool ignoreAffixes);

}  // namespace GAME
