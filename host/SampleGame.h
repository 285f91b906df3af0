#pragma once

#include <iosfwd>

#include "host/HostSettings.h"

namespace GAME::sample {

// Plays the adventure, or its multiplayer part, and narrates it on `out`. Returns the program's exit code: 1 after any
// fault, each of which is a line in `errors`.
int PlaySampleGame(const HostSettings& settings, std::ostream& out, std::ostream& errors);

}  // namespace GAME::sample
