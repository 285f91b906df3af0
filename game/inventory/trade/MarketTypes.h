#pragma once

#include "engine/data/CountLimits.h"

namespace GAME {

// The status of one offer. Only the requesting machine sees PurchaseRequested; a denial carries None if the request was
// for an outdated stock.
enum class MarketItemStatus : int { None = 0, Available = 1, PurchaseRequested = 2, Sold = 3 };

// The shelves of a merchant. The numbers from 7 on belong to the stock generators.
enum class Market_TypeEnum : int { Armor = 1, Melee = 2, Ranged = 3, Misc = 4, BuyBack = 5, Artifact = 6 };

// The standing that an offer of a faction's merchant asks for.
enum class FactionMarket_Type : int { Friendly = 0, Respected = 1, Honored = 2, Revered = 3 };

// The most slots that a MarketServer tracks.
constexpr CountLimit kMarketSlotLimit{600, "offers"};

}  // namespace GAME
