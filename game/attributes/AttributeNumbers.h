#pragma once

#include <vector>

#include "game/foundation/LevelList.h"

namespace GAME {

class LoadTable;
class RandomUniform;
class RecordKey;

// The arithmetic that the attributes of items, skills and characters share. Lists have one entry a level. Saved items
// are rolled again from their seed, so every step counts, and every draw.
namespace AttributeNumbers {

// A list that holds nothing but one 0 is as good as none, and is left empty.
void ReadLevels(const LoadTable& record, RecordKey key, std::vector<float>& values);

// Whether a level has the same value as the one before it. The first has none before it; those past the end are
// compared as the last one is.
bool RepeatsValue(const std::vector<float>& values, unsigned level);

// The value at a level; 0 if only changes count and there is none.
inline float GetValue(const std::vector<float>& values, unsigned level, bool changesOnly = false) {
    return changesOnly && RepeatsValue(values, level) ? 0 : GetAtLevel(values, level, 0.0f);
}

// Moves a value by a whole number, at random, of at most so many percent but at least 1. What would end below 1 in
// magnitude stays, and a 0 draws nothing.
float Jitter(float value, float percent, RandomUniform& generator);
float MinJitter(float value, float percent);  // the value less the whole way
float MaxJitter(float value, float percent);
float Scale(float value, float percent);  // more by so many percent, cut to a whole number

// The same for each value of a list. No list is jittered by more than 50 percent, and none without a generator.
constexpr float kMaxJitter = 50;
void Jitter(std::vector<float>& values, float percent, RandomUniform* generator);
void MinJitter(std::vector<float>& values, float percent);
void MaxJitter(std::vector<float>& values, float percent);
void Scale(std::vector<float>& values, float percent);

}  // namespace AttributeNumbers
}  // namespace GAME
