#pragma once

#include <array>
#include <string>
#include <unordered_set>
#include <vector>

#include "engine/core/Random.h"
#include "engine/world/Actor.h"
#include "game/character/AnimationSet.h"
#include "game/effects/SpecialFX.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/InterfaceSound.h"
#include "game/skills/SkillTypes.h"

namespace GAME {

class Character;

// How a projectile was launched. It is passed along with every report of a hit.
struct ProjectileInfo {
    unsigned skillId = 0;
    unsigned ownerId = 0;      // the character that launched it
    WorldCoords launchCoords;  // the flight begins along the forward axis
    unsigned sourceId = 0;     // the weapons that shot it; some skills store other values here
    unsigned alternateSourceId = 0;
    unsigned poolReference = kNoSkillReference;  // see `AttackInfo`
    unsigned targetId = 0;
    WorldVec3 targetPoint;
    FactionPack factions;      // the owner's at the launch
    float piercingChance = 0;  // percent
    int duration = 0;          // seconds
    float speedModifier = 0;   // percent
    bool targetFriends = false;
    bool fumbled = false;
    bool areaPulse = false;   // the report is a pulse of a lasting area effect
    bool pathReport = false;  // the report is of targets met in flight, not of an explosion
    bool followsHit = false;  // the report is of the explosion of a shot whose hit has been reported
};

// What one skill adds to a projectile, and the skill to which the resulting hits are reported.
struct ProjectileModifierStruct {
    unsigned skillId = 0;
    float explosionRadius = 0;  // metres, 0: none
    std::string fragmentsName;
    int fragmentsMin = 0, fragmentsMax = 0;
    float piercingChance = 0;  // percent
};

// Base of everything that a skill launches. A projectile flies on its own, finds the targets that it hits and reports
// them to the participating skills, which deal the damage. Subclasses decide how it flies and when the flight ends.
//
// The launching skill fills it with LoadInfo and AddProjectileModifier and starts it with Launch.
class ProjectileBase : public Actor {
    GAME_CLASS(ProjectileBase)

public:
    using ProjectileModifierStruct = GAME::ProjectileModifierStruct;

    // One participating skill and the targets already hit for it.
    struct ProjectileTracking : ProjectileModifierStruct {
        struct TimedHit {
            unsigned targetId = 0;
            unsigned time = 0;  // machine time
        };
        bool isToldOfPath = false;  // gets reports of the targets met in flight
        bool explodes = false;
        std::vector<TimedHit> hits;
    };
    using TimedHit = ProjectileTracking::TimedHit;

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void OnDestroy() override;
    bool OccludesPathing() const override { return false; }
    void CollisionCallback(const CollisionData&) override;  // subclasses call it when a collision ends the flight
    void AnimationCallback(int channel, const Name& event) override;
    CollisionType GetCollisionType() const override;
    void UpdateSelf(int elapsedMs) override;
    bool PhysicsSetup(PhysicsSystem2*) override;
    void PhysicsPost(PhysicsSystem2*) override;
    void PhysicsResponse(const CollisionData&) override;

    virtual float GetDistance() const { return m_distance; }  // the flight's range, in metres from the launch
    // Hooks for commands; no subclass acts on them.
    virtual void MoveToLocationCommand(const WorldVec3&) {}
    virtual void SingleTargetCommand(unsigned, const WorldVec3&, unsigned) {}
    virtual void MultipleTargetCommand(const std::vector<unsigned>&) {}
    virtual void ProjectileStateUpdateCommand(int) {}
    virtual float GetHitTime() const { return static_cast<float>(m_hitTime); }  // ms that it lasts after a hit
    virtual float GetMissTime() const { return static_cast<float>(m_missTime); }
    virtual float GetLaunchAngle() const;  // degrees
    virtual void LoadInfo(const ProjectileInfo&, unsigned seed);
    virtual void AddProjectileModifier(const ProjectileModifierStruct&);
    virtual void ProjectileGo();
    void Launch();  // calls ProjectileGo, and deletes the projectile if it hasn't entered the world
    virtual void SetMaster(bool isMaster) { m_isMaster = isMaster; }
    virtual void PlaySwipeSound(const WorldVec3&);
    virtual void ProcessPathTargets(bool stopAtFirst, std::vector<unsigned>& ownHits);  // hits of the launching skill
    virtual bool ProcessExplosion(bool unfiltered, const WorldCoords& place);  // false: no skill makes it explode
    virtual WorldCoords GetFlightCoords() const { return GetCoords(); }
    virtual void NotifyMonsters();

    const ProjectileInfo& GetInfo() const { return m_info; }
    const std::vector<ProjectileTracking>& GetModifiers() const { return m_tracking; }
    bool IsMaster() const { return m_isMaster; }
    // Marks the projectile as part of a cast that has begun: its skills take part even if that cast has made them
    // unavailable.
    void SetFromCast() { m_isFromCast = true; }
    bool IsFromCast() const { return m_isFromCast; }
    // Marks a fragment, or the area that a fragment left. It throws no fragments itself, which would never end.
    void SetFromFragment() { m_isFromFragment = true; }
    bool IsFromFragment() const { return m_isFromFragment; }
    float GetTotalSpeed() const { return m_velocity * (1 + m_info.speedModifier / 100); }  // metres a second
    void SetSkillFlightFx(const std::string& record) { m_skillFlightFx.LoadFX(record, this); }
    const SpecialFX& GetSkillFlightFx() const { return m_skillFlightFx; }
    void SwitchWeaponTrail(const std::string& record);
    void EnableWeaponTrail();
    void DisableWeaponTrail();

