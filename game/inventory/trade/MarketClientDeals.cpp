// The prices at a market, and how the main player buys and sells.
#include <algorithm>
#include <cstdint>
#include <limits>

#include "engine/core/Numbers.h"
#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/GameText.h"
#include "game/inventory/trade/MarketClient.h"
#include "game/items/Item.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/player/Player.h"

namespace GAME {

namespace {

constexpr char kTooExpensive[] = "tagMarketError01", kNoRoom[] = "tagMarketError02", kSoldOut[] = "tagMarketError03",
               kWorthless[] = "tagMarketError04", kStandingTooLow[] = "tagMarketError05";

bool RefuseDeal(const std::string& reasonTag) {
    gGameEngine->GetDialogManager()->AddDialog(DialogType::Message, /*wantsAnswer=*/false,
                                               InterestedParty::MarketMessage, reasonTag, /*modal=*/true,
                                               /*playerId=*/0, /*closable=*/true);
    return false;
}

// The discount is a multiplier, not a part taken off: 0.75 turns 200 into 150. For the merchant's
// own goods, check, reservation and payment all round here, so they agree on the price.
unsigned ApplyDiscount(unsigned price, float discount) {
    return ToUnsigned(RoundHalfUp(static_cast<float>(price) * discount));
}

}  // namespace

// --- Prices ----------------------------------------------------------------------------------------------------------

unsigned MarketClient::GetListPrice(const Item& item) const {
    const int64_t cost = item.GetItemCost(/*withStack=*/false);
    // With an adjustment of 25, a cost of 200 gets a surcharge of 50. The small addend can lift a
    // product that float error left just under a whole number. The sum is 64-bit, so the clamp
    // sees the true value instead of a wrapped one.
    const int64_t surcharge = ToInt(m_costAdjustment * 0.01f * static_cast<float>(cost) + 0.00001f);
    return static_cast<unsigned>(std::clamp<int64_t>(cost + surcharge, 0, std::numeric_limits<unsigned>::max()));
}

int MarketClient::GetStanding() const {
    const Player* player = gGameEngine->GetMainPlayer();
    const auto* merchant = ObjectManager::GetObject<Character>(m_merchantId);
    // Without a player or merchant the standing is 0, and the discount and tier checks go on with
    // that.
    return player && merchant ? ToInt(player->GetFactionPack().GetValue(merchant->GetFaction())) : 0;
}

float MarketClient::GetFactionDiscount() const {
    return gGameEngine->GetFactionDiscountMultiplier(static_cast<float>(GetStanding()));
}

unsigned MarketClient::GetBuyPrice(unsigned itemId, float discount) const {
    if (const MarketItemEntry* entry = Find(m_buyBack, itemId)) return entry->price;
    const MarketItemEntry* entry = Find(itemId);
    return entry ? ApplyDiscount(entry->price, discount) : 0;
}

// The discount doesn't count: a refund is what was paid, and other sales have none.
unsigned MarketClient::GetSellPrice(unsigned itemId, float) const {
    if (const Refund* refund = FindRefund(itemId)) return refund->price;
    const auto* item = ObjectManager::GetObject<Item>(itemId);
    return item ? GetDepreciatedValue(*item) : 0;
}

unsigned MarketClient::GetDepreciatedValue(const Item& item) const {
    const auto cost = static_cast<float>(item.GetItemCost(/*withStack=*/true));
    // A depreciation of 75 leaves 50 of a cost of 200.
    const unsigned value = ToUnsigned(cost - RoundHalfUp(m_depreciation * 0.01f * cost));
    if (m_maxPlayerPurchase == 0) return value;
    // The cap counts per unit: 1000 allows 5000 for a stack of five. The product is 64-bit because
    // it can exceed 32 bits, and a stack size of 0 counts as one.
    const uint64_t cap = uint64_t{m_maxPlayerPurchase} * std::max(item.GetStackSize(), 1u);
    return static_cast<unsigned>(std::min<uint64_t>(value, cap));
}

// An item bought during this visit is refunded at what was paid for it, unless it has changed since.
const MarketClient::Refund* MarketClient::FindRefund(unsigned playerItemId) const {
    // The purchase is compared with the display item, so the refund also ends once that item is
    // destroyed. The returned pointer is into the map and dies with its entry.
    const auto bought = m_boughtThisVisit.find(playerItemId);
    const bool isThere = bought != m_boughtThisVisit.end() && IsSameItem(bought->second.displayId, playerItemId);
    return isThere ? &bought->second : nullptr;
}

bool MarketClient::IsSameItem(unsigned firstId, unsigned secondId) const {
    const Item *first = ObjectManager::GetObject<Item>(firstId), *second = ObjectManager::GetObject<Item>(secondId);
    if (!first || !second) return false;
    ItemReplicaInfo firstInfo, secondInfo;
    first->GetItemReplicaInfo(firstInfo);
    second->GetItemReplicaInfo(secondInfo);
    return firstInfo == secondInfo;
}

bool MarketClient::IsItemAffordable(unsigned itemId) const {
    // The player is tested first because GetSpendableGold dereferences it.
    return gGameEngine->GetMainPlayer() && GetItemStatus(itemId) == MarketItemStatus::Available &&
           GetSpendableGold() >= GetBuyPrice(itemId, GetFactionDiscount());
}

// Requested stock is paid when the server confirms; until then its price is set aside.
unsigned MarketClient::GetSpendableGold() const {
    unsigned gold = gGameEngine->GetMainPlayer()->GetCurrentMoney();
    for (const MarketItemEntry& entry : m_stock) {
        if (entry.status != MarketItemStatus::PurchaseRequested) continue;
        // Capped so that the unsigned amount can't wrap: with 100 gold and two requests of 70, it
        // goes to 30 and then 0.
        gold -= std::min(gold, ApplyDiscount(entry.price, GetFactionDiscount()));
    }
    return gold;
}

// --- Buying ----------------------------------------------------------------------------------------------------------

bool MarketClient::PlayerPurchaseRequest(unsigned itemId) {
    // For stock, true means only that the request was sent; gold and item change hands in
    // HandlePurchaseConfirmation.
    if (!CheckPurchase(itemId) || !Purchase(itemId)) return false;
    gGameEngine->PlayMarketPurchaseSound();
    return true;
}

// The order picks the message, as the first failure ends the check. With no main player the last
// step fails silently.
bool MarketClient::CheckPurchase(unsigned itemId) const {
    if (GetItemStatus(itemId) != MarketItemStatus::Available) return RefuseDeal(kSoldOut);
    if (!MatchesFactionLevel(itemId)) return RefuseDeal(kStandingTooLow);
    return gGameEngine->GetMainPlayer() && CheckGoldAndRoom(itemId, GetSpendableGold());
}

// Needs a main player. The caller chooses the gold: CheckPurchase passes what open requests leave
// over, HandlePurchaseConfirmation the whole purse.
bool MarketClient::CheckGoldAndRoom(unsigned itemId, unsigned gold) const {
    if (gold < GetBuyPrice(itemId, GetFactionDiscount())) return RefuseDeal(kTooExpensive);
    Player& player = *gGameEngine->GetMainPlayer();
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    if (player.IsInventorySpaceAvailable(item) || player.CanItemBeAutoEquipped(item)) return true;
    player.PlayInventoryFullSound();
    return RefuseDeal(kNoRoom);
}

bool MarketClient::Purchase(unsigned itemId) {
    // Each step returns false without side effects if the item isn't in its list, so the first
    // list that has it handles the sale.
    return RequestFromStock(itemId) || PurchaseStatic(itemId) || PurchaseBuyBack(itemId);
}

// In single player the answer comes inside the request, so the status is set before it.
bool MarketClient::RequestFromStock(unsigned itemId) {
    const MarketItemEntry* entry = Find(m_stock, itemId);
    if (!entry) return false;
    // Copied because the answer may arrive inside the call below and change the market; entry
    // isn't used after it.
    const unsigned slot = entry->index;
    m_stock[slot].status = MarketItemStatus::PurchaseRequested;
    // Level and seed tell the server which stock the slot number belongs to.
    GetNetwork().C2S_MarketPurchaseRequest(m_merchantId, m_merchantLevel, m_stockSeed, slot,
                                           gGameEngine->GetPlayerId());
    return true;
}

// Since the request, the player may have spent the gold or filled the bags.
void MarketClient::HandlePurchaseConfirmation(unsigned slot, unsigned playerId) {
    // Every buyer's sale marks the slot, even before its item exists; only the buyer's own machine
    // goes on to pay.
    HandleItemStatusUpdate(slot, MarketItemStatus::Sold);
    if (slot >= m_stock.size()) return;
    const MarketItemEntry& entry = m_stock[slot];
    const Player* player = gGameEngine->GetMainPlayer();
    if (!player || playerId != player->GetObjectId()) return;
    // The slot is already marked sold, so a purchase that now fails has to hand it back. The 0
    // stands for no item, as none was created.
    if (!CheckGoldAndRoom(entry.itemId, player->GetCurrentMoney())) return ReturnToStock(entry, 0);
    PurchaseRefundable(entry);
}

// Every machine receives a denial. Status None means that the request was stale, and says nothing about the slot.
void MarketClient::HandlePurchaseDenied(unsigned slot, unsigned playerId, MarketItemStatus status) {
    if (slot >= m_stock.size()) return;
    MarketItemEntry& entry = m_stock[slot];
    const bool isOwnRequest = playerId == gGameEngine->GetPlayerId();
    if (status != MarketItemStatus::None) {
        entry.status = status;
    } else if (isOwnRequest && entry.status == MarketItemStatus::PurchaseRequested) {
        // Ending the request also releases the gold that GetSpendableGold set aside for it.
        entry.status = MarketItemStatus::Available;
    }
    if (isOwnRequest) RefuseDeal(kSoldOut);
}

bool MarketClient::PurchaseStatic(unsigned itemId) {
    const MarketItemEntry* entry = Find(m_staticItems, itemId);
    if (!entry) return false;
    PurchaseRefundable(*entry);
    return true;
}

void MarketClient::PurchaseRefundable(const MarketItemEntry& entry) {
    // Filled in before the call, since entry may be gone afterwards. It keeps the price after the
    // discount, so a change in standing during the visit doesn't alter the refund.
    const Refund refund{.displayId = entry.itemId, .price = ApplyDiscount(entry.price, GetFactionDiscount())};
    m_boughtThisVisit[PayAndCreateItem(entry.info, refund.price)] = refund;
}

bool MarketClient::PurchaseBuyBack(unsigned itemId) {
    const MarketItemEntry* entry = Find(m_buyBack, itemId);
    if (!entry) return false;
    // No refund is recorded, so the item sells at its depreciated value next time. The removal
    // goes by id and simply finds nothing if the market was emptied meanwhile.
    PayAndCreateItem(entry->info, entry->price);
    RemoveFromBuyBack(itemId);
    return true;
}

// The player's scripts run as the item arrives and may empty this market: callers must not hold an entry across the
// call.
unsigned MarketClient::PayAndCreateItem(const ItemReplicaInfo& info, unsigned price) {
    Player* player = gGameEngine->GetMainPlayer();
    if (!player) return 0;
    player->SubtractMoney(price);
    ItemReplicaInfo bought = info;
    bought.itemId = ObjectManager::CreateObjectID();
    GetNetwork().MarketCreateItem(player->GetObjectId(), bought);
    return bought.itemId;
}

// --- Selling ---------------------------------------------------------------------------------------------------------

bool MarketClient::PlayerSaleRequest(unsigned itemId, bool quiet) {
    Player* player = gGameEngine->GetMainPlayer();
    const auto* item = ObjectManager::GetObject<Item>(itemId);
    // An item already on its way out can't be sold a second time.
    if (!player || (item && item->IsRemovalPending())) return false;
    const unsigned value = GetSellPrice(itemId, GetFactionDiscount());
    if (value == 0) return RefuseDeal(kWorthless);

    player->AddMoney(value);
    const Refund* refund = FindRefund(itemId);
    // A refunded item needs no buy-back copy, since its offer is still displayed. Only stock has a
    // slot to give back; static items never ran out.
    if (!refund) {
        AddToBuyBack(itemId, value);
    } else if (const MarketItemEntry* offer = Find(m_stock, refund->displayId)) {
        ReturnToStock(*offer, itemId);
    }
    if (!quiet) gGameEngine->PlayMarketSaleSound();
    // Erased last, because refund points into this map. The erase also drops the record of an item
    // that changed since its purchase.
    m_boughtThisVisit.erase(itemId);
    return true;
}

// Only tells the server; the entry's own status isn't changed here.
void MarketClient::ReturnToStock(const MarketItemEntry& entry, unsigned) {
    GetNetwork().C2S_MarketSellBack(m_merchantId, m_merchantLevel, m_stockSeed, entry.index,
                                    gGameEngine->GetPlayerId());
}

// --- Tooltips --------------------------------------------------------------------------------------------------------

void MarketClient::CreateBuyCostText(unsigned itemId, std::vector<GameTextLine>& lines) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    lines.emplace_back(GameTextClass::ItemBanner,
                       GetItemStatus(itemId) == MarketItemStatus::Available
                           ? texts.Localize(GetBuyCostTag(itemId), GetBuyPrice(itemId, GetFactionDiscount()))
                           : texts.LocalizeWithoutParams("Sold"));
}

