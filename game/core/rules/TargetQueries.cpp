/*
 * Finds the ids of entities in a sphere, a cone, a frustum or around a ray that a seeker wants as
 * targets. Each query lets the world fill the scratch list m_found, and TakeWanted then filters it
 * into the caller's list and empties it. The filter checks the cheap exclusions first, then life
 * or intactness, and the side last. Because all queries share m_found, two of them must not run on
 * one object at the same time.
 */
#include "game/core/rules/TargetQueries.h"

#include "engine/core/Engine.h"
#include "engine/world/SectorData.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/monsters/npc/Npc.h"
#include "game/world/DynamicBarrier.h"
#include "game/world/scenery/Destructible.h"
#include "game/world/scenery/PhysicsDecoration.h"

namespace GAME {

void TargetQueries::FindInRadius(const Wanted& wanted, const WorldVec3& centre, float radius,
                                 std::vector<unsigned>& out) {
    // A position without a region has no place in the world to search, so nothing is appended.
    if (!centre.GetRegion()) return;
    gEngine->GetWorld()->GetEntitiesInSphere(m_found, centre.GetRegion(), {centre.GetRegionPosition(), radius});
    TakeWanted(wanted, out);
}

void TargetQueries::FindInCone(const Wanted& wanted, const WorldVec3& origin, const Vec3& direction, float angle,
                               float distance, std::vector<unsigned>& out) {
    gEngine->GetWorld()->GetEntitiesInCone(m_found, origin, direction, angle, distance);
    TakeWanted(wanted, out);
}

void TargetQueries::FindAroundRay(const Wanted& wanted, const WorldRay& ray, float length, float radius,
                                  std::vector<unsigned>& out) {
    gEngine->GetWorld()->GetEntitiesAroundRay(m_found, ray, length, radius);
    TakeWanted(wanted, out);
}

void TargetQueries::FindInFrustum(const Wanted& wanted, const WorldFrustum& frustum, std::vector<unsigned>& out) {
    gEngine->GetWorld()->GetEntitiesInFrustum(m_found, frustum);
    TakeWanted(wanted, out);
}

void TargetQueries::TakeWanted(const Wanted& wanted, std::vector<unsigned>& out) {
    // Looked up once per query, since it depends only on the seeker and not on the entity being
    // tested.
    const unsigned pvpPlayer = m_factions.GetPvpPlayer(wanted.pack.GetBearerId());
    for (const Entity* entity : m_found)
        if (IsWanted(wanted, pvpPlayer, *entity)) out.push_back(entity->GetObjectId());
    // Entity pointers are not kept beyond the query, as the entities may be destroyed later.
    m_found.clear();
}

bool TargetQueries::IsWanted(const Wanted& wanted, unsigned pvpPlayer, const Entity& entity) const {
    if (entity.GetObjectId() == wanted.excludeId || entity.NeedsInitialUpdate()) return false;
    const RTTI_ClassInfo* kind = entity.GetRTTIClassInfo();
    // Anything but a character skips the tests of hiding and side, so an intact destructible
    // passes whether friends or foes are wanted.
    if (!kind->IsA(GetClassInfo<Character>())) return IsAliveOrIntact(&entity);

    const auto& character = static_cast<const Character&>(entity);
    if (character.IsHiding() && !wanted.includeHiding) return false;
    if (!character.IsAlive() || kind->IsA(GetClassInfo<Npc>())) return false;
    // Comes after the tests for hiding, life and Npc, so those still apply when the faction
    // doesn't matter. The barrier test below is skipped, so barriers can be found this way.
    if (wanted.ofAnyFaction) return true;
    if (wanted.friends && kind->IsA(GetClassInfo<DynamicBarrier>())) return false;
    return IsOnWantedSide(wanted, pvpPlayer, character);
}

bool TargetQueries::IsOnWantedSide(const Wanted& wanted, unsigned pvpPlayer, const Character& character) const {
    // The condition tests whether there is an answer, not whether it is true. An answer of false
    // still decides here: the character is no friend, and it is a foe unless it stands in a
    // non-PvP area. Only without an answer do the factions below decide.
    if (const std::optional<bool> areAllies = m_factions.AreAllies(pvpPlayer, character))
        return wanted.friends ? *areAllies : !*areAllies && !IsInNonPvpArea(character);
    const FactionPack& pack = character.GetFactionPack();
    // A hiding character gets here only if the query includes hiding ones, and is then judged by
    // the invisible faction instead of its own.
    const FactionType faction = character.IsHiding() ? FactionManager::InvisibleFaction() : pack.GetFaction();
    return wanted.friends ? m_factions.IsFriend(wanted.pack, faction, pack)
                          : m_factions.IsFoe(wanted.pack, faction, pack);
}

bool TargetQueries::IsAttackableClass(const Entity* entity) {
    return DynamicCast<Character>(entity) || DynamicCast<PhysicsDecoration>(entity) ||
           DynamicCast<Destructible>(entity);
}

bool TargetQueries::IsAliveOrIntact(const Entity* entity) {
    if (const auto* character = DynamicCast<Character>(entity)) return character->IsAlive();
    if (const auto* destructible = DynamicCast<Destructible>(entity)) return !destructible->IsBroken();
    return DynamicCast<PhysicsDecoration>(entity) != nullptr;
}

bool TargetQueries::IsInNonPvpArea(const Character& character) {
    const SectorData* sector = SectorDataManager::Get()->GetSectorDataAt(character.GetCoords(), kPeacefulLayer);
    return sector && sector->on;
}

}  // namespace GAME
