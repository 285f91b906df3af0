// The potions in the player's bags, and how items are used.
#include <algorithm>
#include <cstdint>
#include <limits>

#include "engine/core/Numbers.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/GameText.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/items/consumables/OneShot.h"
#include "game/items/story/ItemNote.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

namespace {

// The casts run in this order and the first that fits decides. A potion of none of these three
// classes gets Unknown, which still works as a type of its own in the cooldown and count queries.
SLOT_TYPE GetSlotType(const OneShot_Potion& potion) {
    if (DynamicCast<OneShot_PotionHealth>(&potion)) return SLOT_TYPE::HealthPotion;
    if (DynamicCast<OneShot_PotionMana>(&potion)) return SLOT_TYPE::ManaPotion;
    return DynamicCast<OneShot_Scroll>(&potion) ? SLOT_TYPE::Scroll : SLOT_TYPE::Unknown;
}

// Null for a name that isn't in the map and for a kind with no items left. Only the front id is
// looked up; later ids aren't tried if that object can't be found.
OneShot* GetFirst(const PotionMapEntry* potion) {
    return potion && !potion->itemIds.empty() ? ObjectManager::GetObject<OneShot>(potion->itemIds.front()) : nullptr;
}

}  // namespace

// --- The potion map --------------------------------------------------------------------------------------------------

const std::string PlayerInventoryCtrl::emptyString;

int PotionMapEntry::GetTotalCount() const {
    int count = 0;
    for (const unsigned itemId : itemIds) {
        // An id whose item is no longer live adds nothing, so stale ids don't inflate the count.
        // Live stacks of 5, 5 and 2 give 12.
        if (const Item* item = GetLiveItem(itemId)) count += static_cast<int>(item->GetStackSize());
    }
    return count;
}

// The pointer leads into the map itself. A std::map doesn't move its elements, so adding other
// kinds leaves it valid.
const PotionMapEntry* PlayerInventoryCtrl::FindPotion(const std::string& name) const {
    const auto found = m_oneShots.find(name);
    return found == m_oneShots.end() ? nullptr : &found->second;
}

bool PlayerInventoryCtrl::AddToOneShotMap(const std::string& name, OneShot_Potion* potion, unsigned sackIndex) {
    const auto entry = m_oneShots.find(name);
    if (entry == m_oneShots.end()) {
        CreatePotionMap(name, potion, sackIndex, /*withoutId=*/false);
        return true;
    }
    // Only the id is added. Bitmaps, text and bonus stay as they were read from the potion that
    // created the entry, and a cooldown that is still running goes on.
    Mark(entry->second.itemIds, potion->GetObjectId());
    return false;
}

void PlayerInventoryCtrl::CreatePotionMap(const std::string& name, OneShot_Potion* potion, unsigned, bool withoutId) {
    const auto* scroll = DynamicCast<OneShot_Scroll>(potion);
    // emplace leaves an entry of the same name untouched. The vector is built as count and value:
    // one id normally, none with `withoutId`, which gives a kind that is known but has no items.
    // Only a scroll can opt out of the shared cooldown.
    m_oneShots.emplace(name, PotionMapEntry{.buttonUpBitmap = potion->GetButtonUpBitmapName(),
                                            .buttonDownBitmap = potion->GetButtonDownBitmapName(),
                                            .text = potion->GetGameDescription(/*noColour=*/false, /*highlight=*/false),
                                            .bonus = potion->GetBonus(),
                                            .slotType = GetSlotType(*potion),
                                            .itemIds = std::vector(withoutId ? 0 : 1, potion->GetObjectId()),
                                            .sharedCooldown = !scroll || scroll->UsesSharedCooldown()});
}

bool PlayerInventoryCtrl::RemoveItemFromPotionMap(const std::string& name, OneShot_Potion* potion) {
    const auto entry = m_oneShots.find(name);
    // Only the id goes. Because the entry keeps its delay, using up the last potion and picking up
    // another of the same kind doesn't shorten the wait.
    return entry != m_oneShots.end() && std::erase(entry->second.itemIds, potion->GetObjectId()) != 0;
}

