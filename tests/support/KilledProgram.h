#pragma once

#include <functional>

namespace GAME {

// Runs `work` in a copy of this program, which is killed as it is about to make its system call number `call`, from 0
// on. False: it has come to its end before.
bool KillAtSystemCall(int call, const std::function<void()>& work);

}  // namespace GAME
