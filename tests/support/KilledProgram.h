#pragma once

#include <functional>
#include <string>

namespace GAME {

// Runs `work` in a copy of this program, and stops it whenever it has changed something in `folder`. `look` then gets a
// copy of the folder: it holds what the program would leave if it were killed there.
void ForEachKill(const std::string& folder, const std::function<void()>& work,
                 const std::function<void(const std::string& left)>& look);

}  // namespace GAME
