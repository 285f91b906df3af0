#pragma once

namespace GAME {

// What the host program of a game decides for all its machines.
struct GameSettings {
    int difficulty = 0;  // 0 normal, 1 elite ("Epic" in keys), 2 ultimate ("Legendary")
    int challenge = 0;   // 0 to 15
    unsigned gamePlusChallengeDifficulty = 0;
    int mode = 0;       // 1: survival
    unsigned seed = 0;  // unique entities and quests must agree on all machines
    bool hardcore = false;
    bool isPvP = false;
    bool instancedLoot = false;
    bool autoParty = false;
};

}  // namespace GAME
