#pragma once

#include <string>

#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// Bounces, then explodes after a delay or as soon as a target comes near. It may leave a lasting area effect.
class ProjectileGrenade : public ProjectileBase {
    GAME_CLASS(ProjectileGrenade)

public:
    void Load(const LoadTable&) override;
    void ProjectileGo() override;
    void UpdateSelf(int elapsedMs) override;
    void CollisionCallback(const CollisionData&) override;

    virtual void ProjectileStop();

protected:
    void FlightHalted() override { Arm(0); }

private:
    void Arm(int countdownMs);
    void Explode();
    void LeaveArea();

    int m_countdown = 0;  // ms, once it is armed
    bool m_isHarmlessInFlight = false;
    bool m_keepsRotation = false;
    std::string m_areaName;
    Coords m_launchRotation;
};

}  // namespace GAME
