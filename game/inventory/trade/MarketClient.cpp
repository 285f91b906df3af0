/*
 * Builds and maintains the merchant's shelves on this machine. The first Update asks the server
 * for the market; HandleMarketUpdate stores the answer and rolls offers into queues, and later
 * Updates turn them into display items through AddOffer, which files them in a list and a sack. A
 * stock item's place in m_stock is its slot number on the server, so stock must be created in
 * queue order and entries aren't removed singly. Slots reported sold before their item exists wait
 * in m_unavailableSlots.
 */
#include "game/inventory/trade/MarketClient.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/items/Item.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/ServicesModules.h"

namespace GAME {

MarketClient::MarketClient(GameEngineClientServicesModule* owner, unsigned merchantId)
    : m_owner(owner), m_merchantId(merchantId) {
    SetShelfSize(320, 576);
}

// Calls ClearOffers directly because a virtual call in a destructor wouldn't reach an override.
// Pending offers need nothing: they are only descriptions, with no object behind them.
MarketClient::~MarketClient() {
    for (Offers* offers : {&m_buyBack, &m_stock, &m_staticItems}) ClearOffers(*offers);
}

GameEngineNetworkInterface& MarketClient::GetNetwork() const { return *m_owner->GetNetworkInterface(); }

// Items are slow to create, so a large stock reaches the shelves over several frames.
void MarketClient::Update(int) {
    RequestUpdateOnce();
    if (!m_pendingStock.empty()) CreateNextStockItem();
    if (!m_pendingStatic.empty()) CreateNextStaticItem();
}

// --- Messages from the server ----------------------------------------------------------------------------------------

void MarketClient::RequestUpdateOnce() {
    if (std::exchange(m_updateRequested, false)) GetNetwork().C2S_MarketUpdateRequest(m_merchantId);
}

void MarketClient::HandleMarketUpdate(const std::string& marketFileName, unsigned merchantLevel, unsigned stockSeed,
                                      const std::vector<unsigned>& unavailableSlots) {
    // The same three values mean that the shelves are already right, so only the sold marks change
    // and the display items keep their ids.
    if (marketFileName == m_marketFileName && merchantLevel == m_merchantLevel && stockSeed == m_stockSeed) {
        MarkSoldSlots(unavailableSlots);
    } else {
        m_marketFileName = marketFileName;
        m_merchantLevel = merchantLevel;
        m_stockSeed = stockSeed;
        RandomUniform generator(stockSeed);
        // Before the offers: AddOffer computes each list price from m_costAdjustment.
        LoadSettings();
        Refresh(generator);
    }
    // Comes after both branches and replaces what they left: items still in the queue are matched
    // against this list in CreateNextStockItem.
    m_unavailableSlots = unavailableSlots;
}

// The list is complete, so old Sold marks go first: if slots 2 and 5 were sold and the list is
// {5}, slot 2 is available again. An open purchase request survives unless its slot is listed.
void MarketClient::MarkSoldSlots(const std::vector<unsigned>& slots) {
    for (MarketItemEntry& entry : m_stock) {
        if (entry.status == MarketItemStatus::Sold) entry.status = MarketItemStatus::Available;
    }
    for (const unsigned slot : slots) HandleItemStatusUpdate(slot, MarketItemStatus::Sold);
}

// The item of the slot may not have been created yet.
void MarketClient::HandleItemStatusUpdate(unsigned slot, MarketItemStatus status) {
    if (slot < m_stock.size()) {
        m_stock[slot].status = status;
        return;
    }
    // Erasing first avoids duplicates and lets a later status, such as Available, cancel an early
    // Sold. The limit keeps an out-of-range slot number from being stored.
    std::erase(m_unavailableSlots, slot);
    if (status == MarketItemStatus::Sold && std::cmp_less(slot, kMarketSlotLimit.most))
        m_unavailableSlots.push_back(slot);
}

// --- Rolling the stock -----------------------------------------------------------------------------------------------

void MarketClient::LoadSettings() {
    if (m_marketFileName.empty()) return;
    const LoadTable& record = ObjectManager::GetLoadTable(m_marketFileName);
    const auto difficulty = static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty());
    m_costAdjustment = record.GetFloat("marketCostAdjustment");
    m_depreciation = record.GetFloat("marketDepreciation");
    m_maxPlayerPurchase = static_cast<unsigned>(record.GetInt("maxPlayerPurchase", difficulty, 0));
}

