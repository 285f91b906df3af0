#pragma once

#include <string>

#include "engine/data/CountLimits.h"

// The host's requests to craftsmen, enchanters and shrines. Names are record names.

namespace GAME {

constexpr CountLimit kCraftedItemLimit{1000, "crafted items"};  // of one request

struct CreateArtifactConfigInfo {
    struct Reagent {
        std::string name;
        unsigned quantity = 0;
    };

    unsigned itemId = 0;  // the id for the new item
    unsigned itemQuantity = 0;
    std::string itemName, prefixName, suffixName, bonusName, modifierName;
    unsigned seed = 0;
    Reagent baseReagent, reagents[6];
    unsigned cost = 0;
    bool completeRelic = false;
};

struct EnchanterTinkerConfigInfo {
    unsigned itemId = 0;
    std::string bonusTable;
    unsigned cost = 0;
};

struct CleanseShrineConfigInfo {
    unsigned shrineId = 0;
    std::string items[3];  // the offerings
};

}  // namespace GAME
