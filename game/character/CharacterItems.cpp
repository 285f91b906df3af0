// What a character carries, wears, uses and pays.
#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/LoadTable.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterParts.h"
#include "game/character/CharacterProfile.h"
#include "game/character/InventoryReplica.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/StashRules.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/ItemTransmuter.h"
#include "game/items/equipment/Weapon.h"
#include "game/items/loot/LootLoader.h"
#include "game/player/Player.h"

namespace GAME {

// --- Putting on and taking off ---------------------------------------------------------------------------------------

void Character::AttachItemAction(unsigned itemId, EquipLocations location) {
    // The item moves rather than being copied. If it stayed in the inventory as well, GetItemCount
    // would count it twice.
    m_inventory.RemoveItemFromInventory(itemId);
    GetCombatManager().AttachItemAction(itemId, location);
    EquipmentHasChanged();
}

void Character::DetachItemAction(unsigned itemId) {
    // DropItem calls this for items that may not be worn. Without the test, such an item would be
    // put into the inventory as if it had just been taken off.
    if (!GetCombatManager().GetEquipManager().HasItem(itemId)) return;
    GetCombatManager().DetachItemAction(itemId);
    m_inventory.AddItemToInventory(itemId, false);
    EquipmentHasChanged();
}

void Character::EquipmentHasChanged() {
    // An attack under way was begun with the old equipment, so it is broken off.
    if (IsAlive() && m_actionState == ActionState::Attack) CharacterStop();
}

void Character::AddEquipmentProp(Prop* prop) {
    if (prop) GetCombatManager().GetEquipManager().AddPropAttachment(*prop);
}
void Character::RemoveEquipmentProp(unsigned propId) {
    GetCombatManager().GetEquipManager().RemovePropAttachment(propId);
}
void Character::SetWeaponEnchantment(const std::string& record) {
    GetCombatManager().GetEquipManager().SetWeaponEnchantment(record);
}
std::vector<unsigned> Character::GetAttachedItems() const {
    std::vector<unsigned> items;
    GetCombatManager().GetEquipManager().GetAllAttachedItems(items);
    return items;
}
float Character::GetWeaponScale() const { return m_profile->weaponScale; }

// --- Receiving items -------------------------------------------------------------------------------------------------

void Character::GiveItemToCharacter(Item* item, bool quiet) {
    if (!item) return;
    m_inventory.AddItemToInventory(item->GetObjectId(), quiet);
    // Runs after the item has been added, so that a script finds it in the inventory.
    m_hooks.ExecuteObjectHook(CharacterHookPack::kOnAddItem, item->GetObjectId());
}

void Character::GiveArtifactToCharacter(Item*) {}
void Character::GiveRecoveredItemToCharacter(Item*) {}
void Character::GiveDismantledItemToCharacter(Item*) {}
void Character::GiveDismantledBonusItemToCharacter(Item*) {}
void Character::GiveTinkeredItemToCharacter(Item*) {}
void Character::NotifyControllerItemRemovedFromInventory(unsigned, bool) {}

// --- Counting and taking away ----------------------------------------------------------------------------------------

bool Character::HasItem(const std::string& record) const {
    // Either place is enough, so a worn item counts as well as a carried one.
    return m_inventory.IsItemInInventory(record) || GetCombatManager().GetEquipManager().HasItem(record);
}

int Character::GetItemCount(const std::string& record, const std::vector<std::string>& prefixes,
                            const std::vector<std::string>& suffixes, std::vector<unsigned>& ids, bool onlyComplete,
                            bool ignoreAffixes, bool inventoryOnly) const {
    int count = m_inventory.GetItemCount(record, prefixes, suffixes, ids, onlyComplete, ignoreAffixes);
    if (inventoryOnly) return count;
    // Worn items are matched by the same conditions as carried ones, and their ids go into the
    // same list.
    for (const unsigned itemId : GetAttachedItems())
        count += CountItemOfMake(itemId, record, prefixes, suffixes, ids, onlyComplete, ignoreAffixes);
    return count;
}

// Counts nothing at this level and leaves the list of ids as it was.
int Character::GetItemCountInStashes(const std::string&, const std::vector<std::string>&,
                                     const std::vector<std::string>&, std::vector<unsigned>&, bool, bool) const {
    return 0;
}

int Character::TakeItemFromCharacter(unsigned itemId, int count, bool byStack, bool byRelicLevel, bool destroy) {
    Item* item = ObjectManager::GetObject<Item>(itemId);
    const bool isWorn = GetCombatManager().GetEquipManager().HasItem(itemId);
    // An item that exists but is neither worn nor carried by this character yields 0, so nothing
    // can be taken from someone else.
    if (!item || (!isWorn && !m_inventory.IsItemInInventory(itemId))) return 0;
    const TakenUnits taken = TakeUnits(*item, count, byStack, byRelicLevel);
    // If just a part was taken, the item stays where it is with the rest. With `destroy` false, an
    // item taken whole leaves the character but goes on existing, and the caller has to deal with
    // it.
    if (taken.isWholeItem) {
        DropItem(itemId);
        if (destroy) ObjectManager::DestroyObject(itemId);
    }
    return taken.count;
}

int Character::TakeItemFromCharacter(const std::string& record, int count, bool byStack, bool byRelicLevel,
                                     bool destroy, bool inventoryOnly) {
    // Works on a copy, because taking a whole item changes the inventory while the loop below
    // runs.
    std::vector<unsigned> candidates = m_inventory.GetInventoryItems();
    if (!inventoryOnly) GetCombatManager().GetEquipManager().GetAllAttachedItems(candidates);
    int taken = 0;
    for (const unsigned itemId : FindItemsToTake(std::move(candidates), record)) {
        if (taken >= count) break;
        // Asks each item only for what is still owed. With a count of 5, a first item that yields
        // 3 leaves 2 to be asked of the next.
        taken += TakeItemFromCharacter(itemId, count - taken, byStack, byRelicLevel, destroy);
    }
    return taken;
}

// Removes the item from both the equipment and the inventory.
void Character::DropItem(unsigned itemId) {
    // Has to come first: taking off a worn item puts it into the inventory, and the next step
    // removes it from there. For an item that isn't worn this does nothing.
    DetachItemAction(itemId);
    m_inventory.RemoveItemFromInventory(itemId);
    NotifyControllerItemRemovedFromInventory(itemId, /*wholeStack=*/true);
}

// --- Using -----------------------------------------------------------------------------------------------------------

// Only the main player has stashes. The item may have moved from a stash since its use was requested, and may be worn.
void Character::RemoveFromSource(unsigned itemId, ItemSource source) {
    auto* player = IsMainPlayer() ? DynamicCast<Player>(this) : nullptr;
    DropItem(itemId);
    if (source == ItemSource::PrivateStash && player) player->RemoveItemFromPrivateStash(itemId);
    if (source == ItemSource::TransferStash && player) gGameEngine->RemoveItemFromTransfer(itemId);
}

void Character::UseInventoryItem(unsigned itemId, ItemSource source, bool destroy) {
    Item* item = GetLiveItem(itemId);
    if (!item) return;
    // Used before the stack shrinks, so that the last unit still exists while it takes effect.
    item->Use(this);
    // `destroy` describes the stack as the sender saw it; the stack may have grown or shrunk since.
    const bool isUsedUp = item->DecrementStack(1) ? item->GetStackSize() == 0 : destroy;
    if (!isUsedUp) return;
    // The item leaves its containers before it is destroyed, so that they don't keep the id of an
    // object that is gone.
    RemoveFromSource(itemId, source);
    ObjectManager::DestroyObject(itemId);
}

void Character::UseItemOn(unsigned itemId, unsigned targetId, ItemSource source, unsigned reservedId) {
    Item* item = ObjectManager::GetObject<Item>(itemId);
    Item* target = ObjectManager::GetObject<Item>(targetId);
    if (!item || !target) {
        // The three formats take both ids in the same order, so a single Log call serves them all.
        const char* format = item     ? "Attempting to use item %u on unknown target %u!"
                             : target ? "Attempting to use unknown item %u on target %u!"
                                      : "Attempting to use unknown item %u on unknown target %u!";
        gEngine->Log(kLogInvalid, format, itemId, targetId);
        return;
    }
    // An item waiting for its removal still resolves by its id; this keeps a second request from
    // using it again.
    if (item->IsRemovalPending() || target->IsRemovalPending()) return;
    // The two results are separate: `consumed` takes the item out of its place, `isUsedUp`
    // destroys the object. An item of none of the three kinds below leaves both false, and nothing
    // happens to it.
    bool consumed = false, isUsedUp = false;
    if (auto* relic = DynamicCast<ItemRelic>(item)) {
        isUsedUp = relic->UseRelicOn(target, IsMainPlayer(), consumed, this, reservedId);
    } else if (auto* enchantment = DynamicCast<ItemEnchantment>(item)) {
        isUsedUp = enchantment->UseOn(target, IsMainPlayer(), consumed);
    } else if (auto* transmuter = DynamicCast<ItemTransmuter>(item)) {
        isUsedUp = transmuter->UseOn(target, IsMainPlayer(), consumed);
    }
    if (consumed) RemoveFromSource(itemId, source);
    if (isUsedUp) ObjectManager::DestroyObject(itemId);
}

// --- Starting equipment: one seed gives the same items on every machine ----------------------------------------------

namespace {

// The slots are listed in the order in which they are rolled.
struct LootSlot {
    const char* chanceKey;
    LootLocation loot;
    EquipLocations worn;
    // Points to the member of LootStruct that holds this slot's item id, so that one loop can
    // serve all slots.
    unsigned LootStruct::*itemId;
};
// The order is part of the result. The slots draw from one generator, so moving a row changes what
// a given seed yields. The left hand has to precede the right, because RollLoot looks at it to
// decide whether the right hand is free.
constexpr LootSlot kLootSlots[] = {
    {"chanceToEquipHead", LootLocation::Head, EquipLocations::Head, &LootStruct::head},
    {"chanceToEquipNeck", LootLocation::Neck, EquipLocations::Neck, &LootStruct::neck},
    {"chanceToEquipMedal", LootLocation::Medal, EquipLocations::Medal, &LootStruct::medal},
    {"chanceToEquipChest", LootLocation::Chest, EquipLocations::Chest, &LootStruct::chest},
    {"chanceToEquipLegs", LootLocation::Legs, EquipLocations::Legs, &LootStruct::legs},
    {"chanceToEquipFeet", LootLocation::Feet, EquipLocations::Feet, &LootStruct::feet},
    {"chanceToEquipHands", LootLocation::Hands, EquipLocations::Hands, &LootStruct::hands},
    {"chanceToEquipWaist", LootLocation::Waist, EquipLocations::Waist, &LootStruct::waist},
    {"chanceToEquipShoulders", LootLocation::Shoulders, EquipLocations::Shoulders, &LootStruct::shoulders},
    {"chanceToEquipLeftHand", LootLocation::LeftHand, EquipLocations::LeftHand, &LootStruct::leftHand},
    {"chanceToEquipRightHand", LootLocation::RightHand, EquipLocations::RightHand, &LootStruct::rightHand},
    {"chanceToEquipFinger1", LootLocation::Finger1, EquipLocations::Finger, &LootStruct::finger1},
    {"chanceToEquipFinger2", LootLocation::Finger2, EquipLocations::Finger, &LootStruct::finger2},
};

// Bows, rifles and staves are held in the left hand and need both.
bool NeedsBothHands(const Item* leftHand) {
    const Weapon* weapon = DynamicCast<Weapon>(leftHand);
    return weapon &&
           (weapon->GetWeaponType() == Weapon_Type::Ranged2h || weapon->GetWeaponType() == Weapon_Type::Staff);
}

}  // namespace

bool Character::ShouldLoadLoot() const { return false; }

void Character::LoadLootFromSeed(unsigned seed, unsigned short level) {
    // Has to come before ReserveLoot, which overwrites the ids by which the old items are found.
    TakeOffLoot();
    ReserveLoot(seed, level);
    LoadLoot();
    // The animations are set up last, when the new equipment is already on.
    AllocateAnimSets();
    LoadAnimations();
}

void Character::ReserveLoot(unsigned seed, unsigned short level) {
    m_loot = {.seed = seed, .level = level};
    // The ids are reserved for all slots before anything is rolled. Together with seed and level
    // they make up the whole LootStruct, from which LoadLootFromStruct can build the same items
    // under the same ids.
    for (const auto itemId : kLootItemIds) m_loot.*itemId = ObjectManager::CreateObjectID();
}

void Character::LoadLootFromStruct(const LootStruct& loot) {
    // The old items are found by the ids in m_loot, so they have to go before it is replaced. No
    // ids are reserved here, since those in `loot` are adopted.
    TakeOffLoot();
    m_loot = loot;
    LoadLoot();
    AllocateAnimSets();
    LoadAnimations();
}

void Character::TakeOffLoot() {
    // The ids of a copy come from another machine, and may name anything, such as what this machine's player has.
    const ConnectionManager& connections = GetConnections();
    const bool isCopy = !connections.IsControlledHere(GetObjectId());
    for (const LootSlot& slot : kLootSlots) {
        const auto* item = ObjectManager::GetObject<Item>(m_loot.*slot.itemId);
        // Passes over slots whose item is gone. On a copy it also passes over items hosted by this
        // machine or last carried by its player, whatever the ids say. Where the character is
        // controlled, the ids are its own and need no such test.
        if (!item || (isCopy && (GetHostOfObject(item->GetObjectId()) == connections.GetLocalHostID() ||
                                 item->GetLastCarrierId() == gGameEngine->GetPlayerId())))
            continue;
        // Goes straight to the combat manager, because Character::DetachItemAction would put the
        // item into the inventory just before it is destroyed.
        GetCombatManager().DetachItemAction(item->GetObjectId());
        ObjectManager::DestroyObject(item->GetObjectId());
    }
}

void Character::LoadLoot() {
    // Loading again uses the same ids, so the items that hold them have to go first.
    TakeOffLoot();
    RollLoot([this](Item& item, EquipLocations location) { AttachItemAction(item.GetObjectId(), location); });
}

// Cuts the tie between the character and an item of its starting equipment. With its id at 0,
// TakeOffLoot no longer finds the item to destroy it, and a later RollLoot won't put it on again.
void Character::ForgetLoot(unsigned itemId) {
    for (const auto id : kLootItemIds) {
        if (m_loot.*id == itemId) m_loot.*id = 0;
    }
}

// An item that is gone is rolled all the same, because the rolls of the others depend on it.
void Character::RollLoot(const std::function<void(Item&, EquipLocations)>& wear) {
    const LoadTable& record = ObjectManager::GetLoadTable(GetObjectName());
    // Starts afresh from the seed at each call, so rolling again gives the same items as before.
    RandomUniform generator(m_loot.seed);
    const Item* leftHand = nullptr;
    for (const LootSlot& slot : kLootSlots) {
        // Skipped without drawing a number, so the fingers get the draws that the right hand would
        // have used. The result stays the same everywhere, because the left hand was rolled from
        // the same seed.
        if (slot.loot == LootLocation::RightHand && NeedsBothHands(leftHand)) continue;
        Item* item = CreateItemFromLootTable(record, slot.chanceKey, slot.loot, m_loot.*slot.itemId, generator);
        if (slot.loot == LootLocation::LeftHand) leftHand = item;
        if (!item) continue;
        m_loot.*slot.itemId != 0 ? wear(*item, slot.worn) : ObjectManager::DestroyObject(item);
    }
}

Item* Character::CreateItemFromLootTable(const LoadTable& record, const char* chanceKey, LootLocation location,
                                         unsigned objectId, RandomUniform& generator) {
    const float roll = generator.FGenerate(0, 100);
    // The chance is a percentage: at 30, a roll of 12.5 goes on to choose an item, and one of 31
    // leaves the slot empty. An empty slot has used up just this one draw.
    if (roll > record.GetFloat(std::string_view(chanceKey))) return nullptr;
    LootLoader loader;
    // The seed alone doesn't settle the item. The character's level, the loot level, the weight
    // modifiers, the notable flag and the difficulty feed the loader too, so they have to agree
    // wherever the same items are expected.
    loader.SetLevel(GetCharLevel(), m_loot.level);
    loader.SetRandomizerWeightModifiers(m_parts->lootWeightModifiers);
    if (m_parts->hasNotableLoot) loader.SetNoBrokenItems(true);
    constexpr unsigned kNumEntries = 6;
    loader.Load(record, location, kNumEntries, static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty()));
    ItemReplicaInfo item;
    loader.GetLootName(item.baseName, item.prefixName, item.suffixName, generator);
    // The tables may yield no item even after a successful roll. This return comes before the seed
    // is drawn, so it also affects the rolls of later slots.
    if (item.baseName.empty()) return nullptr;
    item.itemId = objectId;
    // Drawn from the shared generator, so the item's own random values follow from the loot seed
    // as well.
    item.seed = generator.GenerateSeed();
    return Item::CreateItem(item);
}

