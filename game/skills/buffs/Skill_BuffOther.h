#pragma once

#include "game/skills/activated/SkillActivatedBuff.h"

namespace GAME {

// Puts a buff on a friend and on those around the caster. Everything but the buff's name comes from the buff's record.
class Skill_BuffOther : public SkillActivatedBuffOther {
    GAME_CLASS(Skill_BuffOther)

public:
    Skill_BuffOther();

    void Load(const LoadTable&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    bool IsValidTarget(unsigned targetId) const override;  // only targets that don't have the buff yet
};

}  // namespace GAME
