#pragma once

#include <string>
#include <vector>

#include "game/skills/attacks/ProjectileSpell.h"

namespace GAME {

// Launches projectiles that act on an area for a time. Subclasses say from where, how many and which ones. In place of
// weapons each brings whether it is the first of its cast.
class Skill_AttackProjectileAreaEffect : public ProjectileSpell {
    GAME_CLASS(Skill_AttackProjectileAreaEffect)

public:
    Skill_AttackProjectileAreaEffect();

    void CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint,
                          unsigned isFirst, unsigned, unsigned projectileId, unsigned seed) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

    // --- Virtual operations of its own, in their order ---------------------------------------------------------------
    virtual WorldCoords GetLaunchPoint(Character& caster, const Name& event) const;
    virtual bool DoSpecialProjectileGo(Character&, ProjectileBase*) { return false; }  // true: it is on its way
    virtual std::string GetSpecialProjectileName(unsigned /*projectileId*/) const {
        return {};
    }  // empty: the usual one
    virtual int GetNumProjectiles() const { return 1; }
};

// Drops projectiles on places around the target, from above them or from above the caster.
class Skill_AttackProjectileDrop : public Skill_AttackProjectileAreaEffect {
    GAME_CLASS(Skill_AttackProjectileDrop)

public:
    Skill_AttackProjectileDrop() { m_classLabel = "^bDrop Projectile"; }

    void Load(const LoadTable&) override;
    void AddProjectileModifier(ProjectileBase* projectile) const override { AddOwnProjectileModifier(*projectile); }
    bool OnTargetInvalid() override { return true; }
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    WorldCoords GetLaunchPoint(Character& caster, const Name& event) const override;
    int GetNumProjectiles() const override { return m_numProjectiles; }

    virtual WorldVec3 GetLaunchPointAbove(const WorldVec3& base) const;

private:
    float m_dropRadius = 0, m_dropHeight = 0, m_dropVariation = 0;  // metres
    int m_numProjectiles = 0;
    bool m_launchesAboveTarget = false;
};

// One projectile goes at the target, the others leave at the same time beside that line.
class Skill_AttackProjectileBurst : public ProjectileSpell {
    GAME_CLASS(Skill_AttackProjectileBurst)

public:
    Skill_AttackProjectileBurst();

    int GetSkillGroup() const override { return 1; }
    bool GetRequiresLOS() const override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

private:
    WorldVec3 GetAimPoint(unsigned targetId, const WorldVec3& target) const;
    WorldCoords GetBurstCoords(const Character& caster, const Name& event, const WorldVec3& aimPoint) const;
};

// Projectiles leave the caster on all sides, evenly spread over an angle around where the caster looks.
class Skill_AttackProjectileRing : public SkillActivatedSpell {
    GAME_CLASS(Skill_AttackProjectileRing)

public:
    Skill_AttackProjectileRing();

    void SkillSpawnObject(Character&, const WorldCoords& origin, unsigned targetId,
                          const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids, unsigned weapon1,
                          unsigned weapon2, unsigned seed) override;
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

private:
    std::vector<WorldCoords> GetPlaces(const Character& caster) const;
};

class Skill_AttackProjectileFan : public Skill_AttackProjectileRing {
    GAME_CLASS(Skill_AttackProjectileFan)

public:
    Skill_AttackProjectileFan();

    bool GetValidTarget(const Character&, unsigned&, const WorldVec3&, bool, float) const override { return true; }
};

}  // namespace GAME
