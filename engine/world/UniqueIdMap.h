#pragma once

#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/objects/UniqueId.h"

namespace GAME {

class Entity;

// Finds the loaded entity that bears a unique id. Entities add and remove themselves.
class UniqueIdMap {
public:
    static UniqueIdMap* Get();

    Entity* GetEntity(const UniqueId& id) const;  // null: not loaded
    void Add(const UniqueId& id, Entity* entity);
    void Remove(const UniqueId& id, Entity* entity);

private:
    std::unordered_map<UniqueId, Entity*> m_entities;
    // When two entities share an id (an entrance and its set piece), the newer is found; the older is kept here.
    std::vector<std::pair<UniqueId, Entity*>> m_covered;
};

}  // namespace GAME
