/*
 * Finds the point where an actor's loot appears and the radius around it, with a least radius of
 * 0.4.
 */
#include "game/items/loot/LootDropPlace.h"

#include <algorithm>

#include "engine/world/Actor.h"

namespace GAME {

WorldCoords FindLootDropCoords(const Actor& actor, const Vec3& centre) {
    WorldCoords drop = actor.GetCoords();
    if (!actor.HasMesh()) {
        drop.TranslateInRegion({0, 1, 0});
        return drop;
    }
    static const Name kLootDrop("LootDrop");
    drop = actor.HasAttachPoint(kLootDrop) ? actor.GetAttachedCoords(kLootDrop) : drop * Coords{.origin = centre};

    WorldVec3 aboveFloor = drop;
    aboveFloor.PutOnFloor();
    aboveFloor.TranslateInRegion({0, 1, 0});
    // The point is only ever raised: above a floor at 0, a drop at 0.4 moves up to 1, while one at
    // 1.6 stays.
    if (aboveFloor.GetRegion() && aboveFloor.GetRegionPosition().y > drop.GetRegionPosition().y)
        drop.Translation(aboveFloor);
    return drop;
}

float FindLootDropRadius(const Actor& actor) { return std::max(actor.GetRadius(), 0.4f); }

}  // namespace GAME
