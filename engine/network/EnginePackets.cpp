/*
 * Copies the game's settings between GameInfo and the welcome packet: ReadSettings fills the
 * packet, and WriteSettings applies it to a game. Both go through the same nine settings, so a new
 * one has to be added to both, or it is lost on the way.
 */
#include "engine/network/EnginePackets.h"

#include "engine/core/GameInfo.h"

namespace GAME {

void WelcomePacket::ReadSettings(const GameInfo& game) {
    m_difficulty = game.GetDifficulty();
    m_challenge = game.GetChallenge();
    m_gamePlusChallengeDifficulty = game.GetGamePlusChallengeDifficulty();
    m_mode = game.GetMode();
    m_seed = game.GetSeed();
    m_hardcore = game.GetHardcore();
    m_isPvP = game.GetJoinedGameIsPvP();
    m_instancedLoot = game.GetInstancedLoot();
    m_autoParty = game.GetAutoParty();
}

void WelcomePacket::WriteSettings(GameInfo& game) const {
    game.SetDifficulty(m_difficulty);
    game.SetChallenge(m_challenge);
    game.SetGamePlusChallengeDifficulty(m_gamePlusChallengeDifficulty);
    game.SetMode(m_mode);
    game.SetSeed(m_seed);
    game.SetHardcore(m_hardcore);
    game.SetJoinedGameIsPvP(m_isPvP);
    game.SetInstancedLoot(m_instancedLoot);
    game.SetAutoParty(m_autoParty);
}

}  // namespace GAME
