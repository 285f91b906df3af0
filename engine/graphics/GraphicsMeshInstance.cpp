/*
 * Plays one animation channel on a mesh, together with a fade and an effect, and saves or
 * replicates the resulting pose. Update drives everything: it moves the channel forward, applies
 * pose keys, and sends events to a receiver at their exact times. Receivers and listeners may
 * start another animation or delete the instance during such a call, so a change counter and a
 * flag on Update's stack tell the code when to stop. While an instance has a wearer,
 * GraphicsEngine updates it; without one, it is not in the engine's list.
 */
#include "engine/graphics/GraphicsMeshInstance.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Prefetch.h"
#include "engine/data/BinaryStream.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/graphics/GMIEffect.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Actor.h"

namespace GAME {

// Real time, not animation time: at 500 of 2000 ms, with a speed of 2 and a multiplier of 1.5, 500
// ms remain.
int AnimChannel::GetRemainingTime() const {
    return m_anim ? BoundMs((m_anim->GetEndTime() - m_time) / (m_speed * m_speedMultiplier)) : 0;
}

GraphicsMeshInstance::GraphicsMeshInstance() = default;

// Leaves the engine's list, which would otherwise keep a dangling pointer, and then tells an
// Update still on the stack that the members are gone.
GraphicsMeshInstance::~GraphicsMeshInstance() {
    SetWearer(nullptr);
    if (m_isGone) *m_isGone = true;
}

void GraphicsMeshInstance::SetMesh(const std::string& file) {
    m_mesh = gEngine->GetGraphicsEngine()->LoadMesh(file);
    m_pose = {};  // its bones were those of the old mesh
}

// Assets are loaded as soon as they are named.
void GraphicsMeshInstance::PreLoad(bool) {}

ABBox GraphicsMeshInstance::GetObjectSpaceBoundingBox() const {
    const auto scaled = [this](const Vec3& v) { return Vec3{v.x * m_scale.x, v.y * m_scale.y, v.z * m_scale.z}; };
    const ABBox box = m_mesh ? m_mesh->GetBoundingBox() : ABBox{{}, {0.5f, 0.5f, 0.5f}};
    return {scaled(box.centre), scaled(box.halfExtents)};
}

// The ray and the distance are in object space; only the point of the hit is converted to region
// space.
void GraphicsMeshInstance::GetIntersection(const Ray& ray, Intersection& intersection, PhysicsSurface surface) const {
    intersection = {};
    const float distance = IntersectRay(ray, GetObjectSpaceBoundingBox());
    if (distance == std::numeric_limits<float>::infinity()) return;
    intersection = {distance, m_objectToRegion.TransformPoint(ray.origin + ray.direction * distance), surface};
}

// Merges: bones that the given pose does not mention keep their coordinates.
void GraphicsMeshInstance::SetPoseFromObjectSpace(const SkeletalPose& pose) {
    for (const auto& [bone, coords] : pose.GetBones()) m_pose.SetBoneCoords(bone, coords);
}

// --- Animations ------------------------------------------------------------------------------------------------------

void GraphicsMeshInstance::BindChannel(int channel, Entity* receiver) {
    // Keeps the id, not the pointer, so a receiver that has been destroyed is simply not found
    // when an event is due.
    if (channel == 0) m_channel.m_receiver = receiver ? receiver->GetObjectId() : 0;
}

AnimChannel* GraphicsMeshInstance::GetAnimChannel(int channel) { return channel == 0 ? &m_channel : nullptr; }
const AnimChannel* GraphicsMeshInstance::GetAnimChannel(int channel) const {
    return channel == 0 ? &m_channel : nullptr;
}

// A null animation still starts the channel. Its length counts as 0, so the next clip update sends
// only the end event, and a receiver waiting for it is not left hanging. The return value is false
// in that case.
bool GraphicsMeshInstance::PlayAnimation(int channel, GraphicsAnim* anim, bool loop, float speed) {
    if (channel != 0) return false;
    StopChannel(0);
    m_channel.m_anim = anim;
    m_channel.m_isRunning = true;
    m_channel.m_loops = loop;
    m_channel.m_speed = speed > 0 ? speed : 1;  // many records leave the speed out
    m_channel.m_speedMultiplier = 1;
    m_channel.m_startFrame = gEngine->GetGraphicsEngine()->GetFrame();
    // The stored pose is used up here: it underlies the first pass only, and later loops begin
    // with an empty pose.
    if (anim) BeginPass(std::exchange(m_channel.m_storedPose, {}));
    StartRunning();
    return anim;
}

void GraphicsMeshInstance::StopChannel(int channel) {
    if (channel != 0) return;
    // Lets SendCallback notice that a receiver has stopped or replaced the animation, even if the
    // same one was started again.
    ++m_channel.m_changes;
    m_channel.m_anim = nullptr;
    m_channel.m_isRunning = false;
}

// Applies the keys in order of time, so the last key of each bone remains. No events are sent.
// Null only stops the channel and leaves the pose alone.
void GraphicsMeshInstance::PoseAtEnd(GraphicsAnim* anim) {
    StopChannel(0);
    if (!anim) return;
    m_pose = {};
    for (const GraphicsAnim::PoseKey& key : anim->GetPoseKeys()) ApplyPoseKey(key);
}

// Applies the keys at time 0 at once, while events at time 0 wait for the next PlayUntil.
void GraphicsMeshInstance::BeginPass(SkeletalPose pose) {
    m_pose = std::move(pose);
    m_channel.m_time = 0;
    m_channel.m_nextCallback = m_channel.m_nextKey = 0;
    PoseAt(0);
}

// Within a pass, time must not go backwards, since keys already passed are not applied again.
// There is no blending: a bone holds its coordinates until its next key.
void GraphicsMeshInstance::PoseAt(float time) {
    const auto& keys = m_channel.m_anim->GetPoseKeys();
    for (; m_channel.m_nextKey < keys.size() && keys[m_channel.m_nextKey].time <= time; ++m_channel.m_nextKey)
        ApplyPoseKey(keys[m_channel.m_nextKey]);
    m_channel.m_time = time;
}

void GraphicsMeshInstance::ApplyPoseKey(const GraphicsAnim::PoseKey& key) {
    if (m_mesh) m_pose.SetBoneCoords(m_mesh->FindBone(key.bone), key.coords);
}

// Works only inside Update, which sets m_isGone. The flag is bound to a reference beforehand,
// because m_isGone itself cannot be read once the instance is deleted; for the same reason it is
// tested before m_channel. False means that the caller must stop at once.
bool GraphicsMeshInstance::SendCallback(const Name& event) {
    const bool& isGone = *m_isGone;
    const unsigned changes = m_channel.m_changes;
    if (Entity* receiver = ObjectManager::GetObject<Entity>(m_channel.m_receiver))
        receiver->AnimationCallback(0, event);
    return !isGone && changes == m_channel.m_changes;
}

bool GraphicsMeshInstance::PlayUntil(float time) {
    const auto& callbacks = m_channel.m_anim->GetCallbackPoints();
    while (m_channel.m_nextCallback < callbacks.size() && callbacks[m_channel.m_nextCallback].time <= time) {
        // The index moves on before the event is sent, so this point counts as done whatever the
        // receiver does. The animation is a shared asset, so the name stays valid even if the
        // instance is deleted.
        const GraphicsAnim::CallbackPoint& callback = callbacks[m_channel.m_nextCallback++];
        // The receiver sees the pose of the event's own moment, not that of the end of the frame.
        PoseAt(callback.time);
        if (!SendCallback(callback.name)) return false;
    }
    PoseAt(time);
    return true;
}

void GraphicsMeshInstance::UpdateClip(int elapsedMs) {
    AnimChannel& channel = m_channel;
    const float length = channel.m_anim ? channel.m_anim->GetEndTime() : 0;
    // A long frame advances by at most one pass of the animation.
    const float step = std::min(static_cast<float>(elapsedMs) * channel.m_speed * channel.m_speedMultiplier, length);
    const float time = channel.m_time + step;
    // At 900 of 1000 ms, a step of 50 just plays on to 950. A step of 250 reaches 1150: the pass
    // is played to 1000, the end event is sent, and a looping animation begins again and plays to
    // 150.
    if (time < length) {
        PlayUntil(time);
        return;
    }

    if (channel.m_anim && !PlayUntil(length)) return;
    const bool loops = channel.m_anim && channel.m_loops;
    // The channel is stopped before the end event, so that the receiver can start the next
    // animation from its callback without having it stopped afterwards.
    if (!loops) StopChannel(0);
    if (!SendCallback(kAnimationEnd) || !loops) return;
    BeginPass({});
    PlayUntil(time - length);
}

// --- Updating --------------------------------------------------------------------------------------------------------

void GraphicsMeshInstance::Update(int elapsedMs) {
    if (elapsedMs <= 0 || m_isGone) return;  // a nested call from a callback does nothing
    bool isGone = false;
    // The destructor sets this local flag. After the effect and after the clip it must be tested
    // before any member is touched.
    m_isGone = &isGone;
    if (m_isFading) UpdateFade(elapsedMs);
    if (m_effect) UpdateEffect(elapsedMs);
    if (isGone) return;
    // Only a worn instance waits a frame; one without a wearer advances on its first update.
    const bool startsNextFrame = m_wearer && m_channel.m_startFrame == gEngine->GetGraphicsEngine()->GetFrame();
    if (m_channel.m_isRunning && !startsNextFrame) UpdateClip(elapsedMs);
    if (isGone) return;
    // Comes after the clip, so that keys applied in this frame do not overwrite the tweak. If the
    // animation has just ended, the pose stays as the last key left it.
    if (m_wearer && m_channel.m_anim) m_wearer->TweakPose(m_pose);
    // Otherwise the pointer would outlive the flag, and the next Update would take itself for a
    // nested call.
    m_isGone = nullptr;
}

void GraphicsMeshInstance::PrefetchUpdate() const { PrefetchMembers(m_channel, m_isGone); }

// The instance leaves the list while the old wearer is still set, and joins it again at the end if
// there is a new wearer and something is running.
void GraphicsMeshInstance::SetWearer(Actor* wearer) {
    if (m_wearer) gEngine->GetGraphicsEngine()->RemoveRunning(*this);
    m_wearer = wearer;
    if (IsRunning()) StartRunning();
}

void GraphicsMeshInstance::StartRunning() {
    if (m_wearer) gEngine->GetGraphicsEngine()->AddRunning(*this);
}

bool GraphicsMeshInstance::IsRunning() const { return m_channel.m_isRunning || m_isFading || m_effect; }

// Takes ownership. An effect that is replaced is deleted without a call to its OnFinished.
void GraphicsMeshInstance::InstallGMIEffect(GMIEffect* effect) {
    m_effect.reset(effect);
    StartRunning();
}

void GraphicsMeshInstance::UpdateEffect(int elapsedMs) {
    if (m_effect->Update(elapsedMs)) return;
    // The effect's listener may install another effect.
    const std::unique_ptr<GMIEffect> finished = std::move(m_effect);
    // The listener may delete this instance, so no member may be used after this call.
    finished->OnFinished();
}

// --- Fades -----------------------------------------------------------------------------------------------------------

void GraphicsMeshInstance::BeginFade(int, int, int, float seconds) { BeginAnyFade(seconds, true); }
void GraphicsMeshInstance::BeginDissolve(int, int, int, float seconds, const std::string&, bool) {
    BeginAnyFade(seconds, true);
}
void GraphicsMeshInstance::BeginUnDissolve(int, int, int, float seconds, const std::string&, bool) {
    BeginAnyFade(seconds, false);
}

// Replaces a fade in progress. With 0.5 seconds and updates of 200 ms, the time left runs 300,
// 100, -100, and the fade ends on the third update. Until then the instance does not count as
// faded, whichever direction it takes.
void GraphicsMeshInstance::BeginAnyFade(float seconds, bool endsFaded) {
    m_isFading = true;
    m_isFaded = false;
    m_endsFaded = endsFaded;
    m_fadeTimeLeft = seconds * 1000;
    StartRunning();
}

void GraphicsMeshInstance::UpdateFade(int elapsedMs) {
    m_fadeTimeLeft -= static_cast<float>(elapsedMs);
    if (m_fadeTimeLeft > 0) return;
    m_isFading = false;
    m_isFaded = m_endsFaded;
}

// --- State: two counts, alpha, then bones and transparencies ---------------------------------------------------------

void GraphicsMeshInstance::SaveState(BinaryWriter& writer) const {
    // RestoreState reads in exactly this order. The counts come first so that it can check them
    // before it reads or allocates anything of that size.
    writer.WriteUInt32(static_cast<uint32_t>(m_pose.GetBones().size()));
    writer.WriteUInt32(static_cast<uint32_t>(m_boneTransparencies.size()));
    writer.WriteFloat(m_alphaMultiplier);
    for (const auto& [bone, coords] : m_pose.GetBones()) {
        writer.WriteInt32(bone);
        for (const Vec3& part : {coords.right, coords.up, coords.forward, coords.origin}) writer.WriteVec3(part);
    }
    for (const float transparency : m_boneTransparencies) writer.WriteFloat(transparency);
}

void GraphicsMeshInstance::RestoreState(BinaryReader& reader) {
    const uint32_t numPosed = reader.ReadUInt32();
    const uint32_t numTransparencies = reader.ReadUInt32();
    const float alphaMultiplier = reader.ReadFloat();
    const uint32_t numBones = m_mesh ? m_mesh->GetNumBones() : 0;
    // The mesh must be set before its state is restored: without one, the limit is 0, and any
    // posed bone or transparency makes the reader fail.
    if (numPosed > numBones || numTransparencies > numBones) reader.SetFailed();
    if (reader.HasFailed()) return;

    SkeletalPose pose;
    for (uint32_t i = 0; i < numPosed; ++i) {
        const int bone = reader.ReadInt32();
        Coords coords;
        for (Vec3* part : {&coords.right, &coords.up, &coords.forward, &coords.origin}) *part = reader.ReadVec3();
        if (bone < 0 || static_cast<uint32_t>(bone) >= numBones || !coords.IsFinite()) reader.SetFailed();
        pose.SetBoneCoords(bone, coords);
    }
    mem::vector<float> transparencies(numTransparencies);
    for (float& transparency : transparencies) transparency = reader.ReadFloat();
    if (reader.HasFailed()) return;

    // Reached only when everything was read and accepted, so a failed restore leaves the old state
    // untouched.
    m_pose = std::move(pose);
    m_boneTransparencies = std::move(transparencies);
    m_alphaMultiplier = alphaMultiplier;
}

void GraphicsMeshInstance::WriteReplicationData(NetPacketOutBuffer& buffer) const {
    BinaryWriter writer;
    SaveState(writer);
    const auto data = writer.GetData();
    // The size goes first, so that the receiver knows where the state ends in the packet.
    buffer.AddCount(data.size());
    buffer.AddBytes(data.data(), static_cast<unsigned>(data.size()));
}

void GraphicsMeshInstance::ReadReplicationData(NetPacketInBuffer& buffer) {
    std::vector<std::byte> data(buffer.TakeCount(1));
    buffer.Take(data.data(), static_cast<unsigned>(data.size()));
    if (buffer.HasFailed()) return;
    BinaryReader reader(data.data(), data.size());
    RestoreState(reader);
    // Bytes left over mean that the size and the content disagree, which fails the packet just
    // like an unreadable state.
    if (reader.HasFailed() || reader.GetBytesLeft() > 0) buffer.Fail();
}

}  // namespace GAME
