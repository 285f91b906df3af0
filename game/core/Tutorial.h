#pragma once

#include <bitset>
#include <vector>

#include "game/core/GameTypes.h"

namespace GAME {

class Character;

// The tutorial pages that the main player has unlocked. Owned by the game engine, saved with the character.
class Tutorial {
public:
    static constexpr unsigned kNumPages = 64;

    void Update(int elapsedMs, const Character* mainPlayer);  // pages that wait for a condition
    void Unlock(unsigned page, bool sendEvent);               // once; an unknown page: nothing
    void Reset();

    const std::vector<unsigned>& GetUnlockedPages() const { return m_order; }  // in the order of unlocking
    TutorialProgress& GetProgress() { return m_progress; }

private:
    std::bitset<kNumPages> m_unlocked;
    std::vector<unsigned> m_order;
    TutorialProgress m_progress;
    int m_woundedMs = 0;  // how long the player has done without the potion that he carries
};

}  // namespace GAME
