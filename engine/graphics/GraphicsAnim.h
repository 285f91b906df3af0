#pragma once

#include <string>
#include <vector>

#include "engine/data/Resource.h"
#include "engine/geometry/Geometry.h"
#include "engine/objects/Name.h"

namespace GAME {

class LoadTable;

// One animation: its length, the events it sends and the bones it moves. Shared; owned by GraphicsEngine.
class GraphicsAnim : public Resource {
public:
    struct CallbackPoint {
        float time = 0;  // ms at normal speed
        Name name;
    };
    struct PoseKey {
        float time = 0;
        Name bone;
        Coords coords;  // object space
    };

    GraphicsAnim(const std::string& fileName, const LoadTable& record);

    const std::string& GetName() const { return GetFileName(); }
    unsigned GetLength() const { return m_length; }        // frames
    unsigned GetFrameRate() const { return m_frameRate; }  // frames per second, at least 1
    int GetDuration() const;                               // ms at normal speed
    float GetEndTime() const { return m_endTime; }         // the duration, unrounded
    bool HasCallbackPoint(const Name&) const;

    // How a victim's ragdoll is thrown when this animation kills it. Each of these may be empty.
    const std::string& GetRagDollEffectType() const { return m_ragDollEffect; }
    const std::string& GetRagDollDirection() const { return m_ragDollDirection; }
    const std::string& GetRagDollPush() const { return m_ragDollPush; }
    const std::string& GetRagDollElevation() const { return m_ragDollElevation; }

    // Sorted by time, none past the end; points with equal times keep the record's order.
    const std::vector<CallbackPoint>& GetCallbackPoints() const { return m_callbackPoints; }
    const std::vector<PoseKey>& GetPoseKeys() const { return m_poseKeys; }

private:
    unsigned m_length, m_frameRate;
    float m_endTime;
    std::string m_ragDollEffect, m_ragDollDirection, m_ragDollPush, m_ragDollElevation;
    std::vector<CallbackPoint> m_callbackPoints;
    std::vector<PoseKey> m_poseKeys;
};

}  // namespace GAME
