#pragma once

#include <iosfwd>

#include "host/HostSettings.h"

namespace GAME {

// Starts the engine and the game library, plays the sample game and ends everything in the right order.
// Returns the program's exit code: 1 and a sentence in `errors` when it can't play.
int PlaySampleGame(const HostSettings& settings, std::ostream& out, std::ostream& errors);

}  // namespace GAME
