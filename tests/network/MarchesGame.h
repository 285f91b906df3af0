#pragma once

#include <string>

#include "tests/TestWorld.h"

namespace GAME {

// The records and the world of the network games that tests, the load benchmark and the fuzzer play.
//
// Regions 1 to 4 are squares of 64 metres in a row along x, and a machine loads those that touch its player's. Region 9
// lies far off. The players begin in region 1, at x = 20 and z = 10, 12, 14 and so on. Every blow hits, with a damage
// that is rolled.
constexpr char kMarchesWorld[] = "marches.world";
TestWorld::Settings MakeMarchesGame(const std::string& placements);
std::string Place(const std::string& record, int regionId, int x, int z);  // one of the placements

}  // namespace GAME
