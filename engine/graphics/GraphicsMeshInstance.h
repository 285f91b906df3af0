#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Containers.h"
#include "engine/graphics/GraphicsAnim.h"
#include "engine/graphics/GraphicsCanvas.h"
#include "engine/graphics/SkeletalPose.h"

namespace GAME {

class Actor;
class BinaryReader;
class BinaryWriter;
class Entity;
class GMIEffect;
class GraphicsMesh;
class NetPacketInBuffer;
class NetPacketOutBuffer;

// The animation that a mesh instance plays, and its progress.
class AnimChannel {
public:
    GraphicsAnim* GetAnim() const { return m_anim; }  // null: nothing plays
    int GetRemainingTime() const;                     // ms to the end of this pass, at the current speed
    bool IsLooping() const { return m_anim && m_loops; }
    float GetStartSpeed() const { return m_speed; }
    float GetSpeedMultiplier() const { return m_speedMultiplier; }
    void SetSpeedMultiplier(float multiplier) { m_speedMultiplier = multiplier > 0 ? multiplier : 0; }
    void StorePose(const SkeletalPose& pose) { m_storedPose = pose; }  // the next animation starts from this pose

private:
    friend class GraphicsMeshInstance;

    GraphicsAnim* m_anim = nullptr;
    bool m_isRunning = false;  // also without an animation, until "End" has been sent
    bool m_loops = false;
    float m_speed = 1, m_speedMultiplier = 1;
    float m_time = 0;                            // ms at normal speed
    unsigned m_nextCallback = 0, m_nextKey = 0;  // indices into the animation's lists
    unsigned m_changes = 0;                      // counts starts and stops, to detect those made by a callback
    unsigned m_startFrame = 0;                   // an actor's animation runs from the next frame on
    unsigned m_receiver = 0;                     // object id
    SkeletalPose m_storedPose;
};

// The appearance of one object: mesh, textures, colours, pose, running animations and fades. It works without a mesh,
// so animations and fades finish on a machine without art. The engine updates the instance that an actor currently
// uses; any other must be updated by its owner.
class GraphicsMeshInstance : public GraphicsRenderable {
public:
    GraphicsMeshInstance();
    ~GraphicsMeshInstance() override;
    GraphicsMeshInstance(const GraphicsMeshInstance&) = delete;
    GraphicsMeshInstance& operator=(const GraphicsMeshInstance&) = delete;

    // Mesh and textures by file name; an empty name means none.
    void SetMesh(const std::string& file);            // missing file: no mesh
    GraphicsMesh* GetMesh() const { return m_mesh; }  // may be null
    void SetBaseTexture(const std::string& file) { m_baseTexture = file; }
    const std::string& GetBaseTexture() const { return m_baseTexture; }
    void SetBumpTexture(const std::string& file) { m_bumpTexture = file; }
    const std::string& GetBumpTexture() const { return m_bumpTexture; }
    void SetSpecularTexture(const std::string& file) { m_specularTexture = file; }
    const std::string& GetSpecularTexture() const { return m_specularTexture; }
    void SetShadowBias(float bias) { m_shadowBias = bias; }
    float GetShadowBias() const { return m_shadowBias; }
    void SetScale(const Vec3& scale) { m_scale = scale; }
    const Vec3& GetScale() const { return m_scale; }
    void SetDiffuseColor(const Color& color) { m_diffuseColor = color; }
    const Color& GetDiffuseColor() const { return m_diffuseColor; }
    void SetLight(unsigned lightId) { m_lightId = lightId; }  // the only light that lights it; 0: none of its own
    unsigned GetLight() const { return m_lightId; }
    void PreLoad(bool wait);

    // Position and picking.
    ABBox GetObjectSpaceBoundingBox() const;  // half extents 0.5 without a mesh; scale applied
    void SetObjectToRegionCoords(const Coords& coords) { m_objectToRegion = coords; }
    void PrepareForRendering() {}
    void GetIntersection(const Ray& objectSpace, Intersection&, PhysicsSurface) const;  // tests the bounding box

