#include "game/character/AngerManager.h"

namespace GAME {

bool AngerManager::m_sbShowCurrentEnemy = false;

void AngerManager::AddAnger(unsigned, float, bool) {}
void AngerManager::Update(int, float, bool, bool) {}
Character* AngerManager::GetNewTarget(float, bool, bool, int, bool, bool) { return nullptr; }
bool AngerManager::ShouldRemoveEnemy(unsigned, bool) const { return false; }
void AngerManager::SetMostHatedEnemy(unsigned) {}
float AngerManager::GetAnger(unsigned) const { return 0; }
void AngerManager::SetAnger(unsigned, float) {}
void AngerManager::RemoveEnemy(unsigned) {}
float AngerManager::GetAngerDiff(unsigned) const { return 0; }
void AngerManager::TransferAnger(AngerManager&) const {}
void AngerManager::Clear() {}
void AngerManager::ShowAngerLevels() const {}
void AngerManager::DebugRender() const {}

}  // namespace GAME
