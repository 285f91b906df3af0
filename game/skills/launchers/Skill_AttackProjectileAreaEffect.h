#pragma once

#include <string>

#include "game/skills/launchers/ProjectileSpell.h"

namespace GAME {

// Launches projectiles that act on an area for a time. Subclasses say from where, how many and which ones. Instead of a
// weapon id, each projectile's command carries whether it is the first of its cast.
class Skill_AttackProjectileAreaEffect : public ProjectileSpell {
    GAME_CLASS(Skill_AttackProjectileAreaEffect)

public:
    Skill_AttackProjectileAreaEffect();

    void CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint,
                          unsigned isFirst, unsigned, unsigned projectileId, unsigned seed) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

    // --- Virtual operations of its own -------------------------------------------------------------------------------
    virtual WorldCoords GetLaunchPoint(Character& caster, const Name& event) const;
    virtual bool DoSpecialProjectileGo(Character&, ProjectileBase*) { return false; }  // true: launched
    virtual std::string GetSpecialProjectileName(unsigned /*projectileId*/) const {
        return {};
    }  // empty: use the skill's usual projectile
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

}  // namespace GAME