// The order decides which items a seed rolls, and which slot each one has.
void MarketClient::Refresh(RandomUniform& generator) {
    Clear();
    if (m_marketFileName.empty()) return;
    const LoadTable& record = ObjectManager::GetLoadTable(m_marketFileName);
    Roll<MarketMisc_Static>(record, generator);
    Roll<MarketWeapon_Axe, MarketWeapon_Mace, MarketWeapon_Spear, MarketWeapon_Staff, MarketWeapon_Sword,
         MarketWeapon_Dagger, MarketWeapon_Scepter, MarketWeapon_Ranged1h, MarketWeapon_Ranged2h>(record, generator);
    Roll<MarketArmor_Hands, MarketArmor_Chest, MarketArmor_Feet, MarketArmor_Head, MarketArmor_Legs, MarketArmor_Waist,
         MarketArmor_Shoulders, MarketArmor_Shield>(record, generator);
    Roll<MarketMisc_Potion, MarketMisc_Ring, MarketMisc_Amulet, MarketMisc_Scroll, MarketMisc_Medal>(record, generator);
}

// Pending offers are dropped too: one left over would take a slot of the next stock, and all machines must agree on the
// slot numbers.
void MarketClient::Clear() {
    // Refunds refer to display items that are destroyed below, so they go too; what the player
    // bought earlier then sells at its depreciated value.
    m_boughtThisVisit.clear();
    m_pendingStock.clear();
    m_pendingStatic.clear();
    ClearBuyBack();
    ClearStatic();
    ClearStock();
}

void MarketClient::QueueStockItem(Market_TypeEnum, const MarketMiniMart::MarketMiniMartInfo& offer) {
    m_pendingStock.push_back(offer.info);
}

void MarketClient::QueueStaticItem(Market_TypeEnum, const MarketMiniMart::MarketMiniMartInfo& offer) {
    m_pendingStatic.push_back(offer.info);
}

void MarketClient::CreateNextStockItem() {
    if (m_pendingStock.empty()) return;
    MarketItemEntry* entry = AddOffer(m_stock, m_pendingStock.front(), /*shelf=*/std::nullopt);
    m_pendingStock.pop_front();
    // An item that can't be made takes no slot, so the next offer gets its number. A mark that
    // arrived early is used up here.
    if (entry && std::erase(m_unavailableSlots, entry->index) > 0) entry->status = MarketItemStatus::Sold;
}

void MarketClient::CreateNextStaticItem() {
    if (m_pendingStatic.empty()) return;
    AddOffer(m_staticItems, m_pendingStatic.front(), Market_TypeEnum::Misc);
    m_pendingStatic.pop_front();
}

// --- The shelves -----------------------------------------------------------------------------------------------------

// Any value other than the four shelves means buy-back.
size_t MarketClient::GetSackIndex(Market_TypeEnum type) {
    // Subtracting one needs Armor to be 1 and BuyBack 5, so that the five types map to sacks 0 to
    // 4 in the order of m_sacks.
    const bool isShelf = type >= Market_TypeEnum::Armor && type <= Market_TypeEnum::Misc;
    return static_cast<size_t>(isShelf ? type : Market_TypeEnum::BuyBack) - 1;
}

void MarketClient::SetShelfSize(int pixelWidth, int pixelHeight) {
    for (InventorySack& sack : m_sacks) sack.SetDims(pixelWidth, pixelHeight, /*searchVertical=*/false);
}

void MarketClient::OpenMarket(Market_TypeEnum& tab, const Vec2& position) {
    OpenAtFullestOf({Market_TypeEnum::Melee, Market_TypeEnum::Ranged, Market_TypeEnum::Armor}, tab, position);
}

// Among equally full tabs the first wins; if all are empty, Misc.
void MarketClient::OpenAtFullestOf(std::initializer_list<Market_TypeEnum> tabs, Market_TypeEnum& tab,
                                   const Vec2& position) {
    const auto countItems = [this](Market_TypeEnum type) { return GetInventorySack(type)->GetInventory().size(); };
    m_openPosition = position;
    if (countItems(tab) > 0) return;
    // The list must not be empty, since the result is dereferenced. With 0, 4 and 4 items in
    // melee, ranged and armour, ranged opens.
    const Market_TypeEnum fullest = *std::ranges::max_element(tabs, {}, countItems);
    tab = countItems(fullest) > 0 ? fullest : Market_TypeEnum::Misc;
}

