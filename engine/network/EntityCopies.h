#pragma once

#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

namespace GAME {

class NetworkSession;

// On a client: tracks the entities that the server has replicated to it. All other objects exist only on this machine.
// Owned by the connection manager.
class EntityCopies {
public:
    bool Contains(unsigned id) const { return m_isPlayer.contains(id); }

    void Add(unsigned id, bool isPlayer);     // the server has offered the entity
    void Answer(unsigned id, bool isMade);    // whether the offered entity could be created
    void Destroy(std::span<const unsigned>);  // destroys the entities that the server withdraws

    // At the end of the frame: tells the server which entities were created, which failed or have vanished since, and
    // which regions are loaded.
    void Report(NetworkSession&);
    // Forces a new view report: the level may be loaded again by then, but its entities return only once the server has
    // heard of their loss.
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
