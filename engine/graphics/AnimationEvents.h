#pragma once

#include "engine/objects/Name.h"

namespace GAME {

// The event that the engine itself sends when an animation has played to its end. Records name all the others.
inline const Name kAnimationEnd("End");

}  // namespace GAME
