#pragma once

#include <vector>

#include "engine/objects/ObjectManager.h"

namespace GAME {

// Calls `call` for each id that names a T, in order. What is gone or of another class is passed over; the list may grow
// meanwhile.
template <class T, class Call>
void ForEachSkill(const std::vector<unsigned>& ids, Call&& call) {
    for (size_t i = 0; i < ids.size(); ++i) {
        if (T* skill = ObjectManager::GetObject<T>(ids[i])) call(*skill);
    }
}

}  // namespace GAME
