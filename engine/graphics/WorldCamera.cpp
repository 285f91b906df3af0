/*
 * Derives the camera's place and view volume from target, yaw, pitch and distance.
 */
#include "engine/graphics/WorldCamera.h"

#include <cmath>
#include <numbers>

namespace GAME {

WorldCoords WorldCamera::GetCoords() const {
    const Vec3 direction{std::sin(m_yaw) * std::cos(m_pitch), -std::sin(m_pitch), std::cos(m_yaw) * std::cos(m_pitch)};
    WorldVec3 place = m_target;
    // With yaw 0, pitch 45 degrees and distance 15, this is about 10.6 up and 10.6 back along z.
    place.TranslateInRegion(direction * -m_distance);
    WorldCoords coords;
    coords.LookIn(place, direction, {0, 1, 0});
    return coords;
}

WorldFrustum WorldCamera::GetFrustum() const {
    constexpr float kNearSize = 0.1f, kDepth = 100;
    const float farSize = 2 * kDepth * std::tan(std::numbers::pi_v<float> / 6);  // 60 degrees wide
    // GetCoords moves the camera within the target's region, so both share it.
    WorldFrustum result{GetRegion(), {}};
    result.frustum.Build(GetCoords().GetRegionCoords(), kNearSize, kNearSize, farSize, farSize, kDepth);
    return result;
}

}  // namespace GAME
