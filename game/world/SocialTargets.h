#pragma once

#include <vector>

namespace GAME {

class Entity;

// The players of other machines who are engaged with an NPC, a shrine or a chest, which owns the list. The owner serves
// the first of them and is busy for everybody else.
class SocialTargets {
public:
    // Whether the player is near enough to engage with the owner. Only guests are checked, both on the server and on
    // their own machines.
    static bool IsInReach(unsigned playerId, const Entity& owner);

    unsigned GetFirst() const { return m_players.empty() ? 0 : m_players.front(); }  // 0: none
    bool IsEmpty() const { return m_players.empty(); }
    bool Contains(unsigned playerId) const;
    void Add(unsigned playerId);  // does nothing if the player is there already
    void Remove(unsigned playerId) { std::erase(m_players, playerId); }

    // On a server, the players who have left the game or walked away. Their own machines may have unloaded the owner by
    // then, and wouldn't disengage them.
    std::vector<unsigned> FindAbsent(const Entity& owner) const;

private:
    std::vector<unsigned> m_players;
};

}  // namespace GAME
