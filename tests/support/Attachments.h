#pragma once

#include <string>
#include <vector>

#include "engine/world/Entity.h"

namespace GAME {

// The records of what is attached to an entity.
inline std::vector<std::string> GetAttached(const Entity& entity) {
    std::vector<std::string> names;
    for (unsigned i = 0; i < entity.GetNumAttachedEntities(); ++i)
        names.push_back(entity.GetAttachedEntity(i)->GetObjectName());
    return names;
}

}  // namespace GAME