    // Pose.
    const SkeletalPose& GetSkeletalPose() const { return m_pose; }
    void SetSkeletalPose(const SkeletalPose& pose) { m_pose = pose; }
    void SetPoseFromObjectSpace(const SkeletalPose&);  // for ragdolls and broken pieces: overrides the given bones

    // Animations.
    void BindChannel(int channel, Entity* receiver);  // the receiver's AnimationCallback gets the events
    unsigned GetNumChannels() const { return 1; }
    // False if there is nothing to play; "End" is still sent.
    bool PlayAnimation(int channel, GraphicsAnim*, bool loop, float speed);
    void StopChannel(int channel);             // sends no event
    void PoseAtEnd(GraphicsAnim*);             // jumps to the last frame, without playing or sending events
    AnimChannel* GetAnimChannel(int channel);  // null: no such channel
    const AnimChannel* GetAnimChannel(int channel) const;
    void Update(int elapsedMs);  // advances animations, fades and mesh effects; a callback may destroy the instance

    // Fades: colours 0 to 255, time in seconds; 0 or less is over at the next update.
    void BeginFade(int r, int g, int b, float seconds);
    void BeginDissolve(int r, int g, int b, float seconds, const std::string& texture, bool);
    void BeginUnDissolve(int r, int g, int b, float seconds, const std::string& texture, bool);
    // GetIsFaded and GetIsDissolved are both true once either a fade or a dissolve is over, because some callers start
    // one and wait for the other.
    bool GetIsFaded() const { return m_isFaded; }
    bool GetIsDissolved() const { return m_isFaded; }
    // One value per bone: 1 opaque, 0 invisible, +infinity never fades.
    void SetBoneTransparancies(const mem::vector<float>& values) { m_boneTransparencies = values; }
    const mem::vector<float>& GetBoneTransparancies() const { return m_boneTransparencies; }
    void SetGlobalBlendAlphaMultiplier(float multiplier) { m_alphaMultiplier = multiplier; }
    float GetGlobalBlendAlphaMultiplier() const { return m_alphaMultiplier; }

    void InstallGMIEffect(GMIEffect*);  // takes ownership and replaces the previous effect

    // Pose, transparencies and alpha, as part of the owning object's state.
    void SaveState(BinaryWriter&) const;
    void RestoreState(BinaryReader&);
    void WriteReplicationData(NetPacketOutBuffer&) const;
    void ReadReplicationData(NetPacketInBuffer&);

    // Called by the Actor that uses this instance; the engine updates it from then on. Null: no actor uses it.
    void SetWearer(Actor*);

private:
    friend class GraphicsEngine;

    static constexpr unsigned kNotRunning = ~0u;

    void StartRunning();
    bool IsRunning() const;
    void PrefetchUpdate() const;

    // Steps of the animation update. Those that send callbacks return false once a callback has changed the animation
    // or destroyed this instance; no member may be touched after that.
    void UpdateClip(int elapsedMs);
    void BeginPass(SkeletalPose);
    bool PlayUntil(float time);
    bool SendCallback(const Name&);
    void PoseAt(float time);
    void ApplyPoseKey(const GraphicsAnim::PoseKey&);

    void UpdateEffect(int elapsedMs);
    void BeginAnyFade(float seconds, bool endsFaded);
    void UpdateFade(int elapsedMs);

    GraphicsMesh* m_mesh = nullptr;
    std::string m_baseTexture, m_bumpTexture, m_specularTexture;
    float m_shadowBias = 0;
    Vec3 m_scale{1, 1, 1};
    Color m_diffuseColor{1, 1, 1, 1};
    unsigned m_lightId = 0;
    Coords m_objectToRegion;

    SkeletalPose m_pose;
    AnimChannel m_channel;

    float m_fadeTimeLeft = 0;  // ms
    bool m_isFading = false, m_endsFaded = false, m_isFaded = false;
    mem::vector<float> m_boneTransparencies;
    float m_alphaMultiplier = 1;
    std::unique_ptr<GMIEffect> m_effect;

    Actor* m_wearer = nullptr;
    unsigned m_runningIndex = kNotRunning;  // index in GraphicsEngine's list
    bool* m_isGone = nullptr;               // set during Update, so that the destructor can tell it to stop
};

}  // namespace GAME
