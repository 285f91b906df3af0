#pragma once

#include "game/skills/activated/SkillActivatedBuff.h"

namespace GAME {

// Puts a buff on a friend and on those around the caster. All but the buff's name stands in the record of the buff.
class Skill_BuffOther : public SkillActivatedBuffOther {
    GAME_CLASS(Skill_BuffOther)

public:
    Skill_BuffOther();

    void Load(const LoadTable&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    bool IsValidTarget(unsigned targetId) const override;  // whoever doesn't have the buff yet
};

}  // namespace GAME
