#pragma once

#include <array>
#include <unordered_set>
#include <vector>

namespace GAME {

// Knows what each client has of the world. Owned by the connection manager.
class EntityReplicator {
public:
    // What a client says: the regions it has loaded, the entities it made or couldn't place.
    void SetView(int host, const std::vector<unsigned>& regions);
    void EntitiesMade(int host, const std::vector<unsigned>& ids);
    void EntitiesRefused(int host, const std::vector<unsigned>& ids);

    const std::vector<unsigned>& GetView(int host) const;
    bool HasObject(int host, unsigned id) const;  // for this machine: whether it exists here
    void Forget(int host);                        // it left

private:
    struct Client {
        std::vector<unsigned> regions;
        std::unordered_set<unsigned> entities;
    };
    std::array<Client, 16> m_clients;  // by host id
};

}  // namespace GAME
