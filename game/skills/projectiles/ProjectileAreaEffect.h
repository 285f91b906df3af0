#pragma once

#include "engine/core/Clock.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// A stationary area that repeatedly strikes everybody in it.
class ProjectileAreaEffect : public ProjectileBase {
    GAME_CLASS(ProjectileAreaEffect)

public:
    void Load(const LoadTable&) override;
    void ProjectileGo() override;
    void UpdateSelf(int elapsedMs) override;
    void PlaySwipeSound(const WorldVec3&) override;  // played at the area's position
    bool PhysicsTest(const Entity*) const override { return false; }

    virtual void ProjectileStop();
    void ProcessFriendsInArea();

protected:
    virtual bool AddToWorld() const { return true; }  // false: it is already placed in its level

private:
    void Pulse();

    int m_pulseCountdown = 0, m_timeLeft = 0, m_targetInterval = 1000;  // ms
    std::string m_areaEffectName;
    GameTimer m_timer;
};

}  // namespace GAME
