/*
 * Keeps the list of item ids that a character carries, tells event listeners and item scripts
 * about changes, and searches the list by record and affixes. Only ids are stored, so items are
 * looked up when needed and may turn out to be gone. The member searches pass each id to the free
 * functions at the end, which don't depend on an inventory and work on ids from elsewhere too.
 */
#include "game/inventory/Inventory.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/Text.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameEvents.h"
#include "game/inventory/StashRules.h"
#include "game/items/Item.h"

namespace GAME {

namespace {

// The tutorial page that the main player's first item of a class unlocks.
struct GiftLesson {
    const char* className;
    unsigned page;
    bool isPotion = false;
};
// The order matters: NoteGift stops at the first entry that the item matches.
constexpr GiftLesson kGiftLessons[] = {
    {"OneShot_PotionHealth", 13, true}, {"OneShot_PotionMana", 13, true}, {"ItemRelic", 18},
    {"ItemArtifactFormula", 42},        {"ItemEnchantment", 49},
};

}  // namespace

Inventory::~Inventory() { DestroyAllObjects(); }

// Before there is a main player, every item counts as the main player's, because its save is being read. A dedicated
// server never has a main player.
void Inventory::NoteGift(unsigned itemId) const {
    const unsigned playerId = gGameEngine ? gGameEngine->GetPlayerId() : 0;
    if (!gGameEngine || gEngine->IsDedicatedServer() || (playerId != 0 && playerId != m_ownerId)) return;
    TutorialProgress& progress = gGameEngine->GetTutorialProgress();
    // Counts calls, not new items: AddItemToInventory gets here before it rejects id 0 or an item
    // that is already listed.
    ++progress.itemsGiven;
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    if (!item) return;
    for (const GiftLesson& lesson : kGiftLessons) {
        if (!item->GetRTTIClassInfo()->IsA(RTTI_ClassInfo::Find(lesson.className))) continue;
        if (lesson.isPotion) progress.potionPickedUp = true;
        gGameEngine->UnlockTutorialPage(lesson.page, true);
        return;
    }
}

void Inventory::AddItemToInventory(unsigned itemId, bool quiet) {
    NoteGift(itemId);
    Item* item = ObjectManager::GetObject<Item>(itemId);
    if (item) {
        // Done before the check for duplicates, so adding a listed item again still updates its
        // gender and last carrier.
        item->SetGender(m_gender);
        item->SetLastCarrierId(m_ownerId);
    }
    // Keeps each id in the list only once.
    if (itemId == 0 || IsItemInInventory(itemId)) return;

    GameEvent_ItemAdd event;
    event.ownerId = m_ownerId;
    event.itemId = itemId;
    // Listeners are told before the id is in the list, so a search of this inventory from a
    // listener doesn't find the item yet. Quiet additions send the event too.
    EventManager::Send(event);
    m_items.push_back(itemId);
    Item::NoteChange();
    if (quiet) return;
    item = ObjectManager::GetObject<Item>(itemId);  // a listener may have destroyed it
    if (item) item->GetItemHooks().ExecuteTwoObjectHook(ItemHookPack::kOnPickUp, m_ownerId, itemId);
}

// The reverse of adding: the id leaves the list first, so listeners find the item gone. An id that
// isn't listed triggers nothing. The item itself isn't destroyed here, and the destructor no
// longer takes care of it.
void Inventory::RemoveItemFromInventory(unsigned itemId) {
    if (std::erase(m_items, itemId) == 0) return;
    GameEvent_ItemRemove event;
    event.ownerId = m_ownerId;
    event.itemId = itemId;
    EventManager::Send(event);
    Item* item = ObjectManager::GetObject<Item>(itemId);
    if (item) item->GetItemHooks().ExecuteTwoObjectHook(ItemHookPack::kOnDrop, m_ownerId, itemId);
}

// The item lives on, but this inventory will no longer destroy it, so that falls to the caller.
// The others keep their order.
unsigned Inventory::PopInventoryItem() {
    if (m_items.empty()) return 0;
    const unsigned first = m_items.front();
    m_items.erase(m_items.begin());
    return first;
}

void Inventory::DestroyAllObjects() {
    // The list is emptied before the first item is destroyed, so code that runs during the
    // destruction sees an empty inventory and can't change the list being walked.
    for (const unsigned itemId : std::exchange(m_items, {})) ObjectManager::DestroyObject(itemId);
}

bool Inventory::IsItemInInventory(unsigned itemId) const { return std::ranges::count(m_items, itemId) != 0; }

bool Inventory::IsItemInInventory(const std::string& record) const {
    return std::ranges::any_of(m_items, [&](unsigned itemId) { return FindItemOfRecord(itemId, record) != nullptr; });
}

bool Inventory::HasItemInInventory(const std::string& record, const std::vector<std::string>& prefixes,
                                   const std::vector<std::string>& suffixes, bool onlyComplete) const {
    std::vector<unsigned> foundIds;
    GetItemCount(record, prefixes, suffixes, foundIds, onlyComplete, /*ignoreAffixes=*/false);
    // Tests the ids and not the count, so a matching item would be found even with a stack size of
    // 0.
    return !foundIds.empty();
}

// Ids are appended to foundIds without clearing it. Two matching stacks of 5 and 3 give a count of
// 8 and two more ids.
int Inventory::GetItemCount(const std::string& record, const std::vector<std::string>& prefixes,
                            const std::vector<std::string>& suffixes, std::vector<unsigned>& foundIds,
                            bool onlyComplete, bool ignoreAffixes) const {
    int count = 0;
    for (const unsigned itemId : m_items)
        count += CountItemOfMake(itemId, record, prefixes, suffixes, foundIds, onlyComplete, ignoreAffixes);
    return count;
}

void Inventory::GetCompatible(unsigned itemId, std::vector<unsigned>& out) const {
    if (Item* item = ObjectManager::GetObject<Item>(itemId)) FindCompatible(m_items, *item, out);
}

Item* FindItemOfRecord(unsigned itemId, const std::string& record) {
    Item* item = GetLiveItem(itemId);
    return item && PathStringEqualsNoCase(item->GetObjectName(), record) ? item : nullptr;
}

// Works on its own copy of the ids. With 7 carrying a prefix and 8 and 9 plain, the list 7, 8, 9
// becomes 8, 9, 7; the stable partition keeps the order within both groups.
std::vector<unsigned> FindItemsToTake(std::vector<unsigned> itemIds, const std::string& record) {
    std::erase_if(itemIds, [&](unsigned id) { return !FindItemOfRecord(id, record); });
    std::ranges::stable_partition(itemIds, [](unsigned id) {
        ItemReplicaInfo info;
        // Needs no null check, because the step above has removed the ids without a live item.
        ObjectManager::GetObject<Item>(id)->GetItemReplicaInfo(info);
        return info.prefixName.empty() && info.suffixName.empty() && info.relicName.empty() &&
               info.enchantmentName.empty();
    });
    return itemIds;
}

bool IsItemOfMake(const Item& item, const std::string& record, const std::vector<std::string>& prefixes,
                  const std::vector<std::string>& suffixes, bool onlyComplete, bool ignoreAffixes) {
    const auto matches = [](const std::string& affix, const std::vector<std::string>& wanted) {
        // An empty list asks for an item without that affix, not for one with whatever affix. A
        // plain item therefore fails as soon as a prefix is named.
        return affix.empty() ? wanted.empty() : PathInList(affix, wanted);
    };
    if (onlyComplete && !item.IsComplete()) return false;
    ItemReplicaInfo info;
    item.GetItemReplicaInfo(info);
    if (!PathStringEqualsNoCase(info.baseName, record)) return false;
    // Prefix and suffix are checked separately and must both match.
    return ignoreAffixes || (matches(info.prefixName, prefixes) && matches(info.suffixName, suffixes));
}

// When it returns 0 for an item that doesn't match, foundIds is left as it was.
int CountItemOfMake(unsigned itemId, const std::string& record, const std::vector<std::string>& prefixes,
                    const std::vector<std::string>& suffixes, std::vector<unsigned>& foundIds, bool onlyComplete,
                    bool ignoreAffixes) {
    const Item* item = GetLiveItem(itemId);
    if (!item || !IsItemOfMake(*item, record, prefixes, suffixes, onlyComplete, ignoreAffixes)) return 0;
    foundIds.push_back(itemId);
    return static_cast<int>(item->GetStackSize());
}

}  // namespace GAME
