/*
 * Times how long the player stays wounded with an unused potion, then unlocks the potion page, and
 * records each unlocked page once.
 */
#include "game/core/Tutorial.h"

#include "game/character/Character.h"
#include "game/foundation/GameEvents.h"

namespace GAME {

namespace {

constexpr unsigned kUsePotionPage = 30;
constexpr int kPatience = 3000;  // ms

bool IsWounded(const Character& player) {
    return player.IsAlive() && player.GetCurrentLife() < player.GetLifeLimit() * 0.5f;
}

}  // namespace

void Tutorial::Update(int elapsedMs, const Character* mainPlayer) {
    const bool needsHint = m_progress.potionPickedUp && !m_progress.potionUsed && mainPlayer && IsWounded(*mainPlayer);
    // One update without need restarts the wait: after 2,900 ms wounded, a brief recovery sets it
    // back to 0.
    m_woundedMs = needsHint ? m_woundedMs + elapsedMs : 0;
    if (m_woundedMs >= kPatience) Unlock(kUsePotionPage, true);
}

void Tutorial::Unlock(unsigned page, bool sendEvent) {
    // The range check comes first because the bitset's operator[] does no checking.
    if (page >= kNumPages || m_unlocked[page]) return;
    m_unlocked[page] = true;
    m_order.push_back(page);
    if (sendEvent) EventManager::Send(GameEvent_Tutorial{.page = page});
}

void Tutorial::Reset() {
    m_unlocked.reset();
    m_order.clear();
    m_woundedMs = 0;
}

}  // namespace GAME