// --- Replicas --------------------------------------------------------------------------------------------------------

void Character::GetInventoryReplica(std::vector<InventoryReplica>& out) const {
    const auto add = [&out](unsigned itemId, int location) {
        const Item* item = ObjectManager::GetObject<Item>(itemId);
        // Ids whose item no longer exists are left out of the result.
        if (!item) return;
        InventoryReplica& replica = out.emplace_back();
        item->GetItemReplicaInfo(replica.item);
        replica.location = location;
    };
    // A location of -1 marks an item in the inventory; worn items carry the value of their
    // EquipLocations. SetInventoryReplica tells the two apart by the sign.
    for (const unsigned itemId : m_inventory.GetInventoryItems()) add(itemId, -1);
    for (const EquipManagerContainer& worn : GetCombatManager().GetEquipManager().GetAttachedItems()) {
        add(worn.itemId, static_cast<int>(worn.location));
    }
}

void Character::SetInventoryReplica(const std::vector<InventoryReplica>& replicas) {
    // GetAttachedItems returns a list of its own, so taking items off doesn't disturb the loop.
    // Each one lands in the inventory, and the next step thus destroys worn and carried items
    // alike.
    for (const unsigned itemId : GetAttachedItems()) DetachItemAction(itemId);
    m_inventory.DestroyAllObjects();
    for (const InventoryReplica& replica : replicas) {
        const Item* item = Item::CreateItem(replica.item);
        // A replica from which no item can be made is passed over, and the rest are still
        // restored.
        if (!item) continue;
        if (replica.location < 0) {
            m_inventory.AddItemToInventory(item->GetObjectId(), true);
        } else {
            AttachItemAction(item->GetObjectId(), static_cast<EquipLocations>(replica.location));
        }
    }
}

