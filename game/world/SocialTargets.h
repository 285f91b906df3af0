#pragma once

#include <vector>

namespace GAME {

class Entity;

// The players of other machines who are engaged with an NPC, a shrine or a chest, which owns the list. It serves the
// first of them and is busy for everybody else.
class SocialTargets {
public:
    // Whether that player may engage with the host now. Only the guests of a server can be too far away, and their own
    // machines know it as well.
    static bool IsInReach(unsigned playerId, const Entity& host);

    unsigned GetFirst() const { return m_players.empty() ? 0 : m_players.front(); }  // 0: none
    bool IsEmpty() const { return m_players.empty(); }
    bool Contains(unsigned playerId) const;
    void Add(unsigned playerId);  // once
    void Remove(unsigned playerId) { std::erase(m_players, playerId); }

    // On a server, those who have left the game or the place. Their machines may no longer have the host, so nobody
    // else would let go of it.
    std::vector<unsigned> FindAbsent(const Entity& host) const;

private:
    std::vector<unsigned> m_players;
};

}  // namespace GAME
