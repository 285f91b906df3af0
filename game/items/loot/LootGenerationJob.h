#pragma once

#include <atomic>
#include <string>
#include <vector>

#include "engine/core/AsyncWorker.h"
#include "game/core/GameTypes.h"
#include "game/foundation/EquationAlgebra.h"
#include "game/items/ItemReplicaInfo.h"

namespace GAME {

class Item;
class LoadTable;
class RandomUniform;

// The inputs of a loot drop, captured when it was requested.
struct LootOrder {
    std::string tableName;
    unsigned level = 0;
    bool isInstanced = false;
    std::vector<unsigned> receivingPlayers;  // each gets separate loot; empty: one loot for all
    ChestClassification classification{};
    PlayerInfo players;
    std::string goldGenerator;                 // empty: no gold
    float goldChance = 0;                      // percent
    unsigned dropGroup = 0;                    // the owner id of the rolled items
    std::vector<ItemReplicaInfo> queuedItems;  // dropped in addition to the rolled items
};

// Rolls loot and creates the items on the worker thread. Its container owns it, doesn't touch it until it has finished,
// and then takes over the items.
class LootGenerationJob final : public IAsyncJob, public EquationAlgebraResolver {
public:
    explicit LootGenerationJob(LootOrder order) : m_order(std::move(order)) {}

    void Run() override;
    bool IsFinished() const { return m_isFinished.load(std::memory_order_acquire); }
    // Valid once the job has finished or was cancelled.
    const std::vector<unsigned>& GetItemIds() const { return m_itemIds; }

    bool ResolveEquationVariable(const char* name, float& value) const override;

private:
    struct LootEntry;

    void GenerateForPlayer(const LoadTable& table, unsigned playerId);
    int RollDropCount(const LoadTable& table) const;
    int EvaluateCount(const std::string& formula, const char* name) const;
    bool RollNewItem(const LoadTable& table, unsigned dropIndex, ItemReplicaInfo& item) const;
    bool RollLootEntry(const LoadTable& table, unsigned dropIndex, ItemReplicaInfo& item) const;
    void RollName(const LoadTable& table, const LootEntry& entry, RandomUniform&, ItemReplicaInfo& item) const;
    void GenerateGold(unsigned playerId);
    void CreateQueuedItems();
    const Item* CreateItem(const ItemReplicaInfo& record);
    void ShuffleItems();

    const LootOrder m_order;
    std::vector<unsigned> m_itemIds;
    std::atomic<bool> m_isFinished = false;
};

}  // namespace GAME
