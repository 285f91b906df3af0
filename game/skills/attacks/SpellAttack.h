#pragma once

#include "game/skills/activated/SkillActivatedSpell.h"

namespace GAME {

// Base of the spells that strike without a projectile.
class SpellAttack : public SkillActivatedSpell {
protected:
    explicit SpellAttack(const char* label);

    // Coordinates at `from`, facing `to`. If the two coincide, they face the same direction as the caster.
    static WorldCoords LookTowards(const Character& caster, const WorldVec3& from, const WorldVec3& to);

    // The coordinates so many metres ahead, at the same height above the ground.
    static WorldCoords MoveOverGround(const WorldCoords& frame, float metres);

    void AddSpellAura(const std::vector<unsigned>& targets) const;  // puts the record's aura on each character
};

}  // namespace GAME
