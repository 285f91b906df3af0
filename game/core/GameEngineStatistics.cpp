/*
 * Has the monsters around the main player's region write their simulation information, then
 * exports m_simulationInformation to a CSV file in the save folder.
 */
#include "engine/core/Engine.h"
#include "engine/data/Text.h"
#include "engine/world/Region.h"
#include "game/core/GameEngine.h"
#include "game/core/SimulationInformation.h"
#include "game/core/saves/SavePaths.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"

namespace GAME {

void GameEngine::WriteSimulationInformation() {
    const Player* player = GetMainPlayer();
    Region* region = player ? player->GetCoords().GetRegion() : nullptr;
    if (!region) return;
    const ABBox& box = region->GetBoundingBox();
    std::vector<Monster*> monsters;
    // The radius is half the box's diagonal, so the sphere reaches its corners: half extents of 3,
    // 4 and 12 give 13.
    GetEntitiesInSphere(monsters, region, {box.centre, box.halfExtents.Length()});
    for (Monster* monster : monsters) monster->WriteSimulationInformation();

    const std::string path = GetSaveFolder() + "simulation_" + MakeFileName(FromUtf8(region->GetName())) + ".csv";
    if (!m_simulationInformation->Export(path))
        gEngine->Log(kLogFailure, "GameEngine: unable to write '%s'", path.c_str());
}

}  // namespace GAME
