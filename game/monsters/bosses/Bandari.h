#pragma once

#include <vector>

#include "engine/objects/UniqueId.h"
#include "engine/world/Actor.h"
#include "game/monsters/ControllerMonster.h"

namespace GAME {

// Drives a boss that teleports from one point of its arena to the next with its fifth special attack: whenever it has
// lost another slice of its life, and whenever an enemy comes close. Each hop wakes the warriors of that point.
//
// The level's groups make the arena: "Bandari" holds the boss or its proxy, its child "Bandari Teleport Points" the
// points, and each point is also in a "Bandari Teleport Points" group with a child "Terracotta Warriors".
class ControllerBandari : public ControllerMonster {
    GAME_CLASS(ControllerBandari)
public:
    void PostParentAttached() override;
    void InitialUpdate() override;
    void Update(int elapsedMs) override;
    void Teleported(const WorldCoords&) override;
    bool ClosestEnemyFoundOverride(unsigned enemyId, float distance) override;
    bool ShouldAlwaysLookForClosestEnemy() override { return true; }

private:
    void FindArena();
    bool MayHop() const;
    bool IsHopDueByLife(const Monster&) const;
    bool Hop();  // false: the next point isn't loaded, or has no group of warriors

    std::vector<UniqueId> m_teleportPoints;
    size_t m_nextPoint = 0;
    bool m_hasSoughtArena = false;
    bool m_isHopAllowed = true;  // false between a hop and its teleport
    float m_startingLife = 0;
};

// A point that the boss teleports to. Only the editor shows it.
class BandariTeleportPoint : public Actor {
    GAME_CLASS(BandariTeleportPoint)
public:
    BandariTeleportPoint();
    ~BandariTeleportPoint() override;

    void InitialUpdate() override;
};

// Ignores its record and keeps the defaults of an unloaded controller.
class ControllerAktaios : public ControllerMonster {
    GAME_CLASS(ControllerAktaios)
public:
    void Load(const LoadTable&) override {}
};

}  // namespace GAME
