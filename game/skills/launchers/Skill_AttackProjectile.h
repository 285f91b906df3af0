#pragma once

#include <string>
#include <vector>

#include "game/skills/launchers/ProjectileSpell.h"

namespace GAME {

// Shoots the projectiles of its record at the target.
class Skill_AttackProjectile : public ProjectileSpell {
    GAME_CLASS(Skill_AttackProjectile)

public:
    Skill_AttackProjectile();

    void CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint,
                          unsigned weapon1, unsigned weapon2, unsigned projectileId, unsigned seed) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
};

// Its projectiles apply a buff instead of dealing damage. Everything but the projectile names comes from the buff's
// record.
class Skill_AttackProjectileDebuf : public Skill_AttackProjectile {
    GAME_CLASS(Skill_AttackProjectileDebuf)

public:
    Skill_AttackProjectileDebuf() { m_classLabel = "^bProjectile Debuf"; }

    void Load(const LoadTable&) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    std::string GetProjectileName() const override;

private:
    std::vector<std::string> m_projectileNames;  // per level
};

// Its projectiles leave one after the other and circle around the caster.
class Skill_AttackProjectileOrbiting : public Skill_AttackProjectile {
    GAME_CLASS(Skill_AttackProjectileOrbiting)

public:
    using Direction = OrbitDirection;

    void Load(const LoadTable&) override;
    void Update(Character&, int elapsedMs) override;
    void EndRunningEffects() override { m_remaining = 0; }
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

private:
    void LaunchNext(const Character&);

    int m_period = 0;  // ms
    Direction m_direction = Direction::Clockwise;
    bool m_startsAnywhere = false;  // false: starts in the direction that the caster faces
    unsigned m_weapon1 = 0, m_weapon2 = 0;
    int m_remaining = 0;  // still to be launched
    int m_countdown = 0;  // ms until the next one
    bool m_isFirst = false;
    Direction m_nextDirection = Direction::Clockwise;
    float m_startAngle = 0;  // radians
};

// Each shot goes to the next point of a ring around the target.
class Skill_AttackProjectileMultiHit : public ProjectileSpell {
    GAME_CLASS(Skill_AttackProjectileMultiHit)

public:
    Skill_AttackProjectileMultiHit();

    void Load(const LoadTable&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

private:
    std::vector<Vec3> m_offsets;  // never empty once it is loaded
    size_t m_nextOffset = 0;
};

}  // namespace GAME