int PlayerInventoryCtrl::GetTotalPotions(const std::string& name) const {
    const PotionMapEntry* potion = FindPotion(name);
    return potion ? potion->GetTotalCount() : 0;
}
int PlayerInventoryCtrl::GetTotalPotions(SLOT_TYPE type) const {
    int count = 0;
    for (const auto& [name, potion] : m_oneShots) {
        if (potion.slotType == type) count += potion.GetTotalCount();
    }
    return count;
}

bool PlayerInventoryCtrl::UsesSharedCooldown(const std::string& name) const {
    const PotionMapEntry* potion = FindPotion(name);
    // A name that isn't in the map counts as sharing, like the default in PotionMapEntry.
    return !potion || potion->sharedCooldown;
}

namespace {

// The delay of the first potion of the type that shares its cooldown and is cooling down.
int FindSharedDelay(const std::map<std::string, PotionMapEntry>& potions, SLOT_TYPE type, int PotionMapEntry::*delay) {
    for (const auto& [name, potion] : potions) {
        // A use sets the delay only on the kind that was used, and the others of the type find it
        // through this search. After potion A with 5000 ms, potion B still has 0 itself, but the
        // type reports A's delay.
        if (potion.sharedCooldown && potion.slotType == type && potion.*delay != 0) return potion.*delay;
    }
    return 0;
}

}  // namespace

int PlayerInventoryCtrl::GetTotalCooldown(const std::string& name) const {
    const PotionMapEntry* potion = FindPotion(name);
    return potion ? potion->totalDelay : 0;
}
int PlayerInventoryCtrl::GetCurrentCooldown(const std::string& name) const {
    const PotionMapEntry* potion = FindPotion(name);
    // This is the kind's own delay. A potion that is blocked only by another one's shared cooldown
    // reads 0 here; the overload by type shows that wait.
    return potion ? potion->currentDelay : 0;
}
int PlayerInventoryCtrl::GetTotalCooldown(SLOT_TYPE type) const {
    return FindSharedDelay(m_oneShots, type, &PotionMapEntry::totalDelay);
}
int PlayerInventoryCtrl::GetCurrentCooldown(SLOT_TYPE type) const {
    return FindSharedDelay(m_oneShots, type, &PotionMapEntry::currentDelay);
}

SLOT_TYPE PlayerInventoryCtrl::GetPotionType(const std::string& name) const {
    const PotionMapEntry* potion = FindPotion(name);
    return potion ? potion->slotType : SLOT_TYPE::Unknown;
}
std::wstring PlayerInventoryCtrl::GetPotionText(const std::string& name) const {
    const PotionMapEntry* potion = FindPotion(name);
    return potion ? potion->text : std::wstring();
}
const std::string& PlayerInventoryCtrl::GetButtonUpBitmapName(const std::string& name) const {
    const PotionMapEntry* potion = FindPotion(name);
    // The result is a reference, so the fallback has to be an object that outlives the call, hence
    // the static string.
    return potion ? potion->buttonUpBitmap : emptyString;
}
const std::string& PlayerInventoryCtrl::GetButtonDownBitmapName(const std::string& name) const {
    const PotionMapEntry* potion = FindPotion(name);
    return potion ? potion->buttonDownBitmap : emptyString;
}

bool PlayerInventoryCtrl::GetPotionTextOfType(const std::string& name, std::vector<GameTextLine>& lines) const {
    OneShot* potion = GetFirst(FindPotion(name));
    if (!potion) return false;
    // The flag belongs to the item, not to this call, so it is switched off again once the text
    // has been built.
    potion->SuppressTextDirections(true);
    potion->GetUIDisplayText(GetParent(), lines);
    potion->SuppressTextDirections(false);
    return true;
}

bool PlayerInventoryCtrl::IsOneShotReady(const std::string& name) const {
    const OneShot* potion = GetFirst(FindPotion(name));
    // Also true when there is no item to ask, so this doesn't tell whether any potion is left;
    // GetTotalPotions does.
    return !potion || potion->AreRequirementsMet(GetParent());
}

void PlayerInventoryCtrl::GetUniquePotionsOfType(SLOT_TYPE type, std::vector<std::string>& names) const {
    for (const auto& [name, potion] : m_oneShots) {
        // The search matters for names that the caller passed in, as map keys can't repeat. Kinds
        // without remaining items are listed too.
        if (potion.slotType == type && std::ranges::find(names, name) == names.end()) names.push_back(name);
    }
}

