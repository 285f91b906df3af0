/*
 * Checks the order, cancelling and shutdown of jobs on a worker thread, and the mode without a
 * thread, where jobs run when the frame asks for them. Atomic flags hold a job at a known point,
 * so that the outcomes don't depend on timing.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <vector>

#include "engine/core/AsyncWorker.h"
#include "engine/core/Random.h"

namespace GAME {
namespace {

using testing::ElementsAre;

struct Job : IAsyncJob {
    explicit Job(std::function<void()> work) : work(std::move(work)) {}
    void Run() override { work(); }
    std::function<void()> work;
};

void WaitFor(const std::atomic<bool>& flag) {
    while (!flag) std::this_thread::yield();
}

TEST(AsyncWorker, RunsJobsInOrderAndCancelsThoseThatWait) {
    std::vector<int> done;  // by the worker; the last job hands it over
    std::atomic<bool> isRunning = false, mayEnd = false, isOver = false;
    Job first([&] {
        isRunning = true;
        WaitFor(mayEnd);
        done.push_back(1);
    });
    Job second([&] { done.push_back(2); });
    Job third([&] {
        done.push_back(3);
        isOver = true;
    });

    // Declared after the jobs and so destroyed before them, as it holds pointers to them.
    AsyncWorker worker(true);
    for (Job* job : {&first, &second, &third}) worker.AddJob(job);
    // Only a job that has begun refuses to be cancelled; without this wait the first could still
    // be in the queue.
    WaitFor(isRunning);
    EXPECT_FALSE(worker.CancelJob(&first));
    EXPECT_TRUE(worker.CancelJob(&second));
    EXPECT_FALSE(worker.CancelJob(&second));
    // Released only now, so the second job was certainly still waiting when it was cancelled.
    mayEnd = true;
    WaitFor(isOver);
    EXPECT_THAT(done, ElementsAre(1, 3));
}

// Makers wait for jobs that can't be cancelled, so after the end each has run or can be.
TEST(AsyncWorker, EndsWithItsRunningJobAndLeavesTheOthersToBeCancelled) {
    std::atomic<bool> isRunning = false;
    std::atomic<int> done = 0;
    Job running([&] {
        isRunning = true;
        // Gives End time to arrive while the job is still running.
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        ++done;
    });
    Job next([&] { ++done; });  // rarely comes to its turn
    AsyncWorker worker(true);
    worker.AddJob(&running);
    worker.AddJob(&next);
    WaitFor(isRunning);
    worker.End();
    EXPECT_FALSE(worker.CancelJob(&running));
    // If the next job can still be cancelled, only the running one has counted; otherwise both
    // have.
    EXPECT_EQ(done, worker.CancelJob(&next) ? 1 : 2);
}

TEST(AsyncWorker, WithoutAThreadJobsRunInTheFrameAndCantDisturbItsChance) {
    std::vector<int> drawn;
    AsyncWorker worker(false);
    Job job([&] {
        drawn.push_back(GameRand());
        // Adding itself while it runs must not make it run again in the same call, or the size of
        // 1 below would fail.
        if (drawn.size() == 1) worker.AddJob(&job);  // for the next frame
    });

    SeedGameRand(5);
    // The first number of this seed. Seeding again puts the sequence back to its start, before the
    // jobs draw.
    const int expected = GameRand();
    SeedGameRand(5);
    worker.AddJob(&job);
    EXPECT_TRUE(drawn.empty());
    worker.RunWaitingJobs();
    EXPECT_EQ(drawn.size(), 1u);
    worker.RunWaitingJobs();
    worker.RunWaitingJobs();
    ASSERT_EQ(drawn.size(), 2u);
    EXPECT_NE(drawn[0], drawn[1]);
    // Two draws by the job have not moved the sequence of the frame, which still yields its first
    // number.
    EXPECT_EQ(GameRand(), expected);
}

}  // namespace
}  // namespace GAME
