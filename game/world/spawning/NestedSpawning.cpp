/*
 * Counts how deeply loading is nested, and logs the record whenever the depth passes eight.
 */
#include "game/world/spawning/NestedSpawning.h"

#include "engine/core/Engine.h"

namespace GAME {

int NestedSpawning::s_depth = 0;

NestedSpawning::NestedSpawning(const std::string& record) {
    ++s_depth;
    if (IsEndless()) gEngine->Log(kLogFailure, "Spawning stops at %s, which leads back to itself", record.c_str());
}

}  // namespace GAME
