#pragma once

#include <optional>

#include "game/skills/buffs/Pulse.h"
#include "game/skills/buffs/SwitchedBuffSelf.h"

namespace GAME {

// While it is on, it strikes all enemies around its caster at each pulse.
class Skill_BuffAttackRadiusToggled : public SwitchedBuffSelf {
    GAME_CLASS(Skill_BuffAttackRadiusToggled)

public:
    Skill_BuffAttackRadiusToggled() { m_classLabel = "^bBuff Attack Radius - Toggled"; }

    void Update(Character&, int elapsedMs) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    const char* GetTargetRadiusTag() const override { return "ExplosionRadius"; }
    float CalculateDPS(SkillAttackInfo&) const override;

protected:
    SkillContribution GetContributions() const override;
    std::vector<unsigned> FindEnemies(const Character&) const;
    void SendStrikes(const Character&, const std::vector<unsigned>& targets);

    static constexpr int kPulseInterval = 1000;  // ms
    Pulse m_pulse;

private:
    std::optional<Name> m_weaponEvent;  // the animation event that switched it on, which names the hands that strike
};

class Skill_BuffAttackRadiusDuration : public Skill_BuffAttackRadiusToggled {
    GAME_CLASS(Skill_BuffAttackRadiusDuration)

public:
    Skill_BuffAttackRadiusDuration() { m_coolsDownWhenItEnds = false; }

    void Update(Character&, int elapsedMs) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    TrackType GetTrackableType() const override { return TrackType::Time; }

protected:
    void EndWhenItsTimePassed(int elapsedMs);
    const WorldVec3& GetTargetPoint() const { return m_targetPoint; }

private:
    WorldVec3 m_targetPoint;  // the point at which it was cast
};

// Base of the attack auras that take their pulse interval from their record.
class IntervalAttackAura : public Skill_BuffAttackRadiusDuration {
public:
    void Update(Character&, int elapsedMs) override;
    void CreateUISpecializedText2(GameTextClass, std::vector<GameTextLine>&) const override;
    void CreateUINextSpecializedText2(std::vector<GameTextLine>&, int level = -1, GameTextClass = {}) const override;
    float CalculateDPS(SkillAttackInfo&) const override;

protected:
    virtual void SendPulse(Character&) = 0;
};

// Calls lightning down on some of the enemies around. Each is struck when the lightning has reached it.
class Skill_BuffAttackRadiusLightning : public IntervalAttackAura {
    GAME_CLASS(Skill_BuffAttackRadiusLightning)

public:
    void EndRunningEffects() override { m_strikes.clear(); }
    void Update(Character&, int elapsedMs) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

protected:
    void SendPulse(Character&) override;

private:
    struct PendingStrike {
        unsigned targetId;
        unsigned lightningId;  // 0: no lightning to wait for
        unsigned seed;
    };

    std::vector<PendingStrike> m_strikes;
};

// Drops projectiles on random places around its caster or around the point at which it was cast.
class Skill_BuffAttackRadiusDrop : public IntervalAttackAura {
    GAME_CLASS(Skill_BuffAttackRadiusDrop)

public:
    void Load(const LoadTable&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void TargetInformation(const ProjectileInfo&, const WorldCoords& hit,
                           const std::vector<unsigned>& targets) override;
    void CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint,
                          unsigned weapon1, unsigned weapon2, unsigned projectileId, unsigned seed) override;
    void AddProjectileModifier(ProjectileBase* projectile) const override { AddOwnProjectileModifier(*projectile); }
    const char* GetTargetRadiusTag() const override { return "TargetRadius"; }

protected:
    void SendPulse(Character&) override;

private:
    bool IsAimedAtPoint() const;
    WorldVec3 DrawGroundPoint(const WorldVec3& centre) const;
    WorldVec3 DrawStart(WorldVec3 groundPoint) const;

    float m_dropRadius = 0, m_dropHeight = 0, m_dropVariation = 0;  // metres
};

}  // namespace GAME
