#pragma once

#include "engine/world/Entity.h"

namespace GAME {

// A ribbon that something leaves behind while it moves.
class TrailEffect : public Entity {
    GAME_CLASS(TrailEffect)

public:
    void SetLowEfficiencyMode() { m_isLowEfficiency = true; }
    bool IsLowEfficiencyMode() const { return m_isLowEfficiency; }
    void Start() { m_isRunning = true; }
    bool IsRunning() const { return m_isRunning; }
    void SetAnchorPoints(const WorldVec3& left, const WorldVec3& right);
    const WorldVec3& GetLeftAnchor() const { return m_left; }
    const WorldVec3& GetRightAnchor() const { return m_right; }
    void Liberate();  // the owner gives it up; it then destroys itself

private:
    bool m_isLowEfficiency = false, m_isRunning = false;
    WorldVec3 m_left, m_right;
};

// The arc of a swung weapon.
class WeaponTrail : public Entity {
    GAME_CLASS(WeaponTrail)

public:
    void SetPointSet(int index) { m_pointSet = index; }  // 0 or 1: which hand's points
    int GetPointSet() const { return m_pointSet; }
    void SetBoundingBox(const ABBox& box) { m_box = box; }
    const ABBox& GetBoundingBox() const { return m_box; }
    void Start() { m_isRunning = true; }
    void Stop() { m_isRunning = false; }
    bool IsRunning() const { return m_isRunning; }

private:
    int m_pointSet = 0;
    ABBox m_box;
    bool m_isRunning = false;
};

}  // namespace GAME
