#pragma once

#include <cstdint>

#include "engine/core/Lock.h"

namespace GAME {

constexpr int kGameRandMax = 32767;

// The rand() of all rules and formulas: 0 to kGameRandMax. Every thread has a state of its own.
int GameRand();

// Reseeds this thread's GameRand, and with it the unique ids and the points that navigation picks.
void SeedGameRand(unsigned seed);

// Reseeds this thread's random numbers for a scope; afterwards the previous sequence continues.
class SeededChance {
public:
    explicit SeededChance(unsigned seed);
    ~SeededChance();
    SeededChance(const SeededChance&) = delete;
    SeededChance& operator=(const SeededChance&) = delete;

private:
    uint32_t m_gameRandState;
    uint64_t m_sideState;
};

// min + GameRand() % count, both ends included. Min, without a draw, when the span exceeds 32765, which also
// catches a maximum below the minimum.
int RandomInRange(int min, int max);

// Random numbers that no game rule depends on: unique ids, points to walk to. Doesn't advance GameRand.
uint32_t SideRand();

// Makes a seed of a number that has another use as well, such as a generator's state: what is rolled from the seed
// tells nothing of the draws that follow from the number. 1 to 2147483646, never a frozen state.
unsigned MixSeed(unsigned number);

// The generator for everything that must be reproducible: items roll their attributes from its state, and saves and
// peers rely on the order of its draws. Every call except the setters advances it exactly one step.
class RandomUniform {
public:
    RandomUniform() = default;
    explicit RandomUniform(unsigned seed) : m_state(seed) { Next(); }  // one step on from the seed

    void SetState(unsigned state) { m_state = state; }  // as it is, no step
    unsigned GetState() const { return m_state; }

    // 1 to 2147483646; a state of 0 stays 0.
    unsigned Next() {
        const int state = static_cast<int>(16807 * (m_state % 127773)) - static_cast<int>(2836 * (m_state / 127773));
        m_state = static_cast<unsigned>(state < 0 ? state + 2147483647 : state);
        return m_state;
    }

    unsigned GenerateSeed() { return MixSeed(Next()); }  // for another generator, whose draws are independent of these

    // Callers pass -d and d as unsigned numbers, so a range is reversed when max - min is negative as a signed number.
    unsigned IGenerate(unsigned min, unsigned max) {
        const unsigned state = Next();
        const unsigned span = max - min;
        return static_cast<int>(span) < 0 ? min : min + state % (span + 1);
    }

    float FGenerate(float min, float max) { return min + static_cast<float>(Next()) * 4.656613e-10f * (max - min); }

    // True for a state that the generator never leaves.
    static constexpr bool IsFrozen(unsigned state) { return state % 2147483647u == 0; }

private:
    unsigned m_state = 1;
};

// A RandomUniform behind a lock, for sharing between threads.
class RandomUniformLocked {
public:
    RandomUniformLocked();  // seeded from GameRand

    unsigned GenerateSeed();
    int IGenerate(int min, int max);
    float FGenerate(float min, float max);
    void SetSeed(unsigned seed);
    unsigned GetState() const;

private:
    mutable CriticalSection m_criticalSection;
    RandomUniform m_generator;
};

}  // namespace GAME
