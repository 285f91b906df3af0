#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

namespace GAME {

constexpr auto kAnyItem = [](const auto&) { return true; };

// Picks by weight among the items for which `counts` holds: the first at which the running sum of weights reaches the
// number that `draw` returns, from 0 to the total. `draw` is always called exactly once. A negative weight counts as 0.
// An item that `accepts` rejects passes its share to the next one. Null if none is left.
template <class Items, class Counts, class Draw, class Accepts = decltype(kAnyItem)>
auto PickWeighted(Items& items, Counts counts, Draw draw, Accepts accepts = {}) -> decltype(items.data()) {
    int64_t total = 0;
    for (const auto& item : items)
        if (counts(item)) total += std::max(item.weight, 0);
    const int64_t step = (total - 1) / std::numeric_limits<int>::max() + 1;  // 1 while the sum fits into a draw
    const int64_t target = draw(static_cast<int>(total / step)) * step;
    int64_t sum = 0;
    for (auto& item : items)
        if (counts(item) && (sum += std::max(item.weight, 0)) >= target && accepts(item)) return &item;
    return nullptr;
}

int DrawUpTo(int max);  // 0 to max, from the game's own generator

}  // namespace GAME
