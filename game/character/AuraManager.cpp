#include "game/character/AuraManager.h"

namespace GAME {

AuraManager::~AuraManager() = default;
unsigned AuraManager::Add(Actor&, const std::string&, bool, int) { return 0; }
void AuraManager::Remove(Actor&, unsigned) {}
void AuraManager::Update(Actor&, int) {}

}  // namespace GAME
