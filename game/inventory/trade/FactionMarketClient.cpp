/*
 * Keeps a market whose goods are sorted by faction tier. A refresh walks the tiers in one fixed
 * order with one shared generator. Queued offers carry their tier along, and each Update turns at
 * most one of them into a display item on that tier's shelf. The tier then stays on the entry,
 * where MatchesFactionLevel reads it to decide whether the player's standing is high enough to
 * buy.
 */
#include "game/inventory/trade/FactionMarketClient.h"

#include <iterator>

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"

namespace GAME {

namespace {

struct MarketTier {
    const char* levelName;  // the faction level that the tier requires
    const char* recordKey;
    Market_TypeEnum tab;
};

// Indexed by FactionMarket_Type.
constexpr MarketTier kMarketTiers[] = {
    {"Friendly", "friendlyNormalTable", Market_TypeEnum::Melee},
    {"Respected", "respectedNormalTable", Market_TypeEnum::Ranged},
    {"Honored", "honoredNormalTable", Market_TypeEnum::Armor},
    {"Revered", "reveredNormalTable", Market_TypeEnum::Misc},
};

// Null for a value outside the table. The cast to size_t would turn a negative value into a huge
// index, so the one comparison covers both ends.
const MarketTier* FindMarketTier(FactionMarket_Type tier) {
    const auto index = static_cast<size_t>(tier);
    return index < std::size(kMarketTiers) ? &kMarketTiers[index] : nullptr;
}

}  // namespace

FactionMarketClient::FactionMarketClient(GameEngineClientServicesModule* owner, unsigned merchantId)
    : MarketClient(owner, merchantId) {
    SetShelfSize(320, 480);
}

void FactionMarketClient::Update(int) {
    RequestUpdateOnce();
    if (!m_pendingTierItems.empty()) CreateNextTierItem();
}

void FactionMarketClient::OpenMarket(Market_TypeEnum& tab, const Vec2& position) {
    OpenAtFullestOf({kMarketTiers[0].tab, kMarketTiers[1].tab, kMarketTiers[2].tab, kMarketTiers[3].tab}, tab,
                    position);
}

bool FactionMarketClient::MatchesFactionLevel(unsigned itemId) const {
    const MarketItemEntry* entry = Find(m_staticItems, itemId);
    // Buy-back has no tier, so it passes at any standing; an id in neither list fails.
    if (!entry) return Find(m_buyBack, itemId) != nullptr;
    const MarketTier* tier = FindMarketTier(entry->tier);
    return tier && static_cast<float>(GetStanding()) >= gGameEngine->GetFactionLevelValue(tier->levelName);
}

// The server keeps no slots for this market.
void FactionMarketClient::ReturnToStock(const MarketItemEntry&, unsigned soldItemId) {
    ObjectManager::DestroyObject(soldItemId);
}

// --- Rolling the tiers -----------------------------------------------------------------------------------------------

void FactionMarketClient::Refresh(RandomUniform& generator) {
    Clear();
    if (GetMarketFileName().empty()) return;
    const LoadTable& market = ObjectManager::GetLoadTable(GetMarketFileName());
    for (size_t tier = 0; tier < std::size(kMarketTiers); ++tier) {
        // The market record names one record per tier: for index 2 the name is read from
        // honoredNormalTable.
        const LoadTable& record = ObjectManager::GetLoadTable(market.GetString(kMarketTiers[tier].recordKey));
        Roll<MarketWeapon, MarketArmor, MarketMisc_Potion, MarketMisc_List>(record, generator,
                                                                            static_cast<FactionMarket_Type>(tier));
    }
    Roll<MarketMisc_Static>(market, generator, FactionMarket_Type::Friendly);
}

void FactionMarketClient::Clear() {
    MarketClient::Clear();
    m_pendingTierStock.clear();
    m_pendingTierItems.clear();
}

void FactionMarketClient::QueueTierStockItem(FactionMarket_Type tier, const MarketMiniMart::MarketMiniMartInfo& offer) {
    m_pendingTierStock.push_back({offer.info, tier});
}

void FactionMarketClient::QueueTierItem(FactionMarket_Type tier, const MarketMiniMart::MarketMiniMartInfo& offer) {
    m_pendingTierItems.push_back({offer.info, tier});
}

// The offer is popped even when no item could be made, so one bad offer can't hold up the queue.
// The pop comes last because next refers to the front element.
void FactionMarketClient::CreateNext(std::deque<PendingOffer>& queue, Offers& offers) {
    if (queue.empty()) return;
    const PendingOffer& next = queue.front();
    const MarketTier* tier = FindMarketTier(next.tier);
    // A tier outside the table lands on Misc, and MatchesFactionLevel then refuses to sell it.
    MarketItemEntry* entry = AddOffer(offers, next.info, tier ? tier->tab : Market_TypeEnum::Misc);
    if (entry) entry->tier = next.tier;
    queue.pop_front();
}

}  // namespace GAME
