#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"

namespace GAME {

namespace {

constexpr int kNumActionTypes = 24;

// What a new action may do while another runs: a row for each new action, a digit for each running one, 0 for none.
// The digits are those of CharacterActionPermission.
constexpr const char* kActionMatrix[kNumActionTypes] = {
    "222222222222222222222222",  // none
    "022000222222222222110112",  // idle
    "222222222222222222222222",  // (unused)
    "002222222222222222111222",  // long idle
    "002000113222222202012112",  // move
    "002000110222222202012112",  // walk
    "002000120222222202022222",  // pick up
    "002000110222222202022112",  // use
    "002000013222222202012222",  // attack
    "002000010020000202022112",  // stun
    "222222222222222222222222",  // knockdown
    "002000010020000202022112",  // hit
    "002000010020000202022112",  // sleep
    "002000010020000202022112",  // immobilize
    "002000010020000202022112",  // trap
    "002000000000000202002000",  // die
    "002000010222222222022221",  // chat
    "222222222222222222222222",  // look at
    "002000000111111222222222",  // play an animation
    "002022222222222022022222",  // spawn
    "002000222222222022022222",  // respawn
    "002010220222222002022212",  // (unused)
    "002000220222222002022222",  // (unused)
    "002000220222222012022221",  // engage an NPC
};

}  // namespace

void GameEngine::InitializeActionMatrix() {
    for (int newType = 0; newType < kNumActionTypes; ++newType) {
        for (int runningType = 0; runningType < kNumActionTypes; ++runningType) {
            const int digit = kActionMatrix[newType][runningType] - '0';
            m_parts->actionMatrix[newType][runningType] = static_cast<CharacterActionPermission>(digit);
        }
    }
}

CharacterActionPermission GameEngine::CheckPlayerAction(int newType, int runningType) const {
    const auto isKnown = [](int type) { return type >= 0 && type < kNumActionTypes; };
    if (!isKnown(newType) || !isKnown(runningType)) return CharacterActionPermission::Refuse;
    return m_parts->actionMatrix[newType][runningType];
}

}  // namespace GAME
