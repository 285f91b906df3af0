/*
 * Keeps an NPC's list of the players it is engaged with, in order of arrival. Adding checks for
 * the id first, which is what keeps each player in the list once.
 */
#include "game/monsters/Npc.h"

#include <algorithm>

namespace GAME {

REGISTER_CLASS(Npc, Character)
REGISTER_CLASS(NpcCaravan, Npc)

void Npc::AddSocialTarget(unsigned playerId) {
    if (!IsChattingWithPlayer(playerId)) m_socialTargets.push_back(playerId);
}

void Npc::DeleteSocialTarget(unsigned playerId) { std::erase(m_socialTargets, playerId); }

bool Npc::IsChattingWithPlayer(unsigned playerId) const {
    return std::ranges::find(m_socialTargets, playerId) != m_socialTargets.end();
}

}  // namespace GAME
