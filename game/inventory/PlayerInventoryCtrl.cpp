/*
 * Manages the player's bags: it places items, merges stacks, uses up items that no bag keeps, and
 * looks after items that found no room. Adding goes through the stacks first and then through free
 * places, and NotePlaced afterwards brings the other bags, the potion map and the waiting lists
 * into line. Update has to run regularly, because it counts down the potion delays and tries the
 * waiting items again. Bag 0 is the main bag, and a selected bag of 0 means that no additional one
 * is selected.
 */
#include "game/inventory/PlayerInventoryCtrl.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/CountLimits.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/consumables/OneShot.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

PlayerInventoryCtrl::PlayerInventoryCtrl() { AddSack(); }

// The player is kept by id and looked up on each use, so GetParent can return null and callers
// check for it.
void PlayerInventoryCtrl::SetParent(const Player* player) { m_playerId = player ? player->GetObjectId() : 0; }
Player* PlayerInventoryCtrl::GetParent() const { return ObjectManager::GetObject<Player>(m_playerId); }

void PlayerInventoryCtrl::Update(int elapsedMs) {
    for (auto& [name, potion] : m_oneShots) {
        if (potion.currentDelay > 0) potion.currentDelay -= elapsedMs;
        // Both delays are cleared together once the time is up: 30 left and 50 elapsed give -20,
        // which becomes 0 for both.
        if (potion.currentDelay <= 0) potion.currentDelay = potion.totalDelay = 0;
    }
    // The list is detached because placing an item erases from it, and an item that fits nowhere
    // has to be kept again for a later update.
    for (const auto& [itemId, mayBeDropped] : std::exchange(m_homelessItems, {})) PlaceHomeless(itemId, mayBeDropped);
    // Items whose use has ended in their destruction are forgotten here.
    std::erase_if(m_itemsInUse, [](unsigned itemId) { return !GetLiveItem(itemId); });
}

void PlayerInventoryCtrl::PlaceHomeless(unsigned itemId, bool mayBeDropped) {
    if (AddItem(itemId, /*anySack=*/true)) return;
    Item* item = GetLiveItem(itemId);
    if (!item) return;
    const bool areOthersHere = gEngine->IsNetworkEnabled();
    const bool mustStay = areOthersHere && (item->IsSoulbound() || item->IsUntradeable());
    // Among other players, a soulbound or untradeable item is kept even if it may be dropped,
    // since on the ground it would be within their reach.
    if (!mayBeDropped || mustStay) return KeepUntilThereIsRoom(itemId);
    item->SetVisiblePlayer(areOthersHere ? m_playerId : 0);  // others would take it for their own loot
    Drop(itemId);
    // The drop may have destroyed the object, so the id is checked before the pointer is used
    // again. An item that is still here loses the restriction set for the drop.
    if (GetLiveItem(itemId)) item->SetVisiblePlayer(0);
}

void PlayerInventoryCtrl::Drop(unsigned itemId) {
    m_controller->SendDropItemRandom(itemId);
    // An item that still exists after the request is kept, so that it isn't lost track of.
    if (GetLiveItem(itemId)) KeepForNow(itemId);
}

void PlayerInventoryCtrl::KeepAllUntilThereIsRoom() {
    for (auto& [itemId, mayBeDropped] : m_homelessItems) mayBeDropped = false;
}

// --- Bags ------------------------------------------------------------------------------------------------------------

bool PlayerInventoryCtrl::AddSack() {
    if (m_sacks.size() >= MaxSacks) return false;
    const bool isFirst = m_sacks.empty();
    InventorySack& sack = *m_sacks.emplace_back(std::make_unique<InventorySack>());
    // Without a game engine the bag keeps a grid of 0 by 0, in which nothing finds a place until
    // its dimensions are set.
    if (gGameEngine) {
        const GameConstants& constants = gGameEngine->GetConstants();
        sack.SetDims(isFirst ? constants.inventorySack0DimsX : constants.inventorySack1DimsX,
                     isFirst ? constants.inventorySack0DimsY : constants.inventorySack1DimsY, /*searchVertical=*/true);
    }
    // The first additional bag becomes the selected one, which lets AddItem and SortSecondarySack
    // use it.
    if (m_sacks.size() == 2) m_selectedSack = 1;
    return true;
}

void PlayerInventoryCtrl::RestoreNumberOfSacks(unsigned number) {
    while (GetNumberOfSacks() < std::min(number, MaxSacks)) AddSack();
}

