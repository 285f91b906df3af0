#pragma once

#include <string>

namespace GAME {

// Compares the totals, base values and speeds that each character keeps between frames with ones worked out afresh, and
// gives a line for each that differs. Characters that are marked to make them anew are passed over, so a line means
// that somebody changed what adds to a character and called neither `CharacterBio::AttributesHaveChanged` nor
// `Skill::NoteChange` (for a speed alone: `Character::SetSpeedDirty`). It also gives a line for query tags that are out
// of date, and for each resting skill that an update changes. Without a line it has drawn no number and changed
// nothing.
std::string DescribeOutdatedTotals();

}  // namespace GAME
