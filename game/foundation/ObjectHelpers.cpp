#include "game/foundation/ObjectHelpers.h"

#include <cmath>

#include "engine/core/Engine.h"
#include "engine/effects/EffectEntity.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundPak.h"
#include "engine/world/World.h"

namespace GAME {

EffectEntity* CreateEffectEntityFromFile(const std::string& recordName) {
    return ObjectManager::CreateObjectFromFile<EffectEntity>(recordName);
}

SoundPak* LoadSoundPak(const std::string& recordName) {
    return ObjectManager::CreateObjectFromFile<SoundPak>(recordName);
}

void GetEntitiesInSphere(std::vector<Entity*>& out, Region* region, const Sphere& sphere) {
    gEngine->GetWorld()->GetEntitiesInSphere(out, region, sphere, true, 2);
}

Coords GetTurnToFace(const WorldCoords& bearer, const WorldVec3& place) {
    constexpr auto flatten = [](const Vec3& v) { return Vec3{v.x, 0, v.z}.Normalized(); };
    const Vec3 wanted = flatten(place - bearer), facing = flatten(bearer.GetForward());
    const float angle = std::acos(std::clamp(facing.Dot(wanted), -1.0f, 1.0f));
    const bool isToTheLeft = facing.x * wanted.z - facing.z * wanted.x > 0;
    Coords turn;
    turn.Rotate({0, 1, 0}, isToTheLeft ? -angle : angle);
    return turn;
}

bool CloserToPoint::operator()(const Entity* a, const Entity* b) const {
    return World::GetDistanceSquared(point, a->GetCoords()) < World::GetDistanceSquared(point, b->GetCoords());
}

}  // namespace GAME
