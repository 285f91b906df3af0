/*
 * Carries out crafting, the enchanter's services and the offerings at a shrine. The commands look
 * up the character and what they work on, create the new item before they take any payment, then
 * charge money and materials and hand the result over. What has a fixed id is made alike on each
 * machine; what gets a fresh id is kept only on the machine that controls the character, which
 * `HandOver` and `HandOverFurtherUnits` see to. Bags are changed wherever the command runs,
 * stashes only for the main player.
 */
#include "game/network/commands/CraftingCommands.h"

#include <algorithm>
#include <limits>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/network/ConnectionManager.h"
#include "game/core/GameEngine.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/artifacts/ItemArtifact.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/items/loot/LootRandomizerTable.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/world/places/StaticShrine.h"

namespace GAME {
namespace {

// --- Handing over ----------------------------------------------------------------------------------------------------

using GiveOperation = void (Character::*)(Item*);

bool IsOnItsOwnMachine(const Character& character) {
    const ConnectionManager& connections = GetConnections();
    return connections.GetControllingHost(character.GetObjectId()) == connections.GetLocalHostID();
}

// An item with a fresh id or seed would differ from machine to machine, so only the one on the character's own machine
// is kept. The others get it through `CarriedItemsReporter`, like any new item.
void HandOver(Character& character, GiveOperation give, Item& item, const ItemReplicaInfo& madeFrom) {
    // An id of 0 in the record means that the item got a fresh one. With a reserved id, say 77,
    // the item is the same everywhere and each machine keeps its own.
    if (madeFrom.itemId == 0 && !IsOnItsOwnMachine(character)) return ObjectManager::DestroyObject(&item);
    (character.*give)(&item);
}

// Hands over the remaining quantity - 1 units.
void HandOverFurtherUnits(Character& character, GiveOperation give, ItemReplicaInfo record, unsigned quantity) {
    // Further units always get fresh ids, so the other machines don't even create them.
    if (!IsOnItsOwnMachine(character)) return;
    // The first unit may have used the id in the record; two items must not share it.
    record.itemId = 0;
    // Counting starts at 1 because the first unit has been handed over already: a quantity of 3
    // creates two more, and 0 or 1 creates none.
    for (unsigned unit = 1; unit < quantity; ++unit) {
        if (Item* item = Item::CreateItem(record)) (character.*give)(item);
    }
}

// Everything but the id is taken over, the seed included. Pass 0 to have the copy created under a
// fresh id.
ItemReplicaInfo CopyRecord(const Item& item, unsigned newId) {
    ItemReplicaInfo record;
    item.GetItemReplicaInfo(record);
    record.itemId = newId;
    return record;
}

void CompleteIfRelic(Item& item) {
    if (auto* relic = DynamicCast<ItemRelic>(&item)) relic->MakeComplete();
}

// --- Paying ----------------------------------------------------------------------------------------------------------

int TakeFromBags(Character& character, const std::string& record, int count) {
    // Returns how many units were found and destroyed, so that the caller can look for the rest
    // elsewhere.
    return character.TakeItemFromCharacter(record, count, /*byStack=*/true, /*byRelicLevel=*/false, /*destroy=*/true,
                                           /*inventoryOnly=*/true);
}

// The stashes exist on the player's own machine alone.
void TakeFromStashes(Player& player, const std::string& record, int count) {
    if (!player.IsMainPlayer()) return;
    // The private stash pays first and the transfer stash only the remainder: if 10 are needed and
    // the first gives 6, the second is asked for 4.
    count -= player.TakeItemFromPrivateStash(record, count, /*byStack=*/true, /*byRelicLevel=*/false,
                                             /*destroyTaken=*/true);
    gGameEngine->TakeItemFromTransfer(record, count, /*byStack=*/true, /*byRelicLevel=*/false, /*destroyTaken=*/true);
}

// The base reagent never comes from the bags.
void TakeReagents(Player& player, const CreateArtifactConfigInfo& info) {
    const auto countOf = [](const CreateArtifactConfigInfo::Reagent& reagent) {
        // Quantities are unsigned, but the functions that take items count in `int`. Without the
        // limit, a huge quantity would turn negative.
        return static_cast<int>(std::min<unsigned>(reagent.quantity, std::numeric_limits<int>::max()));
    };
    TakeFromStashes(player, info.baseReagent.name, countOf(info.baseReagent));
    for (const CreateArtifactConfigInfo::Reagent& reagent : info.reagents) {
        const int count = countOf(reagent);
        // The inner call runs first and empties the bags: with 5 needed and 2 found there, the
        // stashes are asked for 3.
        TakeFromStashes(player, reagent.name, count - TakeFromBags(player, reagent.name, count));
    }
}

// The enchanter also works on what lies there.
void TakeOutOfStashes(Character& character, unsigned itemId) {
    if (!character.IsMainPlayer()) return;
    // The cast relies on the check above: the main player is a `Player`.
    static_cast<Player&>(character).RemoveItemFromPrivateStash(itemId);
    gGameEngine->RemoveItemFromTransfer(itemId);
}

void TakeAndDestroy(Character& character, unsigned itemId) {
    constexpr int kAllUnits = -1;
    TakeOutOfStashes(character, itemId);
    // Takes the item out without destroying it, so that the next line does so exactly once,
    // wherever it was.
    character.TakeItemFromCharacter(itemId, kAllUnits, /*byStack=*/true, /*byRelicLevel=*/true, /*destroy=*/false);
    ObjectManager::DestroyObject(itemId);
}

// --- The enchanter's work --------------------------------------------------------------------------------------------

// False if the relic can't be re-created; it then stays in the equipment.
bool RecoverRelic(Character& character, ItemEquipment& equipment, unsigned recoveredId) {
    // The equipment must have a relic; `Execute` checks that before it calls this.
    const ItemReplicaInfo record = CopyRecord(*equipment.GetRelic(), recoveredId);
    Item* recovered = Item::CreateItem(record);
    // Nothing has been changed up to here, so a failure costs the character nothing.
    if (!recovered) return false;
    // The recovered copy replaces the socketed relic, which is destroyed. The equipment itself
    // follows on the next line and must not be used after that.
    ObjectManager::DestroyObject(equipment.RemoveRelic());
    TakeAndDestroy(character, equipment.GetObjectId());
    HandOver(character, &Character::GiveRecoveredItemToCharacter, *recovered, record);
    return true;
}

// The enchantment is always removed. The relic stays only if `onlyEnchantment` is set and there is an enchantment.
void StripEquipment(Character& character, ItemEquipment& equipment, bool onlyEnchantment) {
    if (!onlyEnchantment || !equipment.HasEnchantment()) ObjectManager::DestroyObject(equipment.RemoveRelic());
    ObjectManager::DestroyObject(equipment.RemoveEnchantment());
    // Removed parts may have bound the item, so both flags go back to what its database record
    // says.
    equipment.SetSoulbound(equipment.IsSoulboundInDBR());
    equipment.SetUntradeable(equipment.IsUntradeableInDBR());
    // Taken out first, or the item would lie in a stash and in the bags at once.
    TakeOutOfStashes(character, equipment.GetObjectId());
    // The equipment keeps its id, so it is the same item on each machine and doesn't need
    // `HandOver`.
    character.GiveRecoveredItemToCharacter(&equipment);
}

ItemReplicaInfo RollTinkeredRecord(const Item& item, const std::string& bonusTable) {
    ItemReplicaInfo record = CopyRecord(item, 0);
    // The new seed is drawn separately on each machine, so the records differ; with the id 0, only
    // the result on the character's own machine survives.
    record.seed = gGameEngine->GetRandomGen().GenerateSeed();
    record.relicBonus.clear();
    if (bonusTable.empty()) {
        if (record.relicName.empty()) record.var1 = 0;  // in equipment, it is the level of the socketed relic
    } else {
        LootRandomizerTable bonuses;
        bonuses.ManualLoad(bonusTable);
        // Seeded with the item's new seed, so the bonus follows from the record and the table.
        RandomUniform generator(record.seed);
        bonuses.GetRandomizerName(record.relicBonus, generator);
    }
    return record;
}

void PayForTinkering(Character& character, unsigned cost) {
    character.SubtractMoney(cost);
    character.TakeItemFromCharacter(gGameEngine->GetAetherName(), 1, /*byStack=*/false, /*byRelicLevel=*/false,
                                    /*destroy=*/true, /*inventoryOnly=*/false);
}

}  // namespace

void CreateArtifactConfigCmd::Execute() {
    auto* player = ObjectManager::GetObject<Player>(GetActorId());
    if (!player) return;
    const auto& [info] = m_arguments;
    const ItemReplicaInfo record{.itemId = info.itemId,
                                 .baseName = info.itemName,
                                 .prefixName = info.prefixName,
                                 .suffixName = info.suffixName,
                                 .seed = info.seed,
                                 .modifierName = info.modifierName};
    // Created before anything is paid, so a record that yields no item costs neither money nor
    // reagents.
    Item* item = Item::CreateItem(record);
    if (!item) return;
    if (info.completeRelic) CompleteIfRelic(*item);

    player->SubtractMoney(info.cost);
    TakeReagents(*player, info);
    HandOver(*player, &Character::GiveArtifactToCharacter, *item, record);
    player->GetPlayStats().ICrafted();
    if (const auto* artifact = DynamicCast<ItemArtifact>(item))
        player->GetPlayStats().ICraftedRelic(artifact->GetArtifactClass());
    // The record is the one the first unit was made from: an order for 3 adds two more with the
    // same seed.
    HandOverFurtherUnits(*player, &Character::GiveArtifactToCharacter, record, info.itemQuantity);
}

bool EnchanterRecoveryConfigCmd::Grant() const { return GetLiveItem(std::get<0>(m_arguments)) != nullptr; }

void EnchanterRecoveryConfigCmd::Execute() {
    const auto [itemId, recoveredId, recoverRelic, removeEnchantment] = m_arguments;
    auto* character = ObjectManager::GetObject<Character>(GetActorId());
    auto* equipment = DynamicCast<ItemEquipment>(GetLiveItem(itemId));
    if (!character || !equipment) return;
    const float factor = gGameEngine->GetDatabase().GetFloat("enchanterRecoveryFactor");
    // Worked out before the work begins, because the equipment may be destroyed or stripped by
    // then. An item worth 1000 with a factor of 0.25 costs 250.
    const unsigned price = ToUnsigned(static_cast<float>(equipment->GetItemCost(/*withStack=*/false)) * factor);

    // A request to recover a relic from equipment that has none falls back to stripping it.
    if (!recoverRelic || !equipment->HasRelic()) {
        StripEquipment(*character, *equipment, removeEnchantment);
    } else if (!RecoverRelic(*character, *equipment, recoveredId)) {
        // The relic couldn't be re-created and nothing was changed, so nothing is charged.
        return;
    }
    character->SubtractMoney(price);
}

void EnchanterDismantleConfigCmd::Execute() {
    auto* character = ObjectManager::GetObject<Character>(GetActorId());
    if (!character) return;
    const auto [itemId, quantity, bonusItemId, cost] = m_arguments;
    // The money is due only if the item is there. The item itself is the first unit; for a
    // quantity of 4, three more are made from the record.
    if (Item* item = GetLiveItem(itemId)) {
        const ItemReplicaInfo record = CopyRecord(*item, 0);  // before part of it is merged into a stack in the bags
        character->GiveDismantledItemToCharacter(item);
        character->SubtractMoney(cost);
        HandOverFurtherUnits(*character, &Character::GiveDismantledItemToCharacter, record, quantity);
    }
    // Handled apart from the main item, so the bonus is given even if that one is missing.
    if (Item* bonus = GetLiveItem(bonusItemId)) character->GiveDismantledBonusItemToCharacter(bonus);
}

void EnchanterTinkerConfigCmd::Execute() {
    auto* character = ObjectManager::GetObject<Character>(GetActorId());
    if (!character) return;
    const auto& [itemId, bonusTable, cost] = m_arguments;
    const Item* item = GetLiveItem(itemId);
    // Without the item the service is still paid for, and the character is told of the result with
    // a null item.
    if (!item) {
        PayForTinkering(*character, cost);
        return character->GiveTinkeredItemToCharacter(nullptr);
    }

    const ItemReplicaInfo record = RollTinkeredRecord(*item, bonusTable);
    Item* tinkered = Item::CreateItem(record);
    // Leaves before payment, so the old item stays and nothing is charged if the new one can't be
    // made.
    if (!tinkered) return;
    if (bonusTable.empty()) CompleteIfRelic(*tinkered);
    PayForTinkering(*character, cost);
    // The old item goes only now that its replacement exists; `item` is invalid from here on.
    TakeAndDestroy(*character, itemId);
    HandOver(*character, &Character::GiveTinkeredItemToCharacter, *tinkered, record);
}

void CleanseShrineConfigCmd::Execute() {
    const auto& [info] = m_arguments;
    auto* character = ObjectManager::GetObject<Character>(GetActorId());
    // Offerings are taken only if the shrine exists here as well.
    if (!character || !ObjectManager::GetObject<StaticShrine>(info.shrineId)) return;
    // Takes one unit for each entry, so a name listed twice costs two. The stashes are left alone.
    for (const std::string& offering : info.items) TakeFromBags(*character, offering, 1);
}

}  // namespace GAME
