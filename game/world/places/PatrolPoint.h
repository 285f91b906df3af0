#pragma once

#include "engine/world/Actor.h"

namespace GAME {

// A mark on the way of monsters that patrol. They find theirs through the instance groups.
class PatrolPoint : public Actor {
    GAME_CLASS(PatrolPoint)
public:
    PatrolPoint();
    ~PatrolPoint() override;

    void Load(const LoadTable&) override;
    bool OccludesPathing() const override { return false; }
    void InitialUpdate() override;
    float GetRadius() const override { return m_radius; }  // metres around it that are as good
    bool ShouldRunTo() const { return m_shouldRun; }

private:
    float m_radius = 0;
    bool m_shouldRun = false;
};

}  // namespace GAME
