#pragma once

#include "engine/core/Numbers.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// Flies straight, hits the targets in its path, and sticks for a while in what it can't pierce.
class ProjectileArrowLike : public ProjectileBase {
    GAME_CLASS(ProjectileArrowLike)

public:
    void ProjectileGo() override;
    void UpdateSelf(int elapsedMs) override;
    void CollisionCallback(const CollisionData&) override;
    bool PhysicsSetup(PhysicsSystem2*) override;

    virtual void ProjectileStop(int stopTimeMs);  // it is deleted after that time
    void Penetrate();

protected:
    void FlightHalted() override { ProjectileStop(BoundMs(GetMissTime())); }

private:
    int m_stopTimer = 0;  // ms
};

}  // namespace GAME
