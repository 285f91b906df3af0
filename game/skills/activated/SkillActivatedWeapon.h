#pragma once

#include "game/skills/activated/SkillActivated.h"

namespace GAME {

// What all skills share that strike or shoot with the weapons in hand.
class WeaponSkillBase : public SkillActivated {
public:
    WeaponSkillBase();

    int GetSkillGroup() const override { return 1; }
    void Update(Character&, int elapsedMs) override;
    bool IsIdle() const override { return SkillActivated::IsIdle(); }  // other weapons raise the change count

protected:
    bool FindTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition, float radius,
                    bool targetRequired) const;
    void SendHits(const ProjectileInfo&, const std::vector<unsigned>& targets, bool fumbled);
    // Strikes or shoots with the weapons that an event of the clip means. False: there was nobody to strike.
    bool StrikeWithWeapons(Character&, const Name& event, unsigned targetId, const WorldVec3& target);
    // Has a hit spread to those around, unless it came from another one. That is paid already.
    bool StrikeAround(Character& attacker, const Entity& target, const AttackInfo& hit);
    static float CalculateDPSOfHands(SkillAttackInfo&);
};

// An attack with the wielded weapons. Players turn with it to whoever stands beside them.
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
