/*
 * Builds an animation from its record, turning frame numbers into milliseconds. Events and pose
 * keys end up in two lists sorted by time, which GraphicsMeshInstance walks with an index that
 * only moves forward during a pass.
 */
#include "engine/graphics/GraphicsAnim.h"

#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/graphics/RecordFrames.h"

namespace GAME {

// m_endTime is computed from m_length and m_frameRate, so both must stay declared before it. The
// lower bound of 1 on the rate prevents a division by zero.
GraphicsAnim::GraphicsAnim(const std::string& fileName, const LoadTable& record)
    : Resource(fileName),
      m_length(static_cast<unsigned>(std::max(record.GetInt("length"), 0))),
      m_frameRate(static_cast<unsigned>(std::max(record.GetInt("frameRate", 30), 1))),
      m_endTime(static_cast<float>(m_length) * 1000 / static_cast<float>(m_frameRate)),
      m_ragDollEffect(record.GetString("ragDollEffect")),
      m_ragDollDirection(record.GetString("ragDollDirection")),
      m_ragDollPush(record.GetString("ragDollPush")),
      m_ragDollElevation(record.GetString("ragDollElevation")) {
    // Gives exactly `count` times: missing ones become 0 and surplus ones are dropped. At 30
    // frames per second and a length of 60, frame 15 becomes 500 ms, and frame 90 is cut from 3000
    // to the end at 2000 ms.
    const auto readTimes = [&](RecordKey key, size_t count) {
        mem::vector<float> times;
        record.GetFloatArray(key, times);
        times.resize(count);
        for (float& time : times) time = std::clamp(time * 1000 / static_cast<float>(m_frameRate), 0.0f, m_endTime);
        return times;
    };
    mem::vector<std::string> names;

    record.GetStringArray("callbackNames", names);
    const mem::vector<float> callbackTimes = readTimes("callbackFrames", names.size());
    for (size_t i = 0; i < names.size(); ++i) m_callbackPoints.push_back({callbackTimes[i], Name::Create(names[i])});
    // Playback stops at the first point that lies in the future, so an unsorted list would delay
    // earlier points behind it.
    std::ranges::stable_sort(m_callbackPoints, {}, &CallbackPoint::time);

    record.GetStringArray("keyBones", names);
    const mem::vector<float> keyTimes = readTimes("keyFrames", names.size());
    const std::vector<Coords> coords = ReadFrames(record, "keyCoords", names.size());
    for (size_t i = 0; i < names.size(); ++i) m_poseKeys.push_back({keyTimes[i], Name::Create(names[i]), coords[i]});
    std::ranges::stable_sort(m_poseKeys, {}, &PoseKey::time);
}

int GraphicsAnim::GetDuration() const { return BoundMs(m_endTime); }

bool GraphicsAnim::HasCallbackPoint(const Name& name) const {
    return std::ranges::find(m_callbackPoints, name, &CallbackPoint::name) != m_callbackPoints.end();
}

}  // namespace GAME
