#pragma once

#include <string>
#include <vector>

namespace GAME::play {

constexpr char kWorldFile[] = "worlds/moors.world";

// Writes a data folder: the sample game's, with the files of tests/play/data and a record for every class of skill.
// Players, monsters and pets all use these skills.
void WriteData(const std::string& folder);

std::vector<std::string> GetItemRecords();  // what a player can find

}  // namespace GAME::play
