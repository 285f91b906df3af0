/*
 * Rolls one generator's offers from a market record and queues them at its market. Refresh picks
 * the source: a master loot table, the loot table that a level table gives for the level, or the
 * item names listed under the key itself. Candidates pass through AddIfUnique, which gathers them
 * in m_rolled, and Upload then empties that list into the market. SetMarket has to come before
 * Refresh, or the rolled offers are dropped.
 */
#include "game/inventory/trade/MarketMiniMart.h"

#include <algorithm>
#include <utility>

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/RecordNumbers.h"
#include "game/inventory/trade/FactionMarketClient.h"
#include "game/items/loot/LootMasterTable.h"

namespace GAME {

// --- Rolling ---------------------------------------------------------------------------------------------------------

// The count is drawn even when there is nothing to sell: the stock of all later generators depends on that.
void MarketMiniMart::Refresh(const LoadTable& record, unsigned level, RandomUniform& generator,
                             FactionMarket_Type tier) {
    const unsigned count = generator.IGenerate(GetNumItemsMin(record), GetNumItemsMax(record));
    const unsigned duplicatesAllowed = GetDuplicatesAllowed(record);
    const auto rollFrom = [&](LootBase& table) {
        table.SetNoBrokenItems(/*request=*/true, /*value=*/false);
        table.SetLevel(level, level);
        for (unsigned i = 0; i < count; ++i) LoadItem(&table, generator, duplicatesAllowed, tier);
    };

    const std::string key = GetTableName();
    Object* source = key.empty() ? nullptr : ObjectManager::CreateObjectFromFile(record.GetString(key));
    if (auto* masterTable = DynamicCast<LootMasterTable>(source)) {
        rollFrom(*masterTable);
    } else if (const auto* levels = DynamicCast<LevelTable>(source)) {
        // A level table only leads to another record, so the loot table made from that record
        // lives just for this roll.
        auto* table = ObjectManager::CreateObjectFromFile<LootBase>(levels->GetRecordForLevel(static_cast<int>(level)));
        if (table) rollFrom(*table);
        ObjectManager::DestroyObject(table);
    } else if (!key.empty()) {
        // The key leads to neither kind of table, so its strings are taken as item names. The
        // count drawn above doesn't limit them.
        OfferListedItems(record, generator, tier);
    }
    ObjectManager::DestroyObject(source);
    UploadItems();
}

void MarketMiniMart::OfferListedItems(const LoadTable& record, RandomUniform& generator, FactionMarket_Type tier) {
    const unsigned duplicatesAllowed = GetDuplicatesAllowed(record);
    for (const std::string& name : record.GetStringArray(GetTableName())) {
        MarketMiniMartInfo offer{.info = {.baseName = name}, .tier = tier};
        AddIfUnique(offer, duplicatesAllowed, generator);
    }
}

void MarketMiniMart::LoadItem(LootBase* table, RandomUniform& generator, unsigned duplicatesAllowed,
                              FactionMarket_Type tier) {
    constexpr int kMaxAttempts = 5;
    int depth = LootBase::kMaxDepth;  // all attempts share it
    // Only a refused offer costs another attempt. After five refusals the item is given up, so a
    // market can get fewer offers than the count.
    for (int attempt = 0; table && attempt < kMaxAttempts; ++attempt) {
        MarketMiniMartInfo offer{.tier = tier};
        table->GetLootName(offer.info.baseName, offer.info.prefixName, offer.info.suffixName, generator, depth);
        if (AddIfUnique(offer, duplicatesAllowed, generator)) return;
    }
}

// With 2 duplicates allowed, the first roll of an offer is stored with 0, the next two raise that
// to 2, and the fourth returns false. A roll without a base name isn't stored but returns true, so
// LoadItem doesn't try again.
bool MarketMiniMart::AddIfUnique(MarketMiniMartInfo& offer, unsigned duplicatesAllowed, RandomUniform& generator) {
    const auto same = std::ranges::find_if(m_rolled, [&offer](const MarketMiniMartInfo& rolled) {
        return rolled.info.baseName == offer.info.baseName && rolled.info.prefixName == offer.info.prefixName &&
               rolled.info.suffixName == offer.info.suffixName;
    });
    if (same != m_rolled.end()) {
        if (same->duplicates >= duplicatesAllowed) return false;
        ++same->duplicates;
    } else if (!offer.info.baseName.empty()) {
        // Only a new offer draws a seed. The comparison above ignores seeds, and duplicates share
        // the seed of the first copy.
        offer.info.seed = generator.GenerateSeed();
        offer.duplicates = 0;
        m_rolled.push_back(offer);
    }
    return true;
}

// Nothing sells out at a faction's merchant, so only limited stock has a use for duplicates.
void MarketMiniMart::Upload(bool isUnlimited) {
    auto* factionMarket = dynamic_cast<FactionMarketClient*>(m_market);
    // Taking the list out leaves m_rolled empty for the next Refresh, even if a missing market
    // ends the loop at once.
    for (const MarketMiniMartInfo& offer : std::exchange(m_rolled, {})) {
        if (!m_market) return;
        if (factionMarket) {
            factionMarket->QueueTierItem(offer.tier, offer);
        } else if (isUnlimited) {
            m_market->QueueStaticItem(GetMarketType(), offer);
        } else {
            // The first copy isn't in the count, hence the "<=": 2 duplicates queue three items.
            for (unsigned i = 0; i <= offer.duplicates; ++i) m_market->QueueStockItem(GetMarketType(), offer);
        }
    }
}

// --- Keys ------------------------------------------------------------------------------------------------------------

unsigned MarketMiniMart::ReadCount(const LoadTable& record, const std::string& key) const {
    // Counts and duplicates get the same limit, 600, that MarketServer checks slots against.
    return BoundCount(ReadUnsigned(record, key), kMarketSlotLimit, m_market ? m_market->GetMarketFileName() : key);
}

unsigned MarketRowMiniMart::ReadNum(const LoadTable& record, const char* ending) const {
    // Goods "Axe" read "marketNumAxeMin" and "marketNumAxeMax". Without goods both bounds are 0.
    return m_row.goods ? ReadCount(record, std::string("marketNum") + m_row.goods + ending) : 0;
}

std::string MarketRowMiniMart::GetTableName() const {
    // If this is empty, Refresh still draws its count but rolls nothing.
    return m_row.goods ? std::string("market") + m_row.goods + "Table" : m_row.listKey;
}

unsigned MarketRowMiniMart::GetDuplicatesAllowed(const LoadTable& record) const {
    return m_row.duplicatesKey ? ReadCount(record, m_row.duplicatesKey) : 0;
}

}  // namespace GAME