// The list price is fixed here, from the settings of the moment. The returned pointer is valid
// only until the list next changes, because the entries live in a vector.
MarketItemEntry* MarketClient::AddOffer(Offers& offers, const ItemReplicaInfo& info,
                                        std::optional<Market_TypeEnum> shelf) {
    Item* item = Item::CreateItem(info);
    if (!item) return nullptr;
    item->SuppressTextDirections(true);
    const Market_TypeEnum kind = item->GetItemMarketType();
    const bool hasOwnShelf = kind >= Market_TypeEnum::Armor && kind <= Market_TypeEnum::Ranged;
    GetInventorySack(shelf.value_or(hasOwnShelf ? kind : Market_TypeEnum::Misc))
        ->AddItem(item, /*findPosition=*/false, /*silent=*/true);
    offers.push_back({.index = static_cast<unsigned>(offers.size()),
                      .itemId = item->GetObjectId(),
                      .price = GetListPrice(*item),
                      .info = info});
    return &offers.back();
}

void MarketClient::ClearOffers(Offers& offers) {
    // The list is emptied before the objects are destroyed, so nothing that runs meanwhile can
    // find a dying offer in it. An entry doesn't record its sack, hence the try on each.
    for (const MarketItemEntry& entry : std::exchange(offers, {})) {
        for (InventorySack& sack : m_sacks) sack.RemoveItem(entry.itemId);
        ObjectManager::DestroyObject(entry.itemId);
    }
}

void MarketClient::AddToBuyBack(unsigned itemId, unsigned price) {
    const auto* sold = ObjectManager::GetObject<Item>(itemId);
    if (!sold) return;
    ItemReplicaInfo info;
    sold->GetItemReplicaInfo(info);
    // The copy must not carry the id of the player's own item, which the caller still has to take
    // away.
    info.itemId = 0;
    Item* item = Item::CreateItem(info);
    if (!item) return;
    m_buyBack.push_back({.itemId = item->GetObjectId(), .price = price, .info = info});
    item->SuppressTextDirections(true);

    InventorySack& sack = *GetInventorySack(Market_TypeEnum::BuyBack);
    // Each failed try evicts the first item in the sack. The second test ends the loop once the
    // sack is empty, even if the new item still doesn't fit.
    while (!sack.AddItem(item, /*findPosition=*/true, /*silent=*/true) && sack.GetFirstItem() != 0) {
        RemoveFromBuyBack(sack.GetFirstItem());
    }
}

void MarketClient::RemoveFromBuyBack(unsigned itemId) {
    GetInventorySack(Market_TypeEnum::BuyBack)->RemoveItem(itemId);
    const auto isThatItem = [itemId](const MarketItemEntry& entry) { return entry.itemId == itemId; };
    // Only an offer from this list is destroyed; an unknown id leaves its object alone.
    if (std::erase_if(m_buyBack, isThatItem) > 0) ObjectManager::DestroyObject(itemId);
}

// --- Looking an offer up ---------------------------------------------------------------------------------------------

const MarketItemEntry* MarketClient::Find(const Offers& offers, unsigned itemId) {
    const auto found = std::ranges::find(offers, itemId, &MarketItemEntry::itemId);
    return found != offers.end() ? &*found : nullptr;
}

const MarketItemEntry* MarketClient::Find(unsigned itemId) const {
    for (const Offers* offers : {&m_stock, &m_staticItems, &m_buyBack}) {
        if (const MarketItemEntry* entry = Find(*offers, itemId)) return entry;
    }
    return nullptr;
}

bool MarketClient::FindItem(unsigned itemId, MarketItemEntry& out) const {
    const MarketItemEntry* entry = Find(itemId);
    if (entry) out = *entry;
    return entry != nullptr;
}

MarketItemStatus MarketClient::GetItemStatus(unsigned itemId) const {
    const MarketItemEntry* entry = Find(itemId);
    // None makes CheckPurchase refuse an id that is no longer on offer.
    return entry ? entry->status : MarketItemStatus::None;
}

}  // namespace GAME
