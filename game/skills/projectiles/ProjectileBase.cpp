/*
 * Loads what projectiles have in common and carries them from launch to deletion, with their
 * sounds, effects, animations and weapon trails. LoadInfo and ProjectileGo prepare the flight,
 * UpdateSelf attaches the trail and calls NotifyMonsters at intervals, and the physics callbacks
 * report when the flight is blocked or comes to rest. DeleteProjectile sets m_isDeleted before
 * anything else, and subclasses test it after the base update. Effects and trails are kept by id
 * and looked up at each use, since they may be gone by then.
 */
#include "game/skills/projectiles/ProjectileBase.h"

#include <algorithm>
#include <utility>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/effects/TrailEffect.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/sound/SoundPak.h"
#include "game/character/Character.h"
#include "game/character/controller/ControllerBaseCharacter.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/skills/Skill.h"

namespace GAME {

REGISTER_CLASS(ProjectileBase, Actor)

// --- Loading ---------------------------------------------------------------------------------------------------------

// Drawn for each projectile, so that those of a volley don't all vanish together.
static int ReadTimeToLive(const LoadTable& record, RecordKey leastSeconds, RecordKey mostSeconds) {
    const int least = SecondsToMs(record.GetFloat(leastSeconds)), most = SecondsToMs(record.GetFloat(mostSeconds));
    // A range of 1 s to 3 s gives a draw from 1000 to 3000 ms. If the upper value isn't above the
    // lower, the lower is taken without a draw.
    return most > least ? RandomInRange(least, most) : least;
}

void ProjectileBase::Load(const LoadTable& record) {
    // In the order of Sound.
    constexpr RecordKey kSoundKeys[kNumSounds] = {"projectileHitSound", "projectileExplodingHitSound",
                                                  "projectileSwipeSound", "projectileBounceSound",
                                                  "projectileDestructSound"};
    Actor::Load(record);
    m_velocity = record.GetFloat("projectileVelocity");
    m_distance = record.GetFloat("projectileDistance");
    // The index ties each key to its Sound value, so the key list and the enum must change
    // together.
    for (int i = 0; i < kNumSounds; ++i) m_sounds[i].SetRecord(record.GetString(kSoundKeys[i]));
    m_launchAngle = record.GetFloat("launchAngle");
    m_notificationRadius = record.GetFloat("notificationRadius", 5);
    m_collidesWithProjectiles = record.GetBool("collidesWithProjectiles", true);
    m_hitTime = ReadTimeToLive(record, "projectileHitTTLMin", "projectileHitTTLMax");
    m_missTime = ReadTimeToLive(record, "projectileMissTTLMin", "projectileMissTTLMax");
    m_weaponTrailName = record.GetString("projectileWeaponTrail");
    m_flightFx.LoadFX(record.GetString("projectileFlightFX"), this);
    m_impactFxName = record.GetString("projectileImpactFX");
    m_explodingImpactFxName = record.GetString("projectileExplodingImpactFX");
    // Preload everything that is created during the flight.
    if (!m_weaponTrailName.empty()) ObjectManager::CacheEx(m_weaponTrailName);
    // Each name gives one entity, whose id is kept for PreLoad and OnDestroy. What appears on
    // impact is a separate entity, made by CreateEffect. A name that gives no entity is skipped.
    for (const std::string* name : {&m_impactFxName, &m_explodingImpactFxName})
        if (const EffectEntity* effect = CreateEffectEntityFromFile(*name))
            m_impactFxTemplates.push_back(effect->GetObjectId());
    m_launchAnimation.Load(record.GetString("projectileLaunchAnimation"),
                           record.GetFloat("projectileLaunchAnimationSpeed"));
    m_flightAnimation.Load(record.GetString("projectileFlightAnimation"),
                           record.GetFloat("projectileFlightAnimationSpeed"));
}

bool ProjectileBase::PreLoad(bool wait) {
    if (!Actor::PreLoad(wait)) return false;
    for (const InterfaceSound& sound : m_sounds) sound.PreLoad();
    for (const unsigned id : m_impactFxTemplates)
        if (auto* effect = ObjectManager::GetObject<EffectEntity>(id)) effect->PreLoad(wait);
    m_flightFx.PreLoad(wait);
    m_skillFlightFx.PreLoad(wait);
    // True says only that the Actor's part is ready; what the sounds and effects return isn't
    // checked.
    return true;
}

// Must come before ProjectileGo, which takes the owner and the launch point from this copy.
void ProjectileBase::LoadInfo(const ProjectileInfo& info, unsigned seed) {
    m_info = info;
    m_random = Skill::MakeGenerator(seed);
}

// A record with 0 gives 10 degrees and one with 90 gives 80, so a throw is neither flat nor
// vertical.
float ProjectileBase::GetLaunchAngle() const { return std::clamp(m_launchAngle, 10.0f, 80.0f); }

Entity::CollisionType ProjectileBase::GetCollisionType() const {
    // The two constants differ by one letter: the plural one is for projectiles that may hit each
    // other.
    return m_collidesWithProjectiles ? kCollideProjectiles : kCollideProjectile;
}

// --- Life cycle ------------------------------------------------------------------------------------------------------

void ProjectileBase::ProjectileGo() {
    SetOwner(m_info.ownerId);
    // The first search for targets along the path starts here; without this it would start from a
    // position that has nothing to do with the launch.
    m_lastPosition = m_info.launchCoords;
}

void ProjectileBase::UpdateSelf(int elapsedMs) {
    constexpr int kNotifyInterval = 200;  // ms
    Actor::UpdateSelf(elapsedMs);
    // Happens once, in the first update. A trail set with SwitchWeaponTrail before then is
    // replaced by the one from the record.
    if (std::exchange(m_isWeaponTrailPending, false)) SwitchWeaponTrail(m_weaponTrailName);
    if (m_isDeleted) return;
    // The countdown starts at 0, so the first update of at least 1 ms notifies. With frames of 50
    // ms it then goes 150, 100, 50, 0, -50, and the next call comes after 250 ms; the overshoot
    // isn't carried over.
    m_notifyCountdown -= elapsedMs;
    if (m_notifyCountdown >= 0) return;
    m_notifyCountdown = kNotifyInterval;
    NotifyMonsters();
}

void ProjectileBase::CollisionCallback(const CollisionData& collision) {
    // Cleared so that an end event of the launch animation arriving later doesn't start the flight
    // animation on a stopped projectile.
    m_isLaunchAnimationRunning = false;
    SetGravityEnabled(true);
    SetPhysicsSimulation(0);
    const Character* owner = ObjectManager::GetObject<Character>(m_info.ownerId);
    // The owner may be gone before the projectile lands; then no controller hears of the
    // collision.
    if (!owner) return;
    if (auto* controller = owner->GetControllerAs<ControllerBaseCharacter>())
        controller->ProjectileCollisionCallback(m_info, collision);
}

Vec3 ProjectileBase::DrawSpin(float most) {
    Vec3 spin;
    // Each axis gets its own draw: with a limit of 10, a share of -0.3 gives -3 radians a second.
    for (float* axis : {&spin.x, &spin.y, &spin.z}) *axis = RandomSignedShare() * most;
    return spin;
}

bool ProjectileBase::PhysicsSetup(PhysicsSystem2* system) {
    constexpr float kMostSpin = 10;
    Actor::PhysicsSetup(system);
    PhysicsBody* body = system->GetBody(0);
    // The spin is set only here, so m_tumbles must be decided before the physics are set up.
    if (body && m_tumbles) body->SetAngularVelocity(DrawSpin(kMostSpin));
    return true;
}

void ProjectileBase::PhysicsPost(PhysicsSystem2* system) {
    // A projectile that has already ended comes to rest too. Without the state test, FlightHalted
    // would stop it again and, for an arrow, restart the time that it stays.
    if (m_state == State::Flying && !IsDestroyed()) FlightHalted();
    Actor::PhysicsPost(system);
}

// Called when another body runs into this one. When two projectiles meet, either may be the one that runs into the
// other.
void ProjectileBase::PhysicsResponse(const CollisionData& collision) {
    // Once a collision has switched the simulation off, further bodies that run into the
    // projectile are ignored.
    if (PhysicsIsSimulated()) CollisionCallback(collision);
}

void ProjectileBase::DeleteProjectile() {
    // The exchange lets only the first call through, so several ends of a flight in one frame
    // destroy the object once.
    if (std::exchange(m_isDeleted, true)) return;
    const WorldCoords place(GetCoords(), Coords::Identity());
    // The effects must be released before DestroyObject, or they would go with the projectile
    // instead of fading out.
    for (SpecialFX* effect : {&m_flightFx, &m_skillFlightFx}) {
        effect->StopFx();
        effect->ReleaseFx(place);
    }
    ObjectManager::DestroyObject(this);
}

void ProjectileBase::OnDestroy() {
    Actor::OnDestroy();
    RemoveWeaponTrails();
    // The member is emptied before the loop, so a repeated call finds no ids left to destroy.
    for (const unsigned id : std::exchange(m_impactFxTemplates, {})) ObjectManager::DestroyObject(id);
}

// --- Sounds and effects ----------------------------------------------------------------------------------------------

void ProjectileBase::PlaySound(Sound sound, const WorldVec3& place) const { m_sounds[sound].Play(place); }

void ProjectileBase::PlaySoundAlong(Sound sound, const WorldVec3& place) const {
    SoundPak* pak = m_sounds[sound].Get();
    if (!pak) return;
    pak->Play(place);
    pak->Track(GetObjectId());
}

void ProjectileBase::PlaySwipeSound(const WorldVec3& place) { PlaySoundAlong(kSwipeSound, place); }

void ProjectileBase::CreateEffect(const std::string& record) const {
    // The id isn't kept, so unlike the templates this effect isn't destroyed in OnDestroy and can
    // outlast the projectile.
    EffectEntity* effect = CreateEffectEntityFromFile(record);
    if (!effect) return;
    effect->StartEmitting();
    effect->AddToWorld(WorldCoords(GetCoords(), Coords::Identity()));
}

void ProjectileBase::StartFlightFx() {
    m_flightFx.StartFx();
    m_skillFlightFx.StartFx();
}

void ProjectileBase::StopFlightFx() {
    m_flightFx.StopFx();
    m_skillFlightFx.StopFx();
}

void ProjectileBase::StartLaunchAnimation() {
    m_isLaunchAnimationRunning =
        m_launchAnimation.IsLoaded() && m_launchAnimation.Play(*this, Name::noName, 1, false, 0);
    // If the launch animation is missing or fails to start, no end event will come to start the
    // flight animation, so it starts now.
    if (!m_isLaunchAnimationRunning) StartFlightAnimation();
}

void ProjectileBase::StartFlightAnimation() {
    m_isLaunchAnimationRunning = false;
    if (m_flightAnimation.IsLoaded()) m_flightAnimation.Play(*this, Name::noName, 1, true, 0);
}

void ProjectileBase::AnimationCallback(int channel, const Name& event) {
    Actor::AnimationCallback(channel, event);
    // The flag tells the end of the launch animation from that of any other; StartFlightAnimation
    // clears it, so this happens once for each launch.
    if (m_isLaunchAnimationRunning && event == kAnimationEnd) StartFlightAnimation();
}

// --- Weapon trails ---------------------------------------------------------------------------------------------------

unsigned ProjectileBase::CountWeaponTrails() const {
    static const Name kFirst = "Anchor1", kSecond = "Anchor3";
    // The second point counts only together with the first: a model with Anchor3 alone gets no
    // trail.
    if (!HasAttachPoint(kFirst)) return 0;
    return HasAttachPoint(kSecond) ? 2 : 1;
}

void ProjectileBase::SwitchWeaponTrail(const std::string& record) {
    // The old trails go before the name is tested, so an empty name simply takes the trail off.
    RemoveWeaponTrails();
    if (record.empty()) return;
    const unsigned count = CountWeaponTrails();
    for (unsigned i = 0; i < count; ++i) {
        WeaponTrail* trail = ObjectManager::CreateObjectFromFile<WeaponTrail>(record);
        // The point set follows the loop index, not the number of trails made: if the first can't
        // be created, the second still gets set 1.
        if (!trail) continue;
        trail->SetPointSet(static_cast<int>(i));
        trail->SetBoundingBox(GetRegionBoundingBox());
        Attach(trail, Coords::Identity(), Name::noName, /*keepScale=*/false, /*upright=*/false);
        m_weaponTrails.push_back(trail->GetObjectId());
    }
    // Starts what is listed in m_weaponTrails, so it has to follow the loop that fills the list.
    EnableWeaponTrail();
}

void ProjectileBase::RemoveWeaponTrails() {
    for (const unsigned id : std::exchange(m_weaponTrails, {})) ObjectManager::DestroyObject(id);
}

void ProjectileBase::EnableWeaponTrail() {
    for (const unsigned id : m_weaponTrails)
        if (auto* trail = ObjectManager::GetObject<WeaponTrail>(id)) trail->Start();
}

// The trails stay attached and listed, so EnableWeaponTrail can start the same ones again.
void ProjectileBase::DisableWeaponTrail() {
    for (const unsigned id : m_weaponTrails)
        if (auto* trail = ObjectManager::GetObject<WeaponTrail>(id)) trail->Stop();
}

}  // namespace GAME
