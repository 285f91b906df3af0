#pragma once

#include <map>
#include <string>

namespace GAME {

class Player;
struct ItemReplicaInfo;

// Bags, stashes and quests exist only on a player's own machine, and change the carried items there without a command:
// stacks grow, relic pieces are combined, rewards are given and tributes taken. The player's commands operate on the
// other machines' copies of these items, so this class reports each such change to them. Owned by the game session.
class CarriedItemsReporter {
public:
    void Begin(const Player&);                        // the current items reach the others with the player itself
    void Report(const Player&);                       // sends the items added, changed or removed since the last report
    void ReportDrop(const Player&, unsigned itemId);  // before the item is dropped, for `FindCarriedLooks`

private:
    void ReportLosses(const Player&);

    // For the id of each item that the other machines know of, the revision of its record when they were told. The
    // records themselves can't be compared: a command shrinks a stack everywhere, and then it grows back here alone.
    std::map<unsigned, unsigned> m_reported;
    unsigned m_changeCount = 0;  // that of `Item` at the last report; while it stands still, there is nothing to report
};

// The message of a dropped item lacks the looks that a transmuter gave it. They are known from the item itself, which
// the player still has.
std::string FindCarriedLooks(const Player&, const ItemReplicaInfo& dropped);

}  // namespace GAME
