#pragma once

#include "game/skills/activated/SkillActivated.h"

namespace GAME {

// Base of the skills that are cast with a gesture and take effect at its hit event.
class GestureSkillBase : public SkillActivated {
public:
    bool StartAction(Character&, unsigned targetId, const WorldVec3& target, unsigned seed,
                     const TargetLeadingData&) override;
    void HitAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

protected:
    explicit GestureSkillBase(AnimationSet_Type gesture) : m_gesture(gesture) {}

private:
    AnimationSet_Type m_gesture;
};

// A buff that characters cast on themselves. Its state is kept by the skill itself, and can cost life and mana while it
// is on.
class SkillActivatedBuffSelf : public GestureSkillBase {
    GAME_CLASS(SkillActivatedBuffSelf)

public:
    SkillActivatedBuffSelf();

    void LoadResources(const LoadTable&) override;
    void SwipeAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    void DispellSelfBuff(Character&) override;

protected:
    // For subclasses: call ApplyCost when the buff begins and when it ends, and ApplyActiveCosts every frame in
    // between.
    void ApplyCost(bool activating);
    void ApplyActiveCosts(Character&, int elapsedMs);

    bool m_coolsDownWhenItEnds = true;  // false: the cooldown starts when the buff begins
};

// A buff that is cast on another character.
class SkillActivatedBuffOther : public GestureSkillBase {
public:
    SkillActivatedBuffOther();

    void SwipeAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
};

// Kills its user, on every machine that receives the activation.
class SkillActivated_Suicide : public GestureSkillBase {
    GAME_CLASS(SkillActivated_Suicide)

public:
    SkillActivated_Suicide();

    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;
};

// Acts when its owner dies.
class SkillOnDeath : public Skill {
    GAME_CLASS(SkillOnDeath)

public:
    virtual void ActivateOnDeathNow(Character&) {}
};

}  // namespace GAME
