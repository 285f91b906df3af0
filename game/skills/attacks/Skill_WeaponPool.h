#pragma once

#include "game/skills/SkillActivatedWeaponPool.h"

namespace GAME {

// A weapon pool whose hits build up charges, which are lost one after the other.
class Skill_WeaponPool_ChargedLinear : public SkillActivatedWeaponPool {
    GAME_CLASS(Skill_WeaponPool_ChargedLinear)

public:
    Skill_WeaponPool_ChargedLinear();
};

}  // namespace GAME
