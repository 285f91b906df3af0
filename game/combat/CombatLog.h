#pragma once

#include "game/core/EntryPoints.h"

// A line of the combat log, with its line end. While nobody listens, its arguments aren't even worked out.
#define LOG_COMBAT(...)                                               \
    do {                                                              \
        if (gLogCombat.IsOn()) gLogCombat.Log(kLogInfo, __VA_ARGS__); \
    } while (false)
