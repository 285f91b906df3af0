#pragma once

#include <initializer_list>
#include <vector>

#include "game/foundation/LevelList.h"

namespace GAME {

class LoadTable;
class RandomUniform;
class RecordKey;

// The arithmetic that the attributes of items, skills and characters share. Lists have one entry per level. Saved items
// are rolled again from their seed, so the order of operations and of random draws must not change.
namespace AttributeNumbers {

// Reads a per-level list. A list that holds only a single 0 is left empty.
void ReadLevels(const LoadTable& record, RecordKey key, std::vector<float>& values);

inline float GetValue(const std::vector<float>& values, unsigned level) { return GetAtLevel(values, level, 0.0f); }

// Whether an attribute with these lists has the same numbers at a level as at the previous one. False for the first
// level; levels past the end of the longest list are treated as its last one.
struct LevelNumbers {
    const std::vector<float>& numbers;
    size_t perLevel = 1;
};
bool RepeatsLevel(unsigned level, std::initializer_list<LevelNumbers> lists);

// Adds a random whole number from -step to step, where step is `percent` of the value and at least 1. A result between
// -1 and 1 is dropped for the original value. A value of 0 makes no draw.
float Jitter(float value, float percent, RandomUniform& generator);
float MinJitter(float value, float percent);  // the value minus one full step
float MaxJitter(float value, float percent);
float Scale(float value, float percent);  // increased by `percent`, truncated to a whole number

// The same operations for each value of a list. Jitter is capped at 50 percent, and skipped without a generator.
constexpr float kMaxJitter = 50;
void Jitter(std::vector<float>& values, float percent, RandomUniform* generator);
void MinJitter(std::vector<float>& values, float percent);
void MaxJitter(std::vector<float>& values, float percent);
void Scale(std::vector<float>& values, float percent);

}  // namespace AttributeNumbers
}  // namespace GAME
