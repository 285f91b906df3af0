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

// What a drop of loot is made from, as things stood when it was asked for.
struct LootOrder {
    std::string tableName;
    unsigned level = 0;
    bool isInstanced = false;
    std::vector<unsigned> receivingPlayers;  // each has loot of his own; none: one loot for everybody
    ChestClassification classification{};
    PlayerInfo players;
    std::string goldGenerator;                 // empty: no gold
    float goldChance = 0;                      // percent
    unsigned dropGroup = 0;                    // owns what is rolled
    std::vector<ItemReplicaInfo> queuedItems;  // drop besides what is rolled
};

// Rolls loot and makes the items, on the worker's thread. Its container keeps it, leaves it alone until it has
// finished, and takes the items over.
class LootGenerationJob final : public IAsyncJob, public EquationAlgebraResolver {
public:
    explicit LootGenerationJob(LootOrder order) : m_order(std::move(order)) {}

    void Run() override;
    bool IsFinished() const { return m_isFinished.load(std::memory_order_acquire); }
    const std::vector<unsigned>& GetItemIds() const { return m_itemIds; }  // once it has finished, or never starts

    bool ResolveEquationVariable(const char* name, float& value) const override;

private:
    void GenerateForPlayer(const LoadTable& table, unsigned playerId);
    int RollDropCount(const LoadTable& table) const;
    int EvaluateCount(const std::string& formula, const char* name) const;
    bool RollNewItem(const LoadTable& table, unsigned dropIndex, ItemReplicaInfo& item) const;
    bool RollLootEntry(const LoadTable& table, unsigned dropIndex, ItemReplicaInfo& item) const;
    void GenerateGold(unsigned playerId);
    void CreateQueuedItems();
    const Item* CreateItem(const ItemReplicaInfo& record);
    void ShuffleItems();

    const LootOrder m_order;
    std::vector<unsigned> m_itemIds;
    std::atomic<bool> m_isFinished = false;
};

}  // namespace GAME
