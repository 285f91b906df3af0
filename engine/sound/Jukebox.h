#pragma once

#include <string>

namespace GAME {

// The music. Boss music plays while the game asks for it.
class Jukebox {
public:
    void SetTrackedBoss(unsigned id) { m_bossId = id; }
    void SetTrackedPlayer(unsigned id) { m_playerId = id; }
    unsigned GetTrackedBoss() const { return m_bossId; }
    unsigned GetTrackedPlayer() const { return m_playerId; }

    void PlayBossMusic(const std::string& record);  // called every frame; the same record keeps playing
    void StopBossMusic();
    bool IsPlayingBossMusic() const { return m_bossVoice != 0; }
    void StopEventMusic() {}  // no event music is ever started

private:
    unsigned m_bossId = 0, m_playerId = 0;
    std::string m_bossMusic;
    unsigned m_bossVoice = 0;
};

}  // namespace GAME
