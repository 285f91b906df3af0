#pragma once

#include "game/skills/launchers/Skill_AttackProjectileAreaEffect.h"
#include "game/skills/projectiles/ProjectileAreaEffect.h"

namespace GAME {

// A geyser placed in the level, hidden while idle. An eruption strikes everybody in its box for a time, and can be
// repeated.
class CerberusGeyserMarker : public ProjectileAreaEffect {
    GAME_CLASS(CerberusGeyserMarker)

public:
    CerberusGeyserMarker();

    void Load(const LoadTable&) override;
    bool ShouldServerSpawn(int) const override { return true; }
    void ProjectileGo() override;
    void ProjectileStop() override;

    int GetMarkerId() const { return m_markerId; }  // markers with the same id erupt together

protected:
    bool AddToWorld() const override { return false; }
    void FindExplosionTargets(const ProjectileTracking&, const WorldVec3& place,
                              std::vector<unsigned>& out) const override;

private:
    int m_markerId = 0;
    Vec3 m_size;  // metres
    WorldFrustum m_box;
};

// Where a geyser can erupt.
class CharonGeyserMarker : public Actor {
    GAME_CLASS(CharonGeyserMarker)

public:
    CharonGeyserMarker();

    void Load(const LoadTable&) override;
};

// Makes geysers erupt at markers near the boss.
class GeyserSkill : public Skill_AttackProjectileAreaEffect {
public:
    void LoadResources(const LoadTable&) override;

protected:
    int GetNumberToFire(size_t available) const;

    int m_numGeysersToFire = -1;  // below 0: all
    bool m_findClosest = false;
};

class Skill_CerberusGeysers : public GeyserSkill {
    GAME_CLASS(Skill_CerberusGeysers)

public:
    Skill_CerberusGeysers() { m_classLabel = "^bCerberus Death Geysers"; }

    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint,
                          unsigned markerId, unsigned, unsigned, unsigned playSound) override;

    void ActivateMarker(CerberusGeyserMarker*, Character& owner, unsigned targetId);

private:
    void FireMarkers(Character& caster, unsigned targetId) const;
};

class Skill_CharonGeysers : public GeyserSkill {
    GAME_CLASS(Skill_CharonGeysers)

public:
    Skill_CharonGeysers() { m_classLabel = "^bCharon Water Geysers"; }

    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
};

}  // namespace GAME
