#pragma once

#include <string>

// What the host asks of craftsmen, enchanters and shrines. Names are records.

namespace GAME {

struct CreateArtifactConfigInfo {
    struct Reagent {
        std::string name;
        unsigned quantity = 0;
    };

    unsigned itemId = 0;  // that the new item gets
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
    std::string items[3];  // offered to it
};

}  // namespace GAME
