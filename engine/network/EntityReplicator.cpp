/*
 * Keeps, for each client, the set of entities it was sent, and brings that set in line with the
 * regions it reports. SetView starts this: without a view, Update sends the client nothing. Each
 * Update compares at most one client, first taking back what is gone and then queueing what is
 * new, because an id that was taken back can count as new again. It then sends every client with a
 * view its outdated, announced and waiting entities. Show and PrepareForCommand send between
 * updates, so that an entity arrives ahead of the message that needs it. All spawn packets go
 * through Send, which records the id in `shown`.
 */
#include "engine/network/EntityReplicator.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/network/EnginePackets.h"
#include "engine/network/NetworkSession.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Entity.h"
#include "engine/world/World.h"

namespace GAME {

namespace {

constexpr int kComparisonMs = 200;
// Only SendWaiting keeps to this limit: 250 waiting entities take three frames, with 100, 100 and
// 50. Announced, outdated and lent entities come on top.
constexpr int kMaxEntitiesInFrame = 100;  // for each client

}  // namespace

// --- Reports from a client -------------------------------------------------------------------------------------------

void EntityReplicator::SetView(int host, const std::vector<unsigned>& regions) {
    Client& client = m_clients[host];
    client.regions.clear();
    // Walking the world's regions instead of the report leaves out ids that this world lacks. The
    // list must come out ascending, because IsInView and IsInAnyView use a binary search.
    for (const auto& [id, region] : gEngine->GetWorld()->GetRegions()) {
        if (std::ranges::find(regions, id) == regions.end()) continue;
        client.regions.push_back(id);
        gEngine->GetWorld()->LoadLevel(region.get());
    }
    client.refused.clear();
    // The client is now due whatever its last comparison time, but FindClientToCompare may still
    // prefer one that has waited longer.
    client.hasView = client.needsComparison = true;
    // At once, not at the next comparison: by then the client may have reloaded a region, and would find it empty.
    TakeBackWhatIsGone(host);
}

// A refusal can cross a second offer of the same entity; this confirmation then overrides the refusal.
void EntityReplicator::EntitiesMade(int host, const std::vector<unsigned>& ids) {
    Client& client = m_clients[host];
    for (const unsigned id : ids) {
        // Only an id that was refused is added, so a client can't put an entity into `shown` that
        // it was never offered.
        if (client.refused.erase(id) > 0) client.shown.insert(id);
    }
}

void EntityReplicator::EntitiesRefused(int host, const std::vector<unsigned>& ids) {
    Client& client = m_clients[host];
    for (const unsigned id : ids) {
        // Only an entity that was sent can be refused. One that no longer exists here is just
        // dropped from `shown`, as there is nothing left to offer again.
        if (client.shown.erase(id) > 0 && ObjectManager::GetObject(id)) client.refused.insert(id);
    }
}

// The next client with this host id starts without a view, and FirstEntitiesSent is called again
// for it.
void EntityReplicator::Forget(int host) { m_clients[host] = {}; }

// --- What a client has -----------------------------------------------------------------------------------------------

bool EntityReplicator::HasObject(int host, unsigned id) const {
    if (host == m_connections.GetLocalHostID()) return ObjectManager::GetObject(id) != nullptr;
    // A client's own player counts although it may not be in `shown`. A host without a player has
    // player id 0, so without the test for 0 it would seem to have object 0.
    return m_clients[host].shown.contains(id) || (id != 0 && id == m_connections.GetHostPlayer(host));
}

bool EntityReplicator::IsKnownToAnyClient(unsigned id) const {
    for (int host = ConnectionManager::kFirstClientHost; host < ConnectionManager::kNumHosts; ++host) {
        // Hosts without a player are skipped. HasObject also counts a client's own player, which
        // GetKnownToClients lists only if it is in `shown`.
        if (m_connections.GetHostPlayer(host) != 0 && HasObject(host, id)) return true;
    }
    return false;
}

std::vector<unsigned> EntityReplicator::GetKnownToClients() const {
    std::vector<unsigned> ids;
    for (const Client& client : m_clients) ids.insert(ids.end(), client.shown.begin(), client.shown.end());
    std::ranges::sort(ids);
    // std::unique removes only neighbouring duplicates, hence the sort: 5, 9 and 9, 3 from two
    // clients become 3, 5, 9, 9 and then 3, 5, 9.
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    return ids;
}

bool EntityReplicator::IsInAnyView(const Region& region) const {
    return std::ranges::any_of(m_clients, [id = region.GetId()](const Client& client) {
        return std::ranges::binary_search(client.regions, id);
    });
}

bool EntityReplicator::IsInView(const Client& client, const Entity& entity) {
    // The order matters: the region is read only once the entity is known to be in the world.
    return entity.IsInWorld() && entity.IsEnabled() &&
           std::ranges::binary_search(client.regions, entity.GetRegion()->GetId());
}

bool EntityReplicator::IsNewTo(int host, const Entity& entity) const {
    const unsigned id = entity.GetObjectId();
    return !HasObject(host, id) && IsInView(m_clients[host], entity) && !m_clients[host].refused.contains(id);
}

// --- Sending ---------------------------------------------------------------------------------------------------------

void EntityReplicator::Send(int host, Entity& entity, bool withPlace) {
    const std::unique_ptr<NetPacket> packet(entity.CreateSpawnNetPacket());
    auto* container = dynamic_cast<ObjectContainerPacket*>(packet.get());
    // Without a container packet nothing is sent, and the id stays out of `shown`.
    if (!container) return;
    if (!withPlace) {
        container->LeaveOutPlace();
        // Noted so that the next comparison takes the entity back if it is in the world by then;
        // FindNewEntities can then offer it again with its place.
        m_clients[host].lent.push_back(entity.GetObjectId());
    }
    m_connections.SendToHost(container, host);
    const bool isNew = m_clients[host].shown.insert(entity.GetObjectId()).second;
    // A true result sends a second packet, built from the entity as it is after the call. The id
    // is in `shown` by then, so the repeat passes isNew as false; the recursion ends when
    // CompleteReplica returns false.
    if (entity.CompleteReplica(host, isNew)) Send(host, entity, withPlace);
}

void EntityReplicator::TakeBack(int host, std::vector<unsigned> ids) {
    if (ids.empty()) return;
    std::ranges::sort(ids);  // independent of the set's order
    // Must come before the ids are moved into the packet.
    for (const unsigned id : ids) m_clients[host].shown.erase(id);
    DestroyEntityPacket packet;
    packet.m_entityIds = std::move(ids);
    m_connections.SendToHost(&packet, host);
}

void EntityReplicator::Announce(const Entity& entity) {
    // Only the id is kept, so the entity may be destroyed before Update looks it up.
    if (m_connections.IsServer()) m_announced.push_back(entity.GetObjectId());
}

void EntityReplicator::Show(int host, Entity& entity) {
    if (IsNewTo(host, entity)) Send(host, entity, /*withPlace=*/true);
}

void EntityReplicator::NoteBlow(unsigned targetId, unsigned attackerId) {
    if (!m_connections.IsServer() || attackerId == 0) return;
    for (int host = ConnectionManager::kFirstClientHost; host < ConnectionManager::kNumHosts; ++host) {
        // `outdated` is a set, so several blows in one frame cause one new packet for the target.
        if (m_clients[host].shown.contains(targetId) && !HasObject(host, attackerId))
            m_clients[host].outdated.insert(targetId);
    }
}

void EntityReplicator::SendAgain(unsigned id) {
    for (Client& client : m_clients) {
        if (client.shown.contains(id)) client.outdated.insert(id);
    }
}

bool EntityReplicator::PrepareForCommand(int host, ObjectInteractionPacket& command, Decides decides) {
    const bool hasActor = HasObject(host, command.GetRegisteredId(0));
    // A granted request takes the objects that it names out of the world and gives them to the actor.
    if (decides == Decides::Server) {
        // A client without the actor doesn't get the command and would keep the named objects.
        // They are taken back here because TakeBackWhatIsGone drops entities outside the world
        // without telling the client.
        hasActor ? LendObjects(host, command) : TakeBackObjects(host, command);
    } else if (hasActor) {
        ShowVictims(host, command);
    }
    return hasActor;
}

// Some attacks, such as lightning, strike later than they are announced. Their victims must be there by then.
void EntityReplicator::ShowVictims(int host, const ObjectInteractionPacket& command) {
    for (const unsigned id : command.GetIdsUnknownTo(host)) {
        Entity* entity = ObjectManager::GetObject<Entity>(id);
        // Show doesn't test ShouldServerSpawn itself, since announced entities are exempt from it.
        if (entity && entity->ShouldServerSpawn(host)) Show(host, *entity);
    }
}

void EntityReplicator::TakeBackObjects(int host, const ObjectInteractionPacket& command) {
    std::vector<unsigned> taken = command.GetRequiredIds();
    // Keeps the destroy packet to entities that this client was sent.
    std::erase_if(taken, [&](unsigned id) { return !m_clients[host].shown.contains(id); });
    TakeBack(host, std::move(taken));
}

// Sends those that the client lacks, wherever they are. The client that asked may have unloaded their level since,
// which this machine hears of later.
void EntityReplicator::LendObjects(int host, const ObjectInteractionPacket& command) {
    const unsigned actorId = command.GetRegisteredId(0);
    const bool hasAsked = actorId == m_connections.GetHostPlayer(host);
    for (const unsigned id : command.GetRequiredIds()) {
        // The client whose player is the actor gets each object even if it seems to have it. If
        // host 2's player 7 needs objects 7 and 40, host 2 is sent 40 in any case, another host
        // only if it lacks 40, and 7 goes to neither.
        const bool isThere = id == actorId || (HasObject(host, id) && !hasAsked);
        Entity* entity = isThere ? nullptr : ObjectManager::GetObject<Entity>(id);
        if (entity) Send(host, *entity, /*withPlace=*/false);
    }
}

// --- The comparison --------------------------------------------------------------------------------------------------

void EntityReplicator::Update() {
    if (const int host = FindClientToCompare(); host != 0) {
        m_clients[host].comparedAtMs = gEngine->GetGameTime();
        m_clients[host].needsComparison = false;
        TakeBackWhatIsGone(host);
        FindNewEntities(host);
    }
    // Emptied before the loop, so an entity announced while sending waits for the next Update.
    const std::vector<unsigned> announced = std::exchange(m_announced, {});
    for (int host = ConnectionManager::kFirstClientHost; host < ConnectionManager::kNumHosts; ++host) {
        if (!m_clients[host].hasView) continue;
        SendOutdated(host);
        for (const unsigned id : announced) {
            if (Entity* entity = ObjectManager::GetObject<Entity>(id)) Show(host, *entity);
        }
        SendWaiting(host);
    }
}

// One client per frame: the one that has waited longest.
int EntityReplicator::FindClientToCompare() const {
    int chosen = 0;
    unsigned longestMs = 0;
    for (int host = ConnectionManager::kFirstClientHost; host < ConnectionManager::kNumHosts; ++host) {
        const Client& client = m_clients[host];
        const auto waitedMs = static_cast<unsigned>(GetGameTimeSince(client.comparedAtMs));
        const bool isDue = client.needsComparison || waitedMs >= kComparisonMs;
        // Of waits of 250, 320 and 90 ms the second wins, and on a tie the lower host. The test of
        // `chosen` lets a due client through that has waited 0 ms.
        if (!client.hasView || !isDue || (chosen != 0 && waitedMs <= longestMs)) continue;
        chosen = host;
        longestMs = waitedMs;
    }
    return chosen;
}

// An entity that left the world but still exists was picked up or equipped, and the command did the same on the client.
void EntityReplicator::TakeBackWhatIsGone(int host) {
    Client& client = m_clients[host];
    const std::vector<unsigned> lent = std::exchange(client.lent, {});
    std::vector<unsigned> gone;
    std::erase_if(client.shown, [&](unsigned id) {
        const Entity* entity = ObjectManager::GetObject<Entity>(id);
        if (entity && !entity->IsInWorld()) return true;
        // Ids are only collected here, because TakeBack erases from `shown` itself and must not do
        // so while erase_if walks the set.
        if (!entity || !IsInView(client, *entity) || std::ranges::find(lent, id) != lent.end()) gone.push_back(id);
        return false;
    });
    TakeBack(host, std::move(gone));
}

void EntityReplicator::FindNewEntities(int host) {
    Client& client = m_clients[host];
    World& world = *gEngine->GetWorld();
    std::vector<Entity*> entities;
    for (const unsigned id : client.regions) {
        Region* region = world.GetRegionById(id);
        if (!world.LoadLevel(region)) continue;  // reloads a level that was reset while the client was in it
        // The sphere encloses the whole box: half extents of 3, 4 and 12 give a radius of 13. It
        // therefore reaches into neighbouring regions, and IsNewTo sorts out what isn't in view.
        const ABBox& box = region->GetBoundingBox();
        world.GetEntitiesInSphere(entities, region, {box.centre, box.halfExtents.Length()});
    }

    const Entity* player = ObjectManager::GetObject<Entity>(m_connections.GetHostPlayer(host));
    const WorldVec3 eye = player ? WorldVec3(player->GetCoords()) : WorldVec3();
    std::vector<std::pair<float, unsigned>> found;  // squared distance and id
    for (const Entity* entity : entities) {
        // An entity's state is incomplete before its initial update.
        if (entity->ShouldServerSpawn(host) && !entity->NeedsInitialUpdate() && IsNewTo(host, *entity))
            found.emplace_back(World::GetDistanceSquared(eye, entity->GetCoords()), entity->GetObjectId());
    }
    // Farthest first, so that SendWaiting can take the nearest from the back: squared distances 4,
    // 25, 9 become 25, 9, 4.
    std::ranges::sort(found, std::greater());
    // The queue is rebuilt, not extended; entities left from the last comparison are found again
    // if they are still new.
    client.waiting.clear();
    for (const auto& [distance, id] : found) client.waiting.push_back(id);
}

void EntityReplicator::SendOutdated(int host) {
    for (const unsigned id : std::exchange(m_clients[host].outdated, {})) {
        Entity* entity = ObjectManager::GetObject<Entity>(id);
        // The entity may have been refused or taken back since it was marked.
        if (entity && m_clients[host].shown.contains(id)) Send(host, *entity, /*withPlace=*/true);
    }
}

void EntityReplicator::SendWaiting(int host) {
    Client& client = m_clients[host];
    // The pop is in the loop header, so `continue` also discards the entry, without counting it
    // towards the limit.
    for (int numSent = 0; numSent < kMaxEntitiesInFrame && !client.waiting.empty(); client.waiting.pop_back()) {
        Entity* entity = ObjectManager::GetObject<Entity>(client.waiting.back());
        if (!entity || !IsNewTo(host, *entity)) continue;  // the query spheres of two regions can find an entity twice
        Send(host, *entity, /*withPlace=*/true);
        ++numSent;
    }
    // An empty queue proves nothing while a comparison is still due, as it may belong to an
    // earlier view or to none.
    if (client.hasFirstEntities || client.needsComparison || !client.waiting.empty()) return;
    client.hasFirstEntities = true;
    if (NetworkSession* session = m_connections.GetSession()) session->FirstEntitiesSent(host);
}

}  // namespace GAME
