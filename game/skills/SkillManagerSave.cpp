/*
 * Neither writes nor reads anything, so the streams don't move.
 */
#include "game/skills/SkillManager.h"

namespace GAME {

void SkillManager::WriteProperties(CheckedWriter&) const {}
void SkillManager::ReadProperties(CheckedReader&, unsigned) {}
void SkillManager::StreamProperties(IOStream*) {}

}  // namespace GAME
