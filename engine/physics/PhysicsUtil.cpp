#include "engine/physics/PhysicsUtil.h"

namespace GAME {

int PhysicsUtil::GetEffectEnum(const std::string&) { return 1; }
Vec3 PhysicsUtil::GetDirectionVec(const std::string&, const WorldCoords&, const WorldCoords&) { return {}; }
Vec3 PhysicsUtil::GetPushVec(const std::string&, const WorldCoords&) { return {}; }
Vec3 PhysicsUtil::GetElevationVec(const std::string&) { return {}; }

}  // namespace GAME
