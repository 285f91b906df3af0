#pragma once

#include <string>
#include <vector>

#include "game/player/PetPen.h"

// Helpers for the skills that summon pets.

namespace GAME {

class Character;
class Monster;
class Skill;
class WorldCoords;
class WorldVec3;

// The number of pets that a skill has summoned and not yet released.
unsigned CountPets(const PetPen&, unsigned skillId);

// A monster uses some skills again only when their pets are gone.
bool WaitsForItsPets(const Character& caster, unsigned skillId);

// Releases the oldest pets while there are more than the skill's level allows. A limit of 0 means no limit.
void KeepPetLimit(const Skill&, PetPen&, PetPen_ReleaseType);

// Places around a character: the first is its own, the others are for pets. Fewer when there isn't room for all.
std::vector<WorldVec3> FindPetPlaces(const Character& caster, float casterRadius, unsigned count, float petRadius);
// Places for pets around a centre that stays blocked; the centre isn't in the result.
std::vector<WorldVec3> FindPlacesAround(const WorldVec3& centre, float blockedRadius, unsigned count, float petRadius);

// Makes every machine create the pets of one cast, through `SkillSpawnObject`: around the target, or one at the aimed
// point or beside the totem that stands there.
void SendPets(const Skill&, const Character& caster, unsigned targetId, const WorldVec3& target);

// Logs a failure and returns null. With `load` false, the caller prepares the pet and then loads it.
Monster* CreatePet(const std::string& record, unsigned id = 0, bool load = true);

// Passes the anger of a monster caster on to the pet, and sets the pet's lifetime if `lifetimeMs` is above 0.
void SetUpPet(Monster& pet, Character& caster, int lifetimeMs);

// For the server, which alone makes summoned characters. Spawns the pet at the place, on every machine. If that fails,
// destroys the pet and returns false.
bool PlacePet(Character& pet, const WorldCoords& place);

// Adds the pet to its caster's pen and, if the caster is a remote player, tells that player's machine.
void RegisterPet(unsigned casterId, const WorldVec3& place, unsigned petId, unsigned skillId);

}  // namespace GAME
