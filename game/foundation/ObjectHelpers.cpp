#include "game/foundation/ObjectHelpers.h"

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

bool CloserToPoint::operator()(const Entity* a, const Entity* b) const {
    return World::GetDistanceSquared(point, a->GetCoords()) < World::GetDistanceSquared(point, b->GetCoords());
}

}  // namespace GAME
