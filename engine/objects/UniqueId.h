#pragma once

#include <array>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>

namespace GAME {

// Identifies a placed object or a saved character permanently. All zero means none.
struct UniqueId {
    uint32_t words[4] = {};

    static UniqueId Generate();  // never zero; repeatable after SeedGameRand

    bool IsZero() const { return *this == UniqueId(); }
    bool operator==(const UniqueId&) const = default;
    auto operator<=>(const UniqueId&) const = default;  // word by word
};

// Orders by the 32-bit sum of the words, so different ids can compare equal. Only for the links between dungeons.
struct UniqueIdSumLess {
    static uint32_t Sum(const UniqueId& id) { return id.words[0] + id.words[1] + id.words[2] + id.words[3]; }
    bool operator()(const UniqueId& a, const UniqueId& b) const { return Sum(a) < Sum(b); }
};

}  // namespace GAME

template <>
struct std::hash<GAME::UniqueId> {
    size_t operator()(const GAME::UniqueId& id) const {
        size_t hash = 0;
        for (const uint32_t word : id.words) hash = (hash ^ word) * 0x9E3779B97F4A7C15u;
        return hash ^ hash >> 32;
    }
};
