#pragma once

#include <string>

#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// Bounces, lies for a while and explodes, or as soon as somebody comes near. It may leave an area that goes on.
class ProjectileGrenade : public ProjectileBase {
    GAME_CLASS(ProjectileGrenade)

public:
    void Load(const LoadTable&) override;
    void OnDestroy() override;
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
