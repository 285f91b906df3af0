#pragma once

#include <memory>
#include <string>

#include "game/character/AnimationSet.h"
#include "game/effects/Fx.h"

namespace GAME {

class GraphicsAnim;
class GraphicsMeshInstance;

// An animated mesh as an effect: it fades in, stays and fades out, and its animation's events trigger sounds. In the
// world it removes itself when animation and fades are over; on a character it stays until it is removed.
class FxMesh : public Fx {
    GAME_CLASS(FxMesh)

public:
    FxMesh();
    ~FxMesh() override;

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void UpdateBoundingBox() override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    void AddToScene(GraphicsSceneRenderer&, const Frustum*) override;
    void AnimationCallback(int channel, const Name& event) override;
    void LoadResources() override;
    void Start() override;
    void Stop() override;
    using Fx::AddToWorld;
    virtual void AddToWorld(const WorldCoords&);  // destroys the effect if the position is invalid

    const std::string& GetAttachPoint() const { return m_attachPoint; }  // where a character wears it
    bool IsActive() const { return m_isActive; }
    const GraphicsMeshInstance* GetMeshInstance() const { return m_mesh.get(); }  // null: nothing to see

private:
    enum class Fade : int { None, In, Sustain, Out };

    void EndAnimation();
    void UpdateFade(int elapsedMs);
    void SetBrightness(int timeLeft, int wholeTime, bool rising);

    std::string m_meshName, m_animationName, m_attachPoint;
    GraphicsAnim* m_animation = nullptr;
    std::unique_ptr<GraphicsMeshInstance> m_mesh;
    bool m_hasAnimationEnded = true;
    bool m_loops = false;
    float m_speed = 1;
    int m_fadeInTime = 0, m_fadeOutTime = 0, m_sustainTime = 0;  // ms
    int m_fadeTimer = 0;                                         // ms left of the current phase
    Fade m_fade = Fade::None;
    bool m_isActive = false;
    AnimationSoundTable m_sounds;
};

}  // namespace GAME