void Character::LogInventory() const {
    const std::vector<unsigned>& items = m_inventory.GetInventoryItems();
    gEngine->Log(kLogInfo, "--- Inventory has %u items", static_cast<unsigned>(items.size()));
    LogItems(items);
}

void Character::LogItems(const std::vector<unsigned>& ids) {
    for (unsigned i = 0; i < ids.size(); ++i) {
        const Object* object = ObjectManager::GetObject(ids[i]);
        const Item* item = DynamicCast<Item>(object);
        // An item is logged with its stack size and any other object with its name alone. An id
        // that leads to nothing still gets a line, so that stale ids show up in the log.
        if (item) {
            gEngine->Log(kLogInfo, "%u: (%u) %s [%u]", i + 1, ids[i], item->GetObjectName().c_str(),
                         item->GetStackSize());
        } else if (object) {
            gEngine->Log(kLogInfo, "%u: (%u) %s", i + 1, ids[i], object->GetObjectName().c_str());
        } else {
            gEngine->Log(kLogInfo, "%u: (%u) OBJECT NOT FOUND", i + 1, ids[i]);
        }
    }
}

// --- Money -----------------------------------------------------------------------------------------------------------

void Character::AddMoney(unsigned amount) {
    constexpr uint64_t kMost = 2'000'000'000;
    // Added in 64 bits, so that the sum can't wrap before it is capped: 2,000,000,000 plus
    // 3,000,000,000 would overflow an unsigned of 32 bits, but here it gives 2,000,000,000.
    m_money = static_cast<unsigned>(std::min(kMost, uint64_t{m_money} + amount));
}
// Takes no more than there is: 80 from 50 leaves 0 instead of wrapping round to a huge sum.
void Character::SubtractMoney(unsigned amount) { m_money -= std::min(amount, m_money); }

