#include "game/character/GarmentManager.h"

namespace GAME {

void GarmentManager::SetVestment(Character&, const std::string&, const std::string&, const std::string&) {}
void GarmentManager::SetClothing(Character&, const std::string&, const std::string&, const std::string&) {}
void GarmentManager::UpdateGarment(Character&) const {}

}  // namespace GAME
