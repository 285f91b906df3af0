/*
 * Plays a gesture for a cast and lets the effect begin at the gesture's hit event, which HitAction
 * hands to ActivateNow. Self buffs take their user as the target and give subclasses the charging
 * of mana, life and cooldown; buffs on others look for a friend. The suicide skill only announces
 * itself in ActivateNow; the death follows in ReceiveActiveUpdate, when the announced state
 * arrives.
 */
#include "game/skills/activated/SkillActivatedBuff.h"

#include "engine/data/LoadTable.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/items/Bonus.h"
#include "game/player/PlayStats.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

bool GestureSkillBase::StartAction(Character& character, unsigned, const WorldVec3&, unsigned,
                                   const TargetLeadingData&) {
    // The target isn't needed yet, since the hit event brings it again. The result is false if the
    // animation can't start, for example because the skill is disabled.
    return StartAnimation(character, m_gesture, GetManager().GetSpellCastSpeed());
}

void GestureSkillBase::HitAction(Character& character, const Name& event, unsigned targetId, const WorldVec3& target) {
    ActivateNow(character, event, targetId, target);
}

// --- Self buffs ------------------------------------------------------------------------------------------------------

REGISTER_CLASS(SkillActivatedBuffSelf, SkillActivated)

SkillActivatedBuffSelf::SkillActivatedBuffSelf() : GestureSkillBase(AnimationSet_Type::BuffSelf) {
    m_targetType = SkillTargetType::Self;
    m_skillType = Skill_Type::Untargeted;
}

void SkillActivatedBuffSelf::LoadResources(const LoadTable& record) {
    Skill::LoadResources(record);
    // Replaces the untargeted type that the constructor set.
    if (record.GetBool("instantCast")) m_skillType = Skill_Type::Instant;
}

void SkillActivatedBuffSelf::SwipeAction(Character& character, const Name&, unsigned, const WorldVec3&) {
    PlaySwipeSound(character.GetCoords());
}

// Overwrites the id that the caller passed in and can't fail, so place and radius have no
// influence.
bool SkillActivatedBuffSelf::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool,
                                            float) const {
    targetId = user.GetObjectId();
    return true;
}

void SkillActivatedBuffSelf::DispellSelfBuff(Character& character) {
    if (!GetSkillProfile().GetNotDispelSetting()) StopSkill(character);
}

// One begin and end pair starts at most one cooldown. With m_coolsDownWhenItEnds true, the call
// with activating false starts it; with false, the call with activating true does. A beginning
// that CountAsPaid rejects costs no mana and starts no cooldown.
void SkillActivatedBuffSelf::ApplyCost(bool activating) {
    if (activating && !CountAsPaid()) return;
    if (activating) SubtractManaCost();
    if (activating != m_coolsDownWhenItEnds) StartCooldown();
}

// The life cost never takes the last point of life, but running out of mana ends the buff.
void SkillActivatedBuffSelf::ApplyActiveCosts(Character& character, int elapsedMs) {
    constexpr float kLeastLife = 1;
    const SkillProfile_Modifiers numbers = GetModifierSum();
    // The costs are per second: 20 life per second over a frame of 50 ms takes 1.
    const float seconds = static_cast<float>(elapsedMs) * 0.001f;
    SkillManagerBase& manager = GetManager();
    if (numbers.activeLifeCost != 0) {
        const float cost = seconds * numbers.activeLifeCost;
        const float life = character.GetCurrentLife();
        // A cost that life can't cover is skipped for this frame, not reduced, and the buff stays
        // on.
        if (life > kLeastLife && life > cost) manager.SubtractLife(cost, {PlayStatsDamageType::kBuffAttackRadius});
    }
    if (numbers.activeManaCost != 0) {
        manager.SubtractMana(seconds * numbers.activeManaCost);
        // Mana is read after the subtraction, so the frame that uses it up also ends the buff.
        if (manager.GetCurrentMana() <= 0) StopSkill(character);
    }
}

// --- Buffs on others -------------------------------------------------------------------------------------------------

SkillActivatedBuffOther::SkillActivatedBuffOther() : GestureSkillBase(AnimationSet_Type::BuffOther) {
    m_targetType = SkillTargetType::Friend;
}

void SkillActivatedBuffOther::SwipeAction(Character& character, const Name&, unsigned, const WorldVec3&) {
    PlaySwipeSound(character.GetCoords());
}

bool SkillActivatedBuffOther::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place,
                                             bool useOwnPosition, float radius) const {
    return GetValidFriendTarget(user, targetId, place, useOwnPosition, radius);
}

// --- Suicide and death -----------------------------------------------------------------------------------------------

REGISTER_CLASS(SkillActivated_Suicide, SkillActivated)
REGISTER_CLASS(SkillOnDeath, Skill)

SkillActivated_Suicide::SkillActivated_Suicide() : GestureSkillBase(AnimationSet_Type::BuffSelf) {}

void SkillActivated_Suicide::ActivateNow(Character&, const Name&, unsigned, const WorldVec3&) {
    // Nobody is harmed here. Without services nothing is announced, so the user lives on.
    if (SkillServicesBase* services = GetManager().GetSkillServices())
        services->SendSkillActiveUpdate(this, {.active = true});
}

void SkillActivated_Suicide::ReceiveActiveUpdate(Character& character, const SkillActiveState& state, bool) {
    // The skill has no lasting state to end, so an update that switches it off does nothing.
    if (!state.active) return;
    Bonus bonus;
    bonus.bonusLifePercent = -100;
    character.TakeBonus(bonus, false, PlayStatsLifeType::Unknown);
}

}  // namespace GAME
