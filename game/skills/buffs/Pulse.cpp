#include "game/skills/buffs/Pulse.h"

#include <algorithm>

#include "game/character/Character.h"
#include "game/combat/CombatManager.h"

namespace GAME {

float HoldingPulse::GetLength(int remainingMs) { return std::min(0.25f, static_cast<float>(remainingMs) * 0.001f); }

void HoldingPulse::Hold(Character& character, CombatAttributeType type, float seconds) {
    DurationDamageManager& effects = character.GetCombatManager().GetDurationDamageMgr();
    effects.AddFixedDamage(type, 1, seconds, 0, 0);
    effects.EndAttack();
}

}  // namespace GAME
