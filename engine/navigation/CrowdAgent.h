#pragma once

#include <cstdint>

#include "engine/geometry/Geometry.h"

namespace GAME::CROWD {

enum CrowdAgentState { kStanding = 1, kMoving = 2 };

// What a walker tells the crowd of itself: fourteen 32-bit fields. The crowd gives way by radius alone; groups, masks
// and flags are kept for the walker.
struct CrowdAgentParams {
    float radius = 0, height = 0, maxSpeed = 0, maxAcceleration = 0;
    uint32_t avoidGroup = 0, avoidMask = 0;
    float reserved7 = 0, reserved8 = 0, weight = 0;
    uint32_t reserved10 = 0, reserved11 = 0, reserved12 = 0, reserved13 = 0;
    uint32_t flags = 0;
};

// The face that a walker shows to the crowd. Positions are in the space of the walker's region. Each operation may give
// new orders, and remove or destroy any walker.
class ICrowdAgent {
public:
    virtual void CrowdAgentCreated(const Vec3& position, const Vec3& velocity, CrowdAgentParams&);  // by AddObject
    virtual void CrowdAgentUpdate(CrowdAgentParams&);                                               // once a second
    // The two stand in each other; the values are their places in the crowd. True: this one gives way.
    virtual bool CrowdAgentDepenetrate(CrowdAgentState own, int ownValue, CrowdAgentState other, int otherValue);
    virtual void CrowdAgentMoved(const Vec3& position, const Vec3& velocity);  // in frames in which it moved
    virtual void CrowdAgentPathEnded(bool reached);  // once for each order that was neither stopped nor replaced

protected:
    ~ICrowdAgent() = default;
};

}  // namespace GAME::CROWD
