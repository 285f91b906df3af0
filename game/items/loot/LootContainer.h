#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/events/EventManager.h"
#include "engine/geometry/WorldPosition.h"
#include "game/core/GameTypes.h"
#include "game/items/ItemReplicaInfo.h"

namespace GAME {

class LoadTable;
class LootGenerationJob;
struct GameEvent_LevelUnloading;

// Whatever drops loot.
class ILootContainer {
public:
    virtual WorldCoords GetLootDropCoords() const = 0;
    virtual float GetLootDropRadius() const = 0;
    virtual unsigned GetLootDropGroup() const = 0;  // an object id: the owner of the items

protected:
    ~ILootContainer() = default;
};

// One drop of loot, from the settings to the items on the ground. A member of what drops it, which says what there is,
// has the items made, starts the drop and updates it every frame. Another thread makes the items, so that a death costs
// the game nothing. Loot that is due when its level is unloaded is laid on the ground at once; what else hasn't dropped
// by the end goes with the container.
class LootContainer {
public:
    LootContainer();
    ~LootContainer();
    LootContainer(const LootContainer&) = delete;
    LootContainer& operator=(const LootContainer&) = delete;

    // The record names tables and gold, if any. Items for which all players are too far on can be kept back.
    void Load(ILootContainer* owner, const LoadTable* record, bool preventEasyDrops);
    void SetLootLevel(unsigned level) { m_lootLevel = level; }
    void SetReceivingPlayers(std::vector<unsigned> playerIds) { m_receivingPlayers = std::move(playerIds); }

    // What drops besides: before the loot is made.
    void AddItem(const ItemReplicaInfo& item) { m_queuedItems.push_back(item); }
    void AddItemForEachPlayer(const ItemReplicaInfo&);
    void AddItemForRandomPlayer(const ItemReplicaInfo&);

    void GenerateLoot();  // once, and only where the game is decided
    void SetDue();        // before the drop starts, when the owner would be saved as emptied already
    void StartDrop(unsigned itemsPerStep, int intervalMs);
    void StartSharedDrop(unsigned itemsPerStep);  // the more players there are, the quicker the steps
    void Update(int elapsedMs);

    bool IsGenerated() const { return m_isGenerated; }
    bool HasStarted() const { return m_hasStarted; }
    bool IsDone() const { return m_hasStarted && !m_job && m_itemIds.empty(); }  // nothing more will come

private:
    void StartGenerationJob(unsigned level, std::vector<unsigned> players);
    unsigned ChooseLevel() const;
    unsigned GetLevelOfPlace() const;
    void TakeItemsFromJob();
    bool IsTooEasy() const;
    void DropItem(const WorldCoords& place);
    void OnLevelUnloading(const GameEvent_LevelUnloading&);

    ILootContainer* m_owner = nullptr;
    bool m_isInstanced = false;  // every player has loot of his own
    bool m_preventsEasyDrops = false;
    unsigned m_minLevel = 0, m_maxLevel = 0;
    unsigned m_lootLevel = 0;
    ChestClassification m_classification{};
    std::string m_tableName;
    std::string m_goldGenerator;
    float m_goldChance = 0;                    // percent
    std::vector<unsigned> m_receivingPlayers;  // of instanced loot; none: everybody
    std::vector<ItemReplicaInfo> m_queuedItems;

    bool m_isGenerated = false;
    PlayerInfo m_players;  // when the loot was made
    std::unique_ptr<LootGenerationJob> m_job;
    std::vector<unsigned> m_itemIds;  // to drop, the last first

    EventHandler<LootContainer, GameEvent_LevelUnloading> m_unloadingHandler;
    bool m_isDue = false;
    bool m_hasStarted = false;
    unsigned m_itemsPerStep = 0;
    int m_dropInterval = 200, m_dropTimer = 0;  // ms
};

}  // namespace GAME
