#pragma once

#include <vector>

#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/skills/Skill.h"

// Helpers with which skills find their targets.

namespace GAME {

// Friends or foes around a character, itself included.
std::vector<unsigned> FindAround(const Character& centre, float radius, bool friends, unsigned exceptId = 0);
std::vector<unsigned> FindAround(const Character& seeker, const WorldVec3& centre, float radius, bool friends,
                                 unsigned exceptId = 0);

// Calls `call` for each id that names a character in the world.
template <class Call>
void ForEachCharacter(const std::vector<unsigned>& ids, Call&& call) {
    for (const unsigned id : ids) {
        if (auto* character = DynamicCast<Character>(Skill::ResolveValidateTarget(id))) call(*character);
    }
}

// The ids that name characters in the world, for skills that must not affect barrels and doors.
std::vector<unsigned> KeepCharacters(const std::vector<unsigned>& ids);

// A hand or a muzzle may poke into a wall or a closed gate. What starts there would come out on the other side, so it
// starts in the middle of the body instead.
WorldVec3 KeepInSight(const Character&, const WorldVec3& place);

// Whether the target is farther from where it was than anybody runs during a gesture or the flight of a bolt.
bool HasLeftThroughPortal(const Entity& target, const WorldVec3& formerPlace);

// Those whom a bolt still finds where it lands.
std::vector<unsigned> KeepWhoStayed(std::vector<unsigned> ids, const WorldVec3& place);

// Whether it keeps the place that the level gave it, whatever a spell does: gates, turrets, totems, townsfolk.
bool IsFixedInPlace(const Character&);

// The given way with the rise of the ground at its end, so that what flies level there keeps its height above the
// ground. Over a ledge or a chasm the way stays as it is.
Vec3 FollowGround(const WorldVec3& from, const Vec3& way);

// Drops the targets that a wall or a closed gate shelters from the nearest point of the way.
void DropSheltered(std::vector<unsigned>& ids, const WorldRay& way, float length);

// Drops the targets that the viewer doesn't see. Of a barrel or a gate he needs to see only the surface.
void DropUnseen(std::vector<unsigned>& ids, const Character& viewer);

}  // namespace GAME
