#include "game/core/GameEngine.h"

namespace GAME {

GameEngineNetworkInterface* GameEngine::GetNetworkInterface() const { return nullptr; }
PlayerManagerServer* GameEngine::GetPlayerManagerServer() const { return nullptr; }
unsigned GameEngine::GetPlayerId() const { return 0; }

}  // namespace GAME
