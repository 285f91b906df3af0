#pragma once

#include <string>

#include "tests/play/Chance.h"

namespace GAME::play {

// Small quests, called errands, whose tasks, wishes, rewards and links the seed draws. Errand 0 is the hunt, which is
// always the same.
constexpr int kNumErrands = 3;

std::string GetErrandFile(int errand);

// Standings of each errand that nothing else changes: how many of its tasks were begun, how many have paid, and how
// often the first objective of one has. The hunt's objectives pay nothing.
std::string GetBegunStanding(int errand);
std::string GetPaidStanding(int errand);
std::string GetObjectiveStanding(int errand);

void WriteErrands(const std::string& folder);  // once for all games, because compiling them takes time
void TakeErrands(const std::string& errands, const std::string& dataFolder, Chance&);  // some of those for one game

}  // namespace GAME::play
