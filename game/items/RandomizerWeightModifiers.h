#pragma once

namespace GAME {

// Percentages by which a class of monster or chest changes the weights of its loot's affix combinations.
struct RandomizerWeightModifiers {
    int noPrefixNoSuffix = 0;
    int bothPrefixSuffix = 0;
    int prefixOnly = 0;
    int suffixOnly = 0;
    int brokenOnly = 0;
    int rareBothPrefixSuffix = 0;
    int rarePrefixOnly = 0;
    int rareSuffixOnly = 0;
    int rarePrefixNormalSuffix = 0;
    int normalPrefixRareSuffix = 0;
};

}  // namespace GAME
