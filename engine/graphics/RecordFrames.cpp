/*
 * Turns flat number lists from a record into vectors, and pairs of those vectors, position then
 * rotation, into coordinate frames.
 */
#include "engine/graphics/RecordFrames.h"

#include <numbers>

namespace GAME {

std::vector<Vec3> ReadVectors(const LoadTable& record, RecordKey key, size_t count, const Vec3& missing) {
    mem::vector<float> numbers;
    record.GetFloatArray(key, numbers);
    std::vector<Vec3> vectors(count, missing);
    // An incomplete triple at the end is ignored: with five numbers and a count of 2, the second
    // vector stays `missing`.
    for (size_t i = 0; i < count && i * 3 + 2 < numbers.size(); ++i)
        vectors[i] = {numbers[i * 3], numbers[i * 3 + 1], numbers[i * 3 + 2]};
    return vectors;
}

std::vector<Coords> ReadFrames(const LoadTable& record, RecordKey key, size_t count) {
    constexpr float kRadians = std::numbers::pi_v<float> / 180;
    const std::vector<Vec3> pairs = ReadVectors(record, key, count * 2);
    std::vector<Coords> frames(count);
    for (size_t i = 0; i < count; ++i) {
        const Vec3& turn = pairs[i * 2 + 1];
        // The order x, y, z matters, since rotations about different axes do not commute.
        frames[i].Rotate({1, 0, 0}, turn.x * kRadians);
        frames[i].Rotate({0, 1, 0}, turn.y * kRadians);
        frames[i].Rotate({0, 0, 1}, turn.z * kRadians);
        frames[i].origin = pairs[i * 2];
    }
    return frames;
}

}  // namespace GAME
