#pragma once

#include <algorithm>
#include <iterator>
#include <string>
#include <vector>

#include "engine/objects/Object.h"
#include "engine/world/Entity.h"

namespace GAME {

class EffectEntity;
class Region;
class SoundPak;
struct Sphere;

// Null for an empty name, a missing record or one of another class.
EffectEntity* CreateEffectEntityFromFile(const std::string& recordName);
SoundPak* LoadSoundPak(const std::string& recordName);

void GetEntitiesInSphere(std::vector<Entity*>& out, Region* region, const Sphere& sphere);

// Appends the entities of class T in the sphere, in the world's order. Don't keep the pointers.
template <class T>
void GetEntitiesInSphere(std::vector<T*>& out, Region* region, const Sphere& sphere) {
    std::vector<Entity*> entities;
    GetEntitiesInSphere(entities, region, sphere);
    for (Entity* entity : entities) {
        if (T* found = DynamicCast<T>(entity)) out.push_back(found);
    }
}

// Puts a new entity into the world. False: that is no place, and the entity is destroyed.
bool PlaceOrDestroy(Entity*, const WorldCoords&, bool preload = true);
bool PlaceOrDestroy(Entity*, const WorldVec3&, bool preload = true);  // upright

// An entity's centre of mass as a place in the world.
WorldVec3 GetPlaceOfMass(const Entity&);

// For markers that designers pick by a sphere around them, and that no ray of the game hits.
Intersection PickInEditor(const Entity& marker, float radius, const Ray& regionRay, PhysicsSurface);

// The rotation about the vertical with which something attached to `bearer` faces a place.
Coords GetTurnToFace(const WorldCoords& bearer, const WorldVec3& place);

// Orders entities by distance to a point, nearest first: std::ranges::sort(entities, CloserToPoint{place}).
struct CloserToPoint {
    WorldVec3 point;
    bool operator()(const Entity* a, const Entity* b) const;
};

// Stable-sorts the range by distance to `centre`, nearest first, and appends the first `count` entities to `out`.
template <class T, class Iterator>
void SortEntitiesByDistance(const Entity& centre, size_t count, std::vector<T*>& out, Iterator first, Iterator last) {
    std::stable_sort(first, last, CloserToPoint{centre.GetCoords()});
    std::copy_n(first, std::min(count, static_cast<size_t>(last - first)), std::back_inserter(out));
}

}  // namespace GAME
