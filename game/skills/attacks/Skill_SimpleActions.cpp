/*
 * Implements the kick, the move entry, a bare attack animation and the exchange of places. The
 * kick goes from StartAction through HitAction to ActivateNow, which announces the hit, and
 * TargetResult deals the damage. The teleport checks its target in GetValidTarget, sends it from
 * ActivateNow and makes the swap in TargetResult. The move entry is always available but never
 * acts.
 */
#include "game/skills/attacks/Skill_SimpleActions.h"

#include "game/character/AnimationSet.h"
#include "game/player/Player.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(Skill_Kick, SkillActivated)
REGISTER_CLASS(Skill_Move, SkillActivated)
REGISTER_CLASS(Skill_PlayAttackAnimation, SkillActivated)
REGISTER_CLASS(Skill_Teleport, SkillActivatedBuffSelf)

// --- Kick ------------------------------------------------------------------------------------------------------------

// Only players have a kick animation. Other characters use the skill's special animation, or none.
bool Skill_Kick::StartAction(Character& character, unsigned, const WorldVec3&, unsigned, const TargetLeadingData&) {
    if (!MayBegin()) return false;
    const float speed = GetManager().GetAttackSpeed();
    // The order of the tests decides the outcome: the special animation is tried first, and a
    // character that is no player succeeds even without one. For a player, the result is that of
    // the kick animation.
    return StartSpecialAnimation(character, speed, false) || !DynamicCast<Player>(&character) ||
           StartNormalAnimation(character, AnimationSet_Type::Kick, Name::noName, speed, false, 0);
}

bool Skill_Kick::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place, bool useOwnPosition,
                                float radius) const {
    return GetValidMeleeTarget(user, targetId, place, useOwnPosition, radius, GetSkillProfile().AllowsWarmUp());
}

void Skill_Kick::SwipeAction(Character& character, const Name&, unsigned, const WorldVec3&) {
    PlaySwipeSound(character.GetCoords());
}

void Skill_Kick::HitAction(Character& character, const Name& event, unsigned targetId, const WorldVec3& target) {
    // The hit event of the animation triggers the kick, and the swipe event before it just makes a
    // sound.
    ActivateNow(character, event, targetId, target);
}

void Skill_Kick::ActivateNow(Character& character, const Name& event, unsigned targetId, const WorldVec3&) {
    // The target may have vanished between the start of the animation and the hit. The kick then
    // has no effect, as it can't strike a bare place.
    if (!ResolveValidateTarget(targetId)) return;
    AttackInfo info{.origin = character.GetCoords(), .melee = true};
    GetWeaponIdsForCallback(event, info.weapon1, info.weapon2);
    Announce({targetId}, info);
}

void Skill_Kick::TargetResult(Character& character, const std::vector<unsigned>& targets, const AttackInfo& info) {
    ApplyMeleeDamage(character, targets, info);
    ActivateSecondarySkills(character, Name::noName, 0, targets, info.origin);
}

// --- Move ------------------------------------------------------------------------------------------------------------

Skill_Move::Skill_Move() {
    m_classLabel = "^bDefault Move";
    m_isPrimary = m_isSecondary = true;
    SetAsDefaultSkill();
}

bool Skill_Move::SetAvailability(Character&, bool, bool) {
    // Replaces the usual checks, so neither mana nor cooldown can block walking.
    m_reason = Skill_UseQuery::Available;
    return true;
}

// --- Attack animation only -------------------------------------------------------------------------------------------

Skill_PlayAttackAnimation::Skill_PlayAttackAnimation() {
    m_classLabel = "^bPlay Attack Animation";
    m_ignoresMana = true;
}

bool Skill_PlayAttackAnimation::StartAction(Character& character, unsigned, const WorldVec3&, unsigned,
                                            const TargetLeadingData&) {
    // The animation runs at speed 1 and not at the character's attack speed, which the kick uses.
    return StartSpecialAnimation(character, 1, false) ||
           StartNormalAnimation(character, AnimationSet_Type::Attack, Name::noName, 1, false, 0);
}

// --- Teleport --------------------------------------------------------------------------------------------------------

Skill_Teleport::Skill_Teleport() {
    m_classLabel = "^bTeleport";
    m_targetType = SkillTargetType::Anybody;
    m_skillType = Skill_Type::Aimed;
    m_isSecondary = true;
}

bool Skill_Teleport::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place,
                                    bool useOwnPosition, float radius) const {
    // The enemy check gets targetId by reference and may change it, so the second check needs this
    // copy.
    const unsigned wantedId = targetId;
    const auto* wanted = ObjectManager::GetObject<Character>(wantedId);
    // A target that can't be moved can't change places, so it is refused before either check. With
    // no character under the id, the checks below decide alone.
    if (wanted && IsFixedInPlace(*wanted)) return false;
    if (GetValidRangedTarget(user, targetId, place, useOwnPosition, radius, true)) return true;
    targetId = wantedId;  // not an enemy: try it as a friend
    return GetValidFriendTarget(user, targetId, place, useOwnPosition, radius);
}

void Skill_Teleport::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3&) {
    SendTargetInReach(caster, targetId);
}

void Skill_Teleport::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    // One target takes part in the swap, so the rest of the list is ignored. An empty list gives
    // null.
    auto* target = targets.empty() ? nullptr : DynamicCast<Character>(ResolveValidateTarget(targets.front()));
    if (target && SwapPlaces(caster, *target)) {
        // Runs after the swap, so the effects and sounds appear where the two have arrived. A
        // failed swap shows nothing, but the secondary skills below are set off in either case.
        for (const Character* arrived : {&caster, target}) {
            CreateTargetFx(arrived->GetCoords(), false);
            PlayHitSound(arrived->GetCoords());
        }
    }
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

}  // namespace GAME
