#include "game/core/GameEngine.h"

namespace GAME {

void GameEngine::InitiatePlayerTeleport(int, int, int, TeleportEffect, bool) {}
void GameEngine::InstallTeleportActivity(const int&, unsigned, int, int, int, float, float, TeleportEffect, bool) {}
unsigned GameEngine::StartRespawnForLocalPlayer(const WorldCoords&, float, float) { return 0; }
void GameEngine::CtoS_StartTeleportOutbound(unsigned, int, int, int, float, float, TeleportEffect) {}
void GameEngine::StoC_StartTeleportOutbound(unsigned, int, int, int, float, float, TeleportEffect) {}
void GameEngine::CtoS_StartTeleportInbound(const int&, unsigned, int, int, int, float, float, TeleportEffect) {}
void GameEngine::StoC_StartTeleportInbound(unsigned, int, int, int, float, float, TeleportEffect) {}
void GameEngine::ServerPropegateTeleport(unsigned, int, int, int, TeleportEffect) {}
void GameEngine::CtoS_InitiateServerRespawnLoaderOutbound(const WorldVec3&, float, float) {}
void GameEngine::CtoS_StartServerRespawnInbound(const int&, unsigned, const WorldVec3&, float, float) {}
void GameEngine::RegisterNRLoader(unsigned, NetworkRegionLoaderBase*) {}
void GameEngine::UnregisterNRLoader(NetworkRegionLoaderBase*) {}
NetworkRegionLoaderBase* GameEngine::FindNRLoader(unsigned) const { return nullptr; }
void GameEngine::CtoS_HandleNRLoaderStateChangeOutbound(unsigned, int) {}
void GameEngine::StoC_HandleNRLoaderStateChangeOutbound(unsigned, int) {}
void GameEngine::CtoS_HandleNRLoaderStateChangeInbound(unsigned, int) {}
void GameEngine::StoC_HandleNRLoaderStateChangeInbound(unsigned, int) {}
void GameEngine::GetFrustumForPlayer(WorldFrustum&, const WorldVec3&, float, float, float) const {}

}  // namespace GAME