InventorySack& PlayerInventoryCtrl::At(int index) const {
    // A negative index means the bag in focus, and one that is too high means the last bag: 9 with
    // three bags gives 2. The subtraction relies on the bag that the constructor adds, since with
    // none it would wrap around.
    return *m_sacks[std::min(index < 0 ? m_focusSack : static_cast<unsigned>(index), GetNumberOfSacks() - 1)];
}

void PlayerInventoryCtrl::SetFocusSackNumber(unsigned number) {
    m_focusSack = std::min(number, GetNumberOfSacks() - 1);
}
void PlayerInventoryCtrl::SetSelectedSackNumber(unsigned number) {
    m_selectedSack = std::min(number, GetNumberOfSacks() - 1);
}

bool PlayerInventoryCtrl::IsItemAddedWhileNotTheCurrentlySelectedInventoryTab(int index) const {
    return At(index).IsItemAddedWhileNotTheCurrentlySelectedInventoryTab();
}
void PlayerInventoryCtrl::SetItemAddedWhileNotTheCurrentlySelectedInventoryTab(bool added, int index) {
    At(index).SetItemAddedWhileNotTheCurrentlySelectedInventoryTab(added);
}

// --- Adding and removing items ---------------------------------------------------------------------------------------

static OneShot* AsUsedAtOnce(Item* item) { return IsUsedAtOnce(item) ? static_cast<OneShot*>(item) : nullptr; }

// Every unit of a stack is used, since no bag would keep the rest. The controller of a dead player refuses all of them.
bool PlayerInventoryCtrl::OneShotFilter(OneShot& oneShot, unsigned) {
    if (!IsUsedAtOnce(&oneShot)) return false;
    const bool isSack = DynamicCast<OneShot_Sack>(&oneShot) != nullptr;
    // A stack size of 0 still counts as one use.
    unsigned units = BoundCount(std::max(oneShot.GetStackSize(), 1u), kItemLimit, oneShot.GetObjectName());
    // Each unit adds a bag, so no more are used than there are places left: with two places left,
    // a stack of three gives two bags.
    if (isSack) units = std::min(units, MaxSacks - GetNumberOfSacks());
    // Happens when the bags are at their maximum. The item is removed unused and counts as dealt
    // with, so callers don't look for room for it.
    if (units == 0) {
        m_controller->SendRemoveItemFromInventory(oneShot.GetObjectId());
        return true;
    }
    for (unsigned left = units; left > 0; --left) {
        // Only the last use destroys the item, as the earlier ones still need it: three units run
        // with left at 3, 2 and 1. A refusal ends the loop before the item is marked as in use.
        if (!m_controller->UseItem(oneShot.GetObjectId(), ItemSource::Inventory, /*destroy=*/left == 1)) return false;
        if (isSack) AddSack();
    }
    // The mark lets ReturnUnusedItem recognise the item later. Update removes it when the object
    // is gone.
    Mark(m_itemsInUse, oneShot.GetObjectId());
    oneShot.SetStackSize(units);
    return true;
}

// True if other stacks have taken the whole item, which is then destroyed.
bool PlayerInventoryCtrl::MergeIntoStacks(InventorySack& sack, Item& item) {
    // Even on false, part of the item may have moved into stacks here. The item then carries the
    // smaller rest on to the next bag.
    if (!sack.StackItem(item)) return false;
    RemoveItem(item.GetObjectId(), /*wholeStack=*/true);
    m_controller->SendRemoveItemFromInventory(item.GetObjectId());
    return true;
}

bool PlayerInventoryCtrl::PlaceIn(InventorySack& sack, Item& item) {
    if (!sack.AddItem(&item, /*findPosition=*/true, /*silent=*/true)) return false;
    // Runs only after the sack has accepted the item, so a failed attempt leaves its old place and
    // the waiting lists as they were.
    NotePlaced(sack, item);
    return true;
}

// Call once the item is in this sack: removes it from any other.
void PlayerInventoryCtrl::NotePlaced(const InventorySack& sack, Item& item) {
    auto* potion = DynamicCast<OneShot_Potion>(&item);
    for (unsigned i = 0; i < m_sacks.size(); ++i) {
        if (m_sacks[i].get() != &sack) {
            m_sacks[i]->RemoveItem(item.GetObjectId());
        } else if (potion) {
            // The potion is registered together with the number of the bag it now lies in.
            AddToOneShotMap(item.GetObjectName(), potion, i);
        }
    }
    m_homelessItems.erase(item.GetObjectId());
    std::erase(m_itemsInUse, item.GetObjectId());
}

