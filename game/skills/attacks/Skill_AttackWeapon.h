#pragma once

#include "game/skills/SkillActivatedWeapon.h"

namespace GAME {

// The plain strike or shot with the weapons in hand.
class Skill_AttackWeapon : public SkillActivatedWeapon {
    GAME_CLASS(Skill_AttackWeapon)

public:
    Skill_AttackWeapon();

    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

private:
    Name m_lastEvent;  // with which it struck
};

}  // namespace GAME
