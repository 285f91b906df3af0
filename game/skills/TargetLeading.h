#pragma once

#include "engine/geometry/WorldPosition.h"

namespace GAME {

struct TargetLeadingData;

// Where a projectile meets a target that keeps its velocity. The result has no region if they can't meet.
WorldVec3 ComputeInterceptPoint(const WorldVec3& target, const Vec3& targetVelocity, const WorldVec3& shooter,
                                float projectileSpeed, float timeOffset);  // extra seconds of target movement

// The speed of the weapon's or the skill's projectile, in metres a second; 0 if there is none.
float GetProjectileSpeed(const TargetLeadingData&);

// The intercept point for a moving character. If it can't be intercepted, its current position; without a target, the
// result has no region.
WorldVec3 ComputeLeadingInterceptPoint(const TargetLeadingData&);

// Replaces the target by its intercept point, if the data asks for leading.
void LeadTarget(const TargetLeadingData&, unsigned& targetId, WorldVec3& target);

}  // namespace GAME
