#include "engine/events/GameEvents.h"
#include "game/skills/SkillAttributes.h"
#include "game/skills/SkillProfile.h"

namespace GAME {

struct SkillProfile::Stores {
    SkillAttributeStore_Skill skill;
};

SkillProfile::SkillProfile()
    : m_stores(std::make_unique<Stores>()), m_listener(this, &SkillProfile::OnGenericEntityInitialUpdate) {}

SkillProfile::~SkillProfile() = default;

void SkillProfile::LoadStores(const LoadTable& record) { m_stores->skill.Load(record, 0); }

const SkillAttributeStore_Skill& SkillProfile::GetSkillAttrStore() const { return m_stores->skill; }

void SkillProfile::GetSkillAttributes(SkillAttributeAccumulator& sum, unsigned level) const {
    m_stores->skill.AddToAccumulator(sum, level, 1);
}
void SkillProfile::GetCharAttributes(CharAttributeAccumulator&, unsigned) const {}
void SkillProfile::GetCharAttributesPenalty(CharAttributeAccumulator&, unsigned) const {}
void SkillProfile::GetCharAttributesPenaltyReduction(CharAttributeAccumulator&, unsigned) const {}
void SkillProfile::GetOffensiveDamageAttributes(CombatAttributeAccumulator&, unsigned, float) const {}
void SkillProfile::GetOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned, float) const {}
void SkillProfile::GetRetaliationAttributes(CombatAttributeAccumulator&, unsigned) const {}
void SkillProfile::GetRetaliationModifierAttributes(CombatAttributeAccumulator&, unsigned) const {}
void SkillProfile::GetDefenseAttributes(CombatAttributeAccumulator&, unsigned) const {}
void SkillProfile::GetConversionAttributes(ConversionAttributeAccumulator&, unsigned, float) const {}
void SkillProfile::GetRacialBonusDamage(const std::vector<std::string>&, RacialBonus_Damage&, unsigned, float) const {}
void SkillProfile::GetRacialBonusDefense(const std::vector<std::string>&, RacialBonus_Defense&, unsigned) const {}

}  // namespace GAME
