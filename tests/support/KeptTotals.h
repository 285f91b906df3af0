#pragma once

#include <string>

namespace GAME {

// Compares the totals, base values and speeds that each character caches between frames with freshly computed ones, and
// returns a line for each difference. Characters already marked for recomputation are skipped, so a line means that
// some code changed a character's attributes and called neither `CharacterBio::AttributesHaveChanged` nor
// `Skill::NoteChange` (for a speed alone: `Character::SetSpeedDirty`). It also reports outdated query tags, and each
// resting skill that an update changes. If the result is empty, the check has drawn no random number and changed
// nothing.
std::string DescribeOutdatedTotals();

}  // namespace GAME
