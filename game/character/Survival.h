#pragma once

namespace GAME {

// Whether a character is alive. One that was saved with an unloaded level counts as alive, because it returns with it.
bool LivesAnywhere(unsigned characterId);

}  // namespace GAME
