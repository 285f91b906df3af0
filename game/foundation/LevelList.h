#pragma once

#include <algorithm>
#include <vector>

namespace GAME {

// The entry for a level in a per-level list. Levels count from 1, and levels past the end get the last entry; level 0
// and an empty list give the default.
template <class T>
const T& GetAtLevel(const std::vector<T>& list, unsigned level, const T& def) {
    if (level == 0 || list.empty()) return def;
    return list[std::min<size_t>(level - 1, list.size() - 1)];
}

}  // namespace GAME
