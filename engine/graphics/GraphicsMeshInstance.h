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

// The clip that a mesh instance plays, and how far it has come.
class AnimChannel {
public:
    GraphicsAnim* GetAnim() const { return m_anim; }  // null: nothing plays
    int GetRemainingTime() const;                     // ms to the end of this pass, speed counted in
    float GetSpeedMultiplier() const { return m_speedMultiplier; }
    void SetSpeedMultiplier(float multiplier) { m_speedMultiplier = multiplier > 0 ? multiplier : 0; }
    void StorePose(const SkeletalPose& pose) { m_storedPose = pose; }  // the next clip starts from this pose

private:
    friend class GraphicsMeshInstance;

    GraphicsAnim* m_anim = nullptr;
    bool m_isRunning = false;  // also without a clip, until "End" has been sent
    bool m_loops = false;
    float m_speed = 1, m_speedMultiplier = 1;
    float m_time = 0;                            // ms at normal speed
    unsigned m_nextCallback = 0, m_nextKey = 0;  // places in the clip's lists
    unsigned m_changes = 0;                      // counts starts and stops: a callback may have made one
    unsigned m_startFrame = 0;                   // an actor's clip runs from the next frame on
    unsigned m_receiver = 0;                     // object id
    SkeletalPose m_storedPose;
};

// The look of one thing: mesh, textures, colours, pose, running clips and fades. It works without a mesh,
// so clips end and fades finish on a machine without art. The engine advances the one that an actor
// currently wears; any other is advanced by its owner through Update.
class GraphicsMeshInstance : public GraphicsRenderable {
public:
    GraphicsMeshInstance();
    ~GraphicsMeshInstance() override;
    GraphicsMeshInstance(const GraphicsMeshInstance&) = delete;
    GraphicsMeshInstance& operator=(const GraphicsMeshInstance&) = delete;

    // Mesh and textures by file; an empty name is none.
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

    // Place and picking.
    ABBox GetObjectSpaceBoundingBox() const;  // half extents 0.5 without a mesh; scale applied
    void SetObjectToRegionCoords(const Coords& coords) { m_objectToRegion = coords; }
    void PrepareForRendering();
    void GetIntersection(const Ray& objectSpace, Intersection&, PhysicsSurface) const;  // with the bounding box

    // Pose.
    const SkeletalPose& GetSkeletalPose() const { return m_pose; }
    void SetSkeletalPose(const SkeletalPose& pose) { m_pose = pose; }
    void SetPoseFromObjectSpace(const SkeletalPose&);  // ragdolls and broken pieces: lays its bones over the pose

    // Clips.
    void BindChannel(int channel, Entity* receiver);  // whose AnimationCallback gets the events
    unsigned GetNumChannels() const { return 1; }
    bool PlayAnimation(int channel, GraphicsAnim*, bool loop, float speed);  // false: nothing to play, yet "End" comes
    void StopChannel(int channel);                                           // no event
    void PoseAtEnd(GraphicsAnim*);             // last frame at once; no clip runs, no event
    AnimChannel* GetAnimChannel(int channel);  // null: no such channel
    const AnimChannel* GetAnimChannel(int channel) const;
    void Update(int elapsedMs);  // clips, fades, mesh effects. A callback may end the instance itself.

    // Fades: colours 0 to 255, time in seconds; 0 or less is over at the next update.
    void BeginFade(int r, int g, int b, float seconds);
    void BeginDissolve(int r, int g, int b, float seconds, const std::string& texture, bool);
    void BeginUnDissolve(int r, int g, int b, float seconds, const std::string& texture, bool);
    bool GetIsFaded() const { return m_isFaded; }      // both are true once a fade or a dissolve is over:
    bool GetIsDissolved() const { return m_isFaded; }  // some callers start the one and wait for the other
    // A bone each: +infinity never fades, 1 full, 0 gone.
    void SetBoneTransparancies(const mem::vector<float>& values) { m_boneTransparencies = values; }
    const mem::vector<float>& GetBoneTransparancies() const { return m_boneTransparencies; }
    void SetGlobalBlendAlphaMultiplier(float multiplier) { m_alphaMultiplier = multiplier; }
    float GetGlobalBlendAlphaMultiplier() const { return m_alphaMultiplier; }

    void InstallGMIEffect(GMIEffect*);  // takes ownership, replaces the one before

    // Pose, transparencies and alpha, inside the state of the object that has it.
    void SaveState(BinaryWriter&) const;
    void RestoreState(BinaryReader&);
    void WriteReplicationData(NetPacketOutBuffer&) const;
    void ReadReplicationData(NetPacketInBuffer&);

    // By Actor: who wears it now; from then on the engine advances it. Null: taken off.
    void SetWearer(Actor*);

private:
    friend class GraphicsEngine;

    static constexpr unsigned kNotRunning = ~0u;

    void StartRunning();
    bool IsRunning() const;
    void PrefetchUpdate() const;

    // Of the clip. What sends callbacks answers false once one of them has changed the clip or ended this instance:
    // then nothing here may be touched any more.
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
    unsigned m_runningIndex = kNotRunning;  // place in GraphicsEngine's list
    bool* m_isGone = nullptr;               // set while updating: the destructor tells the update that it is over
};

}  // namespace GAME
