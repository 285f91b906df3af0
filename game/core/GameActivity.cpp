/*
 * Keeps pending and running activities in two lists, steps the running ones once a frame and drops
 * those that say they are finished. Add only queues an activity, and the next Update moves the
 * queue over before it steps anything, so an activity may add another from its own update. What
 * Abort ends is kept until the following Update begins.
 */
#include "game/core/GameActivity.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace GAME {

ActivityManager* ActivityManager::s_instance = nullptr;

ActivityManager::ActivityManager() { s_instance = this; }
ActivityManager::~ActivityManager() { s_instance = nullptr; }

unsigned ActivityManager::Add(std::unique_ptr<GameActivity> activity) {
    m_pending.push_back({++m_lastId, std::move(activity)});
    return m_lastId;
}

GameActivity* ActivityManager::GetActivity(unsigned id) const {
    for (const Entries* entries : {&m_running, &m_pending}) {
        const auto found = std::ranges::find(*entries, id, &Entry::id);
        if (found != entries->end()) return found->activity.get();
    }
    return nullptr;
}

void ActivityManager::Update(int elapsedMs) {
    m_aborted.clear();
    std::ranges::move(std::exchange(m_pending, {}), std::back_inserter(m_running));
    // An activity may call Abort from here. That empties the list, and as the size is read anew
    // each round, the loop then ends.
    for (size_t i = 0; i < m_running.size(); ++i) m_running[i].activity->Update(elapsedMs);
    std::erase_if(m_running, [](const Entry& entry) { return entry.activity->IsFinished(); });
}

void ActivityManager::Abort() {
    for (Entries* entries : {&m_running, &m_pending}) {
        // The exchange empties the list before the first Abort call, so an activity that adds or
        // aborts others meanwhile doesn't disturb this loop.
        for (Entry& entry : std::exchange(*entries, {})) {
            entry.activity->Abort();
            m_aborted.push_back(std::move(entry));
        }
    }
}

}  // namespace GAME
