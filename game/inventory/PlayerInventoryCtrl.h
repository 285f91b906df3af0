#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "game/inventory/HotSlotTypes.h"
#include "game/inventory/InventorySack.h"
#include "game/items/Bonus.h"
#include "game/items/ItemReplicaInfo.h"

namespace GAME {

class CheckedReader;
class CheckedWriter;
class ControllerPlayer;
class IOStream;
class OneShot;
class OneShot_Potion;
enum class ItemSource : int;
struct GameTextLine;

// One kind of potion or scroll, by record: what the hot-slot bar shows for it, and the player's items of that kind. The
// entry stays when the last item is gone.
struct PotionMapEntry {
    int GetTotalCount() const;  // stack sizes added up

    int currentDelay = 0, totalDelay = 0;  // ms until it can be used again; 0: now
    std::string buttonUpBitmap, buttonDownBitmap;
    std::wstring text;
    Bonus bonus;
    SLOT_TYPE slotType = SLOT_TYPE::Unknown;
    std::vector<unsigned> itemIds;
    bool sharedCooldown = true;  // shares its cooldown with the others of its type that have this flag
};

// The player's bags: the position of each carried item, and an index of the potions. Owned by the player's controller.
// Adding or removing an item here doesn't change the player's Inventory, except that loading a save fills both.
//
// A save of the bags holds everything that the player owns and doesn't wear, wherever it is at that moment.
class PlayerInventoryCtrl {
public:
    static constexpr unsigned MaxSacks = 6;
    static const std::string emptyString;  // the bitmap name for a potion that the player never had

    PlayerInventoryCtrl();
    PlayerInventoryCtrl(const PlayerInventoryCtrl&) = delete;
    PlayerInventoryCtrl& operator=(const PlayerInventoryCtrl&) = delete;
    virtual ~PlayerInventoryCtrl() = default;

    void SetParent(const Player*);
    void SetController(ControllerPlayer* controller) { m_controller = controller; }
    void Update(int elapsedMs);

    // --- Bags. An index of -1 is the one that the interface shows. ---------------------------------------------------
    bool AddSack();  // false: the maximum is reached
    unsigned GetNumberOfSacks() const { return static_cast<unsigned>(m_sacks.size()); }
    InventorySack* GetSack(int index) { return &At(index); }
    const std::map<unsigned, Rect>& GetInventoryInSack(int index) const { return At(index).GetInventory(); }
    void SetFocusSackNumber(unsigned);     // the bag that the interface shows
    void SetSelectedSackNumber(unsigned);  // where new items go when the first bag is full
    unsigned GetFocusSackNumber() const { return m_focusSack; }
    unsigned GetSelectedSackNumber() const { return m_selectedSack; }
    bool IsItemAddedWhileNotTheCurrentlySelectedInventoryTab(int index) const;
    void SetItemAddedWhileNotTheCurrentlySelectedInventoryTab(bool added, int index);

    // --- Adding and removing items -----------------------------------------------------------------------------------
    // An id is in at most one bag: adding it to another removes it from the old one. On false the item is still the
    // caller's. Without a position, the item is used at once, stacked, or put at the first free position; `anySack`
    // allows bags other than the first.
    bool AddItem(unsigned itemId, bool anySack);
    bool AddItem(const Vec2& position, unsigned itemId, int index, bool silent);
    bool AddItemToSack(unsigned itemId, int index, bool playSound);
    bool RemoveItem(unsigned itemId, bool wholeStack);  // false: part of the stack remains, or it wasn't here
    // For a carried item that AddItem has refused. The next update tries again, and drops it if there is still no room.
    void KeepForNow(unsigned itemId) { m_homelessItems[itemId] = true; }
    void Drop(unsigned itemId);  // an item that is in no bag; while it can't be dropped, it is kept as above
    // The same for an item that the player owned before: it waits until there is room, and is never dropped.
    void KeepUntilThereIsRoom(unsigned itemId) { m_homelessItems[itemId] = false; }
    void KeepAllUntilThereIsRoom();  // also those that were given to KeepForNow
    // Set by the cursor's handler. What is on the cursor stays there when it is given to the player again, as by an
    // enchanter who has worked on it.
    void SetItemOnCursor(unsigned itemId) { m_itemOnCursor = itemId; }  // 0: none
    bool IsOnCursor(unsigned itemId) const { return itemId != 0 && itemId == m_itemOnCursor; }
    bool IsSpaceAvailable(const Item*) const;
    bool IsSpaceAvailable(const Item* first, const Item* second) const;  // for both together
    void WarnOfMissingRoom() const;                                      // the player complains

    // Each repeated call gives a different order.
    void SortPrimarySack(unsigned mode);
    void SortSecondarySack(unsigned mode);  // the selected bag
    void CompleteSackRelics();

    // --- Queries -----------------------------------------------------------------------------------------------------
    unsigned GetItemUnderPoint(const Vec2& point, int index) const { return At(index).GetItemUnderPoint(point); }
    Rect GetRectUnderPoint(const Vec2& point, int index) const { return At(index).GetRectUnderPoint(point); }
    void AlignRect(Rect& rect, int index) const { At(index).AlignRect(rect); }
    bool GetConflicts(const Vec2& point, unsigned itemId, std::vector<Rect>& conflicts, Rect& placement,
                      int index) const;
    Vec2 GetItemLocation(unsigned itemId) const;
    bool ContainsItem(unsigned itemId) const { return FindSackWith(itemId) != nullptr; }
    bool IsItemInAnySack(unsigned itemId) const;  // doesn't look in the first bag

