#pragma once

#include "game/skills/attacks/RadiusAttack.h"
#include "game/skills/attacks/SpellAttack.h"

namespace GAME {

// A ring expands from the caster and strikes every enemy that it passes. Several casts have a ring each.
class Skill_AttackRadius : public SpellAttack {
    GAME_CLASS(Skill_AttackRadius)

public:
    Skill_AttackRadius();

    void Update(Character&, int elapsedMs) override;
    void EndRunningEffects() override { m_fronts.clear(); }
    const char* GetTargetRadiusTag() const override { return "ExplosionRadius"; }
    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

    virtual void CreateVisualEffect(const WorldCoords& centre, float radius, int msPerMetre);

private:
    std::vector<RadiusAttackState> m_fronts;  // the rings that still have targets to reach
};

// Calls down a bolt. When it lands, it strikes the enemies that were around its target point at the time of the cast.
class BoltRadiusAttack : public SpellAttack {
public:
    using SpellAttack::SpellAttack;

    void Update(Character&, int elapsedMs) override;
    void EndRunningEffects() override;
    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

    virtual void CreateVisualEffect(const WorldCoords& where) = 0;
    void OnLightningComplete(Character&);

protected:
    void AnnounceAround(const Character& caster, unsigned targetId, const WorldVec3& centre, bool onlyInSight);
    void WaitFor(Entity& bolt, const WorldCoords& where);  // also adds the bolt to the world
    virtual WorldCoords GetEnd(const AttackInfo& info) const { return info.origin; }

private:
    WorldCoords m_centre;
    std::vector<unsigned> m_targets;  // struck when the bolt lands
    unsigned m_aimedTargetId = 0;
    unsigned m_boltId = 0;  // 0: no bolt in flight
    unsigned m_seed = 0;
    int m_timeout = 0;  // ms until it counts as landed
};

class Skill_AttackRadiusLightning : public BoltRadiusAttack {
    GAME_CLASS(Skill_AttackRadiusLightning)

public:
    Skill_AttackRadiusLightning() : BoltRadiusAttack("^bLightning Radius Attack") {}

    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void CreateVisualEffect(const WorldCoords& where) override;
};

// The bolt falls from the sky and follows its target until it lands. It also strikes enemies out of the caster's sight.
class Skill_AttackRadiusLightning2 : public BoltRadiusAttack {
    GAME_CLASS(Skill_AttackRadiusLightning2)

public:
    Skill_AttackRadiusLightning2() : BoltRadiusAttack("^bLightning2 Radius Attack") {}

    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void CreateVisualEffect(const WorldCoords& where) override;

protected:
    WorldCoords GetEnd(const AttackInfo&) const override;
};

}  // namespace GAME
