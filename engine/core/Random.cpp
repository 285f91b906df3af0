/*
 * Keeps two random sequences for each thread, one for rules and one for side uses, and puts a lock
 * around a generator that threads share. SeedGameRand sets both sequences; SeededChance saves
 * them, reseeds, and restores them at the end of its scope, so it must end on the thread where it
 * began.
 */
#include "engine/core/Random.h"

#include "engine/core/Numbers.h"

namespace GAME {

namespace {

thread_local uint32_t t_gameRandState = 1;
thread_local uint64_t t_sideState = 0x9E3779B97F4A7C15u;

}  // namespace

int GameRand() {
    t_gameRandState = t_gameRandState * 1103515245u + 12345u;
    return static_cast<int>(t_gameRandState >> 16 & kGameRandMax);
}

void SeedGameRand(unsigned seed) {
    t_gameRandState = seed;
    t_sideState = seed;
}

SeededChance::SeededChance(unsigned seed) : m_gameRandState(t_gameRandState), m_sideState(t_sideState) {
    SeedGameRand(seed);
}

SeededChance::~SeededChance() {
    t_gameRandState = m_gameRandState;
    t_sideState = m_sideState;
}

int RandomInRange(int min, int max) {
    // Unsigned, so the subtraction can't overflow: 5 to 4 wraps to 4294967295 and returns min.
    const unsigned span = static_cast<unsigned>(max) - static_cast<unsigned>(min);
    return span > 32765 ? min : min + GameRand() % static_cast<int>(span + 1);
}

uint32_t SideRand() {
    t_sideState += 0x9E3779B97F4A7C15u;
    uint64_t mixed = t_sideState;
    mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9u;
    mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EBu;
    return static_cast<uint32_t>(mixed >> 32);
}

unsigned MixSeed(unsigned number) { return MixWord(number) % 2147483646u + 1; }

RandomUniformLocked::RandomUniformLocked() {
    SetSeed(static_cast<unsigned>(GameRand()) << 15 | static_cast<unsigned>(GameRand()));
}

unsigned RandomUniformLocked::GenerateSeed() {
    CriticalSectionLock lock(m_criticalSection);
    return m_generator.GenerateSeed();
}

int RandomUniformLocked::IGenerate(int min, int max) {
    CriticalSectionLock lock(m_criticalSection);
    // Drawn before the range is checked, so that an empty range also advances the generator one
    // step.
    const unsigned state = m_generator.Next();
    if (max <= min) return min;
    // In 64 bits, because the full range of int has 4294967296 values, one more than 32 bits hold.
    const uint64_t count = static_cast<uint64_t>(static_cast<int64_t>(max) - min) + 1;
    return static_cast<int>(min + static_cast<int64_t>(state % count));
}

float RandomUniformLocked::FGenerate(float min, float max) {
    CriticalSectionLock lock(m_criticalSection);
    return m_generator.FGenerate(min, max);
}

void RandomUniformLocked::SetSeed(unsigned seed) {
    CriticalSectionLock lock(m_criticalSection);
    // Multiples of 2147483647, 0 among them, would lead to nothing but zeros.
    m_generator.SetState(RandomUniform::IsFrozen(seed) ? 1 : seed);
}

unsigned RandomUniformLocked::GetState() const {
    CriticalSectionLock lock(m_criticalSection);
    return m_generator.GetState();
}

}  // namespace GAME
