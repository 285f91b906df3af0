/*
 * Defines the methods for masteries, points, reclamation and augments. The counts and costs
 * returned are 0, the bool results are false, and the setters and removers change nothing, so a
 * set and its matching remove needn't be paired.
 */
#include "game/skills/SkillManager.h"

namespace GAME {

void SkillManager::UpdateMasteriesAllowed(unsigned) {}
void SkillManager::AddMasteryAllowedIncrementLevel(unsigned) {}
// Like the getter below, leaves the vector untouched; only an empty vector passed in is empty
// afterwards.
void SkillManager::GetSkillMasteries(std::vector<unsigned>&) const {}
void SkillManager::GetSkillMasteryIds(std::vector<unsigned>&) const {}
unsigned SkillManager::GetSkillMasteriesActive() const { return {}; }
unsigned SkillManager::GetNumOfNonMasterySkillsWithPoints() const { return {}; }
unsigned SkillManager::GetNumRegularSkillPoints() const { return {}; }
unsigned SkillManager::GetNumMasteryPoints() const { return {}; }
unsigned SkillManager::GetNumDevotionPointsSpent() const { return {}; }
bool SkillManager::AddExperience(unsigned) { return {}; }
unsigned SkillManager::GetCurrentSkillReclamationCost() const { return {}; }
// Returns false for each amount, positive, zero or negative, and leaves the points as they are.
bool SkillManager::UseReclamationPoints(int) { return {}; }
unsigned SkillManager::GetCurrentDevotionReclamationCost() const { return {}; }
bool SkillManager::UseDevotionReclamationPoints(int) { return {}; }
void SkillManager::SetAllSkillAugment(unsigned, const std::string&) {}
void SkillManager::RemoveAllSkillAugment(unsigned, const std::string&) {}
void SkillManager::SetMasteryAugment(const std::string&, unsigned) {}
void SkillManager::RemoveMasteryAugment(const std::string&, unsigned) {}
void SkillManager::SetSkillLevelAugment(const std::string&, unsigned) {}
void SkillManager::RemoveSkillLevelAugment(const std::string&, unsigned) {}

}  // namespace GAME