float PlayerInventoryCtrl::GetTotalBonus(const std::string& name) const {
    const PotionMapEntry* potion = FindPotion(name);
    if (!potion) return 0;
    const Bonus& bonus = potion->bonus;
    const Player* player = GetParent();
    // Without a player the percentage parts become 0 and only the fixed points count. With 1000
    // potential life, 200 points and a factor of 0.25 give 200 + 250 = 450.
    const float life = player ? player->GetPotentialLife() : 0;
    const float mana = player ? player->GetPotentialMana() : 0;
    const float constitution = player ? player->GetPotentialConstitution() : 0;
    float total = bonus.bonusLifePoints + bonus.bonusLifePercent * life + bonus.bonusLifePercentSlow * life +
                  bonus.bonusManaPoints + bonus.bonusManaPercent * mana;
    for (const int points : {bonus.bonusGoldPoints, bonus.bonusSkillPoints, bonus.bonusAttributePoints,
                             bonus.bonusDevotionPoints, bonus.bonusExperiencePoints})
        total += static_cast<float>(static_cast<unsigned>(points));
    return total + bonus.bonusConstitutionPoints + bonus.bonusConstitutionPercent * constitution;
}

// --- Using -----------------------------------------------------------------------------------------------------------

// The first stack that isn't full, or else the last one.
OneShot_Potion* PlayerInventoryCtrl::PickOneShot(const std::vector<unsigned>& ids, bool& usedUp) {
    Item* picked = nullptr;
    for (const unsigned itemId : ids) {
        if (Item* item = GetLiveItem(itemId)) picked = item;
        // Started stacks go first, so full ones stay whole. With a limit of 5, sizes 5, 5, 3 pick
        // the third stack, and 5, 5 pick the second. An id without a live item leaves the previous
        // pick in place.
        if (picked && !picked->IsStackFull()) break;
    }
    // One unit left means that this use empties the stack. With nothing picked, `usedUp` keeps the
    // caller's value, so callers initialise it.
    if (picked) usedUp = picked->GetStackSize() <= 1;
    return DynamicCast<OneShot_Potion>(picked);
}

bool PlayerInventoryCtrl::IsCoolingDown(const PotionMapEntry& potion) const {
    // A sharing kind waits for every sharing kind of its type, including itself; one that opted
    // out looks only at its own delay.
    return (potion.sharedCooldown ? GetCurrentCooldown(potion.slotType) : potion.currentDelay) > 0;
}

bool PlayerInventoryCtrl::IsNeeded(SLOT_TYPE type) const {
    const Player* player = GetParent();
    if (!player) return false;
    // Life below zero is treated as zero before the comparison.
    if (type == SLOT_TYPE::HealthPotion) return std::max(player->GetCurrentLife(), 0.0f) < player->GetLifeLimit();
    // Reserved mana can't be refilled, so it lowers the target: with a limit of 500 and 200
    // reserved, a player at 300 needs nothing.
    if (type == SLOT_TYPE::ManaPotion)
        return player->GetCurrentMana() < player->GetManaLimit() - player->GetReserveMana();
    return true;
}

void PlayerInventoryCtrl::WarnOfMissingPotion(SLOT_TYPE type) const {
    // IsNeeded is false without a player, so GetParent() isn't null below. Scrolls pass this check
    // but match neither line, so they stay silent.
    if (!IsNeeded(type)) return;
    if (type == SLOT_TYPE::HealthPotion) GetParent()->PlayItemCooldownVox(1);
    if (type == SLOT_TYPE::ManaPotion) GetParent()->PlayItemCooldownVox(2);
}

bool PlayerInventoryCtrl::UsePotionOfType(const std::string& name) {
    const auto entry = m_oneShots.find(name);
    if (entry == m_oneShots.end()) return false;
    PotionMapEntry& kind = entry->second;
    // Checked before a stack is picked, so a potion that is cooling down or would have no effect
    // never reaches the controller.
    if (IsCoolingDown(kind) || !IsNeeded(kind.slotType)) return false;
    bool usedUp = false;
    const OneShot_Potion* potion = PickOneShot(kind.itemIds, usedUp);
    if (!potion || !m_controller->UseItem(potion->GetObjectId(), ItemSource::Inventory, usedUp)) return false;
    // Reached only after the controller has accepted the use; a refused one starts no cooldown.
    kind.currentDelay = kind.totalDelay = potion->GetUseDelayTime();
    return true;
}

