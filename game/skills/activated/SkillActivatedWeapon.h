#pragma once

#include "game/skills/activated/SkillActivated.h"

namespace GAME {

// Base of the skills that strike or shoot with the wielded weapons.
class WeaponSkillBase : public SkillActivated {
public:
    WeaponSkillBase();

    int GetSkillGroup() const override { return kWeaponAttacks; }
    void Update(Character&, int elapsedMs) override;
    bool IsIdle() const override { return SkillActivated::IsIdle(); }  // a change of weapons raises the change count

protected:
    virtual bool Shoots() const;  // with the weapons in hand
    bool FindTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition, float radius,
                    bool targetRequired) const;
    void SendHits(const ProjectileInfo&, const std::vector<unsigned>& targets, bool fumbled);
    // Strikes or shoots with the weapons that the animation event selects. Returns false if there was no target.
    bool StrikeWithWeapons(Character&, const Name& event, unsigned targetId, const WorldVec3& target);
    // Spreads a hit to the enemies around its target, at no further cost. A follow-up hit doesn't spread again.
    bool StrikeAround(Character& attacker, const Entity& target, const AttackInfo& hit);
    static float CalculateDPSOfHands(SkillAttackInfo&);
};

// An attack with the wielded weapons. Players use attack-turn animations to strike a target at their side.
class SkillActivatedWeapon : public WeaponSkillBase {
    GAME_CLASS(SkillActivatedWeapon)

public:
    float GetRunSpeedAcceleration() const override;
    bool StartAction(Character&, unsigned targetId, const WorldVec3& target, unsigned seed,
                     const TargetLeadingData&) override;
    void SwipeAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void HitAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    bool EndAction(Character&) override;
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    void TargetInformation(const ProjectileInfo&, const WorldCoords& hit,
                           const std::vector<unsigned>& targets) override;
    float CalculateDPS(SkillAttackInfo&) const override;
};

}  // namespace GAME
