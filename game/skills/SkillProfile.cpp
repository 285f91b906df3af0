#include "game/skills/SkillProfile.h"

#include "engine/events/GameEvents.h"

namespace GAME {

struct SkillProfile::Stores {};

const std::string SkillProfile::s_noName;

SkillProfile::SkillProfile() : m_listener(this, &SkillProfile::OnGenericEntityInitialUpdate) {}

SkillProfile::~SkillProfile() = default;

void SkillProfile::LoadProfile(const LoadTable&) {}

const std::vector<std::string>& SkillProfile::GetSkillDependancies(bool& all) const {
    all = m_needsAllDependancies;
    return m_skillDependancies;
}

void SkillProfile::OnGenericEntityInitialUpdate(const GameEvent_GenericEntityInitialUpdate&) {}

}  // namespace GAME
