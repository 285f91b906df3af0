#pragma once

#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

namespace GAME {

class NetworkSession;

// On a client: the entities that the server has shown it. All other objects here are this machine's alone. Owned by the
// connection manager.
class EntityCopies {
public:
    bool Contains(unsigned id) const { return m_isPlayer.contains(id); }

    void Add(unsigned id, bool isPlayer);     // it is offered
    void Answer(unsigned id, bool isMade);    // what came of the offer
    void Destroy(std::span<const unsigned>);  // those that the server takes back

    // At the end of the frame: tells the server what was made, what wasn't or has gone since, and which regions are
    // here.
    void Report(NetworkSession&);
    // The level may be back by the next report. Its entities are not, until the server has heard of their loss.
    void LevelUnloaded() { m_view.reset(); }
    void Clear() { *this = {}; }

private:
    bool RefuseVanished();  // true: a player was among them

    std::unordered_map<unsigned, bool> m_isPlayer;  // by id
    std::vector<unsigned> m_made, m_refused;        // since the last report
    std::optional<std::vector<unsigned>> m_view;    // as last reported
    int m_checkedAtMs = 0;                          // game time
};

}  // namespace GAME
