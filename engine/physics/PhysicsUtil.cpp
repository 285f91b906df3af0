/*
 * Looks a direction name up in one small table and turns the row found through the region
 * coordinates of `from`. Elevations skip that turn and keep the row's height alone.
 */
#include "engine/physics/PhysicsUtil.h"

#include "engine/world/World.h"

namespace GAME {

struct DirectionRow {
    const char* name;
    Vec3 direction;  // as the attacker sees it
};

constexpr DirectionRow kDirectionRows[] = {
    {"Forward", {0, 0, 1}}, {"Backward", {0, 0, -1}}, {"Left", {-1, 0, 0}},
    {"Right", {1, 0, 0}},   {"Up", {0, 1, 0}},        {"Down", {0, -1, 0}},
};

// Zero for an unknown name.
static Vec3 FindDirection(const std::string& name) {
    for (const DirectionRow& row : kDirectionRows)
        if (name == row.name) return row.direction;
    return {};
}

int PhysicsUtil::GetEffectEnum(const std::string& name) { return name == "None" ? 0 : 1; }

Vec3 PhysicsUtil::GetDirectionVec(const std::string& name, const WorldCoords& from, const WorldCoords& to) {
    const Vec3 direction = FindDirection(name);
    // No row holds a zero vector, so zero here can only mean that the name was not found.
    return direction == Vec3() ? World::GetDirection(from, to) : from.GetRegionCoords().TransformDirection(direction);
}

Vec3 PhysicsUtil::GetPushVec(const std::string& name, const WorldCoords& from) {
    return from.GetRegionCoords().TransformDirection(FindDirection(name));
}

// "Up" gives {0, 1, 0}, while "Left" has a y of 0 and so gives no elevation.
Vec3 PhysicsUtil::GetElevationVec(const std::string& name) { return {0, FindDirection(name).y, 0}; }

}  // namespace GAME
