#pragma once

#include <cstddef>
#include <vector>

#include "engine/data/LoadTable.h"
#include "engine/geometry/Geometry.h"

namespace GAME {

// `count` frames from a list of six numbers each: x, y, z and the rotation about x, y and z in degrees.
// What the list lacks is 0.
std::vector<Coords> ReadFrames(const LoadTable& record, RecordKey key, size_t count);

// Likewise vectors, from three numbers each.
std::vector<Vec3> ReadVectors(const LoadTable& record, RecordKey key, size_t count, const Vec3& missing = {});

}  // namespace GAME
