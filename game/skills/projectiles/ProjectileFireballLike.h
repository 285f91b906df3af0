#pragma once

#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// Flies straight and bursts on the first target or obstacle. It may leave effects on the ground below.
class ProjectileFireballLike : public ProjectileBase {
    GAME_CLASS(ProjectileFireballLike)

public:
    void Load(const LoadTable&) override;
    void ProjectileGo() override;
    void UpdateSelf(int elapsedMs) override;
    void CollisionCallback(const CollisionData&) override;

    virtual void ProjectileStop();

protected:
    void FlightHalted() override { ProjectileStop(); }
    void Fizzle();  // ends without having hit anybody

private:
    void DropGroundFx(int elapsedMs);
    void BurstInTheAir();

    std::string m_groundFxName;
    int m_groundFxDropTime = 0;   // ms between two ground effects
    int m_groundFxCountdown = 0;  // ms
};

// A fireball that keeps its height above the floor.
class ProjectileTerrainFollowing : public ProjectileFireballLike {
    GAME_CLASS(ProjectileTerrainFollowing)

public:
    void LoadInfo(const ProjectileInfo&, unsigned seed) override;
    void ProjectileGo() override;
    void UpdateSelf(int elapsedMs) override;

private:
    float m_height = 1;  // metres
};

// A fireball that spirals outwards around its owner. It may hit the same target again after each half turn.
class ProjectileOrbiting : public ProjectileFireballLike {
    GAME_CLASS(ProjectileOrbiting)

public:
    void Load(const LoadTable&) override;
    void ProjectileGo() override;
    void UpdateSelf(int elapsedMs) override;
    void ProcessPathTargets(bool stopAtFirst, std::vector<unsigned>& ownHits) override;
    bool PhysicsSetup(PhysicsSystem2*) override;
    void PhysicsSync(PhysicsSystem2*) override;
    void PhysicsUpdate(PhysicsSystem2*) override;

protected:
    void FlightHalted() override;

private:
    void MoveAround(int elapsedMs);

    float m_startDistance = 1;  // metres
    float m_orbitRate = 0;      // radians a second; above 0 is clockwise
    int m_revisitTime = 0;      // ms
    bool m_followsOwner = true;
    int m_timeLeft = 3000;  // ms
    WorldVec3 m_centre;
    Vec3 m_outwards{0, 0, 1};  // from the centre
    float m_radius = 0;        // metres
};

}  // namespace GAME
