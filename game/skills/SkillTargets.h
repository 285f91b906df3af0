#pragma once

#include <vector>

#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/skills/Skill.h"

// Whom skills of this folder reach.

namespace GAME {

// Friends or foes around a character, itself included.
std::vector<unsigned> FindAround(const Character& centre, float radius, bool friends, unsigned exceptId = 0);
std::vector<unsigned> FindAround(const Character& seeker, const WorldVec3& centre, float radius, bool friends,
                                 unsigned exceptId = 0);

// Calls `call` for each that is a character in the world.
template <class Call>
void ForEachCharacter(const std::vector<unsigned>& ids, Call&& call) {
    for (const unsigned id : ids) {
        if (auto* character = DynamicCast<Character>(Skill::ResolveValidateTarget(id))) call(*character);
    }
}

// Those that are characters in the world: the skills that use it leave barrels and doors alone.
std::vector<unsigned> KeepCharacters(const std::vector<unsigned>& ids);

}  // namespace GAME
