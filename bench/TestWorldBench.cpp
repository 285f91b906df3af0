/*
 * Times the start and end of a whole TestWorld against starting an empty process and waiting for
 * it, both by the wall clock, because a child's work isn't in this process's own processor time.
 */
#include <benchmark/benchmark.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "tests/TestWorld.h"

namespace GAME {
namespace {

void StartAndEndATestWorld(benchmark::State& state) {
    for (auto _ : state) TestWorld world;
}
BENCHMARK(StartAndEndATestWorld)->UseRealTime();

// The yardstick: an empty process. A world may take 20 times as long.
void YardstickEmptyProcess(benchmark::State& state) {
    for (auto _ : state) {
        char name[] = "/bin/true";
        char* const arguments[] = {name, nullptr};
        pid_t process = 0;
        if (posix_spawn(&process, name, nullptr, nullptr, arguments, environ) != 0) {
            state.SkipWithError("/bin/true doesn't start");
            break;
        }
        // Includes the child's run in the time and keeps ended processes from piling up.
        waitpid(process, nullptr, 0);
    }
}
BENCHMARK(YardstickEmptyProcess)->UseRealTime();

}  // namespace
}  // namespace GAME
