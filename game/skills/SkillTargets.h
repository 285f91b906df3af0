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
void ForEachCharacter(const std::vector<unsigned>& ids, auto&& call) {
    for (const unsigned id : ids) {
        if (auto* character = DynamicCast<Character>(Skill::ResolveValidateTarget(id))) call(*character);
    }
}

// The ids that name characters in the world, for skills that must not affect barrels and doors.
std::vector<unsigned> KeepCharacters(const std::vector<unsigned>& ids);

// Where an attack from that place starts. A hand or a muzzle may poke through a wall or a closed gate, and the attack
// would come out on the other side; it then starts in the middle of the body.
WorldVec3 KeepInSight(const Character&, const WorldVec3& place);

// Whether the target is too far from its former place to have run there during a gesture or the flight of a bolt.
bool HasLeftThroughPortal(const Entity& target, const WorldVec3& formerPlace);

// Drops the targets that have left through a portal since a bolt was sent to that place.
std::vector<unsigned> KeepWhoStayed(std::vector<unsigned> ids, const WorldVec3& place);

// Whether no spell may move the character from its place in the level: gates, turrets, totems, townsfolk.
bool IsFixedInPlace(const Character&);

// Adds the rise of the ground to a way, so that something that flies level keeps its height above the ground. Over a
// ledge or a chasm the way stays as it is.
Vec3 FollowGround(const WorldVec3& from, const Vec3& way);

// Drops the targets that a wall or a closed gate shelters from the nearest point of the way.
void DropSheltered(std::vector<unsigned>& ids, const WorldRay& way, float length);

// Drops the targets that the viewer doesn't see. Of a barrel or a gate he needs to see only the surface.
void DropUnseen(std::vector<unsigned>& ids, const Character& viewer);

}  // namespace GAME
