#pragma once

#include <array>

#include "engine/network/ConnectionManager.h"

namespace GAME {

// How much the messages of each client may make in the world of a server, whatever makes it: projectiles, pets, items.
// Mana, cooldowns and pet limits are kept by the client's own machine, so a lying client could otherwise keep the
// server busy for everybody. Honest play stays far below it, also when the messages of some seconds arrive at once.
// Owned by the game session.
class MakingAllowance {
public:
    // What things cost. Projectiles look for each other; a pet has a controller, skills and a path to find.
    static constexpr float kItem = 0.125f, kEffect = 1, kWallPart = 1, kProjectile = 2, kScene = 5, kPet = 10;
    // Some skills launch hundreds of projectiles at once, or projectiles that split into hundreds of fragments.
    static constexpr float kMostOfVolley = 25;

    // False: the client has used up its allowance. Until then it may make any one thing, which can leave it in debt.
    bool Take(int host, float cost);

private:
    static constexpr float kMost = 500, kEachSecond = 250;
    struct Account {
        float left = kMost;
        int countedAtMs = 0;  // game time, by which the things that were made last
    };
    std::array<Account, ConnectionManager::kNumHosts> m_accounts;  // by host, which may be another client by now
};

}  // namespace GAME
