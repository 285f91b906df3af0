#pragma once

#include "game/skills/SkillActivated.h"

namespace GAME {

// A buff that characters cast on themselves. It stays on the skill itself and can cost life and mana while it is on.
class SkillActivatedBuffSelf : public SkillActivated {
    GAME_CLASS(SkillActivatedBuffSelf)

public:
    SkillActivatedBuffSelf();
};

// Acts when its owner dies.
class SkillOnDeath : public Skill {
    GAME_CLASS(SkillOnDeath)

public:
    virtual void ActivateOnDeathNow(Character&) {}
};

}  // namespace GAME
