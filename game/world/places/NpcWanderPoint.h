#pragma once

#include "engine/world/Actor.h"

namespace GAME {

// A spot to which NPCs stroll. They find theirs through the instance groups; only the level editor shows it.
class NpcWanderPoint : public Actor {
    GAME_CLASS(NpcWanderPoint)
public:
    NpcWanderPoint();
    ~NpcWanderPoint() override;
    void Load(const LoadTable&) override;
    bool OccludesPathing() const override { return false; }
    void GetIntersection(const Ray& regionRay, Intersection&, PhysicsSurface, bool) const override;
    void InitialUpdate() override;
    float GetRadius() const override { return m_radius; }  // metres from it within which an NPC stops

private:
    float m_radius = 1;
};

}  // namespace GAME
