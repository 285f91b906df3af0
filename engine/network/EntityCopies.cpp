#include "engine/network/EntityCopies.h"

#include <algorithm>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/network/NetworkSession.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Entity.h"
#include "engine/world/World.h"

namespace GAME {

void EntityCopies::Add(unsigned id, bool isPlayer) { m_isPlayer[id] = isPlayer; }

void EntityCopies::Answer(unsigned id, bool isMade) {
    std::erase(isMade ? m_refused : m_made, id);  // of two answers in one frame the later one counts
    (isMade ? m_made : m_refused).push_back(id);
    if (!isMade && !ObjectManager::GetObject<Entity>(id)) m_isPlayer.erase(id);
}

void EntityCopies::Destroy(std::span<const unsigned> ids) {
    for (const unsigned id : ids) {
        if (m_isPlayer.erase(id) > 0) ObjectManager::DestroyObject(ObjectManager::GetObject<Entity>(id));
    }
    // A character's items are destroyed only when its memory is freed, and a later message of this frame may spawn them
    // again.
    ObjectManager::FreeDestroyedObjects();
}

void EntityCopies::Report(NetworkSession& session) {
    constexpr int kCheckMs = 500;
    std::vector<unsigned> view;
    for (const Region* region : gEngine->GetWorld()->GetLoadedRegions()) view.push_back(region->GetId());
    bool isViewDue = view != m_view;
    // The server offers a refused entity again only after a view report. A vanished player is worth a report; a corpse
    // isn't.
    if (isViewDue || GetGameTimeSince(m_checkedAtMs) >= kCheckMs) isViewDue |= RefuseVanished();

    if (!m_made.empty() || !m_refused.empty())
        session.EntitiesAnswered(std::exchange(m_made, {}), std::exchange(m_refused, {}));
    if (!isViewDue) return;
    m_view = std::move(view);
    session.ViewChanged(*m_view);
}

bool EntityCopies::RefuseVanished() {
    m_checkedAtMs = gEngine->GetGameTime();
    bool hasLostPlayer = false;
    std::erase_if(m_isPlayer, [&](const auto& copy) {
        if (ObjectManager::GetObject(copy.first)) return false;
        m_refused.push_back(copy.first);
        hasLostPlayer |= copy.second;
        return true;
    });
    std::ranges::sort(m_refused);
    return hasLostPlayer;
}

}  // namespace GAME
