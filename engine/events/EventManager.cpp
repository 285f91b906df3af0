#include "engine/events/EventManager.h"

#include <atomic>
#include <deque>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "engine/core/AsyncWorker.h"

namespace GAME {
namespace {

// The handlers of one event number. Unregistering leaves a hole, so indices stay valid during a delivery and no search
// is needed.
class Listeners {
public:
    void Add(EventHandlerInterface* handler) {
        if (m_places.try_emplace(handler, m_handlers.size()).second) m_handlers.push_back(handler);
    }

    void Remove(EventHandlerInterface* handler) {
        const auto place = m_places.find(handler);
        if (place == m_places.end()) return;
        m_handlers[place->second] = nullptr;
        m_places.erase(place);
        CloseHoles();
    }

    void Deliver(const GameEvent& event) {
        ++m_deliveries;
        const size_t count = m_handlers.size();  // handlers added during the delivery wait for the next event
        for (size_t i = 0; i < count; ++i)
            if (EventHandlerInterface* handler = m_handlers[i]) handler->HandleEvent(event);
        --m_deliveries;
        CloseHoles();
    }

private:
    // Compacts only once half of the list is holes, so that each unregistration costs little on average.
    void CloseHoles() {
        if (m_deliveries > 0 || m_handlers.size() <= 2 * m_places.size()) return;
        std::erase(m_handlers, nullptr);
        for (size_t i = 0; i < m_handlers.size(); ++i) m_places[m_handlers[i]] = i;
    }

    std::vector<EventHandlerInterface*> m_handlers;
    std::unordered_map<EventHandlerInterface*, size_t> m_places;
    int m_deliveries = 0;
};

// Indexed by event number. A deque, because a handler may register for a new number during a delivery.
std::deque<Listeners> s_listeners;

Listeners* FindListeners(int number) {
    return number >= 0 && static_cast<size_t>(number) < s_listeners.size() ? &s_listeners[number] : nullptr;
}

void Apply(int number, EventHandlerInterface* handler, bool isRegistered) {
    if (number < 0 || !handler) return;
    if (isRegistered && !FindListeners(number)) s_listeners.resize(number + 1);
    if (Listeners* listeners = FindListeners(number))
        isRegistered ? listeners->Add(handler) : listeners->Remove(handler);
}

// Registrations made by jobs that the game thread hasn't picked up yet. The owners of those handlers are still under
// construction while their job runs, so no event may reach them before it has ended.
class WorkerChanges {
public:
    void Add(int number, EventHandlerInterface* handler, bool isRegistered) {
        const std::lock_guard lock(m_mutex);
        if (!isRegistered && Forget(number, handler)) return;
        m_running.push_back({number, handler, isRegistered});
        m_isAny = true;
    }

    void Publish() {
        if (!m_isAny) return;
        const std::lock_guard lock(m_mutex);
        m_finished.insert(m_finished.end(), m_running.begin(), m_running.end());
        m_running.clear();
    }

    // For a handler that the game thread unregisters before it has picked up the job's registration.
    void Withdraw(int number, EventHandlerInterface* handler) {
        if (!m_isAny) return;
        const std::lock_guard lock(m_mutex);
        Forget(number, handler);
    }

    void TakeIn() {
        if (!m_isAny) return;
        std::vector<Change> changes;
        {
            const std::lock_guard lock(m_mutex);
            changes.swap(m_finished);
            m_isAny = !m_running.empty();
        }
        for (const Change& change : changes) Apply(change.number, change.handler, change.isRegistered);
    }

    void Clear() {
        const std::lock_guard lock(m_mutex);
        m_running.clear();
        m_finished.clear();
        m_isAny = false;
    }

private:
    struct Change {
        int number;
        EventHandlerInterface* handler;
        bool isRegistered;
    };

    bool Forget(int number, EventHandlerInterface* handler) {
        const auto isTheirs = [&](const Change& change) {
            return change.isRegistered && change.number == number && change.handler == handler;
        };
        return std::erase_if(m_running, isTheirs) + std::erase_if(m_finished, isTheirs) > 0;
    }

    std::mutex m_mutex;
    std::vector<Change> m_running, m_finished;
    std::atomic<bool> m_isAny = false;
};

WorkerChanges s_workerChanges;

}  // namespace

EventHandlerInterface::~EventHandlerInterface() = default;

EventManager* EventManager::Get() {
    static EventManager manager;
    return &manager;
}

void EventManager::Register(int number, EventHandlerInterface* handler) {
    if (AsyncWorker::IsThisThreadWorker()) return s_workerChanges.Add(number, handler, true);
    s_workerChanges.TakeIn();
    Apply(number, handler, true);
}

void EventManager::UnRegister(int number, EventHandlerInterface* handler) {
    if (AsyncWorker::IsThisThreadWorker()) return s_workerChanges.Add(number, handler, false);
    s_workerChanges.Withdraw(number, handler);
    Apply(number, handler, false);
}

void EventManager::Send(const GameEvent& event, int number) {
    s_workerChanges.TakeIn();
    if (Listeners* listeners = FindListeners(number)) listeners->Deliver(event);
}

void EventManager::PublishWorkerHandlers() { s_workerChanges.Publish(); }

void EventManager::Clear() {
    s_workerChanges.Clear();
    s_listeners.clear();
}

}  // namespace GAME
