#include "game/character/ExperienceLevelControl.h"

namespace GAME {

void ExperienceLevelControl::Load(const LoadTable&) {}
unsigned ExperienceLevelControl::GetExperienceForLevel(unsigned) const { return 0; }
unsigned ExperienceLevelControl::GetLastLevelExperience() const { return 0; }
void ExperienceLevelControl::ReceiveExperience(Character&, unsigned, ExperienceSource, bool) {}
void ExperienceLevelControl::ReadProperties(CheckedReader&, unsigned) {}
void ExperienceLevelControl::DumpExperienceLevels() const {}

}  // namespace GAME
