#pragma once

#include <string_view>

namespace GAME {

// The upper limit for a count that comes from a record, a formula, a quest file or a peer.
struct CountLimit {
    int most;
    const char* things;  // what is counted, for the log
};

constexpr CountLimit kProjectileLimit{255, "projectiles"};  // of one launch; also its hits, and the jumps of a chain
constexpr CountLimit kActorLimit{1024, "actors"};           // of one summoning, wall or spawn pool
constexpr CountLimit kItemLimit{1024, "items"};             // of one drop or gift to one player; piles of gold too

void LogCountBeyondLimit(const CountLimit& limit, std::string_view source);

// Clamps the count to the limit, and logs that once per source (the name of the record or file that gave the count).
// Bound a count where it is read, not in the loops that use it. Thread-safe.
template <class Count>
Count BoundCount(Count count, const CountLimit& limit, std::string_view source) {
    if (!(count > static_cast<Count>(limit.most))) return count;
    LogCountBeyondLimit(limit, source);
    return static_cast<Count>(limit.most);
}

}  // namespace GAME
