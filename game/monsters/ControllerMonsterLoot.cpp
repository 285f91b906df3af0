// What a monster leaves behind besides the things that it wears.
#include <algorithm>

#include "engine/core/Random.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/core/SimulationInformation.h"
#include "game/items/Item.h"
#include "game/items/loot/LootLoader.h"
#include "game/items/loot/MiscItems.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/world/spawning/Proxy.h"

namespace GAME {

// A second call would double the loot.
void ControllerMonster::DropLoot() {
    const Monster* monster = GetMonster();
    if (!monster || m_loot.HasStarted()) return;
    m_loot.Load(this, nullptr, true);
    m_loot.SetLootLevel(monster->GetCharLevel());

    std::vector<ItemReplicaInfo> items;
    GetDropMiscItems(items);
    const bool isShared = gGameEngine->GetLootMode() == LootMode::Shared;
    for (const ItemReplicaInfo& item : items) isShared ? m_loot.AddItem(item) : m_loot.AddItemForRandomPlayer(item);
    for (const Monster::PerPlayerItemDrop& drop : monster->GetDropPerPlayerItems()) {
        if (GameRand() % 10 > drop.chance) continue;
        ItemReplicaInfo item;
        item.baseName = drop.itemName;
        m_loot.AddItemForEachPlayer(item);
    }
    m_loot.GenerateLoot();

    constexpr unsigned kAtOnce = 1000;
    constexpr int kIntervalMs = 200;
    const auto numPlayers = static_cast<int>(gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame().size());
    m_loot.StartDrop(kAtOnce, kIntervalMs / std::max(numPlayers, 1));
    m_loot.Update(0);
}

void ControllerMonster::GetDropMiscItems(std::vector<ItemReplicaInfo>& out) const {
    const Monster* monster = GetMonster();
    if (!monster) return;
    PlayerInfo players;
    gGameEngine->GetPlayerInfo(players);
    RandomizerWeightModifiers weights;
    gGameEngine->GetMonsterLootWeightModifiers(monster->GetMonsterClassification(), weights);
    LootLoader loader;
    loader.SetLevel(monster->GetCharLevel(), players.averagePlayerLevel);
    loader.SetRandomizerWeightModifiers(weights);
    if (monster->GetMonsterClassification() != MonsterClassification::Common) loader.SetNoBrokenItems(true);
    RollMiscItems(monster->GetObjectName(), loader, out);
}

WorldCoords ControllerMonster::GetLootDropCoords() const {
    const Monster* monster = GetMonster();
    if (!monster) return {};
    Coords centre;
    centre.origin = monster->GetCenterOfMass();
    return monster->GetCoords() * centre;
}

void ControllerMonster::WriteSimulationInformation() const {
    std::vector<ItemReplicaInfo> records;
    GetDropMiscItems(records);
    for (const ItemReplicaInfo& record : records) {
        Item* item = Item::CreateItem(record);
        if (!item) continue;
        gGameEngine->GetSimulationInformation().CountItem(item->GetObjectId());
        ObjectManager::DestroyObject(item);
    }
}

// --- Treasure --------------------------------------------------------------------------------------------------------

void ControllerMonster::SetTreasureProxy(const std::string& record, bool replace) {
    if (record.empty() || (GetTreasureProxy() && !replace)) return;
    ObjectManager::DestroyObject(m_treasureProxy);
    const Proxy* proxy = ObjectManager::CreateObjectFromFile<Proxy>(record);
    m_treasureProxy = proxy ? proxy->GetObjectId() : 0;
}

Proxy* ControllerMonster::GetTreasureProxy() const { return ObjectManager::GetObject<Proxy>(m_treasureProxy); }

}  // namespace GAME
