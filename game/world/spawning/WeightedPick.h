#pragma once

#include <cstdint>

#include "engine/core/Numbers.h"

namespace GAME {

// Of the items that count, the first at which the sum of their weights reaches a number that `draw` chooses from 0 to
// the whole sum. It is asked once in any case. Null when nothing counts.
template <class Items, class Counts, class Draw>
auto PickWeighted(Items& items, Counts counts, Draw draw) -> decltype(items.data()) {
    int64_t total = 0;
    for (const auto& item : items)
        if (counts(item)) total += item.weight;
    const int target = draw(ToWhole<int>(total));
    int64_t sum = 0;
    for (auto& item : items)
        if (counts(item) && (sum += item.weight) >= target) return &item;
    return nullptr;
}

int DrawUpTo(int max);  // 0 to max, from the game's own generator

}  // namespace GAME
