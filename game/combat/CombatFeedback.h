#pragma once

#include <string>

namespace GAME {

class Character;
enum class ParametersCombatStyle : int;
struct CombatRules;

// A word shown over the defender instead of a damage number.
enum class CombatWord : int { Fumble, Dodge, Deflect, Miss, Invulnerable, Block };

// The outcome of one hit.
struct CombatHit {
    float damage = 0;  // instant damage only
    float modifier = 1;
    unsigned band = 0;  // the hit band that CalculateDamageModifier chose
    bool blocked = false;
};

// What players see and hear of an attack. Texts appear for the main player's own attacks and those of its pets.
class CombatFeedback {
public:
    CombatFeedback(Character& defender, const Character* attacker, unsigned attackerId);

    unsigned GetMainPlayerId() const { return m_mainPlayerId; }
    bool IsMainPlayersAttack() const { return m_isMainPlayers; }

    void ShowWord(CombatWord) const;  // over the defender
    void ShowWord(CombatWord, const Character& bearer) const;
    void ShowDamage(const CombatHit&) const;
    void PlayImpact() const;
    void PlayCriticalHit(ParametersCombatStyle, const CombatRules&) const;

    // Damage over time, summed up for a second.
    static void ShowDamageOverTime(const Character& defender, unsigned attackerId, float damage, float modifier);

private:
    Character& m_defender;
    unsigned m_mainPlayerId;
    bool m_isMainPlayers;
    bool m_showsTexts;
};

}  // namespace GAME
