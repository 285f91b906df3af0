#pragma once

#include <vector>

#include "engine/objects/ObjectManager.h"

namespace GAME {

// Calls `call` for each id that names a T, in order. Ids of missing objects or of other classes are skipped; the list
// may grow during the calls.
template <class T, class Call>
void ForEachSkill(const std::vector<unsigned>& ids, Call&& call) {
    for (size_t i = 0; i < ids.size(); ++i) {
        if (T* skill = ObjectManager::GetObject<T>(ids[i])) call(*skill);
    }
}

}  // namespace GAME
