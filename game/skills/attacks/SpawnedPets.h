#pragma once

#include <vector>

#include "game/skills/Skill.h"

// Pets that skills put beside a target or a point. In the pen of their master they belong to the skill.

namespace GAME {

unsigned CountPets(const Character& master, const Skill&);  // that aren't released
void ReleasePets(const Character& master, const Skill&);    // all of them, to their death

// Finds places for as many as one cast calls, and has every machine make them.
void SendPets(const Skill&, const Character& caster, unsigned targetId, const WorldVec3& place);

// Makes what was sent, where this machine decides. Those without a place of their own appear at the origin.
void MakePets(Skill&, Character& caster, const WorldCoords& origin, const std::vector<WorldCoords>& places,
              const std::vector<unsigned>& ids);

// Puts a pet that was made into its master's pen, on all machines.
void RegisterPet(const Skill&, Character& master, const Character& pet);

}  // namespace GAME