unsigned Character::GetCurrentAether() const {
    std::vector<unsigned> ids;
    if (!gGameEngine) return 0;
    // Aether is held as ordinary items, so the amount is a count over the inventory. The ids are
    // collected because GetItemCount asks for a list, and are then dropped.
    return static_cast<unsigned>(m_inventory.GetItemCount(gGameEngine->GetAetherName(), {}, {}, ids,
                                                          /*onlyComplete=*/false, /*ignoreAffixes=*/true));
}

void Character::AddAether(unsigned amount) {
    while (amount > 0 && gGameEngine) {
        ItemReplicaInfo info;
        info.baseName = gGameEngine->GetAetherName();
        Item* item = Item::CreateItem(info);
        // Without an item there is nothing to fill, so the rest of the amount isn't given.
        if (!item) return;
        // Fills one stack after another: 250 with a maximum of 100 gives stacks of 100, 100 and
        // 50. The lower bound of 1 matters for an item whose maximum is 0, because the amount
        // would then never shrink and the loop never end.
        const unsigned size = std::min(amount, std::max(1u, item->GetMaxStackSize()));
        // Set before the item is handed over, so that the inventory and the onAddItem hook see the
        // full stack.
        item->SetStackSize(size);
        amount -= size;
        GiveItemToCharacter(item, false);
    }
}

}  // namespace GAME
