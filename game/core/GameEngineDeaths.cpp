#include "game/core/GameEngine.h"

namespace GAME {

void GameEngine::RegisterDamage(unsigned, unsigned, float) {}
float GameEngine::GetTotalDamageDone(unsigned) const { return 0; }
float GameEngine::GetDamageByAttacker(unsigned, unsigned) const { return 0; }
void GameEngine::OnCreatureDeath(const GameEvent_CreatureDeath&) {}
unsigned GameEngine::CalculateExperienceReward(unsigned, unsigned, unsigned, const WorldVec3&) { return 0; }
unsigned GameEngine::GetPlayerDeathExperiencePenalty(const Player*, unsigned) { return 0; }
void GameEngine::SetLostExperience(unsigned, unsigned) {}
void GameEngine::PlayerExperienceRedemption(unsigned, bool) {}
void GameEngine::HandleExperienceNotification(unsigned, unsigned, unsigned) {}
void GameEngine::ResetPlayerDeaths() {}
void GameEngine::HandleBonusToServerOutbound(const Bonus&, const WorldVec3&, unsigned) {}
void GameEngine::HandleBonusToServerInbound(const Bonus&, const WorldVec3&, unsigned) {}
void GameEngine::HandleCleanseShrineToServerInbound(unsigned, unsigned) {}
void GameEngine::HandleStartShrineProxyToServerInbound(unsigned, unsigned) {}

}  // namespace GAME
