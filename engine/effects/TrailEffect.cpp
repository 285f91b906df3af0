/*
 * Registers both trail classes, stores the two edge points of a ribbon and destroys it on
 * Liberate.
 */
#include "engine/effects/TrailEffect.h"

#include "engine/objects/ObjectManager.h"

namespace GAME {

REGISTER_CLASS(TrailEffect, Entity)
REGISTER_CLASS(WeaponTrail, Entity)

void TrailEffect::SetAnchorPoints(const WorldVec3& left, const WorldVec3& right) {
    m_left = left;
    m_right = right;
}

void TrailEffect::Liberate() { ObjectManager::DestroyObject(this); }

}  // namespace GAME
