#pragma once

#include <map>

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

    // For the id of each item that the other machines know of, the revision of its record when they were told. The
    // records themselves can't be compared: a command shrinks a stack everywhere, and then it grows back here alone.
    std::map<unsigned, unsigned> m_reported;
};

}  // namespace GAME
