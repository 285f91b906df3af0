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

    void Update(int elapsedMs, const Character* mainPlayer);  // unlocks the pages whose conditions are met
    void Unlock(unsigned page, bool sendEvent);               // ignores a page that is unknown or already unlocked
    void Reset();

    const std::vector<unsigned>& GetUnlockedPages() const { return m_order; }  // in the order of unlocking
    TutorialProgress& GetProgress() { return m_progress; }

private:
    std::bitset<kNumPages> m_unlocked;
    std::vector<unsigned> m_order;
    TutorialProgress m_progress;
    int m_woundedMs = 0;  // how long the player has been wounded without using a carried potion
};

}  // namespace GAME
