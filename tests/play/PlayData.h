#pragma once

#include <string>
#include <vector>

namespace GAME::play {

constexpr char kWorldFile[] = "worlds/moors.world";

// Writes a data folder: the sample game's, with the files of tests/play/data and a record for every class of skill.
// Players, monsters and pets all use these skills. The seed draws what the records have beside their usual keys;
// returns the keys that it has drawn. `errands` is the folder that `WriteErrands` has filled.
std::string WriteData(const std::string& folder, const std::string& errands, unsigned seed);

std::vector<std::string> GetItemRecords();  // what a player can find

}  // namespace GAME::play
