#pragma once

#include <string>

#include "engine/graphics/GMIEffect.h"
#include "engine/world/Actor.h"
#include "game/foundation/InterfaceSound.h"

namespace GAME {

// An actor with an effect on its mesh instance that can be released into the world: it flies off, plays a sound where
// it lands, and is removed when the effect has finished. The host creates and launches it.
class GMIActor : public Actor, public GMIEffectListener {
public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void CollisionCallback(const CollisionData&) override;
    bool PhysicsSetup(PhysicsSystem2*) override;

    virtual void BeginEffects() = 0;
    virtual void Liberate(const WorldCoords& where, bool fall) = 0;  // only a fall makes a sound

    void SetLiberateVelocity(const Vec3& velocity) { m_liberateVelocity = velocity; }
    void SetLiberateVelocityRandom();
    bool IsComplete() const { return m_isComplete; }  // the mesh effect has run out
    void SetScaleFactor(float factor) { m_scaleFactor = factor; }
    void SetBoneName(const Name& name) { m_boneName = name; }  // only stored, for the caller
    const Name& GetBoneName() const { return m_boneName; }

protected:
    float m_scaleFactor = 1;  // of the mesh effect
    bool m_isComplete = false;
    bool m_isFallSoundPending = true;

private:
    Vec3 m_liberateVelocity;
    InterfaceSound m_fallSound, m_waterFallSound;
    Name m_boneName;
};

// A GMIActor with a shell of ice that swells and later shrinks away, and a particle effect that stays behind.
class GMIActor_Icy : public GMIActor {
    GAME_CLASS(GMIActor_Icy)
public:
    void Load(const LoadTable&) override;
    void OnDestroy() override;
    void UpdateSelf(int elapsedMs) override;
    void BeginEffects() override;
    void Liberate(const WorldCoords& where, bool fall) override;
    void OnGMIEffectFinished(int) override;

protected:
    void Finish(bool quick);  // the shell begins to shrink

private:
    void BeginShell();
    void BeginParticles();
    void ReleaseParticles();

    GMIEffectIcey* m_shell = nullptr;  // owned by the mesh instance; forgotten when it begins to shrink
    std::string m_icyTextureName;
    float m_expansionTarget = 0;
    float m_inflationRate = 0, m_deflationQuick = 0, m_deflationSlow = 0;  // per second
    std::string m_particleFxName;
    unsigned m_particleEffectId = 0;
};

}  // namespace GAME
