// How an entity is serialized, and how the receiver creates its copy.
#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/network/NetworkSession.h"
#include "engine/network/Packets.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Actor.h"
#include "engine/world/World.h"

namespace GAME {

ObjectContainerPacket::ObjectContainerPacket(PACKET_TYPE type) : ObjectInteractionPacket(type) {}

// Encodes the entity whose id is marked for replication, in the order in which CopyInboundObject
// reads it. The returned bytes belong to the packet and are replaced by the next call. Empty if
// this machine has no such entity.
std::span<unsigned char> ObjectContainerPacket::PrepareObjectBuffer() {
    const unsigned id = GetObjectId();
    const Entity* entity = ObjectManager::GetObject<Entity>(id);
    if (!entity) return {};
    const Actor* actor = DynamicCast<Actor>(entity);
    const Vec3 scale = actor ? actor->GetScale() : Vec3{1, 1, 1};
    const Visibility visibility = m_isShown ? Visibility::Visible : entity->GetVisibility();
    const unsigned char isObstacle = entity->IsDynamicObstacle();
    // Default coordinates are still written for an entity without a place, so the layout is the
    // same for each placement.
    const WorldCoords coords = m_placement == kWithoutPlace ? WorldCoords() : entity->GetCoords();

    // The scratch packet only lends its output buffer; the bytes are copied into m_objectBytes
    // before it goes out of scope.
    NetPacket scratch(GetHeader()->type);
    NetPacketOutBuffer buffer(&scratch);
    buffer.AddBytes4(&id);
    buffer.AddFileName(entity->GetObjectName());
    buffer.AddByte(&m_placement);
    buffer.Add(&coords);
    buffer.AddByte(&visibility);
    buffer.AddByte(&isObstacle);
    buffer.AddBytes12(&scale);
    buffer.AddBytes16(&entity->GetUniqueID());
    // This must stay last: no length is written, and the receiver takes all remaining bytes as
    // replication data.
    entity->WriteReplicationData(buffer);
    m_objectBytes.assign(scratch.GetOutBuffer(), scratch.GetOutBuffer() + buffer.Done());
    return m_objectBytes;
}

// The body has to be read before this, because the id in these bytes is compared with the marked
// id from the body.
void ObjectContainerPacket::CopyInboundObject(std::span<unsigned char> bytes) {
    NetPacketHeader header;
    NetPacketInBuffer buffer(&header, bytes.data(), static_cast<int>(bytes.size()));
    const auto id = buffer.Take<unsigned>();
    buffer.Remove(m_record);
    const int placement = buffer.Take<unsigned char>();
    buffer.Remove(&m_coords);
    m_visibility = Visibility{buffer.Take<unsigned char>()};
    m_isObstacle = buffer.Take<unsigned char>() != 0;
    m_scale = buffer.Take<Vec3>();
    m_uniqueId = buffer.Take<UniqueId>();
    // Keeps the unread tail for FinishObjectProcessing: of 100 bytes with 60 read, the last 40.
    m_objectBytes.assign(bytes.end() - buffer.Remaining(), bytes.end());

    // Only a player packet may carry a player.
    const bool isPlacement = placement == m_placement || (placement == kWithoutPlace && !BringsPlayer());
    // Until here m_placement holds what this packet expects. A packet that expects kInWorld (1)
    // accepts 1 or 0, one that expects kPlayer (2) accepts only 2.
    const bool isVisibility = m_visibility == Visibility::Invisible || m_visibility == Visibility::Hidden ||
                              m_visibility == Visibility::Visible;
    // An id of 0 needs its own test, since GetObjectId also gives 0 when no id is marked and the
    // two would match. The |= keeps a failure that was found earlier.
    GetHeader()->failed |= buffer.HasFailed() || id == 0 || id != GetObjectId() || !isPlacement || !isVisibility;
    if (isPlacement) m_placement = placement;
}

void ObjectContainerPacket::FinishObjectProcessing() {
    Entity* entity = ObjectManager::GetObject<Entity>(GetObjectId());
    m_hasArrived = entity ? RefreshEntity(*entity) : MakeEntity();
}

// Lets `read` go through the replication data with a header of its own, so damage found here shows
// in the result and not in the packet's header.
bool ObjectContainerPacket::ReadEntityData(auto read) {
    NetPacketHeader header;
    NetPacketInBuffer buffer(&header, m_objectBytes.data(), static_cast<int>(m_objectBytes.size()));
    read(buffer);
    return !buffer.HasFailed();
}

// Hands over only the replication data; the place, scale and visibility that were received aren't
// applied here. Without a session nothing is read and the entity counts as arrived.
bool ObjectContainerPacket::RefreshEntity(Entity& entity) {
    NetworkSession* session = GetConnections().GetSession();
    return !session || ReadEntityData([&](NetPacketInBuffer& buffer) { session->RefreshEntity(entity, buffer); });
}

// Returns false if no usable entity results. The order matters: identity and place are set before
// the object's data are loaded, and the replication data are applied before the entity enters the
// world.
bool ObjectContainerPacket::MakeEntity() {
    const bool hasPlace = m_placement != kWithoutPlace;
    const bool isJoining = BringsPlayer() && gEngine->IsNetworkServer();
    // A place needs a region whose level is loaded. A player joining a server is exempt from the
    // second condition, because the levels around it are loaded further down.
    if (hasPlace && !(m_coords.GetRegion() && (isJoining || m_coords.GetRegion()->IsLevelLoaded()))) return false;
    auto* entity = ObjectManager::CreateObjectFromFile<Entity>(m_record, GetObjectId(), /*load=*/false);
    if (!entity) return false;
    entity->SetUniqueID(m_uniqueId);
    entity->SetCoords(m_coords);
    ObjectManager::LoadObjectData(entity);
    if (entity->IsDestroyed()) return false;
    entity->SetVisibility(m_visibility);
    if (m_isObstacle && !BringsPlayer()) entity->SetDynamicObstacle(true);
    if (Actor* actor = DynamicCast<Actor>(entity)) actor->SetScale(m_scale);

    const auto read = [entity](NetPacketInBuffer& buffer) {
        entity->ReadReplicationData(buffer);
        // Leftover bytes mean that both sides disagree about the format: if 38 of 40 bytes are
        // read, the entity is destroyed again.
        if (buffer.Remaining() > 0) buffer.Fail();
    };
    if (!ReadEntityData(read)) {
        gEngine->Log(kLogInvalid, "The data that came with %s (%u) are damaged.", m_record.c_str(), GetObjectId());
        ObjectManager::DestroyObject(entity);
        return false;
    }
    entity->ApplyReplicationData();
    // Only now, so that the monsters there have the level of the player for whom the levels are filled.
    if (isJoining) gEngine->GetWorld()->LoadLevelsAround(m_coords.GetRegion());
    // The next message may refer to the entity, so its initial update runs at once.
    if (hasPlace && gEngine->GetWorld()->AddEntity(entity, m_coords, /*preload=*/true) && !entity->IsDestroyed())
        entity->RunInitialUpdate();
    // Entering the world or the initial update may have destroyed the entity, so it is checked
    // once more.
    return !entity->IsDestroyed();
}

}  // namespace GAME