    // Targets
    void ProcessFragmentation(unsigned excludedTargetId, const WorldCoords& place);
    void SetFilteredTargets(const std::vector<TimedHit>&);  // replaces the targets that count as already hit
    void ClearProjectileTracking();                         // call before relaunching it
    float GetPiercingModifier(unsigned skillId) const;
    static WorldVec3 GetHitPoint(const Actor*);  // the point to aim at on an actor
    static unsigned FindClosestTarget(const std::vector<unsigned>& ids, const WorldVec3& place);  // 0: no character

    void DeleteProjectile();  // its flight effects stay behind and fade out

    // Motion, and the targets along its path.
    void MoveStraightLine(const WorldVec3& target);
    void MoveStraightLine();
    void MoveTrajectory(const WorldVec3& target, float angle);  // radians
    void ApplyFumbleDamage();
    void GetTargetsAlongPath(std::vector<unsigned>& out, bool append);
    void FilterAndAddKnownTargets(const std::vector<unsigned>& targets, std::vector<TimedHit>& hits,
                                  std::vector<unsigned>& newTargets, bool stopAtFirst);

    // Animations, effects and sounds.
    void StartLaunchAnimation();
    void StartFlightAnimation();
    void CreateImpactFx() const { CreateEffect(m_impactFxName); }
    void CreateExploadingImpactFx() const { CreateEffect(m_explodingImpactFxName); }
    void PlayHitSound(const WorldVec3& place) const { PlaySound(kHitSound, place); }
    void PlayExplodingHitSound(const WorldVec3& place) const { PlaySound(kExplodingHitSound, place); }
    void PlayDestructSound(const WorldVec3& place) const { PlaySound(kDestructSound, place); }
    void PlayBounceSound(const WorldVec3& place) const { PlaySoundAlong(kBounceSound, place); }
    unsigned CountWeaponTrails() const;

protected:
    enum class State : int { Idle, Flying, Ending };
    enum Sound { kHitSound, kExplodingHitSound, kSwipeSound, kBounceSound, kDestructSound, kNumSounds };

    // The launch, step by step.
    bool EnterWorld(const WorldCoords&);  // false: invalid position, and the projectile is deleted
    void BeginFlight();
    bool ShootAtTarget();                      // straight from the launch point; false: as above
    const Actor* GetAttackableTarget() const;  // null: it is aimed at a point
    WorldVec3 GetCharacterOrPoint() const;     // the target's position, or else the target point
    void ThrowAt(const WorldVec3& target);     // at the angle of its record, tumbling
    static Vec3 DrawSpin(float most);          // radians a second, on each axis

    // In flight.
    bool StrikePathTargets();  // true: a hit has ended the flight
    bool HasReachedItsRange() const;
    void ForgetHitsOlderThan(int ageMs);
    virtual void FindExplosionTargets(const ProjectileTracking&, const WorldVec3& place,
                                      std::vector<unsigned>& out) const;
    virtual void FlightHalted() {}  // called when it comes to rest before its flight has ended
    void ReportTargets(unsigned skillId, const WorldCoords& place, const std::vector<unsigned>& targets) const;

    // Visual effects and sounds.
    void StartFlightFx();
    void StopFlightFx();
    void PlaySound(Sound, const WorldVec3&) const;
    void PlaySoundAlong(Sound, const WorldVec3&) const;  // the sound follows the projectile

    bool IsDeleted() const { return m_isDeleted; }
    bool CollidesWithProjectiles() const { return m_collidesWithProjectiles; }
    float GetVelocity() const { return m_velocity; }  // metres a second, without modifiers

    State m_state = State::Idle;
    ProjectileInfo m_info;
    RandomUniform m_random;
    WorldVec3 m_lastPosition;  // the path has been searched for targets up to here

private:
    void LookAlongGround();
    void FlyForward(float speed, bool falls);
    static void ShowFumble(const Character& owner);
    bool LaunchFragment(const ProjectileTracking&, const WorldCoords&, unsigned excludedTargetId, bool isFirst);
    void CreateEffect(const std::string& record) const;
    void RemoveWeaponTrails();

    float m_velocity = 0, m_distance = 0;
    int m_hitTime = 0, m_missTime = 0;
    float m_launchAngle = 0;
    bool m_isMaster = false;
    bool m_isFromCast = false, m_isFromFragment = false;
    bool m_isDeleted = false;
    bool m_tumbles = false;
    bool m_collidesWithProjectiles = false;
    float m_notificationRadius = 10;
    int m_notifyCountdown = 0;  // ms

    std::vector<ProjectileTracking> m_tracking;   // the launching skill first
    std::unordered_set<unsigned> m_knownTargets;  // targets already reported to any skill

    std::array<InterfaceSound, kNumSounds> m_sounds;
    std::string m_impactFxName, m_explodingImpactFxName;
    std::vector<unsigned> m_impactFxTemplates;  // never shown: they keep the impact effects loaded
    SpecialFX m_flightFx, m_skillFlightFx;
    AnimationSingle m_launchAnimation, m_flightAnimation;
    bool m_isLaunchAnimationRunning = false;
    std::string m_weaponTrailName;
    std::vector<unsigned> m_weaponTrails;
    bool m_isWeaponTrailPending = true;
};

}  // namespace GAME
