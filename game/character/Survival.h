#pragma once

namespace GAME {

// Whether a character lives. One in a level that is unloaded now, and that comes back with it, does.
bool LivesAnywhere(unsigned characterId);

}  // namespace GAME
