#pragma once

#include <cstddef>
#include <vector>

#include "engine/data/LoadTable.h"
#include "engine/geometry/Geometry.h"

namespace GAME {

// Reads `count` frames from a list with six numbers per frame: x, y, z and the rotations about x, y and z in degrees.
// Missing numbers are 0.
std::vector<Coords> ReadFrames(const LoadTable& record, RecordKey key, size_t count);

// Reads `count` vectors from a list with three numbers per vector.
std::vector<Vec3> ReadVectors(const LoadTable& record, RecordKey key, size_t count, const Vec3& missing = {});

}  // namespace GAME
