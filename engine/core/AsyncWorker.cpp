#include "engine/core/AsyncWorker.h"

#include <atomic>

#include "engine/core/Random.h"
#include "engine/events/EventManager.h"

namespace GAME {
namespace {

thread_local bool t_isWorker = false;
std::atomic<unsigned> s_runningJob = 0;

}  // namespace

AsyncWorker::AsyncWorker(bool ownThread) : m_hasOwnThread(ownThread) { Begin(); }

void AsyncWorker::Begin() {
    if (m_isWorking) return;
    m_isWorking = true;
    if (m_hasOwnThread) m_thread = std::thread(&AsyncWorker::ThreadMain, this);
}

void AsyncWorker::End() {
    {
        const std::lock_guard lock(m_mutex);
        m_isWorking = false;
    }
    m_wake.notify_one();
    if (m_thread.joinable()) m_thread.join();
}

void AsyncWorker::AddJob(IAsyncJob* job) {
    if (!job) return;
    {
        const std::lock_guard lock(m_mutex);
        m_waiting.push_back({job, SideRand()});
    }
    m_wake.notify_one();
}

bool AsyncWorker::CancelJob(IAsyncJob* job) {
    const std::lock_guard lock(m_mutex);
    return std::erase_if(m_waiting, [job](const Waiting& waiting) { return waiting.job == job; }) > 0;
}

void AsyncWorker::RunWaitingJobs() {
    if (m_hasOwnThread || !m_isWorking) return;
    // Jobs added by a running job wait for the next frame.
    for (size_t count = m_waiting.size(); count > 0 && !m_waiting.empty(); --count) {
        const Waiting next = m_waiting.front();
        m_waiting.pop_front();
        const SeededChance chance(next.seed);
        next.job->Run();
    }
}

void AsyncWorker::ThreadMain() {
    t_isWorker = true;
    unsigned number = 0;
    for (std::unique_lock lock(m_mutex);;) {
        m_wake.wait(lock, [this] { return !m_isWorking || !m_waiting.empty(); });
        if (!m_isWorking) return;
        const Waiting next = m_waiting.front();
        m_waiting.pop_front();
        lock.unlock();

        if (++number == 0) ++number;
        s_runningJob.exchange(number);
        {
            const SeededChance chance(next.seed);
            next.job->Run();  // the job's creator may have freed it by the time this returns
        }
        EventManager::PublishWorkerHandlers();
        s_runningJob = 0;
        lock.lock();
    }
}

bool AsyncWorker::IsThisThreadWorker() { return t_isWorker; }

unsigned AsyncWorker::GetRunningJob() {
    // A read-modify-write, not a plain load: the thread that starts the next job synchronizes with it, and so sees what
    // the caller removed before.
    return s_runningJob.fetch_add(0);
}

}  // namespace GAME
