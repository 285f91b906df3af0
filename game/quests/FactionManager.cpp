#include "game/quests/FactionManager.h"

namespace GAME {

bool FactionManager::IsFriend(unsigned, unsigned) const { return false; }
bool FactionManager::IsFriend(const Character*, const Character*) const { return false; }
bool FactionManager::IsFoe(unsigned, unsigned, bool) const { return false; }
bool FactionManager::IsFoe(const Character*, const Character*, bool) const { return false; }
bool FactionManager::GetPvpIds(const Character*, const Character*, unsigned&, unsigned&) { return false; }
void FactionManager::SetFactionValue(const char*, int) {}
void FactionManager::GiveFactionValue(const char*, int) {}
void FactionManager::UnlockFaction(const char*) {}

}  // namespace GAME
