/*
 * Stores a setting if its number fits the array, and silently drops any other.
 */
#include "engine/core/Options.h"

namespace GAME {

void Options::SetBool(BoolName name, bool value) {
    if (IsKnown(name, m_bools)) m_bools[name] = value;
}

void Options::SetQuality(QualityName name, int value) {
    if (IsKnown(name, m_qualities)) m_qualities[name] = value;
}

}  // namespace GAME