// Places a live item: items used at once go to OneShotFilter, then the stacks of every bag are
// tried, then free room in the main bag. Only with anySack do the selected bag and after it the
// others follow. False leaves the item with the caller, possibly with a smaller stack.
bool PlayerInventoryCtrl::AddItem(unsigned itemId, bool anySack) {
    Item* item = GetLiveItem(itemId);
    if (!item) return false;
    if (OneShot* oneShot = AsUsedAtOnce(item)) return OneShotFilter(*oneShot, 0);
    // An item that is already in a bag stays where it is. This must precede the merging, which
    // could otherwise move it into another stack.
    if (ContainsItem(itemId)) return true;
    for (const auto& sack : m_sacks) {
        if (MergeIntoStacks(*sack, *item)) return true;
    }
    if (PlaceIn(*m_sacks[0], *item)) return true;
    if (!anySack || m_selectedSack == 0) return false;
    if (PlaceIn(*m_sacks[m_selectedSack], *item)) return true;
    // Has to be read before PlaceIn, because NotePlaced enters the potion into this map and it
    // would then look known.
    const bool isKnownPotion = m_oneShots.contains(item->GetObjectName());  // a known potion doesn't mark the bag
    for (const auto& sack : m_sacks) {
        if (sack == m_sacks[m_selectedSack] || !PlaceIn(*sack, *item)) continue;
        if (!isKnownPotion) sack->SetItemAddedWhileNotTheCurrentlySelectedInventoryTab(true);
        return true;
    }
    return false;
}

bool PlayerInventoryCtrl::AddItem(const Vec2& position, unsigned itemId, int index, bool silent) {
    Item* item = GetLiveItem(itemId);
    // The position is taken as given: nothing is merged, and other items may lie under it.
    if (!item || !At(index).AddItem(position, item, silent)) return false;
    NotePlaced(At(index), *item);
    return true;
}

bool PlayerInventoryCtrl::AddItemToSack(unsigned itemId, int index, bool playSound) {
    Item* item = GetLiveItem(itemId);
    // The cast turns a negative index into a huge number, so it is refused here. In At it would
    // mean the bag in focus.
    if (!item || static_cast<unsigned>(index) >= m_sacks.size()) return false;
    InventorySack& sack = At(index);
    if (OneShot* oneShot = AsUsedAtOnce(item)) {
        if (!OneShotFilter(*oneShot, static_cast<unsigned>(index))) return false;
    } else if (sack.ContainsItem(itemId) || MergeIntoStacks(sack, *item)) {
        // Returns before the sound: the item either hasn't moved, or has gone into a stack and has
        // been sent for removal.
        return true;
    } else if (!PlaceIn(sack, *item)) {
        return false;
    }
    if (playSound) item->PlayDropSound();
    return true;
}

bool PlayerInventoryCtrl::RemoveItem(unsigned itemId, bool wholeStack) {
    m_homelessItems.erase(itemId);  // it no longer waits for room
    Item* item = ObjectManager::GetObject<Item>(itemId);
    InventorySack* sack = FindSackWith(itemId);
    if (!item || !sack) return false;
    // Takes one unit off and leaves the item in its bag: 5 becomes 4. The result is false, as it
    // is for an item in no bag, so true means that the item itself has left.
    if (!wholeStack && item->GetStackSize() > 1) {
        item->DecrementStack(1);
        return false;
    }
    sack->RemoveItem(itemId);
    if (auto* potion = DynamicCast<OneShot_Potion>(item)) RemoveItemFromPotionMap(item->GetObjectName(), potion);
    return true;
}

void PlayerInventoryCtrl::ReturnUnusedItem(unsigned itemId) {
    Item* item = GetLiveItem(itemId);
    // Only an item that was marked as in use is taken back, and the mark is erased even if its
    // object no longer exists.
    if (std::erase(m_itemsInUse, itemId) == 0 || !item) return;
    // The additional bag was added when the use began.
    if (DynamicCast<OneShot_Sack>(item)) return m_controller->SendRemoveItemFromInventory(itemId);
    const bool staysOut = IsUsedAtOnce(item);
    // The search places the item as it goes and stops at the first bag that takes it. Items used
    // at once are never put into a bag, so they are kept aside, as are those that fit nowhere.
    if (staysOut || std::ranges::none_of(m_sacks, [&](const auto& sack) { return PlaceIn(*sack, *item); }))
        KeepForNow(itemId);
}

// The server's message doesn't say which pile it pays out, so any gold counts for the oldest one, even a share of what
// another player has found.
bool PlayerInventoryCtrl::TakeAwaitedGold() {
    if (m_awaitedGold.empty()) return false;
    m_awaitedGold.erase(m_awaitedGold.begin());
    return true;
}

static bool HasStackFor(const InventorySack& sack, const Item& item) {
    // An incomplete relic needs a place of its own, because StackItem refuses to merge it.
    return item.IsComplete() && sack.GetNotFullItem(item.GetObjectName()) != 0;
}

