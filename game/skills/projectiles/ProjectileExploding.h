#pragma once

#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// Ignores targets in flight and explodes where it lands.
class ProjectileExploding : public ProjectileBase {
    GAME_CLASS(ProjectileExploding)

public:
    void Load(const LoadTable&) override;
    void ProjectileGo() override;
    void UpdateSelf(int elapsedMs) override;
    void CollisionCallback(const CollisionData&) override;

    virtual void ProjectileStop();

protected:
    void FlightHalted() override { ProjectileStop(); }

private:
    bool m_usesTrajectory = true;
};

}  // namespace GAME
