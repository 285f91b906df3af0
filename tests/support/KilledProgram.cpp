#include "tests/support/KilledProgram.h"

#include <gtest/gtest.h>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

namespace GAME {

bool KillAtSystemCall(int call, const std::function<void()>& work) {
    const pid_t program = fork();
    if (program == 0) {
        if (ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) != 0) _exit(1);
        raise(SIGSTOP);
        work();
        _exit(0);
    }
    int status = 0;
    waitpid(program, &status, 0);
    // It stops before and after each call, and at first after that of raise.
    for (int stop = -1; WIFSTOPPED(status) && stop < 2 * call + 1; ++stop) {
        ptrace(PTRACE_SYSCALL, program, nullptr, nullptr);
        waitpid(program, &status, 0);
    }
    if (WIFSTOPPED(status)) {
        kill(program, SIGKILL);
        waitpid(program, &status, 0);
        return true;
    }
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0) << "it ends otherwise, with status " << status;
    return false;
}

}  // namespace GAME