const char* MarketClient::GetBuyCostTag(unsigned itemId) const {
    const bool isAffordable = IsItemAffordable(itemId);
    // Buy-back has its own pair of texts and is tested first, so it never shows the reputation
    // one.
    if (Find(m_buyBack, itemId)) {
        return isAffordable ? "MarketCostPreviousTransaction" : "MarketCostPreviousTransactionTooExpensive";
    }
    if (!MatchesFactionLevel(itemId)) return "MarketCostReputationTooLow";
    return isAffordable ? "MarketCostAffordable" : "MarketCostTooExpensive";
}

void MarketClient::CreateSellValueText(unsigned itemId, std::vector<GameTextLine>& lines) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    const unsigned value = GetSellPrice(itemId, GetFactionDiscount());
    // The refund is tested first, so a returned purchase reads differently from an ordinary sale
    // at the same value.
    if (FindRefund(itemId)) {
        lines.emplace_back(GameTextClass::ItemBanner, texts.Localize("MarketValuePreviousTransaction", value));
    } else if (value != 0) {
        lines.emplace_back(GameTextClass::ItemBanner, texts.Localize("MarketValue", value));
    } else {
        lines.emplace_back(GameTextClass::ItemBanner, texts.LocalizeWithoutParams("CanNotBeSoldHere"));
    }
}

}  // namespace GAME
