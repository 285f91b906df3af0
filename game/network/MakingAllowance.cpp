/*
 * Charges each host's account, which refills with game time, for what its messages make.
 */
#include "game/network/MakingAllowance.h"

#include <algorithm>

#include "engine/core/Clock.h"

namespace GAME {

bool MakingAllowance::Take(int host, float cost) {
    Account& account = m_accounts[host];
    const float seconds = static_cast<float>(GetGameTimeSince(account.countedAtMs)) / 1000;
    account.left = std::min(account.left + seconds * kEachSecond, kMost);
    account.countedAtMs = GetGameTime();
    // With 1 left, a pet at 10 passes and leaves -9; more is refused until over 36 ms have
    // refilled 9.
    if (account.left <= 0) return false;
    account.left -= cost;
    return true;
}

}  // namespace GAME
