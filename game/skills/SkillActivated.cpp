/*
 * Gives the hooks of an activated skill their neutral results, so a derived class such as
 * SkillActivatedBuffSelf inherits an action that does nothing. Load hands the record straight to
 * Skill. The start, warm-up and attack hooks report false, while EndAction reports true. The
 * damage, swipe, hit and projectile hooks return without touching the characters passed in.
 */
#include "game/skills/SkillActivated.h"

namespace GAME {

REGISTER_CLASS(SkillActivated, Skill)

void SkillActivated::Load(const LoadTable& record) { Skill::Load(record); }
void SkillActivated::AddProjectileEffects(ProjectileBase*) const {}
void SkillActivated::CreateProjectile(Character&, const WorldCoords&, unsigned, const WorldVec3&, unsigned, unsigned,
                                      unsigned, unsigned) {}
// Empty braces value-initialise a bool to false, here and in the other bool hooks that return
// them.
bool SkillActivated::StartAction(Character&, unsigned, const WorldVec3&, unsigned, const TargetLeadingData&) {
    return {};
}
void SkillActivated::SwipeAction(Character&, const Name&, unsigned, const WorldVec3&) {}
void SkillActivated::HitAction(Character&, const Name&, unsigned, const WorldVec3&) {}
bool SkillActivated::EndAction(Character&) { return true; }
bool SkillActivated::WarmUpStart(Character&) { return {}; }
void SkillActivated::WarmUpEnd(Character&) {}
void SkillActivated::CameraShake(Character&) {}
void SkillActivated::ActivateNow(Character&, const Name&, unsigned, const WorldVec3&) {}
// Returns false without writing to the name or the two numbers, so a caller has to check the
// result before reading them.
bool SkillActivated::GetHitCallbackPoint(const Character&, Name&, unsigned&, unsigned&) const { return {}; }
bool SkillActivated::ExecuteRangedAttack(Character&, const WorldCoords&, unsigned, const WorldVec3&, unsigned,
                                         unsigned) {
    return {};
}
bool SkillActivated::ExecuteMeleeAttack(Character&, unsigned, const WorldVec3&, unsigned, unsigned) { return {}; }
bool SkillActivated::ExecuteRadiusAttack(Character&, unsigned, const WorldVec3&) { return {}; }
void SkillActivated::ApplyRangedDamage(Character&, const std::vector<unsigned>&, const AttackInfo&) {}
void SkillActivated::ApplyMeleeDamage(Character&, const std::vector<unsigned>&, const AttackInfo&) {}
void SkillActivated::ApplyMeleeDamageInherent(Character&, const std::vector<unsigned>&, const WorldCoords&, unsigned) {}
std::string SkillActivated::GetProjectileName() const { return {}; }
void SkillActivated::ApplyBuffOnTarget(Character&, Character&, const std::string&, int, bool, bool) {}
bool SkillActivated::StartAnimation(Character&, AnimationSet_Type, float) { return {}; }

}  // namespace GAME
