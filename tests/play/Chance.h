#pragma once

#include <cmath>
#include <random>
#include <ranges>

namespace GAME::play {

// All that a game does is drawn from here, so one seed gives one game.
class Chance {
public:
    explicit Chance(unsigned seed) : m_engine(seed) {}

    unsigned Pick(size_t count) { return static_cast<unsigned>(m_engine() % count); }
    bool Is(unsigned percent) { return Pick(100) < percent; }
    float Between(float low, float high) { return low + (high - low) * static_cast<float>(Pick(10001)) / 10000; }
    int Time(int shortestMs, int longestMs) {  // short ones are as likely as long ones
        const float exponent = Between(0, std::log(static_cast<float>(longestMs) / static_cast<float>(shortestMs)));
        return static_cast<int>(static_cast<float>(shortestMs) * std::exp(exponent));
    }
    template <class Range>
    std::ranges::range_value_t<Range> From(const Range& range) {  // empty: 0
        if (std::ranges::empty(range)) return {};
        return *std::ranges::next(std::ranges::begin(range), Pick(std::ranges::size(range)));
    }

private:
    std::mt19937 m_engine;
};

}  // namespace GAME::play
