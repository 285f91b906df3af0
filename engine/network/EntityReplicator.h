#pragma once

#include <vector>

namespace GAME {

// Knows what each client has been shown and brings it what is new around it. Owned by the connection manager.
class EntityReplicator {
public:
   // What a client says: the regions it has loaded, the entities it made or couldn't place.
    void SetView(int host, const std::vector<unsigned>& regions);
    void EntitiesMade(int host, const std::vector<unsigned>& ids);
    void EntitiesRefused(int host, const std::vector<unsigned>& ids);
};

}  // namespace GAME
