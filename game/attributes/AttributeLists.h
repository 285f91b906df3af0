#pragma once

#include <memory>
#include <utility>
#include <vector>

namespace GAME {

// Moves the attributes of `other` into `held`. Each is offered to `merge` of every attribute of its class that was held
// before, so several may absorb it; one that none absorbs is appended.
template <class Attribute, class Merge>
void MergeAttributeLists(std::vector<std::unique_ptr<Attribute>>& held, std::vector<std::unique_ptr<Attribute>>& other,
                         Merge merge) {
    std::vector<std::unique_ptr<Attribute>> incoming = std::exchange(other, {});
    const size_t numHeld = held.size();
    for (std::unique_ptr<Attribute>& attribute : incoming) {
        bool taken = false;
        for (size_t i = 0; i < numHeld; ++i) {
            if (held[i]->IsOfSameClass(*attribute) && ((*held[i]).*merge)(*attribute)) taken = true;
        }
        if (!taken) held.push_back(std::move(attribute));
    }
}

}  // namespace GAME