    // --- Highlighting of the items that are compatible with the one on the cursor ------------------------------------
    bool AddItemCompatibleWithRelics(unsigned id) { return Mark(m_itemsForRelics, id); }
    bool IsItemCompatibleWithRelic(unsigned id) const { return IsMarked(m_itemsForRelics, id); }
    void ClearItemsCompatibleWithRelics() { m_itemsForRelics.clear(); }
    bool AddItemCompatibleWithEnchants(unsigned id) { return Mark(m_itemsForEnchants, id); }
    bool IsItemCompatibleWithEnchants(unsigned id) const { return IsMarked(m_itemsForEnchants, id); }
    void ClearItemsCompatibleWithEnchants() { m_itemsForEnchants.clear(); }
    bool AddRelicCompatibleWithItems(unsigned id) { return Mark(m_relicsForItems, id); }
    bool IsRelicCompatibleWithItem(unsigned id) const { return IsMarked(m_relicsForItems, id); }
    void ClearRelicsCompatibleWithItems() { m_relicsForItems.clear(); }

    // --- Using items; the potions of the hot-slot bar, by record name ------------------------------------------------
    void UseItem(unsigned itemId, ItemSource);  // the last unit leaves its bag once the controller accepts the use
    void ReturnUnusedItem(unsigned itemId);     // for a use that was no longer possible when its command ran
    // The server shares out the gold of a pile that has been used. Until it answers, saves still hold the pile.
    void AwaitGold(const ItemReplicaInfo& pile) { m_awaitedGold.push_back(pile); }
    bool TakeAwaitedGold();  // call when gold arrives; false: none was awaited
    bool UsePotionOfType(const std::string& name);
    // Uses the potion that best fits the missing life or mana. Afterwards the player should have between `minFraction`
    // and `maxFraction` of the maximum.
    bool UsePotionOfType(SLOT_TYPE, float minFraction, float maxFraction);
    void WarnOfMissingPotion(SLOT_TYPE) const;           // the player complains, if life or mana is missing
    int GetTotalPotions(const std::string& name) const;  // stack sizes added up
    int GetTotalPotions(SLOT_TYPE) const;
    bool UsesSharedCooldown(const std::string& name) const;
    int GetTotalCooldown(const std::string& name) const;  // ms
    int GetTotalCooldown(SLOT_TYPE) const;
    int GetCurrentCooldown(const std::string& name) const;
    int GetCurrentCooldown(SLOT_TYPE) const;
    SLOT_TYPE GetPotionType(const std::string& name) const;
    std::wstring GetPotionText(const std::string& name) const;
    bool GetPotionTextOfType(const std::string& name, std::vector<GameTextLine>&) const;  // false: there is none left
    const std::string& GetButtonUpBitmapName(const std::string& name) const;
    const std::string& GetButtonDownBitmapName(const std::string& name) const;
    float GetTotalBonus(const std::string& name) const;  // the sum of its bonuses, for comparing potions
    void GetUniquePotionsOfType(SLOT_TYPE, std::vector<std::string>& names) const;  // appends
    bool IsOneShotReady(const std::string& name) const;  // true if the player meets its requirements

    // --- Saves -------------------------------------------------------------------------------------------------------
    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);
    void StreamProperties(IOStream*);

protected:
    void RestoreNumberOfSacks(unsigned number);
    bool OneShotFilter(OneShot&, unsigned sackIndex);  // true: the item is of a kind used on pickup, and was used up

    // The potion map. It doesn't record which bag a potion is in.
    bool AddToOneShotMap(const std::string& name, OneShot_Potion*, unsigned sackIndex);  // true: the entry is new
    void CreatePotionMap(const std::string& name, OneShot_Potion*, unsigned sackIndex, bool withoutId);
    bool RemoveItemFromPotionMap(const std::string& name, OneShot_Potion*);  // false: it wasn't in the map
    static OneShot_Potion* PickOneShot(const std::vector<unsigned>& ids, bool& usedUp);

private:
    class Restoration;
    struct BagRecord;

    InventorySack& At(int index) const;
    Player* GetParent() const;  // null when it is gone
    InventorySack* FindSackWith(unsigned itemId) const;
    bool MergeIntoStacks(InventorySack&, Item&);
    bool PlaceIn(InventorySack&, Item&);
    void NotePlaced(const InventorySack&, Item&);
    std::vector<BagRecord> GetRecords(const InventorySack&) const;
    std::vector<unsigned> GetItemsInNoBag() const;
    void PlaceHomeless(unsigned itemId, bool mayBeDropped);  // in a bag or on the ground, or it waits on
    static std::vector<BagRecord> SplitIntoUnits(const std::vector<BagRecord>& stacks);
    void StreamSack(IOStream*, InventorySack&, Restoration&, bool positionsAreCells);

    static bool Mark(std::vector<unsigned>& ids, unsigned id);
    static bool IsMarked(const std::vector<unsigned>& ids, unsigned id);

    // The potions
    const PotionMapEntry* FindPotion(const std::string& name) const;  // null: the player never had one
    bool IsCoolingDown(const PotionMapEntry&) const;
    bool IsNeeded(SLOT_TYPE) const;  // life or mana is missing

    unsigned m_playerId = 0;
    ControllerPlayer* m_controller = nullptr;
    unsigned m_focusSack = 0, m_selectedSack = 0;
    std::vector<std::unique_ptr<InventorySack>> m_sacks;  // never empty
    std::vector<unsigned> m_itemsForRelics, m_itemsForEnchants, m_relicsForItems;
    std::map<std::string, PotionMapEntry> m_oneShots;

    unsigned m_itemOnCursor = 0;
    std::map<unsigned, bool> m_homelessItems;    // items without room, and whether each may be dropped
    std::vector<unsigned> m_itemsInUse;          // out of their bag until the command that uses them has run
    std::vector<ItemReplicaInfo> m_awaitedGold;  // the oldest first
};

}  // namespace GAME
