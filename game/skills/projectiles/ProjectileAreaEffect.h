#pragma once

#include "engine/core/Clock.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// An area that stays where it is put and strikes everybody in it again and again.
class ProjectileAreaEffect : public ProjectileBase {
    GAME_CLASS(ProjectileAreaEffect)

public:
    void Load(const LoadTable&) override;
    void ProjectileGo() override;
    void UpdateSelf(int elapsedMs) override;
    void PlaySwipeSound(const WorldVec3&) override;  // where the area will be

    virtual void ProjectileStop();

protected:
    virtual bool AddToWorld() const { return true; }  // false: it stands in its level already

private:
    void Pulse();
    void ProcessFriendsInArea();

    int m_pulseCountdown = 0, m_timeLeft = 0, m_targetInterval = 1000;  // ms
    std::string m_areaEffectName;
    GameTimer m_timer;
};

}  // namespace GAME
