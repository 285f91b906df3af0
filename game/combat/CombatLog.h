#pragma once

#include "game/core/EntryPoints.h"

// Writes a line, which must include its newline, to the combat log. The arguments aren't evaluated while the log is
// off.
#define LOG_COMBAT(...)                                               \
    do {                                                              \
        if (gLogCombat.IsOn()) gLogCombat.Log(kLogInfo, __VA_ARGS__); \
    } while (false)
