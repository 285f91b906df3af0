#pragma once

#include "engine/geometry/WorldPosition.h"

namespace GAME {

// The player's point of view. A plain value: besides the game engine's own camera, temporary ones are made to find out
// what a player would see.
class WorldCamera {
public:
    void SetTarget(const WorldVec3& target) { m_target = target; }
    void SetCameraYaw(float radians) { m_yaw = radians; }
    void SetCameraPitch(float radians) { m_pitch = radians; }
    void SetCameraDistance(float metres) { m_distance = metres; }
    float GetCameraYaw() const { return m_yaw; }
    float GetCameraPitch() const { return m_pitch; }
    float GetCameraDistance() const { return m_distance; }

    WorldCoords GetCoords() const;
    Region* GetRegion() const { return m_target.GetRegion(); }  // null before the first SetTarget
    WorldFrustum GetFrustum() const;

private:
    WorldVec3 m_target;
    float m_yaw = 0;
    float m_pitch = 0.785398163f;  // 45 degrees down
    float m_distance = 15;
};

}  // namespace GAME
