/*
 * Registers TestStrike once, so that records can name it as Class.
 */
#include "tests/skills/SkillManagerFixture.h"

namespace GAME {

REGISTER_CLASS(TestStrike, SkillActivated)

}  // namespace GAME
