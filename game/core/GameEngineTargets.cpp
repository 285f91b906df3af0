#include "game/core/GameEngine.h"

namespace GAME {

void GameEngine::GetTargetsInRadius(const FactionPack&, const WorldVec3&, float, std::vector<unsigned>&, unsigned, bool,
                                    bool) const {}
void GameEngine::GetAllTargetsInRadius(const FactionPack&, const WorldVec3&, float, std::vector<unsigned>&, unsigned,
                                       bool, bool) const {}
void GameEngine::GetTargetsInCone(const FactionPack&, const WorldVec3&, const Vec3&, float, float,
                                  std::vector<unsigned>&, unsigned, bool, bool) const {}
void GameEngine::GetTargetsAroundRay(const FactionPack&, const WorldRay&, float, float, std::vector<unsigned>&,
                                     unsigned, bool, bool) const {}
void GameEngine::GetTargetsAlongRay(const FactionPack&, const WorldRay&, float, std::vector<unsigned>&, unsigned, bool,
                                    bool) const {}
void GameEngine::GetTargetsInFrustum(const FactionPack&, const WorldFrustum&, std::vector<unsigned>&, unsigned, bool,
                                     bool) const {}
bool GameEngine::IsAttackableClass(const Entity*) { return false; }
bool GameEngine::IsAliveOrIntact(const Entity*) { return false; }
bool GameEngine::IsCharacterInNonPvpArea(const Character*) const { return false; }

}  // namespace GAME
