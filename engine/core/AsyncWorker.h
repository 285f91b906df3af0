#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace GAME {

// Work for the second thread, such as the making of loot. Its maker keeps it until it has run.
struct IAsyncJob {
    virtual void Run() = 0;
    virtual ~IAsyncJob() = default;
};

// Runs jobs one after another on a thread of its own. Without that thread they run inside the frame, so
// that every run of a test or a replay is the same.
class AsyncWorker {
public:
    explicit AsyncWorker(bool ownThread);
    ~AsyncWorker() { End(); }
    AsyncWorker(const AsyncWorker&) = delete;
    AsyncWorker& operator=(const AsyncWorker&) = delete;

    void AddJob(IAsyncJob* job);     // runs it once, and it sees all that was written before
    bool CancelJob(IAsyncJob* job);  // true: never started, never will, forgotten. false: running or done

    // Waits for the running job. Those that wait never start, and their makers can still cancel them.
    void End();

    void RunWaitingJobs();  // the engine's frame; nothing to do when there is a thread

    // Asked where the game thread and the worker are served differently.
    static bool IsThisThreadWorker();
    // The number of the job that runs on the worker's thread right now, 0: none. What was taken out of reach
    // before the call is safe to free once this number has changed.
    static unsigned GetRunningJob();

private:
    struct Waiting {
        IAsyncJob* job;
        unsigned seed;  // for the chance of this job, so that its draws don't mix with those of the game
    };

    void ThreadMain();

    std::mutex m_mutex;
    std::condition_variable m_wake;
    std::deque<Waiting> m_waiting;
    bool m_isEnding = false;
    std::thread m_thread;
};

}  // namespace GAME
