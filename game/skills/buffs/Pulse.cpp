/*
 * Sizes and applies the short holds that immobilize a character.
 */
#include "game/skills/buffs/Pulse.h"

#include <algorithm>

#include "game/character/Character.h"
#include "game/combat/CombatManager.h"

namespace GAME {

// At most 0.25 s, which outlasts the 100 ms pulse interval so that holds overlap; 80 ms left gives
// 0.08 s.
float HoldingPulse::GetLength(int remainingMs) { return std::min(0.25f, static_cast<float>(remainingMs) * 0.001f); }

void HoldingPulse::Hold(Character& character, CombatAttributeType type, float seconds) {
    character.GetCombatManager().GetDurationDamageMgr().Hold(type, seconds);
}

}  // namespace GAME
