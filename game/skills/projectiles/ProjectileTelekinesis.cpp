/*
 * Carries a level object through its uses: idle, summoned, thrown, falling and exploded. BeginUse
 * enters a use and clears what the last one left behind, and UpdateSelf then acts on m_use at each
 * update. While the object is thrown or falling, it searches for targets around its centre of
 * mass. A collision and the end of the physics simulation both lead to Land, which explodes the
 * object or lets it come to rest. An exploded object is deleted by the following update, while an
 * idle one that lies still blocks paths again.
 */
#include "game/skills/projectiles/ProjectileTelekinesis.h"

#include <utility>

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/effects/FxPak.h"

namespace GAME {

REGISTER_CLASS(ProjectileTelekinesis, ProjectileBase)

void ProjectileTelekinesis::Load(const LoadTable& record) {
    ProjectileBase::Load(record);
    m_initialImpactSound.SetRecord(record.GetString("initialImpactSound"));
    m_explodesOnFirstImpact = record.GetBool("explodeOnFirstImpact");
}

bool ProjectileTelekinesis::PreLoad(bool wait) {
    if (!ProjectileBase::PreLoad(wait)) return false;
    m_initialImpactSound.PreLoad();
    return true;
}

WorldCoords ProjectileTelekinesis::GetFlightCoords() const {
    WorldCoords coords = GetCoords();
    // Only the position moves to the centre of mass; the rotation stays that of the object. Target
    // searches are therefore centred on its middle even if its origin lies at an edge.
    coords.Translation(coords.TransformPoint(GetCenterOfMass()));
    return coords;
}

// --- Use -------------------------------------------------------------------------------------------------------------

void ProjectileTelekinesis::BeginUse(Use use) {
    m_use = use;
    m_hasPlayedImpact = false;
    m_hits.clear();
    SetFilteredTargets({});  // targets of an earlier throw can be hit again
    m_lastPosition = GetFlightCoords();
    // Done here without looking at m_isPathObstacle, because obstacles that came with the level
    // exist without that flag and UpdateSelf would not notice them.
    RemovePathObstacle();
    StartFlightFx();
    StartLaunchAnimation();
}

void ProjectileTelekinesis::ProjectileCome(unsigned /*summonerId*/) { BeginUse(Use::Summoned); }

// Once thrown, the object belongs to no faction and hits everybody.
void ProjectileTelekinesis::ProjectileGo() {
    ProjectileBase::ProjectileGo();
    // If the object can't enter the world, it stays idle: m_use has not been touched yet.
    if (!IsInWorld() && !EnterWorld(m_info.launchCoords)) return;
    const Actor* target = GetAttackableTarget();
    MoveToTarget(target ? GetHitPoint(target) : m_info.targetPoint);
    m_info.factions = FactionPack::alone;
    BeginUse(Use::Thrown);
    // With no time elapsed, this searches for targets at the launch point at once instead of
    // waiting for the next update.
    UpdateSelf(0);
}

void ProjectileTelekinesis::ProjectileFall() {
    // Calls the base version, not the override above, which would aim the object and switch
    // gravity off.
    ProjectileBase::ProjectileGo();
    if (!EnterWorld(m_info.launchCoords)) return;
    SetGravityEnabled(true);
    SetPhysicsSimulation(kThrownSimulation);
    m_info.factions = FactionPack::alone;
    BeginUse(Use::Falling);
    UpdateSelf(0);
}

void ProjectileTelekinesis::MoveToTarget(const WorldVec3& target) {
    WorldCoords coords = GetCoords();
    coords.LookIn(coords, World::GetDirection(coords, target), {0, 1, 0});
    SetCoords(coords);
    SetGravityEnabled(false);
    SetPhysicsSimulation(kThrownSimulation);
    // The object was just turned towards the target, so its forward axis gives the direction.
    // Without gravity it keeps to a straight line: forward (1, 0, 0) at speed 20 gives the motion
    // (20, 0, 0).
    SetMotion(coords.GetForward() * GetVelocity());
}

void ProjectileTelekinesis::ProjectileStop(bool) {
    SetGravityEnabled(true);
    SetPhysicsSimulation(0);
    ComeToRest();
}

void ProjectileTelekinesis::ComeToRest() {
    StopFlightFx();
    m_use = Use::None;
}

void ProjectileTelekinesis::Release() {
    if (IsIdle()) return;
    // Becoming idle before the drop means that Land does nothing on impact, so a released object
    // doesn't explode. Physics stays on, and the object blocks paths only once the simulation has
    // ended.
    ComeToRest();
    SetGravityEnabled(true);
    SetPhysicsSimulation(kThrownSimulation);
}

// --- In flight -------------------------------------------------------------------------------------------------------

void ProjectileTelekinesis::UpdateSelf(int elapsedMs) {
    ProjectileBase::UpdateSelf(elapsedMs);
    if (IsDeleted()) return;
    // Explode only marks the object. Deleting it here leaves it valid for the rest of the
    // collision callback or update that set it off.
    if (m_use == Use::Exploded) return DeleteProjectile();
    if (m_use == Use::Thrown || m_use == Use::Falling) {
        FindAndProcessTargets();
        // Physics can end without a collision callback, and that counts as landing too. If a
        // falling object comes to rest here, the lines below make it an obstacle in the same
        // update.
        if (!PhysicsIsSimulated()) Land();
    }
    const bool liesStill = IsIdle() && !PhysicsIsSimulated();
    if (liesStill != m_isPathObstacle) liesStill ? CreatePathObstacle() : RemovePathObstacle();
}

// A thrown object spares its thrower; a falling one hits everybody below it.
void ProjectileTelekinesis::FindAndProcessTargets() {
    const WorldCoords place = GetFlightCoords();
    std::vector<unsigned> targets, newTargets;
    if (m_use == Use::Thrown)
        gGameEngine->GetAllTargetsInRadius(m_info.factions, place, GetRadius(), targets, m_info.ownerId,
                                           /*friends=*/false, /*includeHiding=*/false);
    else
        gGameEngine->GetTargetsInRadius(m_info.factions, place, GetRadius(), targets, 0, /*friends=*/false,
                                        /*includeHiding=*/false);
    // The search is repeated at each update and can find the same characters again. m_hits carries
    // the known ones from one update to the next until BeginUse clears it.
    FilterAndAddKnownTargets(targets, m_hits, newTargets, false);
    if (newTargets.empty()) return;
    ReportTargets(m_info.skillId, place, newTargets);
    PlayHitSound(place);
}

void ProjectileTelekinesis::CollisionCallback(const CollisionData& collision) {
    // Water doesn't stop the flight. The test for Exploded keeps further contacts from setting off
    // a second explosion before the object is deleted.
    if (collision.surface == kSurfaceWater || m_use == Use::Exploded) return;
    // The exchange returns the old flag while setting it, so the first contact plays the sound and
    // later bounces of the same use are silent.
    if (!std::exchange(m_hasPlayedImpact, true)) m_initialImpactSound.Play(GetCoords());
    Land();
}

// Idle and summoned objects fall through both branches. A falling object that came to rest is
// idle, so its later bounces repeat neither the effect nor the explosion.
void ProjectileTelekinesis::Land() {
    if (m_use == Use::Thrown || (m_use == Use::Falling && m_explodesOnFirstImpact)) {
        Explode(true);
    } else if (m_use == Use::Falling) {
        ComeToRest();
        CreateImpactFx();
    }
}

void ProjectileTelekinesis::Explode(bool withSound) {
    // The object exists until the next update, so it is hidden and taken out of the simulation
    // now.
    SetVisibility(false);
    SetGravityEnabled(false);
    SetPhysicsSimulation(0);
    CreateExplosionEffect();
    if (withSound) PlayExplodingHitSound(GetCoords());
    m_use = Use::Exploded;
}

void ProjectileTelekinesis::CreateExplosionEffect() const {
    constexpr char kUsualEffect[] = "records/effects/storm/lstrike_fxpak01.dbr";
    FxPak::Play(ObjectManager::GetLoadTable(GetObjectName()).GetString("explosionEffect", kUsualEffect), GetCoords());
}

bool ProjectileTelekinesis::PhysicsSetup(PhysicsSystem2* system) {
    constexpr float kThrownSpin = 8;  // radians a second
    Actor::PhysicsSetup(system);
    if (PhysicsBody* body = system->GetBody(0))
        body->SetAngularVelocity(m_use == Use::Falling ? DrawSpin(1) : GetCoords().GetRight() * kThrownSpin);
    return true;
}

// --- As a path obstacle ----------------------------------------------------------------------------------------------

void ProjectileTelekinesis::OnAddToLevel(Level* level) {
    ProjectileBase::OnAddToLevel(level);
    // An object in use is passed over here; UpdateSelf makes it an obstacle once it lies still.
    if (IsIdle()) CreatePathObstacle();
}

void ProjectileTelekinesis::CreatePathObstacle() {
    SetDynamicObstacle(true);
    // UpdateSelf compares this flag with the wanted state, so it must change together with the
    // obstacle itself.
    m_isPathObstacle = true;
}

// Also removes the obstacles that the object got as part of its level.
void ProjectileTelekinesis::RemovePathObstacle() {
    SetDynamicObstacle(false);
    RemovePathObstacles();
    m_isPathObstacle = false;
}

}  // namespace GAME
