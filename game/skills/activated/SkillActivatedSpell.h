#pragma once

#include "game/skills/activated/SkillActivated.h"

namespace GAME {

// A spell that is cast at an enemy or a point, and usually launches a projectile.
class SkillActivatedSpell : public SkillActivated {
    GAME_CLASS(SkillActivatedSpell)

public:
    SkillActivatedSpell();

    void OnDestroy() override;
    void PreLoad(bool wait) override;
    void PreLoadResources() override;

    bool StartAction(Character&, unsigned targetId, const WorldVec3& target, unsigned seed,
                     const TargetLeadingData&) override;
    void SwipeAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void HitAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    void TargetInformation(const ProjectileInfo&, const WorldCoords& hit,
                           const std::vector<unsigned>& targets) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    float CalculateDPS(SkillAttackInfo&) const override;

protected:
    // Strikes each target directly, with the weapons in the AttackInfo, and plays the hit sound for each.
    void StrikeAudibly(Character& caster, const std::vector<unsigned>& targets, const AttackInfo&,
                       Strike::Effect = Strike::Effect::Always);

    TargetLeadingData m_leading;  // for the running action

private:
    unsigned m_templateProjectile = 0;  // never launched: it keeps the projectile's resources loaded
};

}  // namespace GAME
