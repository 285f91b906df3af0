#pragma once

#include <string>

namespace GAME::play {

constexpr char kWorldFile[] = "worlds/moors.world";

// Writes a data folder: the sample game's, with the files of tests/play/data and a record for every class of skill.
// Players, monsters and pets all use these skills.
void WriteData(const std::string& folder);

}  // namespace GAME::play
