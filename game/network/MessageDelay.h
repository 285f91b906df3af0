#pragma once

namespace GAME {

// For so long what another machine has sent may describe what was before a change here.
constexpr int kLongestMessageDelayMs = 2000;

}  // namespace GAME
