#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace GAME {

// Converts floating point to an integer: truncates, saturates, and gives 0 for NaN.
template <class Whole, class Fraction>
constexpr Whole ToWhole(Fraction value) {
    using Limits = std::numeric_limits<Whole>;
    if (value != value) return 0;
    if (value <= static_cast<Fraction>(Limits::min())) return Limits::min();
    if (value >= static_cast<Fraction>(Limits::max())) return Limits::max();
    return static_cast<Whole>(value);
}

constexpr int ToInt(float value) { return ToWhole<int>(value); }
constexpr int ToInt(double value) { return ToWhole<int>(value); }
constexpr unsigned ToUnsigned(float value) { return ToWhole<unsigned>(value); }
constexpr unsigned ToUnsigned(double value) { return ToWhole<unsigned>(value); }

// Times from records, saves and peers stay within twelve days either way, so that a frame's time or another such
// time can be added or subtracted without overflow.
constexpr int kMaxTimeMs = (1 << 30) - 1;

// Converts a time in data from seconds to milliseconds: truncates, bounds the result, and gives 0 for NaN.
constexpr int BoundMs(auto milliseconds) {
    return std::clamp(ToInt(static_cast<double>(milliseconds)), -kMaxTimeMs, kMaxTimeMs);
}
constexpr int SecondsToMs(float seconds) { return BoundMs(seconds * 1000); }

// Halves round up, also for negative values.
inline float RoundHalfUp(float value) { return std::floor(value + 0.5f); }

// Scatters the bits of a number over all 32. Saves are masked with it, so it never changes.
constexpr uint32_t MixWord(uint32_t word) {
    word ^= word >> 16;
    word *= 0x7FEB352D;
    word ^= word >> 15;
    word *= 0x846CA68B;
    word ^= word >> 16;
    return word;
}

}  // namespace GAME
