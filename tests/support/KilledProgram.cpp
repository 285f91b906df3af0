/*
 * Forks a traced child that does the work, while the parent steps it from one system call to the
 * next. Whenever the folder's listing differs from the last, the callback gets a copy.
 */
#include "tests/support/KilledProgram.h"

#include <gtest/gtest.h>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>

namespace GAME {

namespace fs = std::filesystem;

// Without the contents, which change only along with a file's size, or as another file takes its name.
static std::string ListFiles(const std::string& folder) {
    std::string list;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        list += entry.path().string() + '\n';
        if (entry.is_regular_file()) list += std::to_string(entry.file_size()) + '\n';
    }
    return list;
}

void ForEachKill(const std::string& folder, const std::function<void()>& work,
                 const std::function<void(const std::string& left)>& look) {
    const pid_t program = fork();
    if (program == 0) {
        if (ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) != 0) _exit(1);
        // Gives the parent a first stop to trace from, before the work makes a system call.
        raise(SIGSTOP);
        work();
        _exit(0);
    }
    const std::string left = folder + "-left";
    // Empty, so a folder that already holds something is also shown before the work starts.
    std::string lastList;
    int status = 0;
    while (waitpid(program, &status, 0) == program && WIFSTOPPED(status)) {  // before and after each system call
        if (std::string list = ListFiles(folder); list != lastList) {
            lastList = std::move(list);
            EXPECT_EQ(std::system(("cp -a '" + folder + "' '" + left + "'").c_str()), 0);  // hard links stay links
            look(left);
            fs::remove_all(left);
        }
        const int signal = WSTOPSIG(status);
        // Stops made by tracing are swallowed; another signal is delivered, so a crash still ends
        // the child.
        ptrace(PTRACE_SYSCALL, program, nullptr, signal == SIGTRAP || signal == SIGSTOP ? 0 : signal);
    }
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0) << "it ends otherwise, with status " << status;
}

}  // namespace GAME
