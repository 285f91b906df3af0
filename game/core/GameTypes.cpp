/*
 * Gives formulas the aggregate player values by name, each converted from an unsigned field to a
 * float.
 */
#include "game/core/GameTypes.h"

#include "game/foundation/EquationAlgebra.h"

namespace GAME {

bool PlayerInfo::ResolveEquationVariable(const char* name, float& value) const {
    // Built on the first call and shared by all `PlayerInfo` objects, so the functions receive the
    // object as a parameter and must not capture one.
    static const EquationVariables<PlayerInfo> variables{
        {"averagePlayerLevel", [](const PlayerInfo& info) { return static_cast<float>(info.averagePlayerLevel); }},
        {"minPlayerLevel", [](const PlayerInfo& info) { return static_cast<float>(info.minPlayerLevel); }},
        {"maxPlayerLevel", [](const PlayerInfo& info) { return static_cast<float>(info.maxPlayerLevel); }},
        {"numberOfPlayers", [](const PlayerInfo& info) { return static_cast<float>(info.numberOfPlayers); }},
        {"gameDifficulty", [](const PlayerInfo& info) { return static_cast<float>(info.gameDifficulty); }},
    };
    return variables.Resolve(*this, name, value);
}

}  // namespace GAME
