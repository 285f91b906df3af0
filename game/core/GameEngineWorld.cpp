#include "game/core/GameEngine.h"

namespace GAME {

void GameEngine::FastSpawnEntity(Entity*, const WorldCoords&) {}
void GameEngine::CreateItem(const WorldCoords&, ItemReplicaInfo&) {}
void GameEngine::CreateItemForCharacter(unsigned, const WorldCoords&, ItemReplicaInfo&, std::wstring*) {}
void GameEngine::CreateItemCopy(const WorldCoords&, unsigned, const Vec3&) {}
void GameEngine::CreateEntity(const WorldCoords&, const std::string&) {}
bool GameEngine::IsUniqueEntitySelected(const Entity*, bool) const { return false; }
bool GameEngine::GetEntityUnificationIndex(const Entity*, unsigned&) const { return false; }
void GameEngine::SetEntityUnificationIndex(const Entity*, unsigned) {}
void GameEngine::DisableEntityByUniqueId(const UniqueId&) {}
void GameEngine::RegisterProxyHeroBoss(const std::string&) {}
bool GameEngine::IsProxyHeroBossRegistered(const std::string&) const { return false; }
void GameEngine::UnregisterProxyHeroBoss(const std::string&) {}
bool GameEngine::GetLevelLimits(const WorldVec3&, unsigned, unsigned&, unsigned&, int&) const { return false; }
void GameEngine::CreateGravestone() {}
void GameEngine::CreateGravestone(const WorldCoords&, unsigned, unsigned) {}
void GameEngine::DestroyGravestone(unsigned) {}
void GameEngine::CreateGravestoneNetHook(const WorldCoords&, unsigned, unsigned) {}
void GameEngine::RemoveGravestone(unsigned) {}
void GameEngine::RemoveGravestoneFor(unsigned) {}
bool GameEngine::ValidateGravestone(unsigned) const { return false; }
unsigned GameEngine::GetGravestoneOwner(unsigned) const { return 0; }
void GameEngine::SendFixedItemGravestones() {}
void GameEngine::CreateFixedItemTeleport() {}
void GameEngine::CreateFixedItemTeleport(const WorldCoords&, unsigned, unsigned, const std::string&, unsigned) {}
void GameEngine::DestroyFixedItemTeleport(unsigned) {}
void GameEngine::CreateFixedItemTeleportNetHook(const WorldCoords&, unsigned, unsigned, const std::string&) {}
void GameEngine::DestroyFixedItemTeleportNetHook(unsigned) {}
void GameEngine::RemovePortalsFor(unsigned) {}
bool GameEngine::ValidateArtifactPortal(unsigned) const { return false; }
const TeleportInfo* GameEngine::GetTeleportInfo(unsigned) const { return nullptr; }
void GameEngine::SendFixedItemTeleports(unsigned) {}
void GameEngine::GetDetailMapData(std::vector<MinimapGameNugget>&, const WorldFrustum&) const {}
void GameEngine::EngageNpcRequest(unsigned, unsigned, bool, bool) {}
void GameEngine::EngageNpcResponse(unsigned, unsigned, bool, bool) {}
void GameEngine::EngageContainerResponse(unsigned, unsigned) {}
void GameEngine::EngageShrineResponse(unsigned, unsigned, unsigned) {}
void GameEngine::StartShrineProxyToServer(unsigned, unsigned) {}
void GameEngine::CleanseShrineToServer(unsigned, unsigned) {}
void GameEngine::HandleShrineReward(unsigned, unsigned, const Bonus&) {}

}  // namespace GAME
