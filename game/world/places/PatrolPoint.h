#pragma once

#include "engine/world/Actor.h"

namespace GAME {

// A waypoint for patrolling monsters, which find it through the instance groups.
class PatrolPoint : public Actor {
    GAME_CLASS(PatrolPoint)
public:
    PatrolPoint();
    ~PatrolPoint() override;

    void Load(const LoadTable&) override;
    bool OccludesPathing() const override { return false; }
    void InitialUpdate() override;
    float GetRadius() const override { return m_radius; }  // within these metres it is reached
    bool ShouldRunTo() const { return m_shouldRun; }

private:
    float m_radius = 0;
    bool m_shouldRun = false;
};

}  // namespace GAME
