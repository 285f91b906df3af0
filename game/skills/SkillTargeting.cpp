#include "game/skills/Skill.h"

namespace GAME {

// A skill without a target.
bool Skill::GetValidTarget(const Character&, unsigned& targetId, const WorldVec3&, bool, float) const {
    targetId = 0;
    return true;
}
bool Skill::IsTargetInRange(const Character&, unsigned, float) const { return {}; }
bool Skill::IsTargetInLOS(const WorldVec3&, const WorldVec3&) const { return {}; }
bool Skill::IsTargetInLOS(const Character&, const WorldVec3&) const { return {}; }
bool Skill::IsTargetInLOS(const Character&, unsigned) const { return {}; }
void Skill::FilterTargetsInLOS(const Character&, std::vector<unsigned>&) const {}
bool Skill::IsSkillA(const RTTI_ClassInfo*) const { return {}; }
bool Skill::IsSkillBlackListed(const std::string&) const { return {}; }
bool Skill::ValidateEnemy(const Character&, unsigned) const { return {}; }
bool Skill::GetValidMeleeTarget(const Character&, unsigned&, const WorldVec3&, bool, float, bool) const { return {}; }
bool Skill::GetValidRangedTarget(const Character&, unsigned&, const WorldVec3&, bool, float, bool) const { return {}; }
bool Skill::GetValidFriendTarget(const Character&, unsigned&, const WorldVec3&, bool, float) const { return {}; }
Entity* Skill::ResolveValidateTarget(unsigned) { return {}; }

}  // namespace GAME
