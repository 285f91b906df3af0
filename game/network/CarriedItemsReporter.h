#pragma once

#include <map>

#include "game/items/ItemReplicaInfo.h"

namespace GAME {

class Player;

// Bags, stashes and quests exist on a player's own machine alone, and change the carried items there without a command:
// stacks grow, pieces are put together, rewards come and tributes go. The player's commands work on the other machines'
// copies of these items, so this tells them of each such change. Owned by the game session.
class CarriedItemsReporter {
public:
    void Begin(const Player&);   // the others get what it has now with the player itself
    void Report(const Player&);  // what has come, changed or gone since

private:
    void ReportLosses(const Player&);

    std::map<unsigned, ItemReplicaInfo> m_known;  // carried and worn items by id, as the other machines have them
};

}  // namespace GAME
