/*
 * Carries out a weapon attack by drawing a strike skill when the action starts and passing the
 * later steps on to it. StartAction stores the id of the drawn strike, and the swipe, hit, end and
 * sound methods look that id up afresh on each call, so each handles a strike that no longer
 * exists. StartAction has to come first, because it also stores the leading data that HitAction
 * uses. Reports from projectiles take their own route through TargetInformation, which decides
 * whether the pool or a strike deals with the hits.
 */
#include "game/skills/activated/SkillActivatedWeaponPool.h"

#include "engine/core/Random.h"
#include "engine/objects/ObjectManager.h"
#include "game/skills/TargetLeading.h"
#include "game/skills/attacks/Skill_WPAttack.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(SkillActivatedWeaponPool, SkillActivated)

Skill_WPAttack* SkillActivatedWeaponPool::GetStrike() const {
    return ObjectManager::GetObject<Skill_WPAttack>(m_strikeId);
}

bool SkillActivatedWeaponPool::StartAction(Character& character, unsigned targetId, const WorldVec3& target,
                                           unsigned seed, const TargetLeadingData& leading) {
    if (!MayBegin()) return false;
    RandomUniform random = MakeGenerator(seed);
    // The stored id is replaced even if the draw yields no strike that can be found. From here on,
    // the later steps can't reach the strike of an earlier action by mistake.
    m_strikeId = GetManager().SelectWeaponPoolSkill(random);
    Skill_WPAttack* strike = GetStrike();
    if (!strike) return false;
    m_leading = leading;
    // Set before the strike starts, so that it already knows its parent skill during its own
    // StartAction.
    strike->SetParentSkillId(GetObjectId());
    return strike->StartAction(character, targetId, target, seed, leading);
}

void SkillActivatedWeaponPool::SwipeAction(Character& character, const Name& event, unsigned targetId,
                                           const WorldVec3& target) {
    if (Skill_WPAttack* strike = GetStrike()) strike->SwipeAction(character, event, targetId, target);
}

void SkillActivatedWeaponPool::HitAction(Character& character, const Name& event, unsigned targetId,
                                         const WorldVec3& target) {
    Skill_WPAttack* strike = GetStrike();
    if (!strike) return;
    // The caller's point is const, so the leading data from the start of the action is applied to
    // a copy, and the strike receives the adjusted point.
    WorldVec3 point = target;
    LeadTarget(m_leading, targetId, point);
    strike->HitAction(character, event, targetId, point);
}

bool SkillActivatedWeaponPool::EndAction(Character& character) {
    Skill_WPAttack* strike = GetStrike();
    // With no strike to ask, the answer is true.
    return !strike || strike->EndAction(character);
}

bool SkillActivatedWeaponPool::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place,
                                              bool useOwnPosition, float radius) const {
    return FindTarget(user, targetId, place, useOwnPosition, radius, false);
}

// A pool that lends to the strike that it has drawn also receives the reports of the strike's shots. Explosions and
// fragments that come from the pool hit like the shot itself.
void SkillActivatedWeaponPool::TargetInformation(const ProjectileInfo& projectile, const WorldCoords& hit,
                                                 const std::vector<unsigned>& targets) {
    if (projectile.poolReference == kNoSkillReference) return SendHits(projectile, targets, false);
    const bool isOwnFragment = projectile.skillId == GetObjectId();
    if (projectile.pathReport && !isOwnFragment) return;
    // A shot names its own strike, so its report reaches that strike even if the pool has drawn
    // another one since. Only what carries the pool's own id goes to the strike drawn last.
    auto* strike = isOwnFragment ? GetStrike() : ObjectManager::GetObject<Skill_WPAttack>(projectile.skillId);
    if (strike) strike->TargetInformation(projectile, hit, targets);
}

void SkillActivatedWeaponPool::PlaySkillSound1(const WorldVec3& place) const {
    if (const Skill_WPAttack* strike = GetStrike()) return strike->PlaySkillSound1(place);
    Skill::PlaySkillSound1(place);
}

void SkillActivatedWeaponPool::PlaySkillSound2(const WorldVec3& place) const {
    if (const Skill_WPAttack* strike = GetStrike()) return strike->PlaySkillSound2(place);
    Skill::PlaySkillSound2(place);
}

float SkillActivatedWeaponPool::CalculateDPS(SkillAttackInfo& info) const { return CalculateDPSOfHands(info); }

}  // namespace GAME
