#pragma once

#include <string>
#include <vector>

#include "game/player/PetPen.h"

// What the skills that call pets have in common.

namespace GAME {

class Character;
class Monster;
class Skill;
class WorldCoords;
class WorldVec3;

constexpr int kForGood = -1;  // how long pets follow their caster

// Whom a skill has called and not released yet.
unsigned CountPets(const PetPen&, unsigned skillId);

// A monster uses some skills again only when their pets are gone.
bool WaitsForItsPets(const Character& caster, unsigned skillId);

// Releases the oldest while there are more than the skill's level allows. A limit of 0 is none.
void KeepPetLimit(const Skill&, PetPen&, PetPen_ReleaseType);

// Places around a character: the first is its own, the others are for pets. Fewer when there isn't room for all.
std::vector<WorldVec3> FindPetPlaces(const Character& caster, float casterRadius, unsigned count, float petRadius);
// The same around something that stays in its place: only those for pets.
std::vector<WorldVec3> FindPlacesAround(const WorldVec3& centre, float blockedRadius, unsigned count, float petRadius);

// Has every machine make the pets of one cast, by `SkillSpawnObject`: around the target, or one at the aimed point.
void SendPets(const Skill&, const Character& caster, unsigned targetId, const WorldVec3& target);

// Logs what can't be made. Without load the caller sets what the record's loading needs and loads it.
Monster* CreatePet(const std::string& record, unsigned id = 0, bool load = true);

// The pet hates whom its caster hates, and lives so long, or without end.
void SetUpPet(Monster& pet, Character& caster, int lifetimeMs);

// The pet appears there, on every machine. False: that is no place, and it is gone.
bool PlacePet(Monster& pet, const WorldCoords& place);

// Notes the pet in its caster's pen, and tells the machine of a player elsewhere.
void RegisterPet(unsigned casterId, const WorldVec3& place, unsigned petId, unsigned skillId);

}  // namespace GAME
