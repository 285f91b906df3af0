#pragma once

#include "game/skills/launchers/ProjectileSpell.h"

namespace GAME {

// One projectile goes at the target; the others are launched with it, at angles to either side.
class Skill_AttackProjectileBurst : public ProjectileSpell {
    GAME_CLASS(Skill_AttackProjectileBurst)

public:
    Skill_AttackProjectileBurst();

    int GetSkillGroup() const override { return kWeaponAttacks; }
    bool GetRequiresLOS() const override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

private:
    WorldVec3 GetAimPoint(unsigned targetId, const WorldVec3& target) const;
    WorldCoords GetBurstCoords(const Character& caster, const Name& event, const WorldVec3& aimPoint) const;
    void SendScatteredShot(WorldCoords launch, const WorldVec3& aimPoint, float degrees, unsigned weapon1,
                           unsigned weapon2) const;
};

}  // namespace GAME
