#pragma once

#include "engine/geometry/WorldPosition.h"

namespace GAME {

struct TargetLeadingData;

// Where a projectile meets a target that goes on as it does. No place: it can't.
WorldVec3 ComputeInterceptPoint(const WorldVec3& target, const Vec3& targetVelocity, const WorldVec3& shooter,
                                float projectileSpeed, float timeOffset);  // seconds that the target goes on meanwhile

// Of what the weapon or the skill shoots, in metres a second; 0: nothing.
float GetProjectileSpeed(const TargetLeadingData&);

// The same for a character on its way. One that can't be met is aimed at where it stands; no place without a target.
WorldVec3 ComputeLeadingInterceptPoint(const TargetLeadingData&);

// Aims at that place in place of the target, when the data asks for it.
void LeadTarget(const TargetLeadingData&, unsigned& targetId, WorldVec3& target);

}  // namespace GAME
