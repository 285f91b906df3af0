// Marks on ground, grass and water, and the fog of war.
#include "engine/core/Engine.h"
#include "engine/effects/DecalTypeManager.h"
#include "engine/graphics/Cue.h"
#include "engine/map/FOWManager.h"
#include "engine/world/World.h"

namespace GAME {

void World::CreatePointDisturbance(const WorldVec3& position, float, float, bool, int) {
    gEngine->AddCue({Cue::Kind::Disturbance, "", position, 0});
}

void World::CreateLineDisturbance(const WorldVec3& left, const WorldVec3& right, float, int) {
    // Between x = 2 and x = 6 the mark goes to 4. If the way between the ends isn't finite, it
    // stays at the left end, so that no infinite position gets into the cue.
    WorldVec3 middle = left;
    if (const Vec3 way = right - left; way.IsFinite()) middle.Translate(way * 0.5f);
    gEngine->AddCue({Cue::Kind::Disturbance, "", middle, 0});
}

void World::PlaceDecalOnGround(DecalType* type, const WorldCoords& coords) {
    // A null type leaves no mark. The cue takes the type's name and not the pointer.
    if (type) gEngine->AddCue({Cue::Kind::Decal, type->name, coords, 0});
}

void World::AddFOWVisibility(const WorldVec3& place) { m_fowManager->AddVisibility(place); }

}  // namespace GAME
