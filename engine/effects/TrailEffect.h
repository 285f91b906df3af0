#pragma once

#include "engine/world/Entity.h"

namespace GAME {

// A ribbon that something leaves behind while it moves.
class TrailEffect : public Entity {
    GAME_CLASS(TrailEffect)

public:
    void SetLowEfficiencyMode() { m_isLowEfficiency = true; }
    void Start() { m_isRunning = true; }
    void SetAnchorPoints(const WorldVec3& left, const WorldVec3& right);
    void Liberate();  // the owner forgets it, it destroys itself

private:
    bool m_isLowEfficiency = false, m_isRunning = false;
    WorldVec3 m_left, m_right;
};

// The arc of a swung weapon.
class WeaponTrail : public Entity {
    GAME_CLASS(WeaponTrail)

public:
    void SetPointSet(int index) { m_pointSet = index; }  // 0 or 1: which hand's points
    void SetBoundingBox(const ABBox& box) { m_box = box; }
    void Start() { m_isRunning = true; }
    void Stop() { m_isRunning = false; }
    bool IsRunning() const { return m_isRunning; }

private:
    int m_pointSet = 0;
    ABBox m_box;
    bool m_isRunning = false;
};

}  // namespace GAME
