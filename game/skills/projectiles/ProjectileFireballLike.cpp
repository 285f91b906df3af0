/*
 * Flies until it strikes a target without piercing it, collides or reaches its range, and lends
 * this flight to two variants: one holds its height above the floor, the other circles a centre.
 * Each update in flight checks the stretch just flown for targets and then the range; a collision
 * outside water forces such an update first. Ending a flight only sets the state to Ending, and
 * the next update that sees it deletes the projectile. The variants move themselves first and then
 * call the fireball's update, so hits are looked for at the new place.
 */
#include "game/skills/projectiles/ProjectileFireballLike.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/effects/FxPak.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/SkillTypes.h"

namespace GAME {

REGISTER_CLASS(ProjectileFireballLike, ProjectileBase)
REGISTER_CLASS(ProjectileTerrainFollowing, ProjectileFireballLike)
REGISTER_CLASS(ProjectileOrbiting, ProjectileFireballLike)

// --- The fireball ----------------------------------------------------------------------------------------------------

void ProjectileFireballLike::Load(const LoadTable& record) {
    ProjectileBase::Load(record);
    m_groundFxName = record.GetString("inflightGroundFxPakName");
    // Without a name the drop time stays 0, which DropGroundFx takes as no effects at all. The
    // countdown starts full, so the first effect comes one interval after the launch.
    if (!m_groundFxName.empty())
        m_groundFxCountdown = m_groundFxDropTime = SecondsToMs(record.GetFloat("inflightGroundFxDropTime"));
}

void ProjectileFireballLike::ProjectileGo() {
    ProjectileBase::ProjectileGo();
    // On false the projectile couldn't enter the world and EnterWorld has already deleted it, so
    // no flight may begin.
    if (ShootAtTarget()) BeginFlight();
}

void ProjectileFireballLike::UpdateSelf(int elapsedMs) {
    ProjectileBase::UpdateSelf(elapsedMs);
    if (m_state == State::Ending) DeleteProjectile();
    if (m_state != State::Flying || IsDeleted()) return;
    DropGroundFx(elapsedMs);
    if (StrikePathTargets())
        ProjectileStop();
    else if (HasReachedItsRange())
        Fizzle();
}

void ProjectileFireballLike::DropGroundFx(int elapsedMs) {
    if (m_groundFxDropTime <= 0) return;
    m_groundFxCountdown -= elapsedMs;
    if (m_groundFxCountdown >= 1) return;
    // The countdown restarts in full and forgets the overshoot, so a long frame leaves one effect
    // at most. With 100 ms between effects and frames of 30 ms it goes 70, 40, 10, -20, and the
    // effect comes after 120 ms.
    m_groundFxCountdown = m_groundFxDropTime;
    WorldCoords place = GetCoords();
    place.PutOnFloor();
    FxPak::Play(m_groundFxName, place);
}

void ProjectileFireballLike::CollisionCallback(const CollisionData& collision) {
    if (collision.surface == kSurfaceWater) return;
    ProjectileBase::CollisionCallback(collision);
    // Strikes the targets between the last position and the obstacle before the collision itself
    // counts. If that ends the flight, nothing is left to do here.
    if (m_state == State::Flying) UpdateSelf(0);
    if (m_state != State::Flying) return;
    // Only a collision with another projectile sets off the explosion and the fragments here. Any
    // other obstacle just ends the flight with the destruct sound.
    if (CollidesWithProjectiles() && DynamicCast<ProjectileBase>(collision.other))
        BurstInTheAir();
    else
        Fizzle();
}

void ProjectileFireballLike::BurstInTheAir() {
    const WorldCoords place = GetCoords();
    const bool explodes = ProcessExplosion(false, place);
    explodes ? PlayExplodingHitSound(place) : PlayHitSound(place);
    ProcessFragmentation(0, place);
    explodes ? CreateExploadingImpactFx() : CreateImpactFx();
    ProjectileStop();
}

void ProjectileFireballLike::Fizzle() {
    PlayDestructSound(GetCoords());
    ProjectileStop();
}

void ProjectileFireballLike::ProjectileStop() {
    StopFlightFx();
    m_state = State::Ending;
}

// --- Along the floor -------------------------------------------------------------------------------------------------

// Aims at its own launch point, so that without a target it flies along its launch direction.
void ProjectileTerrainFollowing::LoadInfo(const ProjectileInfo& info, unsigned seed) {
    ProjectileFireballLike::LoadInfo(info, seed);
    // ShootAtTarget raises this point by 1 metre, which is still nearer than its minimum of 2, so
    // it picks the flight straight ahead.
    m_info.targetPoint = m_info.launchCoords;
}

void ProjectileTerrainFollowing::ProjectileGo() {
    const float floor = gEngine->GetWorld()->GetFloorHeight(m_info.launchCoords);
    // Must come before the base launch, which already runs an update that uses m_height. Where no
    // floor is found, the height stays at its default of 1 metre.
    if (std::isfinite(floor)) m_height = m_info.launchCoords.GetRegionPosition().y - floor;
    ProjectileFireballLike::ProjectileGo();
}

// The height follows steps and edges gradually.
void ProjectileTerrainFollowing::UpdateSelf(int elapsedMs) {
    constexpr float kStep = 1.25f, kShareLeft = 0.75f;
    WorldCoords coords = GetCoords();
    const float floor = gEngine->GetWorld()->GetFloorHeight(coords);
    if (std::isfinite(floor)) {
        const float present = coords.GetRegionPosition().y - floor;
        // Within 1.25 times the wanted height of the floor, the projectile takes that height at
        // once. Beyond that, each update keeps 75% of the excess: with a wanted height of 1 and a
        // present one of 5, it goes to 4, then 3.25, then about 2.69.
        const bool isNear = std::abs(present) <= kStep * m_height;
        const float height = isNear ? m_height : m_height + (present - m_height) * kShareLeft;
        coords.TranslateInRegion({0, height - present, 0});
        SetCoords(coords);
    }
    ProjectileFireballLike::UpdateSelf(elapsedMs);
}

// --- Around its owner ------------------------------------------------------------------------------------------------

void ProjectileOrbiting::Load(const LoadTable& record) {
    constexpr float kPi = std::numbers::pi_v<float>;
    ProjectileFireballLike::Load(record);
    m_startDistance = record.GetFloat("projectileStartDistance");
    m_orbitRate = record.GetFloat("projectileOrbitRate") * kPi / 180;
    // Half a turn: 90 degrees a second are about 1.57 radians, and pi divided by that gives 2
    // seconds. The rate may be negative, the time may not.
    m_revisitTime = SecondsToMs(kPi / std::abs(m_orbitRate));
    m_followsOwner = record.GetBool("projectileFollow");
    m_timeLeft = SecondsToMs(record.GetFloat("projectileDuration"));
}

void ProjectileOrbiting::ProjectileGo() {
    // Skips the fireball's own launch, which would look up targetId as an object to aim at. Here
    // that field holds the direction of the orbit.
    ProjectileBase::ProjectileGo();
    if (!EnterWorld(m_info.launchCoords)) return;
    auto direction = static_cast<OrbitDirection>(m_info.targetId);
    // The draw gives the enum value 0 or 1, so the outcome depends on how the directions are
    // numbered.
    if (direction == OrbitDirection::Randomize) direction = static_cast<OrbitDirection>(m_random.Next() & 1);
    if (direction == OrbitDirection::Counterclockwise) m_orbitRate = -m_orbitRate;

    const Character* owner = ObjectManager::GetObject<Character>(m_info.ownerId);
    m_centre = owner ? GetPlaceOfMass(*owner) : m_info.launchCoords;
    const Vec3& heading = m_info.launchCoords.GetForward();
    const Vec3 level{heading.x, 0, heading.z};
    // A heading whose level part is no longer than 0.01 gives no usable direction, so the orbit
    // then starts towards +z.
    m_outwards = level.LengthSquared() > 0.0001f ? level.Normalized() : Vec3{0, 0, 1};
    m_random.Next();  // unused draw that keeps the sequence the same on all machines
    m_radius = m_startDistance;

    WorldCoords coords;
    coords.LookIn(m_centre, m_outwards, {0, 1, 0});
    coords.TranslateInRegion(FollowGround(m_centre, m_outwards * m_radius));
    SetCoords(coords);
    // BeginFlight runs the first update, which searches from m_lastPosition, so that has to lie on
    // the orbit by then.
    m_lastPosition = coords;
    // A fumble turns only the projectile's own coordinates. The orbit comes from the centre, the
    // outward direction and the radius, and keeps its course.
    ApplyFumbleDamage();
    SetGravityEnabled(false);
    SetPhysicsSimulation(kThrownSimulation);
    BeginFlight();
}

void ProjectileOrbiting::UpdateSelf(int elapsedMs) {
    // If MoveAround ends the flight, the update below deletes the projectile at once.
    if (m_state == State::Flying && m_centre.GetRegion() && IsInWorld()) MoveAround(elapsedMs);
    ProjectileFireballLike::UpdateSelf(elapsedMs);
}

void ProjectileOrbiting::MoveAround(int elapsedMs) {
    const float seconds = static_cast<float>(elapsedMs) / 1000;
    m_timeLeft -= elapsedMs;
    if (m_timeLeft <= 0) return Fizzle();
    bool isTeleported = false;
    if (m_followsOwner) {
        constexpr float kLongestStep = 5;  // metres that somebody runs in a frame
        const Character* owner = ObjectManager::GetObject<Character>(m_info.ownerId);
        if (!owner || !owner->IsAlive()) return Fizzle();
        const WorldVec3 former = std::exchange(m_centre, GetPlaceOfMass(*owner));
        isTeleported = World::GetDistance(former, m_centre) > kLongestStep;
    }
    m_radius += GetTotalSpeed() * seconds;
    const float cosine = std::cos(m_orbitRate * seconds), sine = std::sin(m_orbitRate * seconds);
    // Turns the direction about the vertical axis by the angle of this update. A quarter turn at a
    // positive rate takes {0, 0, 1} to {-1, 0, 0}.
    m_outwards = {cosine * m_outwards.x - sine * m_outwards.z, 0, cosine * m_outwards.z + sine * m_outwards.x};

    WorldVec3 place = m_centre;
    place.Translate(FollowGround(m_centre, m_outwards * m_radius));
    if (!place.GetRegion()) return Fizzle();
    // The motion is the real displacement over time, which PhysicsSync hands to the body.
    // BeginFlight and CollisionCallback update with 0 ms, where the division would fail. After a
    // jump the former motion stays.
    if (isTeleported)
        m_lastPosition = place;  // it strikes nobody on the way
    else if (elapsedMs > 0)
        SetMotion((place - GetCoords()) / seconds);
    // Moved only now, because the motion above is measured from the old place.
    WorldCoords coords = GetCoords();
    coords.Translation(place);
    SetCoords(coords);
}

void ProjectileOrbiting::ProcessPathTargets(bool stopAtFirst, std::vector<unsigned>& ownHits) {
    // Has to come before the search, or a target struck more than half a turn ago would still be
    // filtered out.
    ForgetHitsOlderThan(m_revisitTime);
    ProjectileFireballLike::ProcessPathTargets(stopAtFirst, ownHits);
}

bool ProjectileOrbiting::PhysicsSetup(PhysicsSystem2* system) {
    constexpr float kLeastExtent = 0.2f;  // metres
    const OBBox& box = GetCollisionBox();
    const Vec3& size = box.halfExtents;
    PhysicsBodyParams params;
    params.kind = 1;
    // These are half extents, so even a tiny projectile gets a body 0.4 metres wide.
    params.halfExtents = {std::max(size.x, kLeastExtent), std::max(size.y, kLeastExtent),
                          std::max(size.z, kLeastExtent)};
    params.coords = GetCoords() * box.frame;
    params.mass = GetPhysicsMass();
    params.friction = GetPhysicsFriction();
    params.restitution = GetPhysicsRestitution();
    params.reportsCollisions = true;
    system->CreateBody(params)->SetLinearVelocity(GetMotion());
    return true;
}

// The physics body only detects collisions; the orbit sets its position.
void ProjectileOrbiting::PhysicsSync(PhysicsSystem2* system) {
    PhysicsBody* body = system->GetBody(0);
    if (!body) return;
    // The same product as in PhysicsSetup; if the two differed, the body would shift away from the
    // collision box.
    body->SetCoords(GetCoords() * GetCollisionBox().frame);
    body->SetLinearVelocity(GetMotion());
}

void ProjectileOrbiting::PhysicsUpdate(PhysicsSystem2*) {
    if (!IsInWorld() || !IsVisible()) SetPhysicsSimulation(0);
}

// An orbiting projectile never comes to rest, so its simulation is restarted.
void ProjectileOrbiting::FlightHalted() {
    // The base class would end the flight here. The condition mirrors PhysicsUpdate, so a
    // simulation switched off there isn't started again.
    if (IsInWorld() && IsVisible()) SetPhysicsSimulation(kThrownSimulation);
}

}  // namespace GAME
