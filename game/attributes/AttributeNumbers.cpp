/*
 * Reads and rolls lists of per-level numbers. The list functions for jitter go through JitterAll,
 * which checks and caps the percentage and then hands each value to the single-value function of
 * the same name. Those take their distance from GetStep and let UnlessBelowOne decide whether the
 * moved value is kept. Scale stands apart, with no cap, least step or fallback.
 */
#include "game/attributes/AttributeNumbers.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"

namespace GAME::AttributeNumbers {

namespace {

// The largest jitter of a value: `percent` of it, truncated to a whole number, or 1 if that is 0.
int GetStep(float value, float percent) {
    // The step takes the sign of the value: 45 at 10 percent gives 4, and -45 gives -4.
    const int step = ToInt(value * percent * 0.01f);
    return step == 0 ? 1 : step;
}

float UnlessBelowOne(float moved, float value) { return std::abs(moved) < 1 ? value : moved; }

void JitterAll(std::vector<float>& values, float percent, auto change) {
    if (!(percent > 0)) return;
    const float limited = std::min(percent, kMaxJitter);
    for (float& value : values) value = change(value, limited);
}

}  // namespace

void ReadLevels(const LoadTable& record, RecordKey key, std::vector<float>& values) {
    record.GetFloatArray(key, values);
    // Only a lone 0 is dropped; a list of several entries stays even if all are 0.
    if (values.size() == 1 && values.front() == 0) values.clear();
}

bool RepeatsLevel(unsigned level, std::initializer_list<LevelNumbers> lists) {
    size_t last = 0;
    for (const auto& [numbers, perLevel] : lists) last = std::max(last, numbers.size() / perLevel);
    // With lists of 3 and 5 levels, level 7 is shown as 5: the short list passes, and the long one
    // compares its fifth entry with its fourth.
    const size_t shown = std::min<size_t>(level, last);
    if (shown < 2) return false;
    return std::ranges::all_of(lists, [shown](const LevelNumbers& list) {
        const size_t numLevels = list.numbers.size() / list.perLevel;
        if (numLevels < shown) return true;  // both levels have the last entry
        const auto entry = list.numbers.begin() + static_cast<std::ptrdiff_t>((shown - 1) * list.perLevel);
        const auto width = static_cast<std::ptrdiff_t>(list.perLevel);
        return std::equal(entry, entry + width, entry - width);
    });
}

float Jitter(float value, float percent, RandomUniform& generator) {
    if (value == 0) return value;
    // 45 at 10 percent has a width of 4, so a remainder of 0 to 8 becomes an offset of -4 to 4.
    // The draw is used up even if its result is then dropped.
    const int64_t width = std::abs(int64_t{GetStep(value, percent)});
    const int64_t offset = generator.Next() % (2 * width + 1) - width;
    return UnlessBelowOne(value + static_cast<float>(offset), value);
}

float MinJitter(float value, float percent) {
    if (value == 0) return value;
    return UnlessBelowOne(value - static_cast<float>(GetStep(value, percent)), value);
}

float MaxJitter(float value, float percent) {
    if (value == 0) return value;
    return UnlessBelowOne(value + static_cast<float>(GetStep(value, percent)), value);
}

float Scale(float value, float percent) { return value + static_cast<float>(ToInt(value * percent * 0.01f)); }

void Jitter(std::vector<float>& values, float percent, RandomUniform* generator) {
    if (!generator) return;
    JitterAll(values, percent, [&](float value, float limited) { return Jitter(value, limited, *generator); });
}

void MinJitter(std::vector<float>& values, float percent) {
    JitterAll(values, percent, [](float value, float limited) { return MinJitter(value, limited); });
}

void MaxJitter(std::vector<float>& values, float percent) {
    JitterAll(values, percent, [](float value, float limited) { return MaxJitter(value, limited); });
}

void Scale(std::vector<float>& values, float percent) {
    for (float& value : values) value = Scale(value, percent);
}

}  // namespace GAME::AttributeNumbers
