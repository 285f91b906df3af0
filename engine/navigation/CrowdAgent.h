#pragma once

#include <cstdint>

#include "engine/geometry/Geometry.h"

namespace GAME::CROWD {

enum CrowdAgentState { kStanding = 1, kMoving = 2 };

// A flag of walkers who can't walk. They stay where they are, and whoever overlaps them makes room.
constexpr uint32_t kRooted = 0x10000;

// A walker's parameters for the crowd: fourteen 32-bit fields. Avoidance uses the radius and kRooted, and tells
// companions by group, mask and weight; the others are merely stored.
struct CrowdAgentParams {
    float radius = 0, height = 0, maxSpeed = 0, maxAcceleration = 0;
    uint32_t avoidGroup = 0, avoidMask = 0;
    float reserved7 = 0, reserved8 = 0, weight = 0;
    uint32_t reserved10 = 0, reserved11 = 0, reserved12 = 0, reserved13 = 0;
    uint32_t flags = 0;
};

// The callbacks through which the crowd informs a walker. Positions are in the space of the walker's region. Any
// callback may give new orders, and remove or destroy any walker.
class ICrowdAgent {
public:
    // Called by AddObject.
    virtual void CrowdAgentCreated(const Vec3& position, const Vec3& velocity, CrowdAgentParams&);
    virtual void CrowdAgentUpdate(CrowdAgentParams&);  // once a second
    // Called when two walkers overlap; the values are their indices in the crowd. True: this one gives way.
    virtual bool CrowdAgentDepenetrate(CrowdAgentState own, int ownValue, CrowdAgentState other, int otherValue);
    // Where its body faces in a frame in which it moves in that direction. By default it turns at once.
    virtual Vec3 CrowdAgentTurn(const Vec3& direction, int elapsedMs) const;
    virtual void CrowdAgentMoved(const Vec3& position, const Vec3& velocity);  // in frames in which it moved
    virtual void CrowdAgentPathEnded(bool reached);  // once for each order that was neither stopped nor replaced
    virtual void PrefetchForMove() const;            // the memory that CrowdAgentMoved reads

protected:
    ~ICrowdAgent() = default;
};

}  // namespace GAME::CROWD
