#pragma once

#include <string>
#include <vector>

#include "engine/effects/EffectEntity.h"
#include "engine/world/Actor.h"
#include "game/foundation/InterfaceSound.h"

namespace GAME {

// One piece of debris. It falls, plays a sound where it lands, and fades after a time.
class Gib : public Actor {
    GAME_CLASS(Gib)

public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void CollisionCallback(const CollisionData&) override;
    void UpdateSelf(int elapsedMs) override;
    bool CanBePlacedInEditor() const override { return false; }
    bool PhysicsSetup(PhysicsSystem2*) override;

    void SetSize(float scale);  // larger ones stay longer
    void Launch(const Vec3& velocity, const Vec3& spin);

private:
    int m_lifetime = 0;  // ms
    bool m_isFading = false;
    int m_soundCooldown = 0;  // ms
    InterfaceSound m_groundSound, m_waterSound;
    Vec3 m_velocity, m_spin;
};

// A burst: an effect that flings gibs around when it starts.
class GibEffectEntity : public EffectEntity {
    GAME_CLASS(GibEffectEntity)

public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void InitialUpdate() override;
    void OnDestroy() override;
    bool CanBePlacedInEditor() const override { return false; }

private:
    void Fling(Gib&);

    std::vector<unsigned> m_gibs;          // until they are flung
    float m_minSpeed = 0, m_maxSpeed = 0;  // metres a second
    float m_launchDistance = 1;            // metres
    bool m_collideWithEachOther = true;
};

}  // namespace GAME
