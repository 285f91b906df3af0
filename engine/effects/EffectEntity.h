#pragma once

#include <limits>

#include "engine/effects/UnattendedEntity.h"

namespace GAME {

// A particle effect, from a record. Its creator owns it until it is added to the world or told to remove itself. It
// emits from its first update unless stopped, and is done when it has stopped emitting and its last particle has
// expired, whether or not it is visible.
class EffectEntity : public UnattendedEntity {
    GAME_CLASS(EffectEntity)

public:
    void StartEmitting();                            // doesn't restart an effect that is emitting
    void StopEmitting(bool removeWhenDone = false);  // living particles die out
    void Reset();                                    // restarts the effect and its emission
    bool IsEmitting() const { return m_isEmitting; }
    bool HasActiveParticles() const;
    void SetLooping(bool loops) { m_isLooping = loops; }  // false: emits once, for the record's time

    // Detaches the effect from its parent first. Pass false for an effect that will be switched on and off later.
    void AddToWorld(const WorldCoords&, bool removeWhenDone = true);
    // The effect stays attached and removes itself when done. May be called before Attach.
    void MakeSelfDeletingChild() { m_removesItself = true; }

    void FadeLight() { m_isLightFading = true; }
    bool IsLightFading() const { return m_isLightFading; }
    void DisableCameraShake() { m_shakeDuration = 0; }

    // An anchored effect spans its two anchors instead of sitting at its own position.
    void SetAnchored(bool anchored) { m_isAnchored = anchored; }
    void SetAnchor1(const WorldVec3& place) { m_anchor1 = place; }
    void SetAnchor2(const WorldVec3& place) { m_anchor2 = place; }

    void Load(const LoadTable&) override;
    void UpdateBoundingBox() override;
    void UpdateSelf(int elapsedMs) override;

private:
    void Emit(float elapsedMs);

    float m_emitTime = 1000, m_particleLife = 1000;  // ms
    Vec3 m_boxExtents{1, 1, 1};
    float m_shakeDuration = 0, m_shakeAmplitude = 0;

    bool m_isEmitting = true;
    bool m_isStarting = true;  // emission starts with the next update
    bool m_isLooping = false;
    bool m_removesItself = false;
    bool m_isLightFading = false;
    bool m_isAnchored = false;
    float m_emitTimeLeft = 1000;
    float m_youngestParticle = std::numeric_limits<float>::infinity();  // age in ms; infinite: there was none
    WorldVec3 m_anchor1, m_anchor2;
};

}  // namespace GAME
