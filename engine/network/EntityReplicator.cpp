#include "engine/network/EntityReplicator.h"

#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"

namespace GAME {

void EntityReplicator::SetView(int host, const std::vector<unsigned>& regions) { m_clients[host].regions = regions; }

void EntityReplicator::EntitiesMade(int host, const std::vector<unsigned>& ids) {
    m_clients[host].entities.insert(ids.begin(), ids.end());
}

void EntityReplicator::EntitiesRefused(int host, const std::vector<unsigned>& ids) {
    for (const unsigned id : ids) m_clients[host].entities.erase(id);
}

const std::vector<unsigned>& EntityReplicator::GetView(int host) const { return m_clients[host].regions; }

bool EntityReplicator::HasObject(int host, unsigned id) const {
    if (host == gEngine->GetNetworkConnectionManager()->GetLocalHostID())
        return ObjectManager::GetObject(id) != nullptr;
    return m_clients[host].entities.contains(id);
}

void EntityReplicator::Forget(int host) { m_clients[host] = {}; }

}  // namespace GAME
