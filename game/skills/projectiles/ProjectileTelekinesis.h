#pragma once

#include "game/foundation/InterfaceSound.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// A loose object of the level that can be lifted and thrown, or that falls from the sky. While unused it is a path
// obstacle.
class ProjectileTelekinesis : public ProjectileBase {
    GAME_CLASS(ProjectileTelekinesis)

public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void OnAddToLevel(Level*) override;
    bool OccludesPathing() const override { return true; }
    // A machine that joins later gets only the objects that are still unused.
    bool ShouldServerSpawn(int) const override { return IsIdle(); }
    void UpdateSelf(int elapsedMs) override;
    void CollisionCallback(const CollisionData&) override;
    WorldCoords GetFlightCoords() const override;  // of its centre of mass
    bool PhysicsSetup(PhysicsSystem2*) override;
    void ProjectileGo() override;  // the throw

    virtual void ProjectileFall();
    virtual void ProjectileCome(unsigned summonerId);
    virtual void ProjectileStop(bool);
    virtual bool IsInUse() const { return !IsIdle(); }

    bool IsIdle() const { return m_use == Use::None; }
    void Release();  // drops it
    void Explode(bool withSound);
    void CreateExplosionEffect() const;

protected:
    void MoveToTarget(const WorldVec3& target);

private:
    enum class Use : int { None, Summoned, Thrown, Falling, Exploded };

    void BeginUse(Use);
    void ComeToRest();
    void FindAndProcessTargets();
    void Land();
    void CreatePathObstacle();
    void RemovePathObstacle();

    Use m_use = Use::None;
    InterfaceSound m_initialImpactSound;
    bool m_hasPlayedImpact = false;
    bool m_explodesOnFirstImpact = false;
    bool m_isPathObstacle = false;
    std::vector<TimedHit> m_hits;
};

}  // namespace GAME
