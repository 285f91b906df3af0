#pragma once

#include <vector>

#include "game/skills/activated/SkillActivatedSpell.h"

namespace GAME {

// Projectiles leave the caster on all sides, evenly spread over an angle centred on the direction that the caster
// faces.
class Skill_AttackProjectileRing : public SkillActivatedSpell {
    GAME_CLASS(Skill_AttackProjectileRing)

public:
    Skill_AttackProjectileRing();

    void SkillSpawnObject(Character&, const WorldCoords& origin, unsigned targetId,
                          const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids, unsigned weapon1,
                          unsigned weapon2, unsigned seed) override;
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

private:
    int GetNumProjectiles() const;
    std::vector<WorldCoords> GetPlaces(const Character& caster) const;
};

// A ring that is aimed.
class Skill_AttackProjectileFan : public Skill_AttackProjectileRing {
    GAME_CLASS(Skill_AttackProjectileFan)

public:
    Skill_AttackProjectileFan();

    bool GetValidTarget(const Character&, unsigned&, const WorldVec3&, bool, float) const override { return true; }
};

}  // namespace GAME
