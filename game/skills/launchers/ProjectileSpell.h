#pragma once

#include "game/skills/activated/SkillActivatedSpell.h"

namespace GAME {

// What spells share that launch projectiles of their own record. Their hit has every machine make them, and each is
// made under the id that it brings.
class ProjectileSpell : public SkillActivatedSpell {
public:
    void CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint,
                          unsigned weapon1, unsigned weapon2, unsigned projectileId, unsigned seed) override;

protected:
    // Where the callback's attach point is, looking as the caster does.
    static WorldCoords GetHandCoords(const Character& caster, const Name& event);
    // The same, or the place in the world that the record names.
    WorldCoords GetLaunchCoords(const Character& caster, const Name& event) const;
    bool IsAimInLOS(const Character& caster, unsigned targetId, const WorldVec3& target) const;
    void SendProjectile(const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint, unsigned weapon1 = 0,
                        unsigned weapon2 = 0) const;
};

}  // namespace GAME
