/*
 * Creates the items of a gift, shows them, hands them over and clears up what is left. OnActivate
 * makes the real items and keeps their records, Execute passes them to the player, and
 * OnDeactivate or the destructor destroys the rest. Items are held by id and looked up at each
 * use. The loot table variant replaces only GenerateItem.
 */
#include <algorithm>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/items/loot/LootBase.h"
#include "game/player/Player.h"
#include "game/quests/ScriptableActionKinds.h"

namespace GAME {

ScriptableAction_GiveItem::~ScriptableAction_GiveItem() { DeleteUnusedItems(); }

// The lowest int is raised by one, to -2147483647, because Execute negates the count and the
// lowest int has no positive counterpart.
void ScriptableAction_GiveItem::Read(BinaryReader& reader) {
    reader.ReadString(m_record);
    // A negative count takes that many items.
    const int count = std::max(reader.ReadInt32(), -std::numeric_limits<int>::max());
    m_count = BoundCount(count, kItemLimit, "A gift of " + m_record);
}

void ScriptableAction_GiveItem::OnActivate() {
    if (m_count < 1) return;
    // This must come before m_areGiven is reset: the flag still tells whether the previous gifts
    // went to the player, and those must not be destroyed.
    DeleteUnusedItems();
    m_gifts.clear();
    m_areGiven = false;
    if (m_seed == 0) m_seed = gGameEngine->GetRandomGen().GenerateSeed();
    m_random = RandomUniform(m_seed);
    for (int i = 0; i < m_count; ++i) {
        if (const Item* item = GenerateItem())
            item->GetItemReplicaInfo(m_gifts.emplace_back().record);
        else
            gEngine->Log(kLogInvalid, "ScriptableAction_GiveItem - unable to create item '%s'!", m_record.c_str());
    }
}

// Items are given once per activation, and only if there is a player to take them.
void ScriptableAction_GiveItem::Execute(Entity*) {
    Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    // Taking comes before the test of m_areGiven, so it happens on every call. A count of -3 asks
    // for 3 items.
    if (m_count < 0)
        player->TakeItemFromCharacter(m_record, -m_count, /*byStack=*/false, /*byRelicLevel=*/true, /*destroy=*/true,
                                      /*inventoryOnly=*/false);
    if (m_areGiven) return;
    // From here on the gifts belong to the player, and DeleteUnusedItems destroys only the copies
    // made for display.
    m_areGiven = true;
    for (const Gift& gift : m_gifts)
        if (Item* item = ObjectManager::GetObject<Item>(gift.record.itemId)) player->GiveItemToCharacter(item, false);
}

void ScriptableAction_GiveItem::OnDeactivate() { DeleteUnusedItems(); }

void ScriptableAction_GiveItem::DeleteUnusedItems() {
    for (const Gift& gift : m_gifts) {
        if (!m_areGiven) ObjectManager::DestroyObject(gift.record.itemId);
        ObjectManager::DestroyObject(gift.shownId);
    }
}

Item* ScriptableAction_GiveItem::GetItem(unsigned index) {
    if (index >= m_gifts.size()) return nullptr;
    Gift& gift = m_gifts[index];
    if (Item* item = ObjectManager::GetObject<Item>(gift.record.itemId)) return item;
    if (Item* item = ObjectManager::GetObject<Item>(gift.shownId)) return item;
    ItemReplicaInfo record = gift.record;
    // The id belongs to the gift itself, so the copy is created without one and its own id is kept
    // in shownId.
    record.itemId = 0;
    Item* shown = Item::CreateItem(record);
    gift.shownId = shown ? shown->GetObjectId() : 0;
    return shown;
}

Item* ScriptableAction_GiveItem::GenerateItem() {
    return Item::CreateItem({.baseName = m_record, .seed = m_random.GenerateSeed()});
}

Item* ScriptableAction_GiveRandomItem::GenerateItem() {
    const Player* player = gGameEngine->GetMainPlayer();
    const std::string tableClass = ObjectManager::GetLoadTable(m_record).GetString("Class");
    if (!player || (tableClass != "LootItemTable_DynWeight" && tableClass != "LootMasterTable")) return nullptr;
    auto* table = ObjectManager::CreateObjectFromFile<LootBase>(m_record);
    if (!table) return nullptr;

    PlayerInfo players;
    gGameEngine->GetPlayerInfo(players);
    table->SetLevel(player->GetCharLevel(), players.averagePlayerLevel);
    if (tableClass == "LootMasterTable") table->SetNoBrokenItems(/*request=*/true, /*value=*/true);
    ItemReplicaInfo record;
    int depth = LootBase::kMaxDepth;
    table->GetLootName(record.baseName, record.prefixName, record.suffixName, m_random, depth);
    ObjectManager::DestroyObject(table);
    // The seed is drawn after the loot, from the same generator; another order would yield other
    // items from the same m_seed.
    record.seed = m_random.GenerateSeed();
    return Item::CreateItem(record);
}

}  // namespace GAME
