// A monster's loot other than its equipment.
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/events/EngineEvents.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/DeathHandlers.h"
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

// Does nothing when called again, which would double the loot.
void ControllerMonster::DropLoot() {
    const Monster* monster = GetMonster();
    if (!monster || m_loot) return;
    m_loot = std::make_unique<LootContainer>();
    LootContainer& loot = *m_loot;
    loot.Load(this, nullptr, true);
    loot.SetLootLevel(monster->GetCharLevel());

    std::vector<ItemReplicaInfo> items;
    GetDropMiscItems(items);
    const bool isShared = gGameEngine->GetLootMode() == LootMode::Shared;
    for (const ItemReplicaInfo& item : items) isShared ? loot.AddItem(item) : loot.AddItemForRandomPlayer(item);
    for (const Monster::PerPlayerItemDrop& drop : monster->GetDropPerPlayerItems()) {
        if (GameRand() % 10 > drop.chance) continue;
        ItemReplicaInfo item;
        item.baseName = drop.itemName;
        loot.AddItemForEachPlayer(item);
    }
    loot.GenerateLoot();

    constexpr unsigned kAtOnce = 1000;
    constexpr int kIntervalMs = 200;
    const auto numPlayers = static_cast<int>(gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame().size());
    loot.StartDrop(kAtOnce, kIntervalMs / std::max(numPlayers, 1));
    loot.Update(0);
    m_unloadingHandler.Register();  // after the loot's handler: the loot must drop before the bones rise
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

// The proxy gets its place before it loads, because the levels of its monsters depend on the place. A controller that
// hasn't got its monster yet is called again in the monster's first update.
void ControllerMonster::SetTreasureProxy(const std::string& record, bool replace) {
    const Monster* monster = GetMonster();
    if (!monster || record.empty() || (GetTreasureProxy() && !replace)) return;
    ObjectManager::DestroyObject(m_treasureProxy);
    auto* proxy = ObjectManager::CreateObjectFromFile<Proxy>(record, 0, /*load=*/false);
    m_treasureProxy = proxy ? proxy->GetObjectId() : 0;
    if (!proxy) return;
    proxy->SetLimitsLocation(monster->GetCoords());
    ObjectManager::LoadObjectData(proxy);
}

void ControllerMonster::PlaceTreasureProxy() {
    const Monster* monster = GetMonster();
    Proxy* proxy = GetTreasureProxy();
    if (monster && proxy && gEngine->GetWorld()->AddEntity(proxy, monster->GetCoords(), true)) m_treasureProxy = 0;
}

// When its level is left, a dying monster is saved as a corpse or not at all. So what rises from its bones, and its
// treasure, are placed now and not in the "Dead" state. If a new monster has risen, it takes over the treasure.
void ControllerMonster::OnLevelUnloading(const GameEvent_LevelUnloading& event) {
    Monster* monster = GetMonster();
    if (!monster || monster->GetRegion() != event.region) return;
    monster->GetDeathHandlers().SpawnNow();
    if (GetMonster() == monster) PlaceTreasureProxy();
}

Proxy* ControllerMonster::GetTreasureProxy() const { return ObjectManager::GetObject<Proxy>(m_treasureProxy); }

}  // namespace GAME
