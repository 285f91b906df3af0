#pragma once

#include "engine/world/Actor.h"

namespace GAME {

class ParametersCombat;

// Removes a loose object: waits five seconds, fades it and destroys it. A member of that object.
class DelayedFade {
public:
    bool IsWaiting() const { return m_delay > 0; }
    void Update(Actor& owner, int elapsedMs, float fadeSeconds);

private:
    int m_delay = 5000;  // ms
};

// A pot or a crate that attacks and collisions knock about. Once disturbed it soon fades away.
class PhysicsDecoration : public Actor {
    GAME_CLASS(PhysicsDecoration)
public:
    PhysicsDecoration() { SetCastsShadows(false); }

    void CollisionCallback(const CollisionData&) override { Disturb(); }
    void UpdateSelf(int elapsedMs) override;
    bool PhysicsSetup(PhysicsSystem2*) override;
    void PhysicsSync(PhysicsSystem2*) override;
    void PhysicsResponse(const CollisionData&) override { Disturb(); }  // it was hit while it rested

    bool TakeAttack(ParametersCombat&);  // false: there is no such attacker

private:
    void Disturb();

    bool m_isDisturbed = false;
    DelayedFade m_fade;
    Vec3 m_push;  // of the last attack, until the next physics step
};

// A falling piece of debris. Its creator gives it mesh and motion; it fades away some time after it has come to rest.
class Rubble : public Actor {
    GAME_CLASS(Rubble)
public:
    Rubble() { SetCastsShadows(false); }

    void Load(const LoadTable&) override;
    void InitialUpdate() override {}  // it never blocks a path
    void UpdateSelf(int elapsedMs) override;

    float GetCrushingDamage() const { return m_crushingDamage; }  // its creator deals the damage

private:
    float m_crushingDamage = 0;
    DelayedFade m_fade;
};

}  // namespace GAME
