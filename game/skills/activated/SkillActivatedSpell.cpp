/*
 * Casts a spell and turns its hits into strikes. StartAction plays the cast animation and stores
 * the leading data, which HitAction uses to correct the aim before it activates the spell. Once a
 * projectile hits, TargetInformation announces the targets, and TargetResult strikes them and sets
 * off secondary skills. Apart from the casts, the skill holds a template projectile by its id,
 * made in PreLoad and dropped when the resources change or the skill is destroyed.
 */
#include "game/skills/activated/SkillActivatedSpell.h"

#include "engine/core/Numbers.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/combat/CombatTypes.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/TargetLeading.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

REGISTER_CLASS(SkillActivatedSpell, SkillActivated)

SkillActivatedSpell::SkillActivatedSpell() {
    m_targetType = SkillTargetType::Enemy;
    m_animationType = AnimationSet_Type::SpellCast;
}

// --- Resources -------------------------------------------------------------------------------------------------------

void SkillActivatedSpell::OnDestroy() {
    SkillActivated::OnDestroy();
    ObjectManager::DestroyObject(m_templateProjectile);
}

void SkillActivatedSpell::PreLoad(bool wait) {
    Skill::PreLoad(wait);
    auto* projectile = ObjectManager::GetObject<ProjectileBase>(m_templateProjectile);
    // Repeated calls reuse the template as long as its id still resolves. A destroyed skill makes
    // no new one, because its OnDestroy has already had its turn to remove it.
    if (!projectile && !IsDestroyed())
        projectile = ObjectManager::CreateObjectFromFile<ProjectileBase>(GetProjectileName());
    if (!projectile) return;
    m_templateProjectile = projectile->GetObjectId();
    projectile->PreLoad(wait);
}

// The projectile record depends on the level.
void SkillActivatedSpell::PreLoadResources() {
    // Without this, PreLoad would find the old template and keep it, instead of making one from
    // the current projectile name.
    ObjectManager::DestroyObject(m_templateProjectile);
    m_templateProjectile = 0;
}

// --- The action ------------------------------------------------------------------------------------------------------

bool SkillActivatedSpell::StartAction(Character& character, unsigned, const WorldVec3&, unsigned,
                                      const TargetLeadingData& leading) {
    if (!StartAnimation(character, m_animationType, GetManager().GetSpellCastSpeed())) return false;
    // Stored only after the animation has started, so a refused start leaves the data of a running
    // action alone.
    m_leading = leading;
    return true;
}

void SkillActivatedSpell::SwipeAction(Character& character, const Name&, unsigned, const WorldVec3&) {
    PlaySwipeSound(character.GetCoords());
}

void SkillActivatedSpell::HitAction(Character& character, const Name& event, unsigned targetId,
                                    const WorldVec3& target) {
    // The aim is corrected at the hit event, not at the start of the cast, and on a copy because
    // the caller's point is const.
    WorldVec3 point = target;
    LeadTarget(m_leading, targetId, point);
    ActivateNow(character, event, targetId, point);
}

bool SkillActivatedSpell::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place,
                                         bool useOwnPosition, float radius) const {
    const SkillProfile& profile = GetSkillProfile();
    // Point mode accepts the id and the place as they are, without a search.
    if (profile.GetTargetingMode() == SkillTargetingMode::Point) return true;
    if (!profile.GetProjectileTargetGroundOnly() && GetSkillType() != Skill_Type::Untargeted)
        return GetValidRangedTarget(user, targetId, place, useOwnPosition, radius, true);
    // Spells that are untargeted or aimed only at the ground drop the target, so later steps work
    // from the place alone.
    targetId = 0;
    return true;
}

// --- Hits ------------------------------------------------------------------------------------------------------------

void SkillActivatedSpell::TargetInformation(const ProjectileInfo& projectile, const WorldCoords& hit,
                                            const std::vector<unsigned>& targets) {
    SendSpellHits(projectile, hit, targets);
}

// A spell that deals weapon damage uses its own id in place of each weapon that its caster doesn't hold.
void SkillActivatedSpell::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                       const AttackInfo& info) {
    if (targets.empty()) return;
    // For other damage types this is 0, so the two replacements below change nothing. With weapon
    // damage, weapon ids 7 and 0 become 7 and the spell's own id.
    const unsigned ownId = GetSkillProfile().GetUseDamageType() == SkillDamageType::Weapon ? GetObjectId() : 0;
    Strike strike = Strike::From(info, ParametersCombatStyle::Ranged);
    if (strike.weapon1 == 0) strike.weapon1 = ownId;
    if (strike.weapon2 == 0) strike.weapon2 = ownId;
    strike.suppressCritEffects = info.suppressCritEffects;
    strike.atCentreOfMass = true;
    StrikeTargets(caster, targets, strike);
    // No event or single target is passed on: the secondary skills get the whole list and the
    // origin of the hit.
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

void SkillActivatedSpell::StrikeAudibly(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info,
                                        Strike::Effect effect) {
    Strike strike = Strike::From(info, ParametersCombatStyle::Direct);
    strike.effect = effect;
    StrikeTargets(caster, targets, strike);
    for (const unsigned id : targets) {
        // The ids are resolved again after the strikes, and one that no longer yields an entity
        // gets no sound.
        if (const Entity* target = ResolveValidateTarget(id)) PlayHitSound(target->GetCoords());
    }
}

// Suppose damage of 80 to 120, so an average of 100, and a cooldown of 5 seconds that a reduction
// of 0.2 shortens to 4. Without a duration the result is 100 / 4 = 25. A duration of 2 gives 100 *
// 2 / 4 = 50. A duration of 5 or more covers the whole cooldown and gives 100.
float SkillActivatedSpell::CalculateDPS(SkillAttackInfo& info) const {
    const SkillProfile_Modifiers numbers = GetModifierSum();
    info.shownMin = info.min1;
    info.shownMax = info.max1;
    const float average = (info.min1 + info.max1) / 2;
    const float cooldown = (1 - info.cooldownReduction) * numbers.cooldownTime;
    // Also catches a reduction of 1 or more, which would otherwise lead to a division by zero or a
    // negative result.
    if (!(cooldown > 0)) return RoundHalfUp(average * info.attacksPerSecond);
    // A spell with an active duration deals its damage once for each second of that duration.
    if (!(numbers.activeDuration > 0)) return RoundHalfUp(average / cooldown);
    if (numbers.cooldownTime > numbers.activeDuration) return RoundHalfUp(average * numbers.activeDuration / cooldown);
    return RoundHalfUp(average);
}

}  // namespace GAME
