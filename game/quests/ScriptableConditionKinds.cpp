#include "game/quests/ScriptableCondition.h"

namespace GAME {

std::unique_ptr<ScriptableCondition> ScriptableCondition::Create(Type, int) { return nullptr; }

}  // namespace GAME