bool PlayerInventoryCtrl::UsePotionOfType(SLOT_TYPE type, float minFraction, float maxFraction) {
    const Player* player = GetParent();
    const bool isForLife = type == SLOT_TYPE::HealthPotion;
    if (!player || (!isForLife && type != SLOT_TYPE::ManaPotion)) return false;
    const int current = std::max(ToInt(isForLife ? player->GetCurrentLife() : player->GetCurrentMana()), 0);
    const int maximum =
        ToInt(player->GetTotalCharAttribute(isForLife ? CharAttributeType::Life : CharAttributeType::Mana));
    // `need` fills up completely, while `low` and `high` are the bonuses that reach the two
    // fractions. At 400 of 1000 with fractions 0.5 and 1.25, they are 600, 100 and 850.
    const int64_t need = maximum - current;
    const int64_t low = ToInt(static_cast<float>(maximum) * minFraction - static_cast<float>(current));
    const int64_t high = ToInt(static_cast<float>(maximum) * maxFraction - static_cast<float>(current));
    if (need <= 0) return false;

    std::map<int64_t, const std::string*> kinds;  // by total bonus
    for (const auto& [name, potion] : m_oneShots) {
        // The key holds the fixed points only, not the percentage bonuses. Of two kinds with equal
        // points, the first by name is kept.
        if (potion.slotType == type && potion.GetTotalCount() > 0)
            kinds.emplace(ToInt(isForLife ? potion.bonus.bonusLifePoints : potion.bonus.bonusManaPoints), &name);
    }

    struct Range {
        int64_t first, last;
    };
    constexpr int64_t kLeast = std::numeric_limits<int64_t>::min(), kMost = std::numeric_limits<int64_t>::max();
    // The ranges go from best to worst: fills up without exceeding `high`, reaches `low`, exceeds
    // `high`, anything at all. With 600, 100 and 850 as above, bonuses 150, 700 and 900 choose
    // 700; without the 700 it is 150; 900 alone is taken by the third range and 50 alone by the
    // last. If `high` is below `need`, the first range matches nothing.
    for (const Range& wanted : {Range{need, high}, {low, need - 1}, {high + 1, kMost}, {kLeast, kMost}}) {
        const auto kind = kinds.lower_bound(wanted.first);
        // lower_bound gives the smallest bonus in the range. The choice is final: if that kind is
        // refused, for example while cooling down, no other is tried.
        if (kind != kinds.end() && kind->first <= wanted.last) return UsePotionOfType(*kind->second);
    }
    return false;
}

void PlayerInventoryCtrl::UseItem(unsigned itemId, ItemSource source) {
    const Item* item = GetLiveItem(itemId);
    if (!item) return;
    const std::string name = item->GetObjectName();
    if (const auto* potion = DynamicCast<OneShot_Potion>(item)) {
        // Potions are used by kind, so the unit may come from another stack than `itemId`. After a
        // refusal the player complains only if life or mana is really missing.
        if (!UsePotionOfType(name)) WarnOfMissingPotion(GetSlotType(*potion));
        return;
    }
    const Player* reader = DynamicCast<ItemNote>(item) ? gGameEngine->GetMainPlayer() : nullptr;
    // A note that the codex already holds is just shown again and stays in the bag. With id 0 it
    // goes on below and is used like other items.
    if (const unsigned noteId = reader ? reader->GetItemInLoreCodex(name) : 0) {
        GameEvent_LoreNote event;
        event.noteId = noteId;
        EventManager::Send(event);
        if (GameUIInterface* ui = gGameEngine->GetUI()) ui->NoteRead();
        return;
    }
    bool consumed = false;
    if (!item->AllowUse(consumed) || !m_controller->UseItem(itemId, source, consumed)) return;
    // The item leaves its bag only after the controller has accepted. Its id is then remembered as
    // in use, as it is in no bag while the command is pending.
    if (consumed && RemoveItem(itemId, /*wholeStack=*/true)) m_itemsInUse.push_back(itemId);
}

}  // namespace GAME
