#include "game/core/SimulationInformation.h"

namespace GAME {

void SimulationInformation::CountItem(unsigned) {}
bool SimulationInformation::Export(const std::string&) { return false; }

}  // namespace GAME
