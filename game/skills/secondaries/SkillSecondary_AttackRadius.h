#pragma once

#include "game/skills/attacks/RadiusAttack.h"
#include "game/skills/secondaries/SkillSecondary.h"

namespace GAME {

// Strikes the enemies around the primary skill's target: a front expands from there and hits, as it passes, those that
// were within its radius at the start.
class SkillSecondary_AttackRadius : public SkillSecondary {
    GAME_CLASS(SkillSecondary_AttackRadius)

public:
    SkillSecondary_AttackRadius() { m_classLabel = "^bSecondary Skill - Radius Attack"; }

    void Update(Character&, int elapsedMs) override;
    void EndRunningEffects() override { m_fronts.clear(); }
    void ActivateNow(Character&, const Name& event, unsigned targetId, const std::vector<unsigned>& targets,
                     const WorldVec3&) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    const char* GetTargetRadiusTag() const override { return "ExplosionRadius"; }

    virtual void CreateVisualEffect(const WorldCoords& centre, float radius, int msPerMetre);

private:
    void SendResult(const RadiusAttackState&, const std::vector<unsigned>& targets) const;

    std::vector<RadiusAttackState> m_fronts;  // the fronts that still have targets to reach
};

}  // namespace GAME
