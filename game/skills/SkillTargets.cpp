/*
 * Finds the entities around a place and thins out lists of target ids by kind, movement and cover.
 * FindAround asks the game engine for ids, and the other functions take such lists and remove what
 * a skill must not hit, so they can be chained. Sight tests share IsSightFree, which casts a ray
 * through the world. Two further helpers serve moving things: one tells who can't be displaced,
 * the other bends a way along the ground.
 */
#include "game/skills/SkillTargets.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/MonsterControllers.h"
#include "game/monsters/npc/Npc.h"
#include "game/world/DynamicBarrier.h"

namespace GAME {

std::vector<unsigned> FindAround(const Character& centre, float radius, bool friends, unsigned exceptId) {
    return FindAround(centre, centre.GetCoords(), radius, friends, exceptId);
}

// The seeker's factions decide who is friend or foe, while the search is centred on `centre`,
// which may be far from the seeker. Hiding targets are left out.
std::vector<unsigned> FindAround(const Character& seeker, const WorldVec3& centre, float radius, bool friends,
                                 unsigned exceptId) {
    std::vector<unsigned> ids;
    gGameEngine->GetTargetsInRadius(seeker.GetFactionPack(), centre, radius, ids, exceptId, friends,
                                    /*includeHiding=*/false);
    return ids;
}

std::vector<unsigned> KeepCharacters(const std::vector<unsigned>& ids) {
    std::vector<unsigned> characters;
    ForEachCharacter(ids, [&](const Character& character) { characters.push_back(character.GetObjectId()); });
    return characters;
}

// A distance of 0 or less counts as free. That lets DropSheltered subtract its margin without a
// check, and spares finding a direction between equal places.
static bool IsSightFree(const WorldVec3& from, const WorldVec3& to, float distance) {
    return distance <= 0 || gEngine->GetWorld()->CheckLOS({from, World::GetDirection(from, to)}, distance);
}

WorldVec3 KeepInSight(const Character& character, const WorldVec3& place) {
    const WorldVec3 middle = GetPlaceOfMass(character);
    return IsSightFree(middle, place, World::GetDistance(middle, place)) ? place : middle;
}

bool HasLeftThroughPortal(const Entity& target, const WorldVec3& formerPlace) {
    constexpr float kFarthestRun = 50;  // metres
    // A former place without a region can't be compared, so the target counts as having stayed. At
    // 50 metres it has stayed too, at 51 it has left.
    return formerPlace.GetRegion() && World::GetDistance(target.GetCoords(), formerPlace) > kFarthestRun;
}

std::vector<unsigned> KeepWhoStayed(std::vector<unsigned> ids, const WorldVec3& place) {
    std::erase_if(ids, [&](unsigned id) {
        const auto* target = ObjectManager::GetObject<Entity>(id);
        // An id that no longer names an entity is kept, as there is no position to judge by.
        return target && HasLeftThroughPortal(*target, place);
    });
    return ids;
}

// Read from the records, because clients have no monster controllers.
static bool IsStationary(const Character& character) {
    // Follows the character's record to its controller's record and looks up the class named
    // there. An unknown class counts as not stationary; classes derived from the stationary
    // controller count as stationary.
    const std::string controller = ObjectManager::GetLoadTable(character.GetObjectName()).GetString("controller");
    const RTTI_ClassInfo* kind = RTTI_ClassInfo::Find(ObjectManager::GetLoadTable(controller).GetString("Class"));
    return kind && kind->IsA(&ControllerStationaryMonster::classInfo);
}

bool IsFixedInPlace(const Character& character) {
    // The casts come first, so the records are read only for characters that none of them matches.
    return DynamicCast<DynamicBarrier>(&character) || DynamicCast<Turret>(&character) || DynamicCast<Npc>(&character) ||
           IsStationary(character);
}

Vec3 FollowGround(const WorldVec3& from, const Vec3& way) {
    const World& world = *gEngine->GetWorld();
    WorldVec3 to = from;
    to.TranslateInRegion(way);
    const float rise = world.GetFloorHeight(to) - world.GetFloorHeight(from);
    // A way of (3, 0, 4) is 5 long: if the ground rises by 2 it becomes (3, 2, 4), but if it drops
    // by 6 it stays (3, 0, 4).
    return std::abs(rise) <= way.Length() ? way + Vec3{0, rise, 0} : way;
}

void DropSheltered(std::vector<unsigned>& ids, const WorldRay& way, float length) {
    constexpr float kSurface = 0.01f;  // metres; a barrel doesn't shelter itself
    std::erase_if(ids, [&](unsigned id) {
        // The pointer is used unchecked, so each id must name an existing entity that is in a
        // region.
        const auto* target = ObjectManager::GetObject<Entity>(id);
        const WorldVec3 middle = GetPlaceOfMass(*target);
        WorldVec3 from = way.origin;
        // Projects the middle onto the way and keeps the result within it. With a length of 10, a
        // target 14 along is tested from 10, and one behind the origin from the origin. This needs
        // a direction of length 1 unless `length` is 0.
        from.TranslateInRegion(way.direction * std::clamp((middle - from).Dot(way.direction), 0.0f, length));
        const Ray sight{target->GetRegion()->GetRelativePosition(from), World::GetDirection(from, middle)};
        Intersection surface;
        target->GetIntersection(sight, surface, kSurfaceNone, false);
        // The ray stops just short of the target's own surface: with the surface 4 metres away and
        // the middle 5, it covers 3.99.
        return !IsSightFree(from, middle, std::min(surface.distance, World::GetDistance(from, middle)) - kSurface);
    });
}

void DropUnseen(std::vector<unsigned>& ids, const Character& viewer) {
    static const Name kHead = "HeadEffect";
    // This must come first, because DropSheltered dereferences each id's entity. The way has
    // length 0, so the nearest point is the viewer's head and the empty direction doesn't matter.
    std::erase_if(ids, [](unsigned id) { return !Skill::ResolveValidateTarget(id); });
    DropSheltered(ids, {viewer.GetAttachedCoords(kHead), {}}, 0);
}

}  // namespace GAME
