#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace GAME {

// Work for the worker thread, such as generating loot. Its creator keeps it alive until it has run.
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

    void AddJob(IAsyncJob* job);     // the job runs once and sees everything written before this call
    bool CancelJob(IAsyncJob* job);  // true: removed before it started; false: running or done

    // It works from the start. `End` waits for the running job; the others wait for `Begin`, and can still be
    // cancelled.
    void End();
    void Begin();

    void RunWaitingJobs();  // called every frame by the engine; does nothing when there is a worker thread

    // For code that behaves differently on the worker thread and on the game thread.
    static bool IsThisThreadWorker();
    // The number of the job now running on the worker thread, or 0. Memory that was made unreachable before this call
    // is safe to free once the number has changed.
    static unsigned GetRunningJob();

private:
    struct Waiting {
        IAsyncJob* job;
        unsigned seed;  // seeds the job's random numbers, so that its draws don't mix with the game's
    };

    void ThreadMain();

    std::mutex m_mutex;
    std::condition_variable m_wake;
    std::deque<Waiting> m_waiting;
    const bool m_hasOwnThread;
    bool m_isWorking = false;
    std::thread m_thread;
};

}  // namespace GAME
