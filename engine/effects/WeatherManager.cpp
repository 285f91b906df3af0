/*
 * Sets the wind, scaling its direction to unit length and clamping its strength to 0 to 1.
 */
#include "engine/effects/WeatherManager.h"

#include <algorithm>

namespace GAME {

void WeatherManager::SetWind(const Vec3& direction, float strength) {
    m_windDirection = direction.Normalized();
    m_windStrength = std::clamp(strength, 0.0f, 1.0f);
}

}  // namespace GAME
