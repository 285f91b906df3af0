#pragma once

#include "game/skills/SkillActivated.h"

namespace GAME {

// Summons pets of the kind that its level gives.
class Skill_SpawnPet : public SkillActivated {
    GAME_CLASS(Skill_SpawnPet)

public:
    Skill_SpawnPet();
};

}  // namespace GAME
