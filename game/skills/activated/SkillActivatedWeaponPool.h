#pragma once

#include "game/skills/activated/SkillActivatedWeapon.h"

namespace GAME {

class Skill_WPAttack;

// An attack with the wielded weapons that, each time it starts, draws one strike from the character's weapon pool and
// delegates the whole action to it.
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

    // --- Virtual operations of its own -------------------------------------------------------------------------------
    // Called where the attacker is controlled, before a strike's hits are announced; then on every machine, after their
    // damage.
    virtual void WPPreAttackCallback(Character&, const std::vector<unsigned>& /*targets*/, const AttackInfo&) {}
    virtual void WPPostAttackCallback(Character&, const std::vector<unsigned>& /*targets*/, const AttackInfo&) {}

protected:
    void ForgetStrike() { m_strikeId = 0; }  // the pool skill then strikes by itself
    bool HasDrawnStrike() const { return m_strikeId != 0; }

private:
    Skill_WPAttack* GetStrike() const;  // the strike drawn last; null: none

    unsigned m_strikeId = 0;
    TargetLeadingData m_leading;
};

}  // namespace GAME
