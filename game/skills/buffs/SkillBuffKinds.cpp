/*
 * Varies the basic buff in three ways: one can be dispelled, one holds its bearer in place by
 * repeated short pulses, and one wears out as it absorbs damage.
 */
#include "game/skills/buffs/SkillBuffKinds.h"

#include "game/combat/CombatTypes.h"

namespace GAME {

REGISTER_CLASS(SkillBuff_Passive, SkillBuff)
REGISTER_CLASS(SkillBuff_BuffImmobilize, SkillBuff_Passive)
REGISTER_CLASS(SkillBuff_PassiveShield, SkillBuff_Passive)

SkillBuff_Passive::SkillBuff_Passive() {
    m_classLabel = "^bSkill Buff Passive";
    m_acceptsDisruption = true;
}

SkillBuff_BuffImmobilize::SkillBuff_BuffImmobilize() {
    m_classLabel = "^bSkill Buff Immobilize";
    // Undoes the setting that the parent's constructor has just made.
    m_acceptsDisruption = false;
}

void SkillBuff_BuffImmobilize::Update(Character& bearer, int elapsedMs) {
    // The parent counts the time down first, so the hold is measured against what is left after
    // this frame.
    SkillBuff_Passive::Update(bearer, elapsedMs);
    if (m_hold.IsDue(elapsedMs))
        HoldingPulse::Hold(bearer, CombatAttributeType::Immobilize, HoldingPulse::GetLength(GetTimeLeft()));
}

void SkillBuff_PassiveShield::InitializeBuff() {
    SkillBuff_Passive::InitializeBuff();
    m_pool = GetShield().absorption;
}

float SkillBuff_PassiveShield::ModifyDamage(float damage, CombatAttributeType type) {
    const float left = SkillBuff_Passive::ModifyDamage(damage, type);
    // The pool pays for the percentage part too. With a flat absorption of 100 and no percentage,
    // a hit of 60 leaves 40; a second is still absorbed whole, leaves -20 and ends the buff.
    m_pool -= damage - left;
    if (m_pool <= 0) Expire();
    return left;
}

}  // namespace GAME
