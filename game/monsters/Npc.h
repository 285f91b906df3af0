#pragma once

#include <vector>

#include "game/character/Character.h"

namespace GAME {

// Somebody to talk to, who neither fights nor can be hurt.
class Npc : public Character {
    GAME_CLASS(Npc)
public:
    virtual void OnPlayerInteract(unsigned /*playerId*/, bool, bool) {}  // he wants to talk

    // The players it is engaged with, by id, each once. The first is the one it talks to.
    virtual unsigned GetSocialTarget() const { return m_socialTargets.empty() ? 0 : m_socialTargets.front(); }
    virtual void AddSocialTarget(unsigned playerId);
    virtual void DeleteSocialTarget(unsigned playerId);
    virtual bool IsChatting() const { return !m_socialTargets.empty(); }
    bool IsChattingWithPlayer(unsigned playerId) const;
    virtual void SayGoodbye() {}
    void OnConversationEnd(unsigned playerId) { DeleteSocialTarget(playerId); }

private:
    std::vector<unsigned> m_socialTargets;
};

// Shows the shared stash.
class NpcCaravan : public Npc {
    GAME_CLASS(NpcCaravan)
};

}  // namespace GAME