bool PlayerInventoryCtrl::IsSpaceAvailable(const Item* item) const {
    // A new bag needs a free place among the bags, not room inside one. This is tested before the
    // general case of items used at once, which take up no room.
    if (DynamicCast<OneShot_Sack>(item)) return GetNumberOfSacks() < MaxSacks;
    if (IsUsedAtOnce(item)) return true;
    return item && std::ranges::any_of(m_sacks, [item](const auto& sack) {
               return HasStackFor(*sack, *item) || sack->IsSpaceForItem(item, false);
           });
}

bool PlayerInventoryCtrl::IsSpaceAvailable(const Item* first, const Item* second) const {
    if (IsUsedAtOnce(first) || IsUsedAtOnce(second)) return IsSpaceAvailable(first) && IsSpaceAvailable(second);
    // Both items have to fit into the same bag. The order matters: the first search reserves the
    // place it finds, and the second, with avoidReserved, treats that as taken, so one free place
    // doesn't count for both.
    return first && second && std::ranges::any_of(m_sacks, [=](const auto& sack) {
               return (HasStackFor(*sack, *first) && HasStackFor(*sack, *second)) ||
                      (sack->IsSpaceForItem(first, false) && sack->IsSpaceForItem(second, true));
           });
}

void PlayerInventoryCtrl::WarnOfMissingRoom() const {
    constexpr unsigned kFullInventoryPage = 33;
    gGameEngine->UnlockTutorialPage(kFullInventoryPage, /*sendEvent=*/true);
    if (Player* player = GetParent()) player->PlayInventoryFullSound();
}

// --- Sorting ---------------------------------------------------------------------------------------------------------

namespace {

// If the sack is already sorted in one mode, the next mode is tried.
void SortAnew(InventorySack& sack, unsigned mode) {
    constexpr unsigned kTries = 5;
    // Sort looks only at the two lowest bits, so counting on goes through all four orders: after
    // mode 3 come 4, 5 and 6, which act as 0, 1 and 2. The loop ends with the first one that moves
    // something.
    for (unsigned i = 0; i < kTries && !sack.Sort(mode + i); ++i) {
    }
}

}  // namespace

void PlayerInventoryCtrl::SortPrimarySack(unsigned mode) { SortAnew(*m_sacks[0], mode); }
void PlayerInventoryCtrl::SortSecondarySack(unsigned mode) {
    if (m_selectedSack != 0) SortAnew(*m_sacks[m_selectedSack], mode);
}

void PlayerInventoryCtrl::CompleteSackRelics() {
    std::vector<InventorySack*> sacks;
    // All bags are passed together, so pieces lying in different bags can be combined.
    for (const auto& sack : m_sacks) sacks.push_back(sack.get());
    if (Player* player = GetParent()) CompleteRelics(sacks, *player);
}

// --- Queries ---------------------------------------------------------------------------------------------------------

bool PlayerInventoryCtrl::GetConflicts(const Vec2& point, unsigned itemId, std::vector<Rect>& conflicts,
                                       Rect& placement, int index) const {
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    // A missing item counts as a conflict, and neither output is filled in.
    if (!item) return true;
    At(index).GetConflicts(point, item, conflicts, placement);
    return !conflicts.empty();
}

InventorySack* PlayerInventoryCtrl::FindSackWith(unsigned itemId) const {
    const auto found = std::ranges::find_if(m_sacks, [=](const auto& sack) { return sack->ContainsItem(itemId); });
    return found == m_sacks.end() ? nullptr : found->get();
}

Vec2 PlayerInventoryCtrl::GetItemLocation(unsigned itemId) const {
    const InventorySack* sack = FindSackWith(itemId);
    return sack ? sack->GetItemPosition(itemId) : Vec2();
}

bool PlayerInventoryCtrl::IsItemInAnySack(unsigned itemId) const {
    // Starts behind the main bag, so an item lying there gives false.
    return std::any_of(m_sacks.begin() + 1, m_sacks.end(),
                       [=](const auto& sack) { return sack->ContainsItem(itemId); });
}

bool PlayerInventoryCtrl::IsMarked(const std::vector<unsigned>& ids, unsigned id) {
    return std::ranges::find(ids, id) != ids.end();
}
bool PlayerInventoryCtrl::Mark(std::vector<unsigned>& ids, unsigned id) {
    // Id 0 is refused and no id is entered twice, so one erase removes the mark completely. True
    // means that the mark is new.
    if (id == 0 || IsMarked(ids, id)) return false;
    ids.push_back(id);
    return true;
}

}  // namespace GAME
