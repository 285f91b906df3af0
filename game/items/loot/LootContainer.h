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

// Implemented by objects that drop loot.
class ILootContainer {
public:
    virtual WorldCoords GetLootDropCoords() const = 0;
    virtual float GetLootDropRadius() const = 0;
    virtual unsigned GetLootDropGroup() const = 0;  // an object id: the owner of the items

protected:
    ~ILootContainer() = default;
};

// One drop of loot, from the settings to the items on the ground. A member of the object that drops it, which loads it,
// calls GenerateLoot, starts the drop and updates it every frame. The items are created on the worker thread, so a
// death doesn't stall the frame. Loot that is due when its level unloads is put on the ground at once; other undropped
// items are destroyed with the container.
class LootContainer {
public:
    LootContainer();
    ~LootContainer();
    LootContainer(const LootContainer&) = delete;
    LootContainer& operator=(const LootContainer&) = delete;

    // The record, if any, names the tables and the gold. `preventEasyDrops` withholds the items when the players are
    // far above their level.
    void Load(ILootContainer* owner, const LoadTable* record, bool preventEasyDrops);
    void SetLootLevel(unsigned level) { m_lootLevel = level; }
    void SetReceivingPlayers(std::vector<unsigned> playerIds) { m_receivingPlayers = std::move(playerIds); }

    // Extra items to drop; add them before GenerateLoot.
    void AddItem(const ItemReplicaInfo& item) { m_queuedItems.push_back(item); }
    void AddItemForEachPlayer(const ItemReplicaInfo&);
    void AddItemForRandomPlayer(const ItemReplicaInfo&);

    void GenerateLoot();  // once, and only on the authority
    void SetDue();  // marks the loot as due before the drop starts, if the owner would already be saved as emptied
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
    bool m_isInstanced = false;  // each player gets separate loot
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
    PlayerInfo m_players;  // as of GenerateLoot
    std::unique_ptr<LootGenerationJob> m_job;
    std::vector<unsigned> m_itemIds;  // to drop, the last first

    EventHandler<LootContainer, GameEvent_LevelUnloading> m_unloadingHandler;
    bool m_isDue = false;
    bool m_hasStarted = false;
    unsigned m_itemsPerStep = 0;
    int m_dropInterval = 200, m_dropTimer = 0;  // ms
};

}  // namespace GAME
