#pragma once

namespace GAME {

// For this long after a change on this machine, messages from others may still describe what was before it.
constexpr int kLongestMessageDelayMs = 2000;

}  // namespace GAME
