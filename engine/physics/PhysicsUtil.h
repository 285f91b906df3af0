#pragma once

#include <cstdint>
#include <string>

#include "engine/geometry/Geometry.h"

namespace GAME {

class WorldCoords;

// The push that an attack gives a body or a ragdoll. A plain record of seven 32-bit fields.
struct PhysicsMotion {
    int type = 1;
    Vec3 direction{0, 1, 0};
    float strength = 1, amplification = 1;
    uint32_t reserved = 0;
};

// Translates the direction names in records into pushes. Directions are "Forward", "Backward", "Left", "Right", "Up"
// and "Down", relative to `from`; an elevation is "Up" or "Down".
class PhysicsUtil {
public:
    static int GetEffectEnum(const std::string& name);  // "None": 0, all others 1
    // Unit vectors. An unknown name gives the direction from `from` to `to`, and no push or elevation.
    static Vec3 GetDirectionVec(const std::string& name, const WorldCoords& from, const WorldCoords& to);
    static Vec3 GetPushVec(const std::string& name, const WorldCoords& from);
    static Vec3 GetElevationVec(const std::string& name);
};

}  // namespace GAME
