#pragma once

#include "game/skills/activated/SkillActivatedSpell.h"

namespace GAME {

class SkillServicesBase;

// What spells share that strike without a projectile.
class SpellAttack : public SkillActivatedSpell {
protected:
    explicit SpellAttack(const char* label);

    // Announces whom the spell strikes. Without targets it is the launch of something that strikes later.
    void Announce(SkillServicesBase&, const std::vector<unsigned>& targets, AttackInfo) const;

    // At the first place, looking at the second. Where both are one, as the caster looks.
    static WorldCoords LookTowards(const Character& caster, const WorldVec3& from, const WorldVec3& to);

    void AddSpellAura(const std::vector<unsigned>& targets) const;  // the one of the record, to each character
};

}  // namespace GAME
