#pragma once

#include "game/skills/activated/SkillActivatedWeapon.h"

namespace GAME {

class Skill_WPAttack;

// An attack with the wielded weapons that draws one strike out of the character's pool each time it starts, and leaves
// the whole action to that.
class SkillActivatedWeaponPool : public WeaponSkillBase {
    GAME_CLASS(SkillActivatedWeaponPool)

public:
    bool CanSkillBeQueued() const override { return false; }
    bool StartAction(Character&, unsigned targetId, const WorldVec3& target, unsigned seed,
                     const TargetLeadingData&) override;
    void SwipeAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void HitAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    bool EndAction(Character&) override;
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    void TargetInformation(const ProjectileInfo&, const WorldCoords& hit,
                           const std::vector<unsigned>& targets) override;
    void PlaySkillSound1(const WorldVec3&) const override;
    void PlaySkillSound2(const WorldVec3&) const override;
    float CalculateDPS(SkillAttackInfo&) const override;

    // --- Virtual operations of its own: around the damage of a strike ------------------------------------------------
    virtual void WPPreAttackCallback(Character&, const std::vector<unsigned>& /*targets*/, const AttackInfo&) {}
    virtual void WPPostAttackCallback(Character&, const std::vector<unsigned>& /*targets*/, const AttackInfo&) {}

protected:
    void ForgetStrike() { m_strikeId = 0; }  // the pool's skill strikes itself

private:
    Skill_WPAttack* GetStrike() const;  // the one that was drawn last; null: none

    unsigned m_strikeId = 0;
    TargetLeadingData m_leading;
};

}  // namespace GAME
