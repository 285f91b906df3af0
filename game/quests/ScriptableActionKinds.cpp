#include "game/quests/ScriptableAction.h"

namespace GAME {

std::unique_ptr<ScriptableAction> ScriptableAction::Create(Type, int) { return nullptr; }

}  // namespace GAME
