#pragma once

#include "game/skills/activated/SkillActivatedSpell.h"

namespace GAME {

// Base of the spells that launch the projectiles of their own record. At the hit event a command makes every machine
// create each projectile, under the id that the command carries.
class ProjectileSpell : public SkillActivatedSpell {
public:
    void CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint,
                          unsigned weapon1, unsigned weapon2, unsigned projectileId, unsigned seed) override;

protected:
    // The position of the event's attach point, with the caster's orientation.
    static WorldCoords GetHandCoords(const Character& caster, const Name& event);
    // The hand's coordinates, or the source location in the world that the record names.
    WorldCoords GetLaunchCoords(const Character& caster, const Name& event) const;
    bool IsAimInLOS(const Character& caster, unsigned targetId, const WorldVec3& target) const;
    void SendProjectile(const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint, unsigned weapon1 = 0,
                        unsigned weapon2 = 0) const;
};

}  // namespace GAME
