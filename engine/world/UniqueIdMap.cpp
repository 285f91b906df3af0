/*
 * Maps unique ids to entities and falls back to an older bearer of an id when the newest is
 * removed.
 */
#include "engine/world/UniqueIdMap.h"

#include <algorithm>

namespace GAME {

UniqueIdMap* UniqueIdMap::Get() {
    static UniqueIdMap instance;
    return &instance;
}

Entity* UniqueIdMap::GetEntity(const UniqueId& id) const {
    const auto found = m_entities.find(id);
    return found != m_entities.end() ? found->second : nullptr;
}

void UniqueIdMap::Add(const UniqueId& id, Entity* entity) {
    Entity*& newest = m_entities[id];
    // Adding the same entity twice in a row must not make it cover itself.
    if (newest && newest != entity) m_covered.push_back({id, newest});
    newest = entity;
}

void UniqueIdMap::Remove(const UniqueId& id, Entity* entity) {
    // The entity may be covered rather than found, so both places are checked.
    std::erase(m_covered, std::pair(id, entity));
    const auto found = m_entities.find(id);
    if (found == m_entities.end() || found->second != entity) return;
    const auto older =
        std::ranges::find(m_covered.rbegin(), m_covered.rend(), id, &std::pair<UniqueId, Entity*>::first);
    if (older == m_covered.rend()) {
        m_entities.erase(found);
    } else {
        found->second = older->second;
        // A reverse iterator's base lies one element further on, hence std::next.
        m_covered.erase(std::next(older).base());
    }
}

}  // namespace GAME
