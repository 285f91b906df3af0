/*
 * Finds the ids of targets inside a sphere, a cone, a frustum or along a ray. Each search packs
 * the faction pack, the excluded id and the two flags into one filter and passes it with the shape
 * to m_parts->targets, which fills the caller's list. The methods at the end judge a single entity
 * instead.
 */
#include <numbers>

#include "engine/core/Engine.h"
#include "engine/graphics/DebugRenderManager.h"
#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"

namespace GAME {

void GameEngine::GetTargetsInRadius(const FactionPack& pack, const WorldVec3& centre, float radius,
                                    std::vector<unsigned>& out, unsigned excludeId, bool friends,
                                    bool includeHiding) const {
    // Red here and yellow in GetAllTargetsInRadius, so the two searches can be told apart on
    // screen.
    if (m_constants.debugSpheres) gEngine->GetDebugRenderManager()->RenderSphere(centre, radius, {1, 0, 0, 1});
    m_parts->targets.FindInRadius({pack, excludeId, friends, includeHiding}, centre, radius, out);
}

void GameEngine::GetAllTargetsInRadius(const FactionPack& pack, const WorldVec3& centre, float radius,
                                       std::vector<unsigned>& out, unsigned excludeId, bool friends,
                                       bool includeHiding) const {
    if (m_constants.debugSpheres) gEngine->GetDebugRenderManager()->RenderSphere(centre, radius, {1, 1, 0, 1});
    // The extra true is all that sets this search apart from GetTargetsInRadius; the other
    // searches leave that member at its default. The filter is filled by position, so its members
    // must keep their order.
    m_parts->targets.FindInRadius({pack, excludeId, friends, includeHiding, true}, centre, radius, out);
}

void GameEngine::GetTargetsInCone(const FactionPack& pack, const WorldVec3& origin, const Vec3& direction,
                                  float angleDegrees, float distance, std::vector<unsigned>& out, unsigned excludeId,
                                  bool friends, bool includeHiding) const {
    // The search takes radians: 90 degrees become about 1.571.
    const float angle = angleDegrees * std::numbers::pi_v<float> / 180;
    m_parts->targets.FindInCone({pack, excludeId, friends, includeHiding}, origin, direction, angle, distance, out);
}

void GameEngine::GetTargetsAroundRay(const FactionPack& pack, const WorldRay& ray, float length, float radius,
                                     std::vector<unsigned>& out, unsigned excludeId, bool friends,
                                     bool includeHiding) const {
    m_parts->targets.FindAroundRay({pack, excludeId, friends, includeHiding}, ray, length, radius, out);
}

void GameEngine::GetTargetsAlongRay(const FactionPack& pack, const WorldRay& ray, float length,
                                    std::vector<unsigned>& out, unsigned excludeId, bool friends,
                                    bool includeHiding) const {
    // The same search as in GetTargetsAroundRay with a radius of 0, so a change to FindAroundRay
    // affects both.
    m_parts->targets.FindAroundRay({pack, excludeId, friends, includeHiding}, ray, length, 0, out);
}

void GameEngine::GetTargetsInFrustum(const FactionPack& pack, const WorldFrustum& frustum, std::vector<unsigned>& out,
                                     unsigned excludeId, bool friends, bool includeHiding) const {
    m_parts->targets.FindInFrustum({pack, excludeId, friends, includeHiding}, frustum, out);
}

bool GameEngine::IsAttackableClass(const Entity* entity) { return TargetQueries::IsAttackableClass(entity); }
bool GameEngine::IsAliveOrIntact(const Entity* entity) { return TargetQueries::IsAliveOrIntact(entity); }
// More than the opposite of IsAliveOrIntact: an entity of a class that cannot be attacked is not
// reported as dead or broken, whatever its state.
bool GameEngine::IsDeadOrBroken(const Entity* entity) { return IsAttackableClass(entity) && !IsAliveOrIntact(entity); }
bool GameEngine::IsCharacterInNonPvpArea(const Character* character) const {
    // No character gives false, the same answer as for one outside such an area.
    return character && TargetQueries::IsInNonPvpArea(*character);
}

}  // namespace GAME
