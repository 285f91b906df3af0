/*
 * Turns an order into item objects, whose ids the container collects when the job is finished. For
 * each receiving player, Run rolls items from the table and then gold; afterwards it adds the
 * queued items and shuffles the ids. A table item is narrowed down in steps: RollDropCount decides
 * how many, RollLootEntry chooses a list of names, and RollName picks the name and affixes. The
 * order is only read, and the results gather in m_itemIds, so the finished flag has to be set
 * last.
 */
#include "game/items/loot/LootGenerationJob.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/items/loot/GoldGenerator.h"
#include "game/items/loot/LootLoader.h"

namespace GAME {

void LootGenerationJob::Run() {
    const LoadTable& table = ObjectManager::GetLoadTable(m_order.tableName);
    static const std::vector<unsigned> kNobody{0};
    // An empty list gives one pass for player 0, while three receiving players get three separate
    // rolls of items and gold.
    for (const unsigned playerId : m_order.receivingPlayers.empty() ? kNobody : m_order.receivingPlayers) {
        GenerateForPlayer(table, playerId);
        GenerateGold(playerId);
    }
    CreateQueuedItems();
    ShuffleItems();
    m_isFinished.store(true, std::memory_order_release);  // the container may delete the job from here on
}

bool LootGenerationJob::ResolveEquationVariable(const char* name, float& value) const {
    if (!m_order.players.ResolveEquationVariable(name, value)) return false;
    // Each player's instanced loot is rolled separately, so the formulas must not scale it by the
    // size of the group.
    if (m_order.isInstanced && IsSameEquationVariable(name, "numberOfPlayers")) value = 1;
    return true;
}

const Item* LootGenerationJob::CreateItem(const ItemReplicaInfo& record) {
    Item* item = Item::CreateItem(record);
    if (!item) return nullptr;
    item->SetOwner(record.ownerId);
    // Only items recorded here reach the container, which drops or destroys them.
    m_itemIds.push_back(item->GetObjectId());
    return item;
}

// --- From the loot table ---------------------------------------------------------------------------------------------

// Epic or legendary, and not only because of an affix.
static bool IsRareByItself(const Item& item) {
    const auto isRare = [](ItemClassification classification) {
        return classification == ItemClassification::Epic || classification == ItemClassification::Legendary;
    };
    // An item that an affix raised to epic passes this test but fails the next one, which reads
    // the class from the item's own record.
    if (!isRare(item.GetItemClassification())) return false;
    const std::string own = ObjectManager::GetLoadTable(item.GetObjectName()).GetString("itemClassification");
    return isRare(GameEngine::ResolveItemClassificationEnum(own));
}

void LootGenerationJob::GenerateForPlayer(const LoadTable& table, unsigned playerId) {
    const int count = BoundCount(RollDropCount(table), kItemLimit, m_order.tableName);
    for (int dropIndex = 0; dropIndex < count; ++dropIndex) {
        // The owner goes into the replica info, since the dropped copy is made from that alone, and items with the same
        // owner don't collide.
        ItemReplicaInfo record{.ownerId = m_order.dropGroup, .visiblePlayerId = playerId};
        // A failed roll costs only this drop; the next index has its own chances and is still
        // tried.
        if (!RollNewItem(table, static_cast<unsigned>(dropIndex), record)) continue;
        const Item* item = CreateItem(record);
        if (!item) continue;
        // RollNewItem looks for these names, so the later drops of this same job already avoid the
        // item.
        if (IsRareByItself(*item)) gGameEngine->RegisterEpicOrLegendaryItem(record.baseName);
    }
}

int LootGenerationJob::RollDropCount(const LoadTable& table) const {
    RandomUniformLocked& random = gGameEngine->GetRandomGen();
    const std::string minFormula = table.GetString("numSpawnMinEquation");
    const std::string maxFormula = table.GetString("numSpawnMaxEquation");
    if (!minFormula.empty() && !maxFormula.empty()) {
        // Sorting the two results allows for formulas in the wrong order: 4 and 2 still give a
        // range from 2 to 4.
        const auto [lower, higher] = std::minmax({EvaluateCount(minFormula, "min"), EvaluateCount(maxFormula, "max")});
        return random.IGenerate(lower, higher);
    }

    std::vector<int> weights;  // for dropping zero, one, two... items
    table.GetIntArray("numberWeights", weights);
    unsigned total = 0;
    for (const int weight : weights) total += static_cast<unsigned>(weight);
    if (total == 0 && minFormula.empty() != maxFormula.empty()) {
        const char* missing = minFormula.empty() ? "numSpawnMinEquation" : "numSpawnMaxEquation";
        ReportMistake(table.GetName(), std::string("without \"") + missing + "\" it never gives an item");
    }
    const auto roll = static_cast<unsigned>(random.IGenerate(0, static_cast<int>(total)));
    unsigned sum = 0;
    // With weights of 50, 30 and 20, a roll of 60 passes the first sum, 50, and stops at the
    // second, 80, which gives one item.
    for (size_t count = 0; count < weights.size(); ++count) {
        sum += static_cast<unsigned>(weights[count]);
        if (sum >= roll) return static_cast<int>(count);
    }
    return 0;
}

int LootGenerationJob::EvaluateCount(const std::string& formula, const char* name) const {
    EquationAlgebra equation;
    if (!equation.Compile(formula.c_str())) gEngine->Log(kLogFailure, "LootContainer: Invalid %sEquation!", name);
    // Passing the job itself lets the formula read the player variables through
    // ResolveEquationVariable. A negative result counts as no items.
    return std::max(0, ToInt(equation.Evaluate(*this)));
}

// Rare items that have dropped before, and formulas that the players already know, are rerolled a few times.
bool LootGenerationJob::RollNewItem(const LoadTable& table, unsigned dropIndex, ItemReplicaInfo& item) const {
    constexpr int kMaxRolls = 6;
    for (int roll = 1; RollLootEntry(table, dropIndex, item); ++roll) {
        const bool isKnown =
            gGameEngine->HasDroppedEpicOrLegendaryItem(item.baseName) || gGameEngine->IsItemInFormulas(item.baseName);
        // After five known items in a row, the sixth roll is accepted whatever it gives, so a
        // table of known items still drops something.
        if (!isKnown || roll == kMaxRolls) return true;
    }
    return false;
}

// One of a table's lists of names, which a roll chooses by its running total.
struct LootGenerationJob::LootEntry {
    // The sum of the chances up to and including this list.
    float runningTotal;
    std::string nameKey, weightKey;
};

// The table has six lists of names, each with a weight for the first item, the second and so on.
bool LootGenerationJob::RollLootEntry(const LoadTable& table, unsigned dropIndex, ItemReplicaInfo& item) const {
    constexpr unsigned kNumEntries = 6;
    std::vector<LootEntry> entries;
    float total = 0;
    for (unsigned i = 1; i <= kNumEntries; ++i) {
        const std::string key = "loot" + std::to_string(i);
        std::vector<float> chances;
        table.GetFloatArray(key + "Chance", chances);
        // A list takes no part if its chances don't reach this drop index or if its chance is 0.
        if (dropIndex >= chances.size() || !(chances[dropIndex] > 0)) continue;
        total += chances[dropIndex];
        entries.push_back({total, key + "Name", key + "Weight"});
    }

    RandomUniformLocked& random = gGameEngine->GetRandomGen();
    // One draw from the shared generator seeds a private one, which then supplies the name, the
    // affixes and the item's seed.
    RandomUniform generator(random.GenerateSeed());
    const float roll = random.FGenerate(0, total);
    // Chances of 10 and 30 give running totals of 10 and 40, so a roll of 25 picks the second
    // list. With no lists, nothing is found and the name stays as it was.
    const auto entry = std::ranges::find_if(entries, [roll](const LootEntry& e) { return e.runningTotal >= roll; });
    if (entry != entries.end()) RollName(table, *entry, generator, item);
    return !item.baseName.empty();
}

void LootGenerationJob::RollName(const LoadTable& table, const LootEntry& entry, RandomUniform& generator,
                                 ItemReplicaInfo& item) const {
    constexpr unsigned kNumNames = 6;
    RandomizerWeightModifiers modifiers;
    gGameEngine->GetChestLootWeightModifiers(m_order.classification, modifiers);
    LootLoader loader;
    loader.SetLevel(m_order.level, m_order.players.averagePlayerLevel);
    loader.SetNoBrokenItems(true);
    loader.SetRandomizerWeightModifiers(modifiers);
    loader.Load(table, entry.nameKey.c_str(), entry.weightKey.c_str(), kNumNames, m_order.players.gameDifficulty);
    // A rerolled item must not keep the previous roll's affixes.
    item.prefixName.clear();
    item.suffixName.clear();
    loader.GetLootName(item.baseName, item.prefixName, item.suffixName, generator);
    item.seed = generator.GenerateSeed();
}

// --- Gold and queued items -------------------------------------------------------------------------------------------

void LootGenerationJob::GenerateGold(unsigned playerId) {
    // A chance of 0 means no gold here, but GoldGenerator takes 0 as always, so it must not get
    // that far.
    if (m_order.goldGenerator.empty() || !(m_order.goldChance > 0)) return;
    GoldGenerator generator;
    generator.LoadFromDatabase(m_order.goldGenerator);
    generator.SetChance(m_order.goldChance);
    // Both levels come from the order, so generatorLevel and currentPlayerLevel are equal in the
    // formulas.
    generator.SetGeneratorLevel(static_cast<float>(m_order.level));
    generator.SetPlayerLevel(static_cast<float>(m_order.level));
    generator.SetLootMode(m_order.isInstanced ? LootMode::Instanced : LootMode::Shared);
    std::vector<ItemReplicaInfo> piles;
    generator.RunGenerator(piles, playerId);
    for (ItemReplicaInfo& pile : piles) {
        // RunGenerator leaves the owner unset; CreateItem reads it from the record.
        pile.ownerId = m_order.dropGroup;
        CreateItem(pile);
    }
}

void LootGenerationJob::CreateQueuedItems() {
    // These keep the owner and the visibility they were queued with.
    for (const ItemReplicaInfo& item : m_order.queuedItems) CreateItem(item);
}

void LootGenerationJob::ShuffleItems() {
    for (size_t i = 1; i < m_itemIds.size(); ++i) {
        // Each item swaps with one at or before its own position: at index 2, the partner is 0, 1
        // or 2. This mixes gold, queued items and the loot of different players, which would
        // otherwise drop in blocks.
        std::swap(m_itemIds[i], m_itemIds[static_cast<size_t>(GameRand()) % (i + 1)]);
    }
}

}  // namespace GAME
