/*
 * Declares four small activated skills that share the steps of their base class and replace the
 * ones where they differ. GetValidTarget accepts or refuses a target, StartAction begins the
 * animation, ActivateNow acts and TargetResult applies the outcome. Where a step has nothing to
 * do, the override answers with a constant.
 */
#pragma once

#include "game/skills/activated/SkillActivatedBuff.h"

namespace GAME {

// Breaks barrels and opens obstacles that block the path.
class Skill_Kick : public SkillActivated {
    GAME_CLASS(Skill_Kick)

public:
    Skill_Kick() { m_targetType = SkillTargetType::Enemy; }

    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    // targetId is both input and output: the check may replace the wanted target by the one to act
    // on.
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    bool StartAction(Character&, unsigned targetId, const WorldVec3& target, unsigned seed,
                     const TargetLeadingData&) override;
    void SwipeAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void HitAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
};

// The entry of the skill bar that stands for walking. It never acts by itself.
class Skill_Move : public SkillActivated {
    GAME_CLASS(Skill_Move)

public:
    Skill_Move();

    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    bool IsIdle() const override { return SkillActivated::IsIdle(); }
    // Refusing all targets here and all starts below keeps the entry from acting, although
    // SetAvailability reports it as available.
    bool GetValidTarget(const Character&, unsigned&, const WorldVec3&, bool, float) const override { return false; }
    bool StartAction(Character&, unsigned, const WorldVec3&, unsigned, const TargetLeadingData&) override {
        return false;
    }
};

// Plays an attack animation and has no other effect.
class Skill_PlayAttackAnimation : public SkillActivated {
    GAME_CLASS(Skill_PlayAttackAnimation)

public:
    Skill_PlayAttackAnimation();

    // Fixed at 1, so the animation doesn't depend on points spent on the skill.
    unsigned GetCurrentLevel() const override { return 1; }
    bool StartAction(Character&, unsigned targetId, const WorldVec3& target, unsigned seed,
                     const TargetLeadingData&) override;
};

// The caster and the target change places.
class Skill_Teleport : public SkillActivatedBuffSelf {
    GAME_CLASS(Skill_Teleport)

public:
    Skill_Teleport();

    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    // Sends the target on. The swap itself waits for TargetResult.
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
};

}  // namespace GAME
